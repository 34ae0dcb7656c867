import type {groupIcons} from '../common/groupIcons';
import type {IconName} from './widgets';

const glyphs: Record<(typeof groupIcons)[number]['name'], IconName> = {
  corridor: 'stairs',
  kitchen: 'silverware-fork-knife',
  all: 'home-lightbulb-outline',
  washroom: 'shower',
  room: 'bed-outline',
  parlour: 'sofa-outline',
};

/** The icon of a group by its `location_image`; nothing for a name that no icon has. */
export const groupGlyph = (locationImage: string | undefined): IconName | undefined =>
  locationImage && Object.hasOwn(glyphs, locationImage) ? glyphs[locationImage as keyof typeof glyphs] : undefined;

/** The same, with that of the All group for all other names. */
export const groupIcon = ({location_image}: {location_image?: string}): IconName =>
  groupGlyph(location_image) ?? glyphs.all;
