// Native modules without a description, by their Java sources.

import {join} from 'node:path';
import {endOf, packages, splitList, textNamed, textsIn, withoutComments} from './sources.mjs';

const kinds = {
  int: ['number'],
  long: ['number'],
  float: ['number'],
  double: ['number'],
  Integer: ['number'],
  Double: ['number'],
  boolean: ['boolean'],
  Boolean: ['boolean'],
  String: ['string'],
  ReadableArray: ['array'],
  ReadableMap: ['object'],
  Callback: ['function'],
};
const METHOD = /@ReactMethod\b[^{;]*?\s(\w+)\s*\(/g;

function paramOf(text) {
  const type = text.replace(/@\w+(\([^)]*\))?\s+|\bfinal\s+/g, '').split(/\s/)[0];
  return {kinds: kinds[type] ?? ['any'], isOptional: /^[A-Z]/.test(type)};
}

function moduleIn(source) {
  const text = withoutComments(source);
  const name = textNamed(/\bgetName\(\)\s*\{\s*return\s+(?:\w+\.)?([\w"]+)/.exec(text)?.[1], text);
  if (!name) return [];
  const functions = [...text.matchAll(METHOD)].map(({0: head, 1: method, index}) => {
    // The match ends with the opening bracket.
    const start = index + head.length - 1;
    const params = splitList(text.slice(start + 1, endOf(text, start)));
    // React Native adds the promise itself; the caller does not pass it.
    return [method, params.filter((param) => !/\bPromise\s/.test(param)).map(paramOf)];
  });
  return [[name, {isExact: true, functions: Object.fromEntries(functions)}]];
}

export const modulesOfJava = () =>
  Object.fromEntries(
    packages()
      .flatMap((path) => textsIn(join(path, 'android/src/main'), /\.java$/))
      .filter((text) => text.includes('@ReactMethod'))
      .flatMap(moduleIn),
  );
