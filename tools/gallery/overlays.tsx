/*
 * Shows what lies over a page: toasts, pickers, dialogs, a sheet and the busy sign. Some toasts
 * are drawn in place as plain components, while others are raised by buttons through `toasts` and
 * `WToast`, as a page would do it. The dialogs share one state that names the open one, and their
 * buttons set it.
 */
import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../app/configs/t';
import {toasts} from '../../app/platform/toasts';
import {colors} from '../../app/shell/theme';
import {ToastCenterText} from '../../app/shell/toasts/ToastCenterText';
import {WToast} from '../../app/shell/toasts/WToast';
import {
  ActionSheet,
  ActivityIndicatorModal,
  Button,
  Dialog,
  EasyCustomPicker,
  Field,
  Level,
} from '../../app/shell/widgets';

/**
 * Drawn directly and not through `toasts.show`, so they stay on the page and can be compared side
 * by side. The `props` choose between the plain, error and modal looks.
 */
const Toasts = () => (
  <>
    <ToastCenterText text1={t('LightWillBlink')} />
    <ToastCenterText text1={t('Light')} text2={t('TimeoutPleaseTryAgain')} props={{infoType: 'error'}} />
    <ToastCenterText text1={t('LoginingWait')} props={{isModal: true}} />
  </>
);

const ShowToasts = () => {
  const text1 = t('CopiedToClipboard');
  // One text for the three kinds, which differ in `props` alone. The buttons call it from arrow
  // functions, so nothing a press may hand over can end up as `props`.
  const show = (props?: Record<string, unknown>) => toasts.show({type: 'centerText', text1, props});
  return (
    <View style={styles.wrap}>
      <Button kind="smallOnWall" label="show" onPress={() => show()} />
      <Button kind="smallOnWall" label="error" onPress={() => show({infoType: 'error'})} />
      <Button kind="smallOnWall" label="blocking" onPress={() => show({isModal: true})} />
      <Button kind="smallOnWall" label="note" onPress={() => toasts.note({text: t('Saving')})} />
      <Button
        kind="smallOnWall"
        label="banner"
        onPress={() => WToast.show({data: text1, backgroundColor: colors.soft, position: 'top'})}
      />
    </View>
  );
};

/**
 * The first picker is controlled: its choice lives in `value`, which starts at the second option,
 * "b". The second has neither value nor handler and shows its placeholder.
 */
const Pickers = () => {
  const [value, setValue] = useState<string | number>('b');
  // Built on each render so that the translated labels follow the language; the values stay the
  // same, which keeps the choice valid.
  const options = [
    {label: 'https://cloud.harbour.example', value: 'a'},
    {label: t('AllMeshes'), value: 'b'},
    {label: t('AllStatuses'), value: 'c'},
  ];
  return (
    <>
      <EasyCustomPicker
        label={t('ServerAddress')}
        options={options}
        itemValue={value}
        onChange={(option) => option && setValue(option.value)}
      />
      <EasyCustomPicker label={t('parity')} options={[1, 2, 3]} fieldPlaceholderText={t('Choose')} />
    </>
  );
};

const Dialogs = () => {
  // Holds the name of the open overlay, so two can't be open at once. The names in the button list
  // are compared literally with those in the `visible` props: rename one and the other must
  // follow, or its button opens nothing.
  const [open, setOpen] = useState('');
  const [value, setValue] = useState(40);
  const close = () => setOpen('');
  // Both sliders of the first dialog spread this and share one value, so a change to 60 on either
  // shows on both. The second sets its label after the spread, which makes it win. `as const`
  // keeps `face` the literal "on" instead of any string.
  const level = {label: `${t('Channel')} 1`, value, face: 'on', onDone: setValue} as const;
  return (
    <View style={styles.wrap}>
      {['dialog', 'narrow dialog', 'tall dialog', 'sheet', 'busy'].map((name) => (
        <Button key={name} kind="smallOnWall" label={name} onPress={() => setOpen(name)} />
      ))}
      <Dialog visible={open === 'dialog'} title={t('ChannelRatio')} onClose={close}>
        <Level kind="titled" {...level} />
        <Level kind="titled" {...level} label={t('Brightness')} />
      </Dialog>
      <Dialog
        visible={open === 'narrow dialog'}
        size="narrow"
        height={240}
        title={t('EditDeviceName')}
        onClose={close}
        button={{
          label: t('Confirm'),
          // Raises a toast without touching `open`, so this handler by itself leaves the dialog
          // asked for, and the toast can be seen together with it.
          onPress: () => toasts.show({type: 'centerText', text1: t('ChangedSuccessfully')}),
        }}
      >
        <Field label={t('PleaseEnterDeviceName')} />
      </Dialog>
      <Dialog
        visible={open === 'tall dialog'}
        size="tall"
        title={t('ClaimDevice')}
        onClose={close}
        button={{label: t('Confirm'), onPress: close, disabled: true}}
      />
      <ActionSheet
        visible={open === 'sheet'}
        title={t('UpdateFirmware')}
        onRequestClose={close}
        onOutSidePress={close}
        data={(['FullOta', 'DeltaOta', 'Cancel'] as const).map((key) => ({text: t(key), onPress: close}))}
      />
      <ActivityIndicatorModal visible={open === 'busy'} text={t('Waiting')} onRequestClose={close} />
    </View>
  );
};

export const overlays: Record<string, ComponentType> = {Toasts, ShowToasts, Pickers, Dialogs};

const styles = StyleSheet.create({wrap: {flexDirection: 'row', flexWrap: 'wrap', gap: 8}});
