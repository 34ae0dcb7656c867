/*
 * Sets up the members page for configuring: no check boxes, bulb counts shown, and a pencil for
 * editing a node's attributes.
 */
import {t} from '../../../configs/t';
import {Icon} from '../../../shell/widgets';
import {MembersPage, type MembersPageProps} from '../list/MembersPage';

const edit = <Icon name="pencil-outline" />;

/** All attributes of the light strings. */
export const LayoutComponent = ({navigation}: MembersPageProps) => (
  <MembersPage title={t('DeviceConfig')} navigation={navigation} noCheckBox showBulbsNumber iconEditNodeAttr={edit} />
);
