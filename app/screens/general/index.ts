// What other pages use of this room.

export {deleteAccount} from './deleteAccount';
