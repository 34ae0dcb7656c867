// What the operations of a node list share: the store, what the parent has asked for, and the state of the list itself.

import type {Actions} from '../../../cloud/actions';
import {findGroupLater} from '../../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {untilLinked} from '../../../runtime/untilDriver';
import type {RootState} from '../../../store/rootReducer';
import {type MeshView, viewOf} from '../../../store/view';
import {LOG} from '../../../utils/log';
import {type Observable, observable} from '../../../utils/observable';
import {firstInputs, type Inputs} from './dialogs';
import type {MeshNodeListProps} from './props';
import type {ListedNode} from './types';

export const log = LOG.extend('LIST');

export interface ListState extends Inputs {
  /** in the order of ticking, each MAC once */
  selected: readonly ListedNode[];
  /** drawn, since the page around it is in sight */
  display: boolean;
  /** a scan that this list has begun is running */
  refreshing: boolean;
  /** Bluetooth may not be used. */
  isForbidden: boolean;
}

/** Stands for all rows while the driver takes devices in by itself. */
export const ALL_ROWS = 'claimAllAtOnce';

/** New firmware for one device. Without anything it has not had its turn yet. */
export interface NodeUpdate {
  isUnderWay?: boolean;
  /** percent, when the phone has done its part */
  progress?: number;
  /** how it has ended, and what the device runs now */
  status?: 'success' | 'failure';
  version?: string;
}

/** A claim, removal or update goes on when its list is closed, and the next list shows it. */
export interface RunState {
  configing: boolean;
  /** the list whose ticked devices are being claimed */
  claiming?: Observable<ListState>;
  /** No further device has its turn. */
  isStopping?: boolean;
  /** MAC of the device in hand, or `ALL_ROWS` */
  macAddressProgress?: string;
  /** by MAC: those that are being told of a group; several runs may go on at once */
  told: ReadonlySet<string>;
  /** when the last run has taken devices in, by the clock of waits */
  claimedAt?: number;
  /** by MAC: why the last run has left it */
  failures: ReadonlyMap<string, string>;
  /** by MAC: how the last update of each went */
  updates: ReadonlyMap<string, NodeUpdate>;
}

const runs = new WeakMap<Actions, Observable<RunState>>();

function runOf(actions: Actions): Observable<RunState> {
  const known =
    runs.get(actions) ??
    observable<RunState>({configing: false, told: new Set(), failures: new Map(), updates: new Map()});
  runs.set(actions, known);
  return known;
}

interface Surroundings {
  getState(): RootState;
  actions: Actions;
  /** as the parent gives them now */
  props(): MeshNodeListProps;
}

export type ListContext = ReturnType<typeof createContext>;

/** The nodes that a list is about, before anything is filtered. */
export const sourceOf = ({nodesFetched, device}: MeshView, {isClaimed, nodesInGroup}: MeshNodeListProps) =>
  (isClaimed ? (nodesInGroup ?? nodesFetched) : device.meshUnclaimed) as readonly ListedNode[];

export const withName = (nodes: readonly ListedNode[], part?: string) =>
  part ? nodes.filter(({n}) => n?.includes(part)) : nodes;

export function createContext({getState, actions, props}: Surroundings) {
  const view = () => viewOf(getState());
  const {initMultiSelected = [], isClaimed} = props();
  const run = runOf(actions);
  // Whoever opens the list anew during a claim finds the ticks of those that wait, and may take them away. Lists of members
  // serve many ends.
  const own =
    (!isClaimed && run.get().claiming) ||
    observable<ListState>({
      selected: initMultiSelected,
      display: true,
      refreshing: false,
      isForbidden: false,
      ...firstInputs,
    });
  own.set({display: true});
  const listed = () => withName(sourceOf(view(), props()), props().nameFilter);

  /** None for one that was deleted meanwhile. */
  const currentGroup = (group: MeshGroup) => findGroupLater(view().mesh?.b_screen_groups, group);

  return {
    view,
    actions,
    props,
    own,
    run,
    listed,
    /** valid nodes of the current mesh, or those that the parent gives */
    members: () => props().nodesInGroup ?? view().nodesFetched,

    /** As their records are now; one that has left the list still counts. */
    selected(): readonly ListedNode[] {
      const {selected} = own.get();
      if (!selected.length) return selected;
      const now = new Map(listed().map((node) => [node.m, node]));
      return selected.map((node) => now.get(node.m) ?? node);
    },
    deselect: (mac: string) => own.set({selected: own.get().selected.filter(({m}) => m !== mac)}),

    /** The phone may still be on its way into the mesh. Gives whether it has come there. */
    untilLinked: async (): Promise<boolean> => !!(await untilLinked(view)),

    currentGroup,
    /** What the group operations act on. */
    group(): MeshGroup | undefined {
      const {group} = props();
      return group ? currentGroup(group) : view().groupSelected;
    },

    forgetFailures(nodes: readonly ListedNode[]): void {
      const failures = new Map(run.get().failures);
      for (const {m} of nodes) failures.delete(m);
      run.set({failures});
    },
    fail: (mac: string, text: string) => run.set({failures: new Map(run.get().failures).set(mac, text)}),

    /** Those of earlier runs stay, and so does the version that a device has told. */
    noteUpdate(mac: string, update: NodeUpdate): void {
      const {updates} = run.get();
      run.set({updates: new Map(updates).set(mac, {version: updates.get(mac)?.version, ...update})});
    },

    /** As the mesh has it now: a row may be older. */
    current(node: MeshNode): MeshNode {
      const {nodesFetched, gateways} = view();
      const isIt = ({m}: MeshNode) => m === node.m;
      return nodesFetched.find(isIt) ?? gateways.find(isIt) ?? node;
    },
  };
}
