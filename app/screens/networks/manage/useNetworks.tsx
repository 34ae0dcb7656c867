// Networks as a page manages them: its dialog for their names, and the work that is under way.

import {useState} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {NetworkContext} from '../../../cloud/networks/context';
import {createMesh} from '../../../cloud/networks/createMesh';
import {isNameTaken} from '../../../cloud/networks/editMesh';
import {completeOpenMesh, isMeshBusy, readMesh, switchMesh} from '../../../cloud/networks/openMesh';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshConfig} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {NameDialog} from '../../../shell/widgets/NameDialog';
import {listedMeshes} from '../../../store/device/meshes';
import {openNetwork} from '../../../store/openNetwork';
import {outcome} from '../../../store/outcome';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {generateRandomNumber} from '../../../utils/randomValues';
import {say} from '../../../utils/say';
import {createNetworkActions, type NetworkPlace} from './networkActions';

interface Named {
  /** absent while a new one is named */
  mesh?: MeshConfig;
  name: string;
}

interface Page {
  name(asked?: Named): void;
  setMaking(isMaking: boolean): void;
}

function createNetworks(context: NetworkContext, place: NetworkPlace, {name, setMaking}: Page) {
  const {getState, actions} = context;
  const networks = createNetworkActions(context, place);

  /** the name that was typed for a network that was not made */
  let unused: string | undefined;

  async function make(typed: string): Promise<void> {
    setMaking(true);
    const isMade = await createMesh(context, typed).finally(() => setMaking(false));
    unused = isMade ? undefined : typed;
  }

  return {
    ...networks,

    showModalCreateMeshName(): void {
      const most = config.getPerPage;
      if (place.inList && listedMeshes(getState().device.ndata).length >= most) {
        say(`${t('MeshNetworksCountCanNotExeed')} ${most}`);
      } else {
        // The server may have made that network without an answer, and have listed it since.
        name({name: unused && !isNameTaken(context, unused) ? unused : `Mesh${generateRandomNumber(6)}`});
      }
    },
    showModalEditMeshName(mesh: MeshConfig): void {
      if (networks.mayRename(mesh)) name({mesh, name: mesh.c_client_config.name});
    },
    /** Gives true when the dialog may close; the network is made after that. The name waits for what is under way. */
    postCreateMesh(typed: string): boolean {
      if (isMeshBusy(context)) return false;
      const refusal = networks.refusalOf(typed);
      if (!refusal) void make(typed);
      return !refusal || refusal.closes;
    },

    selectMeshNetwork: (key: string) => switchMesh(context, key),

    /** Reads the current one again, or what networks there are. */
    async refresh(): Promise<void> {
      const {mesh} = openNetwork(getState());
      say('FetchingDataFromServer');
      // The store tells what has failed.
      const list = () => outcome(actions.updateDevices, {}).then(() => completeOpenMesh(context));
      await (mesh?.cloudId ? readMesh(context, mesh.cloudId) : list()).catch(() => undefined);
      actions.justReplaceMeshSetting();
    },
  };
}

export function useNetworks(place: NetworkPlace = {}) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [isMaking, setMaking] = useState(false);
  const [asked, name] = useState<Named>();
  const [networks] = useState(() => createNetworks({getState, actions}, place, {name, setMaking}));
  const {isCloudLogin} = viewOf(getState());
  const mesh = asked?.mesh;
  const newTitle = isCloudLogin ? 'RequestNewMeshNetworkFromServer' : 'CreateNewMeshNetwork';
  return {
    ...networks,
    /** A new network is on its way. */
    isMaking,
    dialog: asked && (
      <NameDialog
        maxLength={nameLetters.network}
        title={t(mesh ? 'EditMeshName' : newTitle)}
        name={asked.name}
        onSave={(typed) => (mesh ? networks.putMeshName(mesh, typed) : networks.postCreateMesh(typed))}
        onClose={() => name(undefined)}
      />
    ),
  };
}
