import {type RefObject, useState} from 'react';
import {t} from '../../../configs/t';
import type {DeviceImage} from '../../../mesh/firmware/images';
import {ActionSheet, type ActionSheetItem} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import type {Updates} from './updates';

/** The menus in which the user picks a version for an image, and how much of it is sent. */
export function useSheets(updates: RefObject<Updates | undefined>) {
  const [items, setItems] = useState<readonly ActionSheetItem[]>();
  const close = () => setItems(undefined);
  const item = (text: string, act?: () => void, isStrong = false): ActionSheetItem => ({
    text,
    onPress() {
      close();
      act?.();
    },
    ...(isStrong && {textStyle: {fontWeight: '700'}}),
  });

  return {
    /** Nothing happens for an image that cannot be replaced. */
    selectVersion(mac: string, {ImageType, versions, ver2Ota, hasNoAnswer}: DeviceImage): void {
      if (hasNoAnswer) say('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone', {isError: true});
      if (!versions) return;
      const pick = (version: string) => () => updates.current?.pick(mac, ImageType, version);
      setItems([
        ...versions.map(({version}) => item(version, pick(version), version === ver2Ota)),
        item(t('WillNotOta'), pick('')),
      ]);
    },
    selectType(): void {
      const start = (mayDelta: boolean) => () => void updates.current?.start(mayDelta);
      setItems([item(t('DeltaOta'), start(true)), item(t('FullOta'), start(false)), item(t('Cancel'))]);
    },
    sheet: <ActionSheet visible={!!items} data={items} onRequestClose={close} onOutSidePress={close} />,
  };
}
