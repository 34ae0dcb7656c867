// Hands the current mesh to other phones: its record goes to the object storage, and whoever knows the address reads it.

import {shareCode, shareOf} from '../../common/meshShare';
import type {MeshConfig} from '../../common/records';
import {appIdentity} from '../../configs/appIdentity';
import {config} from '../../configs/config';
import {settings} from '../../configs/settings';
import {generateBleMeshCfg} from '../../mesh/gatewayConfig';
import {files} from '../../platform/files';
import type {HttpAnswer} from '../../platform/http/types';
import {objectStorage} from '../../platform/objectStorage';
import type {Transfer} from '../../platform/objectStorage/types';
import {random} from '../../platform/random';
import type {RootState} from '../../store/rootReducer';
import {ServerFailure} from '../../store/serverFailure';
import {viewOf} from '../../store/view';
import {exchange, fromUs} from '../exchange';

const GATEWAY_MS = 5000;

/** The keys lie open in the file: what the phone keeps of it until it is uploaded must not outlive that. */
async function withFile(text: string, use: (path: string) => Promise<void>): Promise<void> {
  const folder = `${files.folders.cache}/share`;
  // The app may have ended during the last upload.
  await files.remove(folder);
  try {
    await files.makeFolder(folder);
    await files.write(`${folder}/mesh.json`, text);
    await use(`${folder}/mesh.json`);
  } finally {
    await files.remove(folder);
  }
}

/** Gives the text of the QR code. */
export async function giveShare({utils, user}: RootState, mesh: MeshConfig, transfer?: Transfer): Promise<string> {
  const {ossAccesskeyId: accessKeyId, ossAccesskeySecret: accessKeySecret, ossEndPoint: endpoint} = utils.appBaseCfg;
  // Its name is all that guards it.
  const name = `${appIdentity.displayName}-${user.secret?.email ?? 'logout'}-${random.uuid()}.json`;
  await withFile(JSON.stringify(shareOf(mesh)), (path) =>
    objectStorage.upload({endpoint, accessKeyId, accessKeySecret}, settings.ossShareBucket, name, path, transfer),
  );
  return shareCode(`${settings.ossShareAddress}/${encodeURIComponent(name)}`);
}

function checkStatus({status}: HttpAnswer): void {
  if (status < 200 || status > 299) throw new ServerFailure({status});
}

/** The gateway learns from the server which devices its mesh has. */
export async function tellGateway(state: RootState): Promise<void> {
  const {device, mesh, nodesFetched, gateways} = viewOf(state);
  if (!mesh) return;
  const url = config.domain + config.api.apiPath + config.api.bleMeshCfgWriteRequest.path;
  const {name: meshName} = mesh.c_client_config;
  const bleMeshCfg = generateBleMeshCfg({device, meshFetched: nodesFetched, meshName});
  const body = JSON.stringify({
    gatewaySN: gateways[0]?.sn,
    gatewayNetKey: bleMeshCfg.netKeys[0].key,
    gatewayAppKey: bleMeshCfg.appKeys[0].key,
    gatewayName: meshName,
    gatewaySnos: mesh.snos ?? [],
    gatewayIvIndex: mesh.ivIndex ?? 0,
    bleMeshCfg,
  });
  await exchange(url, {...fromUs(url, 'POST'), body}, checkStatus, {timeoutMs: GATEWAY_MS});
}
