// Modules of Expo, by the definitions in their Kotlin sources.

import {join} from 'node:path';
import {endOf, packages, splitList, textNamed, textsIn, withoutComments} from './sources.mjs';

/**
 * Reads Expo modules by pattern matching, without compiling. `moduleIn` cuts out the definition,
 * finds its classes and views, then sorts functions into the module or the class around them. The
 * written parameter types come from the block of the function or from the function it refers to,
 * and `typeOf` turns them into kinds of JavaScript values, following aliases, enumerations and
 * records through the sources of the package.
 */
const kinds = Object.fromEntries(
  Object.entries({
    string: 'String Char URL URI Uri File Path',
    number: 'Int Long Short Byte Float Double Number',
    boolean: 'Boolean',
    bytes: 'ByteArray',
    typedArray: 'TypedArray',
    array: 'List Set Collection Iterable Array IntArray LongArray FloatArray DoubleArray Pair ReadableArray',
    object: 'Map ReadableMap ReadableArguments Bundle JavaScriptObject',
    function: 'JavaScriptFunction',
  }).flatMap(([kind, types]) => types.split(' ').map((type) => [type, [kind]])),
);

/** What JavaScript must give for a type. `sources`: all of the package, where its own types stand. */
function typeOf(written, sources) {
  const isOptional = written.endsWith('?');
  const [, name, inner] = /^([\w.]+)(?:<(.*)>)?$/s.exec(written.replace(/\?$/, '').trim()) ?? [];
  if (!name) return {kinds: ['any'], isOptional};
  // `Either<String, Int>?` gives string and number, optional.
  if (name.startsWith('Either'))
    return {kinds: splitList(inner).flatMap((each) => typeOf(each, sources).kinds), isOptional};
  if (kinds[name]) return {kinds: kinds[name], isOptional};
  const alias = new RegExp(`\\btypealias ${name}\\s*=\\s*(.+)`).exec(sources)?.[1];
  // Whether null is allowed comes from the place of use, not from the alias.
  if (alias) return {...typeOf(alias, sources), isOptional};
  // The text of the class up to the next class or object, so that fields of the latter are not
  // counted.
  const [text] =
    new RegExp(`\\bclass ${name}\\b[^]*?(?=\\n(?:@.*\\n)*[\\w ]*\\b(?:class|object) |$)`).exec(sources) ?? [];
  if (!text) return {kinds: ['any'], isOptional};
  if (new RegExp(`\\benum class ${name}\\b`).test(sources))
    return {kinds: ['string', 'number'], isOptional, values: valuesIn(text)};
  return {kinds: ['object'], isOptional, fields: fieldsIn(text, sources)};
}

/**
 * One entry for each line: `LOW("low"),` gives low, `TWO(2),` the number 2 and `HIGH,` its name.
 */
const ENTRY = /^\s*([A-Z]\w*)(?:\(\s*("[^"]*"|-?\d+)\s*(?:,[^)]*)?\))?\s*(?=[,;}]|$)/gm;

/** Entries of an enumeration go by their values, or by their names where they have none. */
const valuesIn = (text) =>
  [...text.slice(text.indexOf('{') + 1).matchAll(ENTRY)].map(([, name, value]) => (value ? JSON.parse(value) : name));

const FIELD =
  /(@Required\s+)?@Field(?:\(\s*(?:key\s*=\s*)?"(\w+)"\s*\))?\s+(@Required\s+)?(?:\w+\s+)*?va[lr]\s+(\w+)\s*:\s*([^=\n]+?)\s*(?=\s=|,?\s*(?:\/\/.*)?\n|\)\s)/g;

/** What a record takes of an object. The rest of it is passed over. */
const fieldsIn = (text, sources) =>
  Object.fromEntries(
    [...text.matchAll(FIELD)].map(([, before, key, after, name, type]) => [
      key ?? name,
      {...typeOf(type, sources), isRequired: !!(before ?? after)},
    ]),
  );

const PARAM = /\s*(?:@\w+\s+)?(\w+)\s*(?::|(?=,|->))/y;

/** Names and types in front of the arrow of a function. */
function paramsOfBlock(text) {
  // `id: Int, options: Map<String, Any> ->` gives `Int` and `Map<String, Any>`. A block without an
  // arrow takes nothing, which shows when the text ends or a character comes that cannot stand in
  // a type.
  const params = [];
  for (let at = 0; ; ) {
    PARAM.lastIndex = at;
    if (!PARAM.test(text)) return [];
    const start = PARAM.lastIndex;
    for (at = start; text[at] !== ',' && !text.startsWith('->', at); at++) {
      if (at >= text.length || /[{};=]/.test(text[at])) return [];
      // Jumps over brackets, as commas inside them separate no parameters.
      if (/[(<]/.test(text[at])) at = endOf(text, at);
    }
    params.push(text.slice(start, at).trim());
    if (text[at] !== ',') return params;
    at++;
  }
}

function paramsOfFunction(name, text) {
  const start = text.search(new RegExp(`\\bfun ${name}\\s*\\(`));
  const open = text.indexOf('(', start);
  const params = splitList(text.slice(open + 1, endOf(text, open)));
  return params.map((param) =>
    param
      .slice(param.indexOf(':') + 1)
      .replace(/\s=\s.*$/s, '')
      .trim(),
  );
}

const MEMBER =
  /(?<![@\w.])(StaticAsyncFunction|StaticFunction|AsyncFunction|Function|Constructor)\b(?:<[^({]*>)?\s*(?:\(\s*"(\w+)"\s*(?:,\s*([^)]*))?\))?\s*(?:Coroutine\b\s*)?(\{)?/g;
const CONSTANT = /(?<![@\w.])(?:Constant|Property)\b(?:<[^({]*>)?\("(\w+)"/g;
const PART = /(?<![@\w.])(Class|View)\(([^)]*)\)\s*\{/g;

function moduleIn(source, sources) {
  const text = withoutComments(source);
  const start = text.indexOf('{', text.indexOf('ModuleDefinition {'));
  const body = text.slice(start, endOf(text, start));
  // A module without a `Name` goes by its class.
  const name = textNamed(/\bName\((["\w]+)\)/.exec(body)?.[1], text) ?? /\bclass (\w+)/.exec(text)?.[1];

  const parts = [...body.matchAll(PART)].map(({0: head, 1: kind, 2: given, index}) => {
    const owner = /(\w+)::class/.exec(given)?.[1];
    const end = endOf(body, index + head.length - 1);
    return {kind, owner, name: /"(\w+)"/.exec(given)?.[1] ?? owner, start: index, end};
  });
  // Some are known to the phone alone.
  const areConstantsKnown = !/(?<![@\w.])Constants\b/.test(body);
  const constants = areConstantsKnown ? [...body.matchAll(CONSTANT)].map(([, constant]) => constant) : undefined;
  const module = {constants, functions: {}, classes: {}};
  // Registered first, as the members below are written into these entries.
  for (const part of parts) {
    if (part.kind === 'Class') module.classes[part.name] = {functions: {}, statics: {}, made: []};
  }

  for (const {1: kind, 2: member, 3: given, 4: block, 0: head, index} of body.matchAll(MEMBER)) {
    // Membership goes by position: the part whose brackets enclose the function.
    const part = parts.find((each) => each.start < index && index < each.end);
    if (part?.kind === 'View') continue;
    const reference = /::(\w+)/.exec(given ?? '')?.[1];
    const types = reference
      ? paramsOfFunction(reference, text)
      : paramsOfBlock(block ? body.slice(index + head.length) : '');
    // The first parameter of a class's function can be the object it is called on, which
    // JavaScript does not pass as an argument: in a class of `File`, `file: File, to: String`
    // leaves the string.
    const isOwned = part && !/^(Static|Constructor)/.test(kind) && types[0] === part.owner;
    const params = (isOwned ? types.slice(1) : types)
      .filter((type) => type !== 'Promise')
      .map((type) => typeOf(type, sources));
    const owner = part ? module.classes[part.name] : module;
    if (kind === 'Constructor') owner.made = params;
    else owner[kind.startsWith('Static') ? 'statics' : 'functions'][member] = params;
  }
  return [name, module];
}

export const modulesOfKotlin = () =>
  Object.fromEntries(
    packages().flatMap((path) => {
      const texts = textsIn(join(path, 'android/src/main'), /\.kt$/);
      // Joined for `typeOf`, since types may stand in another file than the module.
      const sources = texts.join('\n');
      return texts.filter((text) => text.includes('ModuleDefinition {')).map((text) => moduleIn(text, sources));
    }),
  );
