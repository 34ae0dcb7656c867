// What other pages use of this room.

export {useNetworks} from './manage/useNetworks';
