import {type ReactNode, type Ref, useState} from 'react';
import {StyleSheet, TextInput, type TextInputProps, View, type ViewStyle} from 'react-native';
import {t} from '../../configs/t';
import {colors, largeType, radius, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {FittingText, Text, useTypeScale, useTypeStyle} from './Text';
import {useTyping} from './Uncovered';

export interface FieldProps extends Omit<TextInputProps, 'style' | 'placeholderTextColor'> {
  /** what is asked for; shown while the field is empty, unless there is another `placeholder` */
  label: string;
  /** The last check refused it, and why. It stays so until the text is changed. */
  refused?: string | boolean;
  /** a word in place of the hint where that takes more than one line: the field stays as low as it is */
  short?: string;
  icon?: IconName;
  /** at the right end: an icon button, a plain button, a unit */
  right?: ReactNode;
  inputRef?: Ref<TextInput>;
  style?: ViewStyle;
}

/** Words that get less than this, in usual type, send a button with words below them. */
const LEAST_WORDS = 110;
const LEAST_SHORT = 60;
/** Below this width the icon leaves the field to the words; a button at the right end wants room too. */
const roomForIcon = 230;
const roomForBoth = 300;

export const Field = (props: FieldProps) => {
  const {label, placeholder = label, refused, short, icon, right, inputRef, style, ...input} = props;
  const [focused, setFocused] = useState(false);
  const [width, setWidth] = useState(roomForBoth);
  const [typed, setTyped] = useState(input.defaultValue);
  const beginTyping = useTyping();
  const wordsWidth = LEAST_WORDS * useTypeScale();
  const flexBasis = short ? LEAST_SHORT : wordsWidth;
  const {onFocus, onBlur, onChangeText, editable = true, multiline, value = typed, maxLength} = input;
  const border = refused ? styles.refused : focused ? styles.focused : undefined;
  return (
    <View
      onLayout={({nativeEvent}) => setWidth(nativeEvent.layout.width)}
      style={[styles.field, border, !editable && styles.locked, style]}
    >
      {icon && width >= (right ? roomForBoth : roomForIcon) && <Icon name={icon} color="soft" />}
      <View style={[styles.words, {flexBasis}]}>
        {/* A single line of input cannot wrap what stands in it. */}
        {!multiline && !value && !!placeholder && (
          <View aria-hidden style={[styles.hint, !!short && styles.oneLine]}>
            <FittingText
              kind="body"
              smaller="small"
              short={short}
              color="hint"
              maxFontSizeMultiplier={short ? largeType : undefined}
            >
              {placeholder}
            </FittingText>
          </View>
        )}
        <TextInput
          ref={inputRef}
          {...input}
          // A phone would cut off what is longer already.
          maxLength={maxLength && Math.max(maxLength, value?.length ?? 0)}
          aria-label={label}
          aria-disabled={!editable || undefined}
          {...(refused && {'aria-invalid': true})}
          placeholder={multiline ? placeholder : undefined}
          placeholderTextColor={colors.hint}
          onChangeText={(text) => {
            setTyped(text);
            onChangeText?.(text);
          }}
          onFocus={(event) => {
            setFocused(true);
            beginTyping();
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[useTypeStyle('body'), styles.input, multiline ? styles.lines : StyleSheet.absoluteFill]}
        />
      </View>
      {refused && <Icon name="alert-circle" color="failureText" />}
      {!!right && <View style={styles.right}>{right}</View>}
      {typeof refused === 'string' && !!refused && (
        <Text kind="second" color="failureText" aria-live="polite" style={styles.reason}>
          {refused}
        </Text>
      )}
    </View>
  );
};

interface SearchFieldProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** the scan button, where a page has one */
  right?: ReactNode;
}

export const SearchField = ({label, value, onChange, right}: SearchFieldProps) => (
  <Field
    label={label}
    short={t('Search')}
    value={value}
    onChangeText={onChange}
    icon="magnify"
    right={right}
    autoCapitalize="none"
    autoCorrect={false}
    returnKeyType="search"
    style={styles.search}
  />
);

const styles = StyleSheet.create({
  // The padding makes up for the wider border, so that nothing moves when the focus comes.
  field: {
    minHeight: size.field,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.s,
    paddingLeft: space.l,
    paddingRight: space.m,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.card,
    backgroundColor: colors.surface,
  },
  focused: {borderWidth: 2, borderColor: colors.ink, paddingLeft: space.l - 1, paddingRight: space.m - 1},
  refused: {
    borderWidth: 2,
    borderColor: colors.failureText,
    paddingLeft: space.l - 1,
    paddingRight: space.m - 1,
  },
  reason: {width: '100%', paddingBottom: space.s},
  locked: {backgroundColor: colors.inset},
  words: {flexGrow: 1, flexShrink: 1, minWidth: 0, minHeight: size.touch, justifyContent: 'center'},
  right: {marginLeft: 'auto'},
  hint: {pointerEvents: 'none'},
  oneLine: {...StyleSheet.absoluteFill, justifyContent: 'center', overflow: 'hidden'},
  input: {
    minHeight: size.touch,
    paddingVertical: 0,
    color: colors.ink,
    outlineStyle: 'none' as 'solid',
    lineHeight: undefined,
  },
  lines: {paddingVertical: space.s, textAlignVertical: 'top'},
  search: {flex: 1},
});
