import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {type ColorName, margin, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import {countsOf} from './countLights';

interface Count {
  label: string;
  value: number;
  color?: ColorName;
}

interface LightCountsProps {
  isCloudCtrl: boolean;
  /** lights that the phone knows */
  count: number;
}

export const LightCounts = ({isCloudCtrl, count}: LightCountsProps) => {
  const [total, online, faulty] = useSelector(countsOf, shallowEqual);
  const counts: Count[] = isCloudCtrl
    ? [
        {label: t('All'), value: total},
        {label: t('Online'), value: online},
        {label: t('Fault'), value: faulty, color: 'failureText'},
      ]
    : [
        {label: t('All'), value: count},
        {label: t('CurrentMesh'), value: count},
      ];
  return (
    <View style={styles.line}>
      {counts.map(({label, value, color = 'barText'}) => (
        <Text key={label} kind="small" color="barSoft">
          {`${label}  `}
          <Text kind="count" color={color}>
            {value}
          </Text>
        </Text>
      ))}
    </View>
  );
};

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: 20,
    paddingHorizontal: margin.page + space.s,
    paddingVertical: space.s,
  },
});
