// Native modules that packages describe to the code generator of React Native, read by its own parsers.

import {existsSync, readdirSync, readFileSync} from 'node:fs';
import {createRequire} from 'node:module';
import {join} from 'node:path';
import {root} from '../prepare.mjs';
import {packages} from './sources.mjs';

/**
 * Goes through the spec folders that packages name under `codegenConfig`, parses files that fetch
 * a native module, and turns each method into the kinds of its parameters. Types that this table
 * does not know count as `any`.
 */
const kinds = {
  StringTypeAnnotation: ['string'],
  StringLiteralTypeAnnotation: ['string'],
  NumberTypeAnnotation: ['number'],
  NumberLiteralTypeAnnotation: ['number'],
  DoubleTypeAnnotation: ['number'],
  FloatTypeAnnotation: ['number'],
  Int32TypeAnnotation: ['number'],
  ReservedTypeAnnotation: ['number'],
  BooleanTypeAnnotation: ['boolean'],
  BooleanLiteralTypeAnnotation: ['boolean'],
  ArrayTypeAnnotation: ['array'],
  FunctionTypeAnnotation: ['function'],
  ObjectTypeAnnotation: ['object'],
  GenericObjectTypeAnnotation: ['object'],
  TypeAliasTypeAnnotation: ['object'],
};

function paramOf({optional, typeAnnotation}) {
  // Nullable types wrap the real one, so the kind is looked up inside. Null and leaving out count
  // alike as optional.
  const isNullable = typeAnnotation.type === 'NullableTypeAnnotation';
  const {type} = isNullable ? typeAnnotation.typeAnnotation : typeAnnotation;
  return {kinds: kinds[type] ?? ['any'], isOptional: optional || isNullable};
}

const functionOf = ({name, typeAnnotation}) => {
  const {params} = typeAnnotation.type === 'NullableTypeAnnotation' ? typeAnnotation.typeAnnotation : typeAnnotation;
  return [name, params.map(paramOf)];
};

function foldersOfSpecs(path) {
  const file = join(path, 'package.json');
  const {codegenConfig} = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  // The setting may be a single object, a list, or hold `libraries`; a package without it gives no
  // folders.
  const configs = codegenConfig?.libraries ?? [codegenConfig ?? []].flat();
  return configs.map(({jsSrcsDir}) => join(path, jsSrcsDir));
}

/** `isExact`: the Java side refuses a call with another number of arguments, also where some may be null. */
export function modulesOfSpecs() {
  // Resolves the parsers from React Native's own folder, which finds them also where they are not
  // installed at the top.
  const own = createRequire(join(root, 'node_modules/react-native/package.json'));
  const {FlowParser} = own('@react-native/codegen/lib/parsers/flow/parser');
  const {TypeScriptParser} = own('@react-native/codegen/lib/parsers/typescript/parser');
  const modules = {};
  for (const folder of packages().flatMap(foldersOfSpecs)) {
    // Leaves out names ending in IOS, and declarations such as `NativeFoo.d.ts`, as only word
    // characters may stand between `Native` and the ending.
    const names = readdirSync(folder, {recursive: true}).filter((name) => /Native\w+(?<!IOS)\.[jt]s$/.test(name));
    for (const name of names) {
      const file = join(folder, name);
      // Spares the parsers files that do not get a module.
      if (!/TurboModuleRegistry[\s\S]*\bget/.test(readFileSync(file, 'utf8'))) continue;
      const {modules: found} = (name.endsWith('ts') ? new TypeScriptParser() : new FlowParser()).parseFile(file);
      for (const {type, moduleName, spec} of Object.values(found)) {
        if (type !== 'NativeModule') continue;
        // An event counts as a function that takes its listener.
        const events = spec.eventEmitters.map(({name}) => [name, [{kinds: ['function'], isOptional: false}]]);
        const functions = Object.fromEntries([...spec.methods.map(functionOf), ...events]);
        modules[moduleName] = {isExact: !moduleName.endsWith('Cxx'), functions};
      }
    }
  }
  return modules;
}
