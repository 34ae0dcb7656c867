/*
 * Shows the current choice in a pressable field and lists the options in a modal window placed
 * next to it. Opening measures the field and puts the list below or above it; choosing a row
 * stores the pick, closes the window and then tells the owner. The field shows that pick until the
 * owner's `itemValue` changes, while the mark in the list follows `itemValue` itself. Options may
 * be plain strings and numbers or objects, and three small helpers hide the difference.
 */
import {type ReactNode, useRef, useState} from 'react';
import {
  ScrollView,
  type ScrollViewProps,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import type {PictureName} from '../../images/pictures';
import {colors, radius, size, space} from '../theme';
import {Icon} from './Icon';
import {Picture} from './Picture';
import {Press, TouchArea} from './Press';
import {breakable, FittingText, Text} from './Text';
import {useSystemBars} from './Uncovered';
import {useOpenBeside} from './useOpenBeside';
import {Window} from './Window';

export interface PickerOption {
  label: string;
  value: string | number;
  /** before the label in the list, instead of it in the field */
  image?: PictureName;
}

type Plain = string | number;

/**
 * Given to the header and footer renderers, so that what they draw can steer the picker.
 */
interface PickerTools<O> {
  getLabel: (option: O) => string;
  open: () => void;
  close: () => void;
  /** back to the option of `itemValue`, which is reported */
  clear: () => void;
}

interface EasyCustomPickerProps<O extends Plain | PickerOption> {
  /** what is chosen here, for screen readers */
  label?: string;
  options?: readonly O[];
  /**
   * Compared strictly with the options' values: the string '1' does not find the number 1.
   */
  itemValue?: Plain;
  /** It shows `itemValue` alone: a pick that its owner has refused must not stand there. */
  showsValueOnly?: boolean;
  /**
   * Gets the whole option, not its value. It gets undefined when `clear` is called while no option
   * matches `itemValue`.
   */
  onChange?: (option: O | undefined) => void;
  fieldPlaceholderText?: string;
  /**
   * Stands before the choice, and is left out while the placeholder shows.
   */
  fieldIndiText?: string;
  fieldExtraRightComponent?: ReactNode;
  styleFieldContainer?: StyleProp<ViewStyle>;
  styleFieldPlaceholderText?: StyleProp<TextStyle>;
  styleFieldIndiText?: StyleProp<TextStyle>;
  styleFieldLabel?: StyleProp<TextStyle>;
  styleFieldImage?: StyleProp<ViewStyle>;
  styleOptionContainer?: StyleProp<ViewStyle>;
  styleOptionLabel?: StyleProp<TextStyle>;
  /**
   * Replaces `styleOptionContainer` on the active row instead of adding to it; the label styles
   * work the same way.
   */
  styleOptionActiveContainer?: StyleProp<ViewStyle>;
  styleOptionActiveLabel?: StyleProp<TextStyle>;
  styleOptionImage?: StyleProp<ViewStyle>;
  styleModalBackdrop?: StyleProp<ViewStyle>;
  /**
   * Applied after the computed place, so a position or height given here wins over the measured
   * one.
   */
  styleModalContainer?: StyleProp<ViewStyle>;
  renderHeader?: (tools: PickerTools<O>) => ReactNode;
  renderFooter?: (tools: PickerTools<O>) => ReactNode;
  /**
   * Spread last onto the list: an `onFocus` in here replaces the one that leads the keyboard to
   * the choice.
   */
  scrollViewProps?: ScrollViewProps;
}

/** points between the list and the edge of the window */
const EDGE = 30;
/** A server's address, say, may not fit into one. */
const LINES = 3;

const resizeModes = ['auto', 'fill', 'contain', 'cover', 'none'].map((value) => ({label: value.toUpperCase(), value}));

const labelOf = (option: Plain | PickerOption) => (typeof option === 'object' ? option.label : String(option));
const valueIn = (option: Plain | PickerOption) => (typeof option === 'object' ? option.value : option);
const imageOf = (option: Plain | PickerOption) => (typeof option === 'object' ? option.image : undefined);

/** A field that shows the choice, and opens the list of options. */
export const EasyCustomPicker = <O extends Plain | PickerOption = PickerOption>(props: EasyCustomPickerProps<O>) => {
  // Without an `itemValue` the constant default stands in. It matches none of the default options,
  // so the placeholder shows at first, and as it never changes, a pick then stays.
  const {options = resizeModes as unknown as readonly O[], itemValue = 'one item.value in options', onChange} = props;
  const {fieldPlaceholderText = 'Pick an item...', fieldIndiText} = props;
  // Only undefined brings the chevron; null leaves the right end bare.
  const {fieldExtraRightComponent = <Icon name="chevron-down" />} = props;
  const window = useWindowDimensions();
  const bars = useSystemBars();
  const [isOpen, setOpen] = useOpenBeside();
  // The owner may leave a pick aside; it stands until `itemValue` changes, and does not come back with an old value.
  const [pick, setPick] = useState<{option: O | undefined; over: Plain}>();
  // Set while rendering, so React renders again before an outdated pick reaches the screen. Say b
  // was picked over a: once `itemValue` becomes c the pick is dropped, and a later return to a
  // shows a, not b.
  if (pick && pick.over !== itemValue) setPick(undefined);

  // Where several options have the same value, the first one counts.
  const current = options.find((option) => valueIn(option) === itemValue);
  // Tests the pick, not its option: after a clear the option may be undefined, and then the
  // placeholder shows.
  const selected = pick && !props.showsValueOnly ? pick.option : current;
  const field = useRef<View>(null);
  // The row that gets the focus on entering: the active one, or the top row where none matches.
  const first = useRef<View>(null);
  const isEntered = useRef(false);
  const [place, setPlace] = useState<ViewStyle>();
  // The measurement arrives in a callback. Until then the list stands where it was last time, or,
  // at the first opening, in the middle of the backdrop.
  const open = () => {
    isEntered.current = false;
    setOpen(true);
    // Below the field, or above it where there is more room.
    field.current?.measureInWindow((left, y, width, height) => {
      // Room on either side of the field. In a window 800 high without a bottom bar, a field at y
      // 600 that is 50 high has 570 above and 120 below.
      const [above, below] = [y - EDGE, window.height - y - height - Math.max(EDGE, bars.bottom)];
      // Below wins if all rows fit there at their least height, or if it has no less room than
      // above. With that 570 and 120, and rows of 50, two options need 100 and open below; ten
      // need 500 and open above.
      const isBelow = below >= Math.min(options.length * size.field, above);
      setPlace({
        position: 'absolute',
        left,
        minWidth: width,
        maxWidth: window.width - bars.right - left - space.m,
        ...(isBelow ? {top: y + height, maxHeight: below} : {bottom: window.height - y, maxHeight: above}),
      });
    });
  };
  // Leaves the pick alone and reports nothing, so leaving the window by the backdrop changes no
  // choice.
  const close = () => setOpen(false);
  /** The window gives the keyboard to whatever comes first in it, where the choice may be far away. */
  const enter = () => {
    // Focusing the row sets off `onFocus` again, as does each later move between rows. Without the
    // flag the keyboard would be pulled back to the choice each time; `open` resets it. The
    // timeout lets the current focus event finish first.
    if (!isEntered.current) setTimeout(() => first.current?.focus());
    isEntered.current = true;
  };
  // `over` keeps the value from before the report. An owner that accepts the pick changes
  // `itemValue`, which ends the pick and lets the matching option take its place. Choosing the
  // active row again is reported too.
  const choose = (option: O | undefined) => {
    setPick({option, over: itemValue});
    close();
    onChange?.(option);
  };
  // Its window would only darken the page.
  const isEmpty = !options.length && !props.renderHeader && !props.renderFooter;
  // `clear` goes through `choose`, so it also closes the window and calls `onChange`.
  const tools = {getLabel: labelOf, open, close, clear: () => choose(current)};
  const image = selected !== undefined ? imageOf(selected) : undefined;
  // Compared with undefined, not tested for truth: 0 and an empty string are choices as well.
  const spoken = selected === undefined ? fieldPlaceholderText : labelOf(selected);

  return (
    <>
      <Press
        ref={field}
        // Until something is chosen, the field itself may show what it is for.
        label={[...new Set([props.label, spoken])].filter(Boolean).join(', ')}
        aria-expanded={isOpen}
        disabled={isEmpty}
        onPress={tools.open}
        style={[styles.field, props.styleFieldContainer, isEmpty && styles.empty]}
      >
        <View style={styles.choice}>
          {selected === undefined ? (
            <Text color="hint" numberOfLines={LINES} style={props.styleFieldPlaceholderText}>
              {fieldPlaceholderText}
            </Text>
          ) : (
            <>
              {!!fieldIndiText && <Text style={props.styleFieldIndiText}>{fieldIndiText}</Text>}
              {image ? (
                <Picture name={image} width={30} height={30} style={props.styleFieldImage} />
              ) : (
                <FittingText
                  kind="body"
                  smaller="small"
                  numberOfLines={LINES}
                  style={[styles.label, props.styleFieldLabel]}
                >
                  {breakable(labelOf(selected))}
                </FittingText>
              )}
            </>
          )}
        </View>
        {fieldExtraRightComponent}
      </Press>
      <Window
        aria-label={props.label ?? fieldPlaceholderText}
        animationType="fade"
        visible={isOpen && !isEmpty}
        onRequestClose={close}
      >
        <TouchArea onPress={close} style={[styles.backdrop, props.styleModalBackdrop]}>
          <View style={[styles.window, {maxHeight: window.height - 2 * EDGE}, place, props.styleModalContainer]}>
            {props.renderHeader?.(tools)}
            <ScrollView role="radiogroup" aria-label={props.label} onFocus={enter} {...props.scrollViewProps}>
              {options.map((option, index) => {
                // Goes by `current`, not `selected`: a pick that the owner has not taken over
                // shows in the field but is not marked here.
                const active = option === current;
                const picture = imageOf(option);
                return (
                  <Press
                    // biome-ignore lint/suspicious/noArrayIndexKey: options may repeat, and the rows keep no state
                    key={index}
                    ref={active || (!current && !index) ? first : undefined}
                    role="radio"
                    label={labelOf(option)}
                    aria-checked={active}
                    onPress={() => choose(option)}
                    style={[
                      styles.option,
                      active ? styles.active : index > 0 && styles.line,
                      active ? props.styleOptionActiveContainer : props.styleOptionContainer,
                    ]}
                  >
                    {picture && <Picture name={picture} width={30} height={30} style={props.styleOptionImage} />}
                    <Text
                      numberOfLines={LINES}
                      color={active ? 'on' : 'ink'}
                      style={[styles.label, active ? props.styleOptionActiveLabel : props.styleOptionLabel]}
                    >
                      {breakable(labelOf(option))}
                    </Text>
                  </Press>
                );
              })}
            </ScrollView>
            {props.renderFooter?.(tools)}
          </View>
        </TouchArea>
      </Window>
    </>
  );
};

/**
 * `as const` keeps the literal types that style properties ask for; as plain strings they would
 * not type-check once spread.
 */
const row = {flexDirection: 'row', alignItems: 'center'} as const;

/**
 * `overflow: 'hidden'` on the window clips the rows to its round corners, and `flexShrink` lets
 * long labels wrap instead of pushing their neighbours out.
 */
const styles = StyleSheet.create({
  field: {
    ...row,
    justifyContent: 'space-between',
    gap: space.s,
    minHeight: size.field,
    paddingLeft: space.l,
    paddingRight: space.m,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.card,
    backgroundColor: colors.surface,
  },
  empty: {opacity: 0.5},
  // What does not fit beside the name of the field stands below it.
  choice: {...row, flexWrap: 'wrap', flex: 1, minWidth: 0},
  label: {flexShrink: 1},
  backdrop: {flex: 1, justifyContent: 'center', paddingHorizontal: 20, backgroundColor: colors.backdrop},
  window: {borderRadius: radius.card, backgroundColor: colors.surface, overflow: 'hidden'},
  option: {...row, justifyContent: 'flex-start', gap: 10, minHeight: size.field, paddingHorizontal: space.l},
  active: {backgroundColor: colors.socket},
  line: {borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line},
});
