import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';

/** On the server, a strategy of the web console decides how the group shines. */
export const isDrivenByStrategy = (group: MeshGroup) => !!group.id && !!group.hasActiveLink;

export const strategyText = ({name}: MeshGroup) => `(${t('Group')})${name}: ${t('ControllingByWebStrategies')}`;

/** How many gateways of a group can be reached, and what follows from that; nothing while all of them are online. */
export function gatewaysText({
  gatewayOnlineCnt = 0,
  gatewayOfflineCnt = 0,
}: Pick<MeshGroup, 'gatewayOnlineCnt' | 'gatewayOfflineCnt'>) {
  if (!gatewayOfflineCnt) return undefined;
  const counts = [
    [t('TotalGateways'), gatewayOnlineCnt + gatewayOfflineCnt],
    [t('Online'), gatewayOnlineCnt],
    [t('Offline'), gatewayOfflineCnt],
  ];
  return {
    text: counts.map(([label, count]) => `${label}: ${count}`).join(', '),
    more: t(
      gatewayOnlineCnt
        ? 'SomeGatewaysAreOfflineLightsUnderThemCannotBeControlledThisTime'
        : 'AllGatewaysAreOfflineLightsCannotBeControlled',
    ),
  };
}
