/*
 * Shows an icon button and, on a press, a list of actions in a window of its own just below it. A
 * press first measures where the button stands, stores that place and then opens the window, so
 * the list is laid out from fresh coordinates. Choosing an item, pressing beside the list or a
 * close request from the window all go through the same closing step; an item's action runs after
 * it.
 */
import {useRef, useState} from 'react';
import {StyleSheet, useWindowDimensions, View} from 'react-native';
import {colors, margin, radius, shadow, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {IconButton} from './IconButton';
import {Press, TouchArea} from './Press';
import {Text, useTypeScale} from './Text';
import {useSystemBars} from './Uncovered';
import {useOpenBeside} from './useOpenBeside';
import {Window} from './Window';

interface MenuProps {
  icon?: IconName;
  /** what the menu is for */
  label: string;
  /**
   * `text` also serves as the React key, so it has to differ between the items of one menu.
   */
  items: readonly {text: string; icon?: IconName; onPress: () => void}[];
}

/** in usual type; large words want more */
const WIDTH = 200;
const ROW = 45;

/** An icon button with a short menu that drops down below it. */
export const Menu = ({icon = 'dots-horizontal', label, items}: MenuProps) => {
  const button = useRef<View>(null);
  const window = useWindowDimensions();
  const {left, right} = useSystemBars();
  // Grows with the type but stays within the page margins: at scale 1.5 it wants 300, at scale 2
  // it wants 400, and a narrow window cuts that to what is left. Scales below 1 keep 200.
  const menuWidth = Math.min(WIDTH * Math.max(1, useTypeScale()), window.width - left - right - 2 * margin.page);
  const [isOpen, setOpen] = useOpenBeside();
  const [place, setPlace] = useState({left: 0, top: 0});
  const close = () => setOpen(false);
  const open = () =>
    button.current?.measureInWindow((x, y, _, height) => {
      // Starts at the button's left edge unless the menu would pass the right margin. With a
      // window of 360, a menu of 200, a margin of 16 and no bar, a button at 310 gives 144.
      setPlace({left: Math.min(x, window.width - right - menuWidth - margin.page), top: y + height});
      setOpen(true);
    });
  return (
    <View ref={button} collapsable={false}>
      <IconButton icon={icon} label={label} color="barText" onPress={open} />
      <Window aria-label={label} animationType="none" visible={isOpen} onRequestClose={close}>
        <TouchArea onPress={close} style={styles.page}>
          <View role="menu" aria-label={label} style={[styles.menu, place, {width: menuWidth}]}>
            {items.map(({text, icon: sign, onPress}, index) => (
              <Press
                key={text}
                role="menuitem"
                label={text}
                onPress={() => {
                  close();
                  // A window that goes gives the focus back, which the next one may want.
                  setTimeout(onPress);
                }}
                style={[styles.item, index > 0 && styles.line]}
              >
                {sign && <Icon name={sign} size={size.iconSmall} />}
                <Text style={styles.words}>{text}</Text>
              </Press>
            ))}
          </View>
        </TouchArea>
      </Window>
    </View>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1},
  menu: {
    position: 'absolute',
    borderRadius: radius.card,
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    // Dark cards cast no shadow on a dark ground.
    borderColor: colors.menuEdge,
    boxShadow: shadow.toast,
    overflow: 'hidden',
  },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: space.m,
    minHeight: ROW,
    paddingHorizontal: space.l,
    paddingVertical: space.xs,
  },
  words: {flex: 1},
  line: {borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line},
});
