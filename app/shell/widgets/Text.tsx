import {createContext, useContext, useState} from 'react';
import {
  Text as NativeText,
  type TextProps as NativeTextProps,
  type StyleProp,
  type TextStyle,
  useWindowDimensions,
} from 'react-native';
import {type ColorName, colors, largeType, type TypeName, type} from '../theme';

/** Stands in for the phone's own setting, to look at pages in large type where the system has no such setting. */
export const TypeScale = createContext<number | undefined>(undefined);

/** How much larger than usual the user wants to read. */
export const useTypeScale = (): number => {
  const {fontScale} = useWindowDimensions();
  return useContext(TypeScale) ?? fontScale;
};

/** So large that words need room of their own. */
export const useLargeType = (): boolean => useTypeScale() >= largeType;

const capped: readonly TypeName[] = ['homeChosen', 'home', 'tab'];
const capOf = (kind: TypeName) => (capped.includes(kind) ? largeType : undefined);

/** The style of a type, in the size that `TypeScale` asks for. */
export const useTypeStyle = (kind: TypeName, most: number | null = capOf(kind) ?? null): TextStyle => {
  const scale = useContext(TypeScale);
  const base: TextStyle = type[kind];
  if (!scale || scale === 1) return base;
  const by = Math.min(scale, most ?? scale);
  return {...base, fontSize: (base.fontSize ?? 0) * by, lineHeight: (base.lineHeight ?? 0) * by};
};

export interface TextProps extends Omit<NativeTextProps, 'style'> {
  kind?: TypeName;
  color?: ColorName;
  align?: 'left' | 'center' | 'right';
  style?: StyleProp<TextStyle>;
}

export const Text = ({kind = 'body', color = 'ink', align, style, ...rest}: TextProps) => {
  const {maxFontSizeMultiplier: most = capOf(kind)} = rest;
  return (
    <NativeText
      {...rest}
      maxFontSizeMultiplier={most}
      style={[useTypeStyle(kind, most), {color: colors[color], textAlign: align}, style]}
    />
  );
};

/** A MAC that is too long for its line goes on with the next byte, an address with its next part. */
export const breakable = (name: string) => name.replace(/[:./@](?=\w)/g, '$&\u200B');

interface FittingTextProps extends Omit<TextProps, 'children'> {
  kind: TypeName;
  /** the type of several lines */
  smaller: TypeName;
  /** takes the place of the words then */
  short?: string;
  children: string;
}

/** Takes a smaller type and further lines where it does not fit into one. */
export const FittingText = ({kind, smaller, short, children, ...rest}: FittingTextProps) => {
  const scale = useTypeScale();
  const line = type[kind].lineHeight * Math.min(scale, rest.maxFontSizeMultiplier ?? Number.POSITIVE_INFINITY);
  // A turn of the phone gives it another width.
  const now = `${useWindowDimensions().width} ${scale} ${children}`;
  const [long, setLong] = useState<string>();
  const isLong = long === now;
  return (
    <Text
      {...rest}
      kind={isLong ? smaller : kind}
      onLayout={({nativeEvent}) => nativeEvent.layout.height > line * 1.5 && setLong(now)}
    >
      {(isLong && short) || children}
    </Text>
  );
};
