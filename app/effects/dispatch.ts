import {getMeshAddresses4Par} from '../common/addressQueries';
import type {LightStringType} from '../common/lightStringCategories';
import type {MeshModule} from '../common/meshModule';
import type {SceneCommand} from '../common/sceneCommand';
import {datasAction} from '../common/scenes/codes';
import {LOG} from '../utils/log';
import type {EffectCommand} from './effectCommand';
import type {Selection} from './targets';

export const namedAddresses = ({lightStringType, ...selection}: Selection) =>
  getMeshAddresses4Par({...selection, lightStringType: lightStringType as LightStringType | undefined});

const awaited: readonly unknown[] = [datasAction.transfer, datasAction.save];

/** Hands a command to the driver, which spaces what it is given. Files are waited for: until they are out, and kept. */
export async function hand(driver: MeshModule, command: SceneCommand): Promise<void> {
  const sent = driver.changeScene(command);
  if (awaited.includes(command.bigDataAction)) await sent;
  else sent?.catch((error) => LOG.extend('EFFECTS').warn(`An effect could not be sent: ${error}`));
}

/** The same command once for each colour of its set, for drivers that take no list. */
export function oneByOne(command: EffectCommand, colors: readonly string[]): EffectCommand[] {
  return colors.map((color, i) => ({
    ...command,
    color,
    colorsLength: colors.length,
    colorSequence: i + 1,
    colorSequenceAndEnd: Number(i === colors.length - 1),
  }));
}
