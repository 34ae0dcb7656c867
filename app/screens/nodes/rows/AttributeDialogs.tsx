/*
 * Draws the two dialogs that edit a light string's attributes, one with the full set and one with
 * the size only. Both build their inputs with the same helper, which reads from inputs and writes
 * each keystroke back into the list's own state. Opening, closing and saving belong to the list,
 * so this component keeps no state itself.
 */
import {View} from 'react-native';
import {is2dProduct} from '../../../common/lightStringCategories';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {Dialog, Field, Text} from '../../../shell/widgets';
import type {AttributeInputs} from '../list/dialogs';
import type {DialogsProps} from './RenameDialog';

/**
 * The satisfies clause makes a new input fail to compile until it has a label here.
 */
const texts = {
  nodeBulbs: 'ActiveBulbsNumber',
  bulbsWidth: 'BulbsWidth',
  bulbsHeight: 'BulbsHeight',
  bulbTimeSequence: 'BulbTimeSequence',
  collideCenter: 'CollideCenter',
  flagPercent: 'FlagPercent',
  rgbSequence: 'RgbSequence',
} satisfies Record<keyof AttributeInputs, TextKey>;

/** What a light string is made of: all of it, or its size alone. */
export const AttributeDialogs = ({nodeList: {list, context}, inputs}: DialogsProps) => {
  const {modalAttr, modalAttrByUser, node2EditAttr} = inputs;
  // A 2D product is sized by width and height, anything else by its number of bulbs. With no node
  // being edited it is the number too.
  const size: (keyof AttributeInputs)[] =
    node2EditAttr && is2dProduct(node2EditAttr) ? ['bulbsWidth', 'bulbsHeight'] : ['nodeBulbs'];

  // The field's name is also its key in the list's state, so the two must match. Values stay
  // trimmed text here, not numbers; rgbSequence takes at most three characters and the normal
  // keyboard.
  const fields = (names: (keyof AttributeInputs)[]) =>
    names.map((name) => (
      <View key={name}>
        <Text kind="second" color="soft">
          {t(texts[name])}
        </Text>
        <Field
          label={t(texts[name])}
          value={inputs[name]}
          onChangeText={(text) => context.own.set({[name]: text.trim()})}
          maxLength={name === 'rgbSequence' ? 3 : 16}
          keyboardType={name === 'rgbSequence' ? 'default' : 'number-pad'}
          autoCapitalize="none"
        />
      </View>
    ));

  return (
    <>
      <Dialog
        visible={modalAttr}
        title={t('ModifyAttribute')}
        onClose={list.dismissEditAttrModal}
        button={{label: t('Save'), onPress: list.saveEditAttr}}
      >
        {fields([...size, 'bulbTimeSequence', 'collideCenter', 'flagPercent', 'rgbSequence'])}
      </Dialog>
      <Dialog
        visible={modalAttrByUser}
        title={t('ModifyAttribute')}
        onClose={list.dismissEditAttrByUserModal}
        button={{label: t('Save'), onPress: () => void list.saveEditAttrByUser()}}
      >
        {fields(size)}
      </Dialog>
    </>
  );
};
