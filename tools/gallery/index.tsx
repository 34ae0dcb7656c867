// Every shared widget in every state, on one page: open the development build with "?gallery". "&locale=ru-RU" chooses
// the language, "&type=1.5" the size of the type.

import {registerRootComponent} from 'expo';
import {type ComponentType, type ReactNode, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {config} from '../../app/configs/config';
import {putInUse} from '../../app/configs/inUse';
import {t} from '../../app/configs/t';
import {type LocaleCode, loadLanguage, localeCodes} from '../../app/i18n';
import {margin, space} from '../../app/shell/theme';
import {ToastHost} from '../../app/shell/toasts/ToastHost';
import {Button, Screen, Text, TypeScale} from '../../app/shell/widgets';
import {controls} from './controls';
import {lists} from './lists';
import {overlays} from './overlays';
import {DrawerGallery, RouteGallery} from './routes';
import {scenes} from './scenes';
import {StringGallery} from './strings';

/**
 * Where there is no `location`, as on a phone, the search is undefined and the parameters are
 * empty, so each `get` gives null and the defaults below apply.
 */
const parameters = new URLSearchParams(globalThis.location?.search);
putInUse({locale: parameters.get('locale') || config.locale});

const Section = ({title, children}: {title: string; children: ReactNode}) => (
  <View style={styles.section}>
    <Text kind="smallStrong" color="barSoft" role="heading">
      {title}
    </Text>
    {children}
  </View>
);

/**
 * Holds the language and the type size for the parts below. The type button goes up by 0.5 and
 * falls back to 1 once 2 is reached: 1, 1.5, 2, 1.
 */
const Gallery = () => {
  const [locale, setLocale] = useState(config.locale);
  const [scale, setScale] = useState(Number(parameters.get('type')) || 1);
  // Runs in the render itself, before the children draw, so their `t` calls already speak the new
  // language. The `key` on the scroll view then mounts the parts afresh, which also resets their
  // own state.
  putInUse({locale});
  // The last language wraps round to the first. A locale outside the list has index -1, and -1 + 1
  // = 0 gives the first one too.
  const next = localeCodes[(localeCodes.indexOf(locale as LocaleCode) + 1) % localeCodes.length] ?? 'en-US';
  return (
    <TypeScale.Provider value={scale}>
      <Screen title={t('Objects')} right={{text: locale, onPress: () => setLocale(next)}}>
        <ScrollView key={locale} contentContainerStyle={styles.page}>
          <Button kind="smallOnWall" label={`× ${scale}`} onPress={() => setScale(scale >= 2 ? 1 : scale + 0.5)} />
          {Object.entries({...controls, ...lists, ...overlays, ...scenes}).map(([title, Part]) => (
            <Section key={title} title={title}>
              <Part />
            </Section>
          ))}
        </ScrollView>
      </Screen>
      <ToastHost />
    </TypeScale.Provider>
  );
};

const galleries: Record<string, ComponentType | undefined> = {
  routes: RouteGallery,
  drawer: DrawerGallery,
  strings: StringGallery,
};

/**
 * Loads the languages before the first draw, because `Gallery` switches between them without
 * waiting. If one fails to load, the promise rejects and no page is registered.
 */
export async function showGallery() {
  await Promise.all(localeCodes.map(loadLanguage));
  registerRootComponent(galleries[parameters.get('gallery') ?? ''] ?? Gallery);
}

const styles = StyleSheet.create({
  page: {padding: margin.page, paddingBottom: space.xxl, gap: space.xl},
  section: {gap: space.s},
});
