// What is done to the girders and lights of the map. Each works on the records and gives new ones; the scene only shows
// them.

import {genNew3dInnerGirder, genNew3dInnerNode, type InnerCore, type Point3d} from '../../../common/locationMap';
import {asRecords, isRecord} from '../../../store/device/input';
import {defaultNodesLocationMap, type NodesLocationMap} from '../../../store/device/nodesLocationMap';

export interface MapItem {
  /** tells it from the others for as long as the page is open */
  key: number;
  core: InnerCore;
}

export interface MapState {
  items: readonly MapItem[];
  /** The one that the tools work on. */
  target?: number;
  /** The same, while it is marked: a second press on it takes the mark away, and leaves it to the tools. */
  marked?: number;
}

const BOX = 'BoxGeometry';
const STEP = 0.1;
const QUARTER = 1.57;
/** Four quarters are a full turn. */
const FULL = 6.28;

let lastKey = 0;
const itemOf = (core: InnerCore): MapItem => ({key: ++lastKey, core});

/** What is stored may have any shape. */
export const openMap = ({innerCores}: Partial<NodesLocationMap>): MapState => ({
  items: (asRecords(innerCores) as InnerCore[]).map(itemOf),
});

export const controlsOf = ({orbitControls}: Partial<NodesLocationMap>): NodesLocationMap['orbitControls'] => ({
  ...defaultNodesLocationMap.orbitControls,
  ...orbitControls,
});

/** Records of other shapes come from other tools; they are kept, and not shown. */
export const isShown = ({core: {geometry, material, position, rotation, scale}}: MapItem): boolean =>
  geometry?.type === BOX && [geometry.parameters, material?.unselectedColor, position, rotation, scale].every(isRecord);

export const targetOf = ({items, target}: MapState) => items.find(({key}) => key === target)?.core;

/** Without a key the floor was pressed. */
export const pick = (state: MapState, key: number | undefined): MapState => ({
  ...state,
  target: key,
  marked: state.marked === key ? undefined : key,
});

const add = (state: MapState, core: InnerCore): MapState => ({...state, items: [...state.items, itemOf(core)]});
export const newMesh3dGirder = (state: MapState) => add(state, genNew3dInnerGirder());
export const newMesh3dNode = (state: MapState) => add(state, genNew3dInnerNode());

function changeTarget(state: MapState, change: (core: InnerCore) => Partial<InnerCore>): MapState {
  const changed = (item: MapItem) =>
    item.key === state.target ? {...item, core: {...item.core, ...change(item.core)}} : item;
  return {...state, items: state.items.map(changed)};
}

/** `by`: 1 or −1 steps */
export const lengthen = (state: MapState, by: number) =>
  changeTarget(state, ({scale}) => ({scale: {...scale, z: Math.max(STEP, scale.z + by * STEP)}}));

export const rotate = (state: MapState) =>
  changeTarget(state, ({rotation}) => ({
    rotation: {...rotation, y: rotation.y + QUARTER >= FULL ? 0 : rotation.y + QUARTER},
  }));

export const removeMesh3d = ({items, marked}: MapState): MapState => ({
  items: items.filter(({key}) => key !== marked),
});

export const moveTo = (state: MapState, key: number, position: Point3d): MapState => ({
  ...state,
  items: state.items.map((item) => (item.key === key ? {...item, core: {...item.core, position}} : item)),
});

export const mapToSave = (stored: NodesLocationMap, {items}: MapState): NodesLocationMap => ({
  ...stored,
  innerCores: items.map(({core}) => core),
});
