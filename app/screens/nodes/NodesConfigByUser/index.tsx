/*
 * Sets up the members page for the user's own configuring: bulb counts, no check boxes, and the
 * pencil passed as iconEditNodeAttrByUser.
 */
import {t} from '../../../configs/t';
import {Icon} from '../../../shell/widgets';
import {MembersPage, type MembersPageProps} from '../list/MembersPage';

const edit = <Icon name="pencil-outline" />;

/** How long the light strings are. */
export const LayoutComponent = ({navigation}: MembersPageProps) => (
  <MembersPage
    title={t('DeviceConfig')}
    navigation={navigation}
    noCheckBox
    showBulbsNumber
    iconEditNodeAttrByUser={edit}
  />
);
