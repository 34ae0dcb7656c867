import {modulesOfJava} from './java.mjs';
import {modulesOfKotlin} from './kotlin.mjs';
import {modulesOfSpecs} from './specs.mjs';

/** What the native modules of all packages take, by their sources: names of modules, of functions, kinds of arguments. */
export const declaredModules = () => ({...modulesOfJava(), ...modulesOfSpecs(), ...modulesOfKotlin()});
