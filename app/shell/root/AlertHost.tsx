/*
 * Keeps a queue of alerts and draws the first of it as a dialog in a window of its own. While
 * mounted it is registered as the host of `alerts`, which hands over each alert through a
 * callback; closing one takes it off the front, and the next drawing shows the one behind it.
 */
import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {alerts} from '../../platform/alerts';
import type {AlertButton, ShownAlert} from '../../platform/alerts/types';
import {colors, radius, space} from '../theme';
import {Button, breakable, Text, Window} from '../widgets';

/** Draws alerts where the system has none of its own, one after the other. */
export const AlertHost = () => {
  const [waiting, setWaiting] = useState<readonly ShownAlert[]>([]);
  // What `host` returns serves as the cleanup of the effect. The updater form appends to the
  // newest queue, though the callback was made at the first drawing.
  useEffect(() => alerts.host((alert) => setWaiting((before) => [...before, alert])), []);

  const [alert] = waiting;
  if (!alert) return null;
  const close = (button?: AlertButton) => {
    // The alert leaves the queue before its handler runs, so an alert that the handler opens is
    // added behind those still waiting.
    setWaiting((before) => before.slice(1));
    button?.onPress?.();
  };
  // An alert without buttons, or with an empty list, gets a lone OK, or one that is not cancelable
  // could not be closed.
  const buttons = alert.buttons?.length ? alert.buttons : [{text: t('OK')}];
  return (
    <Window aria-label={alert.title} animationType="fade" visible onRequestClose={() => alert.cancelable && close()}>
      <View style={styles.backdrop}>
        <View role="alertdialog" aria-label={alert.title} style={styles.window}>
          {/* In large type it may be longer than the window, and the buttons stay. */}
          <ScrollView style={styles.words} contentContainerStyle={styles.inside}>
            <Text kind="dialogTitle" role="heading">
              {breakable(alert.title)}
            </Text>
            {!!alert.message && <Text>{breakable(alert.message)}</Text>}
          </ScrollView>
          <View style={styles.buttons}>
            {buttons.map((button) => (
              <Button key={button.text} kind="plain" label={button.text} onPress={() => close(button)} />
            ))}
          </View>
        </View>
      </View>
    </Window>
  );
};

const styles = StyleSheet.create({
  backdrop: {
    flex: 1,
    justifyContent: 'center',
    alignItems: 'center',
    padding: space.xl,
    backgroundColor: colors.backdrop,
  },
  window: {
    flexShrink: 1,
    width: '100%',
    maxWidth: 420,
    padding: space.xl,
    paddingBottom: space.m,
    gap: space.m,
    borderRadius: radius.dialog,
    backgroundColor: colors.surface,
  },
  words: {flexGrow: 0, flexShrink: 1},
  inside: {gap: space.m},
  buttons: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end'},
});
