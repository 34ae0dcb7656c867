/*
 * Goes through the networks that the server already has, sending each network's waiting name first
 * and then those of its marked devices. A failed name is reported to the run and the loop goes on,
 * until the run is over.
 */
import {VorentaController} from '../../../cloud/vorenta';
import {networkKey} from '../../../common/networkKey';
import {getModelIdStringType} from '../../../common/nodeKinds';
import {gatewaysOf, nodesOf} from '../../../common/nodeStatus';
import {outcome} from '../../../store/outcome';
import {PATIENCE, type UploadRun} from './run';

/** Tells the server what networks and devices are called now. */
export async function uploadNames(run: UploadRun): Promise<void> {
  const {actions} = run;
  for (const mesh of run.meshes()) {
    const {cloudId, uploadName, uploadNames = [], c_client_config: own} = mesh;
    if (!cloudId) continue;
    if (uploadName && !run.isOver()) {
      await outcome(actions.putMeshName, {cloudId, name: own.name, isNoted: true}).catch((failure) =>
        run.failed(failure, `The network is not yet called ${own.name}:`),
      );
    }
    for (const node of [...nodesOf(mesh), ...gatewaysOf(mesh)]) {
      const {m, n, id} = node;
      // uploadNames lists devices by m, not by name; one without an id is passed over, as the
      // request needs it.
      if (!id || !uploadNames.includes(m) || run.isOver()) continue;
      const typeName = getModelIdStringType({node});
      try {
        await VorentaController.fetchPutUpdateNode({[`${typeName}Id`]: id, typeName, name: n, ...PATIENCE});
        // A request that throws skips this, so the device is not noted as named there.
        actions.saveMeshNode({m, n, network: networkKey(mesh), isOnServer: true});
      } catch (failure) {
        run.failed(failure, `The device is not yet called ${n}:`, n);
      }
    }
  }
}
