// The girders and lamps that a user places in the 3D map of a building. Lengths are map units, angles radians, colours
// components from 0 to 1.

import {random} from '../platform/random';

export interface Point3d {
  x: number;
  y: number;
  z: number;
}

export interface Color3d {
  r: number;
  g: number;
  b: number;
}

/** Each value is stored as the mode of the map, and is the text key of the mode's button. */
export const nodesLocationMapModes = {demo: 'Demo', group: 'Group', node: 'Node', edit: 'Edit'} as const;

/** Emissive colour of the item that was picked. */
export const selected3dInnerColor: Color3d = {r: 1, g: 0, b: 1};

const item = (
  name: 'girder' | 'node',
  uuidSn: string,
  size: {width: number; height: number; depth: number},
  opacity: number,
  color: Color3d,
) => ({
  name: name as string,
  uuidSn,
  visible: true,
  renderOrder: 0,
  castShadow: false,
  frustumCulled: false,
  receiveShadow: false,
  position: {x: 1, y: 2, z: 0},
  rotation: {x: 0, y: 0, z: 0},
  scale: {x: 1, y: 1, z: 1},
  layers: {mask: 1},
  geometry: {type: 'BoxGeometry', parameters: {...size, widthSegments: 1, heightSegments: 1, depthSegments: 1}},
  material: {
    visible: true,
    type: 'MeshStandardMaterial',
    side: 2,
    wireframe: false,
    color: 0xffffff,
    vertexColors: false,
    toneMapped: true,
    transparent: false,
    opacity,
    alphaTest: 0,
    depthTest: true,
    depthWrite: true,
    alphaHash: false,
    alphaToCoverage: false,
    blending: 1,
    metalness: 1,
    roughness: 0,
    emissive: 0,
    emissiveIntensity: 1,
    unselectedColor: {...color},
    emissiveColor: {...color},
    diffuseColor: {...color},
    specularColor: {...color},
    envMap: false,
    envMapIntensity: 1,
  },
});

export type InnerCore = ReturnType<typeof item>;

export const default3dInnerGirder = item(
  'girder',
  '6beed987-2495-4023-a4fa-beaf129daa31',
  {width: 0.3, height: 0.2, depth: 7},
  0.7,
  {r: 0.87, g: 0.87, b: 0.87},
);

export const default3dInnerNode = item(
  'node',
  'f2b20e45-e3ad-4662-9f3a-6d6379673550',
  {width: 0.5, height: 0.3, depth: 0.5},
  1,
  {r: 1, g: 0, b: 0},
);

function another(template: InnerCore): InnerCore {
  const copy: InnerCore = structuredClone(template);
  copy.uuidSn = random.uuid();
  copy.position.x = 0;
  return copy;
}

export const genNew3dInnerGirder = () => another(default3dInnerGirder);
export const genNew3dInnerNode = () => another(default3dInnerNode);
