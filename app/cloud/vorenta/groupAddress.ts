import {findSameGroup} from '../../common/groupQueries';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {config} from '../../configs/config';
import {getGroupAddress} from '../../utils/addresses';
import type {Actions} from '../actions';

/**
 * The address of the group in one network; `mesh` gives that as it is now. Where the phone knows of none the server is asked
 * before a new one is made: another phone may have brought members there, and those without power would stay behind.
 */
export async function groupAddressIn(
  actions: Pick<Actions, 'updateDisGroup'>,
  mesh: () => MeshConfig | undefined,
  group: MeshGroup,
): Promise<number> {
  const address = () => {
    const known = findSameGroup(mesh()?.b_screen_groups, group)?.group_address;
    return known === config.groupAddress2GenLater ? undefined : known;
  };
  if (!address() && group.id) {
    await new Promise<void>((done) =>
      actions.updateDisGroup(
        {},
        () => done(),
        () => done(),
      ),
    );
  }
  return address() ?? getGroupAddress(mesh()?.b_screen_groups ?? []);
}
