import type {Assistance} from './types';

const nothing = () => undefined;

export const assistance: Assistance = {setLanguage: nothing, opened: nothing, covered: nothing};
