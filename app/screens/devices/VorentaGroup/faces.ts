import {t} from '../../../configs/t';
import type {MessageProps} from '../../../shell/widgets';
import type {MembersProps} from './MeshMembers';

/** Why no member is shown, and the next step. */
export const emptyFace = ({search, onClear, setAdding, isBusy}: Omit<MembersProps, 'navigation'>): MessageProps =>
  search.trim()
    ? {title: `${t('Light')}: 0`, text: search, button: {label: t('Clear'), onPress: onClear}}
    : {picture: 'man-add-light', button: {label: t('AddLight'), onPress: () => setAdding(true), busy: isBusy}};

/** Why there is no light that could join; nothing when all are in groups. */
export function noCandidates(hasLights: boolean, isFiltered: boolean): MessageProps | undefined {
  if (!hasLights) return {text: t('PleaseClaimLightInDevicePageFirst')};
  return isFiltered ? {title: `${t('Light')}: 0`} : undefined;
}
