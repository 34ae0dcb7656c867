import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import {CardRows, FactRow, Icon, IconButton, MovingBar, Text} from '../../../shell/widgets';
import type {Reading} from './readings';
import type {InfoRow} from './rows';

interface SectionProps {
  title: string;
  reading?: Reading;
  /** offered when the reading failed, and with `canRefresh` at any time */
  onRefresh?: () => void;
  canRefresh?: boolean;
  /** why what is shown may be old */
  warning?: string;
  rows: readonly InfoRow[];
  /** They were read earlier, and may have changed since. */
  areOld?: boolean;
  /** `InfoLine`s before the rows */
  children?: ReactNode;
}

/** Brings the icon of a button in line with the values, as its touch area is wider. */
export const AtEdge = ({children}: {children: ReactNode}) => <View style={styles.atEdge}>{children}</View>;

/** How the last reading went stands beside the title, where no row moves for it. */
export const Section = (props: SectionProps) => {
  const {title, reading = {}, onRefresh, canRefresh, warning, rows, areOld, children} = props;
  const {isRunning, failure} = reading;
  const trouble = isRunning ? undefined : (failure ?? warning);
  return (
    <View>
      <View style={styles.head}>
        <Text kind="name" color="barText" role="heading" style={styles.title}>
          {title}
        </Text>
        <View aria-live="polite" style={styles.trouble}>
          {!!trouble && (
            <>
              <View style={styles.sign}>
                <Icon name="alert-circle" size={size.iconSmall} color="barText" />
              </View>
              <Text kind="second" color="barText" style={styles.why}>
                {trouble}
              </Text>
            </>
          )}
        </View>
        {isRunning && <MovingBar label={`${title}, ${t('Waiting')}`} />}
        {!isRunning && onRefresh && (canRefresh || failure) && (
          <AtEdge>
            <IconButton icon="refresh" label={`${t('Refresh')}, ${title}`} color="barText" onPress={onRefresh} />
          </AtEdge>
        )}
      </View>
      <CardRows>
        {children}
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two readings may go by one name
          <InfoLine key={index} {...row} isOld={areOld} />
        ))}
      </CardRows>
    </View>
  );
};

interface InfoLineProps extends InfoRow {
  isOld?: boolean;
  /** a name, which may be long */
  isOneLine?: boolean;
  end?: ReactNode;
}

const HEIGHT = 37;

export const InfoLine = (props: InfoLineProps) => <FactRow {...props} minHeight={HEIGHT} />;

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: size.touch,
    paddingLeft: margin.page,
    paddingRight: margin.card,
  },
  title: {flexShrink: 0},
  sign: {flexShrink: 0},
  atEdge: {marginRight: (size.icon - size.touch) / 2},
  trouble: {flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: space.xs},
  why: {flexShrink: 1},
});
