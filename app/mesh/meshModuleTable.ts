import type {MeshModule} from '../common/meshModule';

/** Drivers by the key that products name. They are here as soon as the runtime is, which brings them along. */
export const meshModuleTable: Record<string, MeshModule | undefined> = {};
