import {config} from '../configs/config';
import type {ChnCfg, MeshGroup, ProgramList} from './records';

const fiveTimes100 = () => [100, 100, 100, 100, 100];

/** Levels and limits of a node or group whose channels are not known. */
export const defaultChnCfg = (): ChnCfg => ({chn: fiveTimes100(), chnMaxLimit: fiveTimes100(), chnSumLimit: 500});

export const programListName = (index: number) => `${config.localeGet(config.locale, 'Scene')}${index}`;

export const emptyProgramLists = (): ProgramList[] =>
  [0, 1, 2, 3].map((index) => ({name: programListName(index), b_program_parts: []}));

/** What every new group starts with, beside its name, picture and address. */
export const newGroupState = () =>
  ({
    onOff: 0,
    level: 100,
    maxChannel: 5,
    hasActiveLink: false,
    chnCfg: defaultChnCfg(),
    transitionTime: null,
    totalCnt: 0,
    onlineCnt: 0,
    faultyCnt: 0,
    b_program_lists: emptyProgramLists(),
  }) satisfies Partial<MeshGroup>;

/** The group that every mesh has. */
export const newAllGroup = (group_address: number): MeshGroup => ({
  name: 'All',
  is_all_group: true,
  location_image: 'all',
  group_address,
  is_cascaded: false,
  ...newGroupState(),
});
