/*
 * Edits a draft copy of a driver profile in a dialog that a parent opens through a ref. show
 * stores the request and fills the draft, the rows merge their changes into that draft, and
 * Confirm checks it before handing it to the request's saveCb. The request object doubles as the
 * open state and as the identity of one opening, so a save that ends late cannot close a dialog
 * that has been opened for something else since. Rows appear only for values the profile has,
 * apart from the Modbus ones, which depend on the driver type.
 */
import {type ReactNode, type Ref, useImperativeHandle, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {type DriverProfile, driverTypeLabel} from '../../../common/driverProfile';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Dialog, EasyCustomPicker, type PickerOption, Switch, Text} from '../../../shell/widgets';
import {sameValue} from '../../../store/device/keep';
import {say} from '../../../utils/say';
import {channels, driverTypes, isModbus, missingIn, modbusRows, powerUpLevels} from './profileRows';

export interface LightProfileRequest {
  profile?: DriverProfile;
  title?: string;
  /** 5 where absent */
  maxChannel?: number;
  /**
   * True where absent. With false the driver type is shown as plain text.
   */
  canModifyDriverType?: boolean;
  /**
   * Shows the channel as plain text and leaves out the auto-detect switch, even if the profile has
   * a value for it.
   */
  disableModifyChannel?: boolean;
  /** Hears of a profile that differs from the one handed in. Until it gives true the dialog stays, with what was chosen. */
  saveCb?(profile: DriverProfile): Promise<boolean>;
}

export interface LightProfileDialogHandle {
  show(request: LightProfileRequest): void;
  hide(): void;
}

/**
 * Applied with ||, so a maxChannel of 0 also gives 5 channels.
 */
const MOST_CHANNELS = 5;

const Line = ({label, children}: {label: string; children: ReactNode}) => (
  <View style={styles.line}>
    <Text kind="small" color="soft" style={styles.label}>
      {label}
    </Text>
    <View style={styles.value}>{children}</View>
  </View>
);

interface ChoiceProps {
  label: string;
  placeholder?: string;
  value?: number | string;
  options: PickerOption[];
  onChange(value: number | string): void;
}

/**
 * The label stands in for a missing placeholder. A change without an option is dropped, so
 * onChange gets a real value.
 */
const Choice = ({label, placeholder = label, value, options, onChange}: ChoiceProps) => (
  <Line label={label}>
    <EasyCustomPicker
      label={label}
      options={options}
      itemValue={value}
      fieldPlaceholderText={placeholder}
      onChange={(option) => option && onChange(option.value)}
    />
  </Line>
);

/** How the driver of a lamp is set up. It only edits: whoever opens it has read the profile, and writes it. */
export const LightProfileDialog = ({ref}: {ref?: Ref<LightProfileDialogHandle>}) => {
  // Undefined means closed. Comparisons are by identity, so each opening should come with its own
  // object.
  const [request, setRequest] = useState<LightProfileRequest>();
  const [profile, setProfile] = useState<DriverProfile>({});
  /** whose profile is being written */
  const [saving, setSaving] = useState<LightProfileRequest>();
  const hide = () => setRequest(undefined);
  // This hook has to run before the early return below. Otherwise the parent would have no show to
  // call while the dialog is closed, and the hook order would change between renders.
  useImperativeHandle(ref, () => ({
    show(next) {
      setRequest(next);
      // The draft is replaced at each opening, so edits that were left without saving do not come
      // back.
      setProfile(next.profile ?? {});
    },
    hide,
  }));
  if (!request) return null;

  const {title = 'Profile', maxChannel, canModifyDriverType = true, disableModifyChannel = false, saveCb} = request;
  // Merges into the latest draft rather than the one of this render, so two changes in quick
  // succession both count. A Modbus row may change two fields at once.
  const change = (changes: Partial<DriverProfile>) => setProfile((before) => ({...before, ...changes}));
  // While detection is on, channel and driver type are locked and shown as text.
  const isDetecting = profile.autoDetect === 1;

  const save = async () => {
    // Completeness is checked before sameness, so an incomplete Modbus profile is reported even
    // when nothing was changed.
    const missing = missingIn(profile);
    if (missing) return say(`${missing} ${t('CanNotBeEmpty')}`);
    // An unchanged profile closes the dialog without calling saveCb. A request without a profile
    // is compared with an empty one.
    if (sameValue(profile, request.profile ?? {})) return hide();
    // Remembers which request is being written rather than a plain flag, so the button is busy
    // only while that same request is shown.
    setSaving(request);
    // Without a saveCb the result is undefined, which closes the dialog like a success. Only false
    // keeps it open, with the draft untouched for another try.
    const isSaved = await saveCb?.(profile);
    setSaving(undefined);
    // Meanwhile it may be about another lamp.
    if (isSaved !== false) setRequest((now) => (now === request ? undefined : now));
  };

  return (
    <Dialog
      visible
      ignoresBack
      title={title}
      onClose={hide}
      button={{label: t('Confirm'), onPress: () => void save(), busy: saving === request}}
    >
      {profile.powerUpLevel !== undefined && (
        <Choice
          label={t('PowerUpLevel')}
          placeholder={t('Brightness')}
          value={profile.powerUpLevel}
          options={powerUpLevels()}
          onChange={(value) => change({powerUpLevel: Number(value)})}
        />
      )}
      {profile.autoDetect !== undefined && !disableModifyChannel && (
        <Line label={t('AutoDetect')}>
          <Switch label={t('AutoDetect')} value={isDetecting} onChange={(isOn) => change({autoDetect: isOn ? 1 : 0})} />
        </Line>
      )}
      {profile.channel !== undefined &&
        (isDetecting || disableModifyChannel ? (
          <Line label={t('Channel')}>
            <Text color="hint">{profile.channel}</Text>
          </Line>
        ) : (
          <Choice
            label={t('Channel')}
            value={profile.channel}
            options={channels(maxChannel || MOST_CHANNELS)}
            onChange={(value) => change({channel: Number(value)})}
          />
        ))}
      {profile.driverType !== undefined &&
        (canModifyDriverType && !isDetecting ? (
          <Choice
            label={t('driverType')}
            value={profile.driverType}
            options={driverTypes(profile)}
            onChange={(value) => change({driverType: Number(value)})}
          />
        ) : (
          <Line label={t('driverType')}>
            <Text color="hint">{driverTypeLabel(profile)}</Text>
          </Line>
        ))}
      {isModbus(profile) &&
        modbusRows(profile).map((row) => (
          <Choice key={row.label} {...row} onChange={(value) => change(row.change(value))} />
        ))}
    </Dialog>
  );
};

/**
 * Label and value share the width two to three, which keeps the values of different rows in one
 * column.
 */
const styles = StyleSheet.create({
  line: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 48},
  label: {flex: 2},
  value: {flex: 3, alignItems: 'stretch'},
});
