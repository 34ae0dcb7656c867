/*
 * Draws one device of the update list as a card: a row to tick it, and below that its progress and
 * the images that can be picked. The card keeps no state; `status` decides where the progress
 * stands, and presses go back to the owner through the two callbacks.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import type {DeviceImage} from '../../../mesh/firmware/images';
import {margin, space} from '../../../shell/theme';
import {Card, Row, StatusDot, Text, TickBox} from '../../../shell/widgets';
import {ImageBox} from '../firmware/ImageBox';
import {StatusLine} from '../firmware/StatusLine';
import type {ListedUpdate} from '../firmware/updates';

interface UpdateCardProps {
  device: ListedUpdate;
  onSelect(): void;
  onPick(image: DeviceImage): void;
}

/**
 * The callbacks stay together in `on`, apart from the unpacked fields of the device. `device` may
 * be missing inside the entry, and then the `mac` stands in for the name.
 */
export const UpdateCard = ({device: {mac, device, images, status, isSelected, isBusy}, ...on}: UpdateCardProps) => {
  // Unset both before any work and during it. A status without an end is drawn as a `StatusLine`;
  // with an end, its text moves into the row as a note, in the failure colour unless the end is
  // 'done'.
  const end = status?.end;
  return (
    <Card style={styles.card}>
      <Row
        start={<TickBox checked={isSelected} />}
        checked={isSelected}
        label={device?.name ?? mac}
        labelKind="name"
        labelColor={device?.connected ? 'okText' : undefined}
        note={end && status.text}
        noteColor={end === 'done' ? 'okText' : 'failureText'}
        value={device?.rssi ? `${device.rssi}db` : undefined}
        busy={device?.connecting ? t('Connecting') : undefined}
        sign={end && <StatusDot status={end === 'done' ? 'online' : 'failed'} />}
        disabled={isBusy}
        onPress={on.onSelect}
      />
      <View style={styles.inside}>
        {status && !end && <StatusLine {...status} />}
        {images.map((image) => (
          <ImageBox key={image.ImageType} image={image} onPick={() => on.onPick(image)} />
        ))}
        {!images.length && !status && (
          <Text kind="small" color="soft">
            {t('WillDisplayVersionHereAfterClickGetButtonThenYouCanClickOtaButton')}
          </Text>
        )}
      </View>
    </Card>
  );
};

/**
 * `paddingVertical` is more specific than `padding`, so the card gives up its padding at the sides
 * and `inside` brings its own.
 */
const styles = StyleSheet.create({
  card: {padding: 0, paddingVertical: space.s},
  inside: {gap: space.m, paddingHorizontal: margin.card, paddingTop: space.xs, paddingBottom: space.s},
});
