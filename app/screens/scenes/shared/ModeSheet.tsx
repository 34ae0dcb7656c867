/*
 * Lists the fixed effects and hands on the place of the tapped one as its scene number, so the
 * second row gives 1.
 */
import {t} from '../../../configs/t';
import {ActionSheet} from '../../../shell/widgets';
import {fixedModes} from './fixedModes';

interface ModeSheetProps {
  visible: boolean;
  onChoose(scene: number): void;
  onClose(): void;
}

/** The effects that every lamp knows. */
export const ModeSheet = ({visible, onChoose, onClose}: ModeSheetProps) => (
  <ActionSheet
    visible={visible}
    onRequestClose={onClose}
    onOutSidePress={onClose}
    data={[
      ...fixedModes.map((text, scene) => ({
        text,
        // The sheet is told to close before the choice is acted on.
        onPress: () => {
          onClose();
          onChoose(scene);
        },
      })),
      {text: t('Cancel'), onPress: onClose},
    ]}
  />
);
