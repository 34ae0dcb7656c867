import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {type ColorName, margin, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';

const counters = ['lightTotalCnt', 'lightOnlineCnt', 'lightFaultyCnt'] as const;

/** How many lights the server counts in all meshes: altogether, online, faulty. */
const countsOfServer = (state: RootState) => {
  const meshs = validMeshes(state.device.ndata, {...state.device, ...cloudFlags(state)});
  return counters.map((counter) => meshs.reduce((sum, mesh) => sum + (mesh[counter] ?? 0), 0));
};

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
  const [total, online, faulty] = useSelector(countsOfServer, shallowEqual);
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
