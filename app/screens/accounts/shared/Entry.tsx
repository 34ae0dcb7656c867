/*
 * Shows one menu row as a card of its own, `first` and `last` in its group at once, and passes the
 * press on.
 */
import {RowFrame, Tile} from '../../../shell/widgets';
import type {IconName} from '../../../shell/widgets/glyphs';
import {MenuRow} from '../../../shell/widgets/Row';

export interface EntryProps {
  icon: IconName;
  label: string;
  onPress: () => void;
}

/** A card that leads to one thing. */
export const Entry = ({icon, label, onPress}: EntryProps) => (
  <RowFrame first last>
    <MenuRow start={<Tile icon={icon} />} label={label} labelKind="name" onPress={onPress} minHeight={60} />
  </RowFrame>
);
