// What other pages use of this room.

export {createControl} from './Home/control';
export {MeshSettingScene} from './SceneTab';
