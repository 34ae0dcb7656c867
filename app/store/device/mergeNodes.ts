import {defaultChnCfg} from '../../common/newGroup';
import type {MeshNode} from '../../common/records';
import {moduleStatus} from '../../common/status';
import {defined, sameValue} from './keep';

const {valid, invalid} = moduleStatus.virtualScreen;

/** The keys that a stored node has; those that only the server's rows carry end here. */
function storedNode(identity: MeshNode, kept: MeshNode, status: number | undefined, fallback: Partial<MeshNode> = {}) {
  const {chn, chnMaxLimit, chnSumLimit} = defaultChnCfg();
  return defined<Partial<MeshNode>>({
    // Its number at the server stands for the claim that the server knows.
    id: identity.k === kept.k ? kept.id || fallback.id : fallback.id,
    n: fallback.n || kept.n,
    m: identity.m,
    sn: identity.sn,
    a: identity.a,
    s: status,
    k: identity.k,
    e: identity.e,
    i: identity.i,
    t: identity.t,
    // A lamp dimmed to 0 stays at 0.
    l: kept.l ?? fallback.l ?? 100,
    c: kept.c || fallback.c || null,
    cl: kept.cl || fallback.cl || chn,
    cm: kept.cm || fallback.cm || chnMaxLimit,
    cs: kept.cs || fallback.cs || chnSumLimit,
    d: ('d' in kept ? kept.d : fallback.d) ?? null,
    tellsLevel: kept.tellsLevel,
    wasOn: kept.wasOn,
    p: identity.p,
    g: kept.g || [],
    unsure: kept.unsure,
  }) as MeshNode;
}

/**
 * Joins nodes claimed by this phone to those fetched from storage or a server, one a MAC. What identifies a node comes
 * from its claim, its levels and groups from the fetched record. `needSave` tells that the server has yet to learn of it.
 */
export function mergeClaimed2Fetched({
  nodesClaimed,
  nodesFetched,
}: {
  nodesClaimed: readonly MeshNode[];
  nodesFetched: readonly MeshNode[];
}): {nodes: MeshNode[]; needSave: boolean} {
  const claimedByMac = firstByMac(nodesClaimed);
  let needSave = false;
  const nodes = [...firstByMac([...nodesFetched, ...nodesClaimed]).values()].map((node) => {
    const claimed = claimedByMac.get(node.m);
    if (claimed && (!node.id || node.a !== claimed.a || node.s === invalid.val)) needSave = true;
    const merged = claimed
      ? storedNode(claimed, node, valid.val, claimed)
      : storedNode(node, node, node.s || valid.val);
    return sameValue(node, merged) ? node : merged;
  });
  return {nodes, needSave};
}

function firstByMac(nodes: readonly MeshNode[]): Map<string, MeshNode> {
  const byMac = new Map<string, MeshNode>();
  for (const node of nodes) if (!byMac.has(node.m)) byMac.set(node.m, node);
  return byMac;
}

/** Highest address first: the order in which a mesh keeps its nodes. */
export const sortedByAddress = (nodes: readonly MeshNode[]): MeshNode[] =>
  [...nodes].sort((x, y) => (y.a || 0) - (x.a || 0));
