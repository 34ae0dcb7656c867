// What the members of a thread have written to each other, the newest first.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useActions} from '../../../cloud/actions';
import {dateOf} from '../../../cloud/services/p2pService';
import {t} from '../../../configs/t';
import type {PeerMessage} from '../../../platform/peerNode/types';
import {colors, margin, radius, space} from '../../../shell/theme';
import {Field, IconButton, List, Screen, Text} from '../../../shell/widgets';
import {outcome} from '../../../store/outcome';
import {getDate, getTime} from '../../../utils/dates';
import {type ThreadPage, threadOf} from '../threads/page';
import {useListing} from '../threads/useListing';

const EVERY_MS = 1000;
const HINT = 'command send';

const Bubble = ({message: {user, body, date}, isOwn}: {message: PeerMessage; isOwn: boolean}) => {
  // Date and time are both made from this one number, so they cannot belong to different moments.
  const ms = dateOf({date});
  return (
    <View style={[styles.message, isOwn && styles.own]}>
      <View style={styles.head}>
        <Text kind="second" color="barSoft">
          {user.name}
        </Text>
        <Text kind="second" color="barSoft">{`${getDate(ms)} ${getTime(ms)}`}</Text>
      </View>
      <View style={[styles.bubble, isOwn && styles.ownBubble]}>
        <Text selectable>{body}</Text>
      </View>
    </View>
  );
};

/** A message that could not be sent comes back, unless the next one has been begun. */
const Input = ({thread, onSent}: {thread: string; onSent(): void}) => {
  // The text lives here and not in the page, so typing does not redraw the list of messages.
  const actions = useActions();
  const [text, setText] = useState('');
  const [isRefused, setRefused] = useState(false);
  // Empties the field before the message is under way, so that the next one can be typed
  // meanwhile. Both the key of the keyboard and the button come here.
  const send = async () => {
    const body = text.trim();
    setText('');
    setRefused(false);
    try {
      // `outcome` makes the action something to wait for; a failure lands in the catch below, and
      // `onSent` is then not called.
      await outcome(actions.textileMessagesAdd, {thread, body});
      // Lists at once, so the writer sees the new message without waiting for the next round.
      onSent();
    } catch {
      // Looks at what the field holds by now, not at what it held when sending began. After
      // "hello" has failed, an empty field gets "hello" back, while a field with "wor" in it keeps
      // "wor".
      setText((typed) => typed || body);
      setRefused(true);
    }
  };
  return (
    <View style={styles.input}>
      <Field
        label={HINT}
        value={text}
        refused={isRefused}
        onChangeText={(typed) => {
          // Only blanks at the beginning go while typing. One at the end has to stay, or "a b"
          // could not be typed; `send` cuts it off later.
          setText(typed.trimStart());
          setRefused(false);
        }}
        returnKeyType="send"
        submitBehavior="submit"
        onSubmitEditing={send}
        style={styles.field}
      />
      <IconButton kind="filled" icon="send" label={t('Send')} onPress={send} />
    </View>
  );
};

export const LayoutComponent = ({navigation, route}: ThreadPage) => {
  // A message is drawn as the phone's own when `initiator` includes the name of its writer.
  const {id, initiator} = threadOf(route);
  const actions = useActions();
  // `refresh` is handed to the input, so a sent message and the regular rounds go through the same
  // listing. While there are no `items` the list gets an empty array, and `faces` tells it what
  // else to show.
  const {items, refresh, faces} = useListing(async () => {
    const listed = await outcome(actions.textileMessagesList, {thread: id});
    return listed.items;
  }, EVERY_MS);
  return (
    <Screen title={t('Chat/log ')} onBack={navigation.goBack}>
      <Input thread={id} onSent={refresh} />
      <List
        underTabBar
        items={items ?? []}
        keyOf={({block}) => block}
        draw={(message) => <Bubble message={message} isOwn={initiator.includes(message.user.name)} />}
        {...faces}
        empty={{title: `${t('Chats')}: 0`}}
      />
    </Screen>
  );
};

/**
 * The styles for own messages come after the common ones in each array, so they win: the message
 * goes to the right and its bubble gets another colour.
 */
const styles = StyleSheet.create({
  input: {flexDirection: 'row', gap: space.s, padding: margin.page},
  field: {flex: 1},
  message: {alignSelf: 'flex-start', alignItems: 'flex-start', maxWidth: '85%', gap: space.xs},
  own: {alignSelf: 'flex-end', alignItems: 'flex-end'},
  head: {flexDirection: 'row', flexWrap: 'wrap', columnGap: space.m},
  bubble: {
    // Long words stay inside.
    maxWidth: '100%',
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderRadius: radius.card,
    backgroundColor: colors.surface,
  },
  ownBubble: {backgroundColor: colors.picked},
});
