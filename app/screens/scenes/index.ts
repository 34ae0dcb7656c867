// What other pages use of this room.

export {askToDelete as askToDeleteGroup, deleteGroup} from './Group/groupWork';
export {createControl} from './Home/homeControl';
export {MeshSettingScene} from './SceneTab';
