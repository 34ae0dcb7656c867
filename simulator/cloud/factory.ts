/*
 * Answers requests that start from a serial number instead of an account, so the search runs over
 * the nodes of all projects. The path goes from the node to its network and on to the account with
 * the same project.
 */
import {anything, serial, text} from './fields';
import {groupsWith} from './records';
import {Refusal} from './refusal';
import {type Routes, route} from './route';

const notFound = (error: string, errorCode: string) => new Refusal(404, [{error, errorCode}]);

export const factoryRoutes: Routes = {
  /** Whoever holds a device in the hand may ask where it belongs. */
  factoryToolsNetworkQueryGET: route({sn: serial}, ({sn}, {cloud}) => {
    const {nodes, networks, accounts} = cloud.state;
    const node = nodes.find((each) => each.sn === sn && each.type !== 'mobile');
    if (!node) throw notFound('This device is not known.', 'DeviceNotFound');
    const network = networks.find(({id}) => id === node.networkId);
    // Without a network this looks for an undefined project id; the check below covers both gaps.
    const owner = accounts.find(({projectId}) => projectId === network?.projectId);
    if (!network || !owner) throw notFound('This device is in no network.', 'DeviceNotInNetwork');
    // A group without an address in this network leaves an undefined entry in groupAddress.
    return {
      device: {id: node.id, sn, unicastAddress: node.address, nodeType: node.type},
      network: {id: network.id, name: network.name},
      username: owner.email || owner.phone,
      groupAddress: groupsWith(cloud, owner, node.id).map(({addresses}) => addresses[network.id]),
    };
  }),
  factoryToolsUploadTestResultPOST: route({sn: serial, result: text, testDetail: anything}, (result, {cloud}) => {
    cloud.state.testResults.push(result);
    cloud.changed();
  }),
};
