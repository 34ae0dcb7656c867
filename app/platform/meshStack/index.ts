// The chip maker gives its stack to device makers only. An app that has it exports a module of the shape `MeshStack`
// here; everything above is ready for it.
export {missingMeshStack as meshStack} from './missing';
