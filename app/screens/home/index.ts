// What other pages use of this room.

export {useUnfinishedJoins} from './shared/useUnfinishedJoins';
export {EmptyHome} from './Vorenta/EmptyHome';
export {useCloudData} from './Vorenta/useCloudData';
