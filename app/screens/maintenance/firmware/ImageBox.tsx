import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {type DeviceImage, isLatest, isNeedOta} from '../../../mesh/firmware/images';
import {colors, radius, space} from '../../../shell/theme';
import {Button, Press, Text} from '../../../shell/widgets';

interface ImageBoxProps {
  image: DeviceImage;
  /** absent: the newest version is taken */
  onPick?: () => void;
  onTap?: () => void;
}

/** One image of a device: its version, and the one that will take its place. */
export const ImageBox = ({image, onPick, onTap}: ImageBoxProps) => {
  const {ImageType, Version, latestVersion, ver2Ota} = image;
  const isOld = isNeedOta(image);
  const next = onPick ? ver2Ota : isOld && latestVersion;
  const verdict = isOld ? `(${t('CanUpgrade')})` : isLatest(image) ? `(${t('LatestVer')})` : '';
  const version = `${Version}${verdict}${isOld || onPick ? ' -->' : ''}`;
  const line = (
    <View style={styles.line}>
      <Text color={isOld ? 'failureText' : 'infoText'}>{version}</Text>
      {!!next && <Text kind="strong">{next}</Text>}
    </View>
  );
  return (
    <View style={[styles.box, !!next && styles.picked]}>
      <View style={styles.head}>
        <Text kind="strong" style={styles.type}>
          {ImageType}
        </Text>
        {onPick && <Button kind="smallOnWall" label={t('SelectVersion')} onPress={onPick} />}
      </View>
      {onTap ? (
        <Press label={[version, next].filter(Boolean).join(' ')} onPress={onTap} role="none" style={styles.press}>
          {line}
        </Press>
      ) : (
        line
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  box: {paddingHorizontal: space.m, paddingVertical: space.s, borderRadius: radius.tile, backgroundColor: colors.inset},
  picked: {backgroundColor: colors.picked},
  // In large type the button needs a line of its own.
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: space.s,
    minHeight: 36,
  },
  type: {flexGrow: 1, flexShrink: 1},
  press: {alignItems: 'flex-start', marginVertical: -space.xs},
  line: {flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s, paddingBottom: space.s},
});
