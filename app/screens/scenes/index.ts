// What other pages use of this room.

export {createControl} from './Home/homeControl';
export {MeshSettingScene} from './SceneTab';
