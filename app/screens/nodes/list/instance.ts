// One node list: its selection, and the operations that its rows and its parent call.

import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshNode} from '../../../common/records';
import {claimTimes} from '../../../mesh/claimTimes';
import {holdRadio, type RadioHold} from '../../../mesh/holdRadio';
import {say} from '../../../utils/say';
import {asyncClaimMeshNode, createClaimAllAtOnce} from '../claim/allAtOnce';
import {claimMeshNode, claimRun} from '../claim/claimRun';
import {createScans} from '../claim/scans';
import {getCascadedInfo, getNodesOn, getSimpleCascadeLayout2d, moveUpDown} from '../groups/cascades';
import {add2Group, addNodes2Group, del4Group, delNode4Group} from '../groups/members';
import {setProgramPart} from '../groups/programParts';
import {setNodeGroupAddr} from '../groups/slots';
import {deleteNode, forceDelMeshNode} from '../removal/deleteNodes';
import {removalRun, unclaimMeshNode} from '../removal/removalRun';
import {saveEditAttr, saveEditAttrByUser} from '../single/attributes';
import {changePowerOffOn, createPower} from '../single/power';
import {createRename} from '../single/rename';
import {directOtaNodes, isFwVerUpdatable, isNodesUpdatable} from '../single/update';
import {createContext} from './context';
import {createDialogs} from './dialogs';
import type {ListedNode, MeshNodeListInstance} from './types';

export function createNodeList(surroundings: Parameters<typeof createContext>[0]) {
  const context = createContext(surroundings);
  const {view, actions, props, own, run, listed, selected} = context;
  const dialogs = createDialogs(context);
  const scans = createScans(context);

  function stop(): void {
    run.set({isStopping: true});
    view().device.meshModule?.stopClaim?.();
  }

  async function config(): Promise<void> {
    const {mesh, isCloudLogin} = view();
    if (run.get().configing || refusesEdits(mesh, isCloudLogin)) return;
    if (!own.get().selected.length) return say('SelectAOrMore');
    const claiming = props().isClaimed ? undefined : own;
    run.set({configing: true, claiming, isStopping: false, failures: new Map()});
    // The run takes the radio from a scan.
    own.set({refreshing: false});
    const work = () => (props().isClaimed ? removalRun(context) : claimRun(context, dialogs.showEditModal));
    try {
      const hold: Omit<RadioHold, 'actions'> = {
        keepAwakeTag: 'config',
        holdsUploads: true,
        leavesRadio: true,
        holdsNetwork: props().isClaimed ? 'Removing' : 'Claiming',
        stop,
      };
      await holdRadio({actions, ...hold}, work);
    } finally {
      run.set({configing: false, claiming: undefined, macAddressProgress: undefined});
    }
  }

  const select = (nodes: readonly ListedNode[]) => own.set({selected: nodes});
  const tick = (node: ListedNode) => {
    const before = own.get().selected;
    const others = before.filter(({m}) => m !== node.m);
    select(others.length < before.length ? others : [...before, node]);
  };
  /** One that has just joined keeps its tick until the server knows it, and is listed no more. */
  const isAllBoxChecked = () => {
    const ticked = new Set(own.get().selected.map(({m}) => m));
    const nodes = listed();
    return nodes.length > 0 && nodes.every(({m}) => ticked.has(m));
  };
  const swipe = (node: ListedNode, work: () => unknown) => {
    select([node]);
    work();
  };

  const list: MeshNodeListInstance = {
    get configing() {
      return run.get().configing;
    },
    subscribe(listener) {
      const ends = [own.subscribe(listener), run.subscribe(listener)];
      return () => {
        for (const end of ends) end();
      };
    },

    config,
    stopClaim() {
      say('StoppingAfterThisDevice', {ms: claimTimes.toast});
      stop();
    },
    claimMeshNode: (request) => claimMeshNode(context, request),
    unclaimMeshNode: (request) => unclaimMeshNode(context, request),
    ...createClaimAllAtOnce(context, config),
    asyncClaimMeshNode: (record) => asyncClaimMeshNode(context, record),
    forceDelMeshNode: () => forceDelMeshNode(context),
    deleteNode: ({force}) => deleteNode(context, force, config),
    refreshMeshNodes: scans.refreshMeshNodes,
    refreshMeshNodesClaimed: scans.refreshMeshNodesClaimed,
    refreshMeshNodesUnclaimed: scans.refreshMeshNodesUnclaimed,
    stopScanToConnect: scans.stopScanToConnect,

    addNodes2Group: (request) => addNodes2Group(context, request),
    add2Group: () => add2Group(context),
    del4Group: (nodes, isGroupDeleted) => del4Group(context, nodes, isGroupDeleted),
    delNode4Group: (node) => delNode4Group(context, node),
    setNodeGroupAddr: (request) => setNodeGroupAddr(context, request),
    moveUpDown: (node, up) => moveUpDown(context, node, up),
    getSimpleCascadeLayout2d: ({nodes = listed(), direction} = {}) =>
      getSimpleCascadeLayout2d(context, nodes, direction),
    getNodesOn: ({nodes = selected()} = {}) => getNodesOn(context, nodes),
    getCascadedInfo: ({nodes = selected()} = {}) => getCascadedInfo(context, nodes),
    setProgramPart: (change) => setProgramPart(context, change),

    changePowerOffOn: (node) => changePowerOffOn(context, node),
    changePower: createPower(context),
    isFwVerUpdatable: (versions) => isFwVerUpdatable(context, versions),
    isNodesUpdatable: ({nodes, meshOta} = {}) => isNodesUpdatable(context, nodes, meshOta),
    directOtaNodes: ({firmware}) => directOtaNodes(context, firmware),

    ...dialogs,
    saveEditDevice: createRename(context),
    saveEditAttr: () => saveEditAttr(context),
    saveEditAttrByUser: () => saveEditAttrByUser(context),

    getNodes: listed,
    getSelected: selected,
    clearSelected: () => select([]),
    isAllBoxChecked,
    getSelectedLength: () => own.get().selected.length,
    onCheckBox(node, callback) {
      tick(node);
      callback?.(selected());
    },
    active: () => own.set({display: true}),
    deactive: () => own.set({display: false}),
  };

  /** What the list's own controls do: its parent hears of ticks. */
  const controls = {
    onTick(node: ListedNode): void {
      tick(node);
      props().onSelect?.(selected());
    },
    onTickAll(): void {
      select(isAllBoxChecked() ? [] : listed());
      props().onSelect?.(selected());
    },
    onSwipeLeft: (node: ListedNode) =>
      swipe(node, () =>
        props().isSwipeRightDel4Group ? list.del4Group([node as MeshNode]) : list.deleteNode({force: false}),
      ),
    onSwipeRight: (node: ListedNode) => swipe(node, () => list.deleteNode({force: true})),
  };

  /** To be called when nodes, groups or versions have changed: ticks in a list of members are for those members. */
  function follow(): void {
    const {nodesInGroup, keepSelected} = props();
    const ticked = new Set(own.get().selected.map(({m}) => m));
    if (!nodesInGroup || !ticked.size) return;
    select(keepSelected ? nodesInGroup.filter(({m}) => ticked.has(m)) : []);
  }

  return {list, context, controls, follow, end: scans.end};
}

export type NodeList = ReturnType<typeof createNodeList>;
