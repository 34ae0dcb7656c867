// What other pages use of this room.

export {MeshSettingScene} from './SceneTab';
