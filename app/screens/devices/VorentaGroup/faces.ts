import {t} from '../../../configs/t';
import type {MessageProps} from '../../../shell/widgets';

/** Why no member is shown, and the next step. */
export const emptyFace = (search: string, {onClear, onAdd}: {onClear(): void; onAdd(): void}): MessageProps =>
  search.trim()
    ? {title: `${t('Light')}: 0`, text: search, button: {label: t('Clear'), onPress: onClear}}
    : {picture: 'man-add-light', button: {label: t('AddLight'), onPress: onAdd}};
