// What other pages use of this room.

export {EmptyHome} from './Vorenta/EmptyHome';
export {useCloudData} from './Vorenta/useCloudData';
