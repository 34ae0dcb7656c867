// What other pages use of this room.

export {useUnfinishedChanges} from './shared/useUnfinishedChanges';
export {EmptyHome} from './Vorenta/EmptyHome';
export {useCloudData} from './Vorenta/useCloudData';
