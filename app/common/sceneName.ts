import {config} from '../configs/config';
import type {ProgramList} from './records';

/** As pages show it: the first scenes of a group are called by texts of the app. */
export const nameOfScene = (scene: Pick<ProgramList, 'name'> | undefined): string =>
  config.localeGet(config.locale, scene?.name ?? '');
