// Pages about groups, scenes and alarms of the editions without a server, in one script for all. What several scripts have
// in common would come with the first load.

export * as Group from './scenes/Group';
export * as Groups from './scenes/Groups';
export * as HalvaneScene from './scenes/HalvaneScene';
export * as Home from './scenes/Home';
export * as Timing from './scenes/Timing';
