// Writes the floor of the 3D map as a binary glTF model, in Base64, to app/screens/devices/VorentaMap/floorModel.json. Its
// first mesh is the walls, its second the floor, which the map takes presses on:
//
//     node tools/make/floorModel.mjs

import {writeFileSync} from 'node:fs';

/** Middle and size of each box; lengths in map units, y upwards. */
const walls = [
  {middle: [0, 0.65, -5.9], size: [12, 1.3, 0.2]},
  {middle: [5.9, 0.65, 0], size: [0.2, 1.3, 12]},
  {middle: [-2, 0.65, -3.6], size: [0.2, 1.3, 4.4]},
  {middle: [4, 0.65, 0.5], size: [3.6, 1.3, 0.2]},
];
/**
 * Its upper side lies at y 0, as -0.15 + 0.3 / 2 is 0, and the walls start there too: 0.65 - 1.3 /
 * 2.
 */
const floor = [{middle: [0, -0.15, 0], size: [12, 0.3, 12]}];

const sides = [0, 1, 2].flatMap((axis) => [1, -1].map((sign) => ({axis, sign})));

/**
 * Each side gets four corners of its own, because a corner shared between sides could carry only
 * one normal. A box makes 24 corners and 36 indices.
 */
function meshOf(boxes) {
  const [positions, normals, indices] = [[], [], []];
  for (const {middle, size} of boxes) {
    for (const {axis, sign} of sides) {
      const first = positions.length / 3;
      // The other two axes in cyclic order, so the corners below run counterclockwise when seen
      // from the positive end of `axis`.
      const [u, v] = [(axis + 1) % 3, (axis + 2) % 3];
      for (const [du, dv] of [
        [-1, -1],
        [1, -1],
        [1, 1],
        [-1, 1],
      ]) {
        const corner = [...middle];
        corner[axis] += (sign * size[axis]) / 2;
        corner[u] += (du * size[u]) / 2;
        corner[v] += (dv * size[v]) / 2;
        positions.push(...corner);
        normals.push(...[0, 1, 2].map((each) => (each === axis ? sign : 0)));
      }
      // glTF takes counterclockwise triangles as front faces, so the side at the negative end
      // lists its corners the other way round.
      const order = sign > 0 ? [0, 1, 2, 0, 2, 3] : [0, 2, 1, 0, 3, 2];
      indices.push(...order.map((corner) => first + corner));
    }
  }
  return {positions, normals, indices};
}

const FLOAT = 5126;
const SHORT = 5123;
const chunks = [];
const bufferViews = [];
const accessors = [];

/**
 * Appends values to the binary part and gives the index of their accessor. The offset is summed
 * before the push and counts earlier padding, while `byteLength` leaves the new padding out.
 */
function store(values, type, componentType, more = {}) {
  const data = Buffer.from((componentType === FLOAT ? Float32Array : Uint16Array).from(values).buffer);
  const byteOffset = chunks.reduce((sum, chunk) => sum + chunk.length, 0);
  chunks.push(data, Buffer.alloc((4 - (data.length % 4)) % 4));
  bufferViews.push({buffer: 0, byteOffset, byteLength: data.length});
  const count = type === 'VEC3' ? values.length / 3 : values.length;
  return accessors.push({bufferView: bufferViews.length - 1, componentType, count, type, ...more}) - 1;
}

function primitiveOf({positions, normals, indices}, material) {
  // glTF demands the bounds of positions; each third number belongs to the same axis.
  const ofAxis = (pick) => [0, 1, 2].map((axis) => pick(...positions.filter((_, i) => i % 3 === axis)));
  const bounds = {min: ofAxis(Math.min), max: ofAxis(Math.max)};
  return {
    attributes: {POSITION: store(positions, 'VEC3', FLOAT, bounds), NORMAL: store(normals, 'VEC3', FLOAT)},
    indices: store(indices, 'SCALAR', SHORT),
    material,
  };
}

const paint = (name, ...color) => ({
  name,
  pbrMetallicRoughness: {baseColorFactor: [...color, 1], metallicFactor: 0, roughnessFactor: 1},
});

/**
 * Must come before `json`: building the primitives fills `accessors`, `bufferViews` and `chunks`.
 * The numbers 0 and 1 point into `materials`.
 */
const meshes = [
  {name: 'walls', primitives: [primitiveOf(meshOf(walls), 0)]},
  {name: 'floor', primitives: [primitiveOf(meshOf(floor), 1)]},
];
const json = JSON.stringify({
  asset: {version: '2.0'},
  scene: 0,
  scenes: [{nodes: [0, 1]}],
  nodes: [{mesh: 0}, {mesh: 1}],
  materials: [paint('wall', 0.82, 0.8, 0.87), paint('ground', 0.93, 0.92, 0.95)],
  meshes,
  accessors,
  bufferViews,
  buffers: [{byteLength: chunks.reduce((sum, chunk) => sum + chunk.length, 0)}],
});

const chunk = (type, data, filler) => {
  // Chunks end at multiples of 4 bytes, JSON filled with spaces and binary with zeros; the length
  // in the head counts the filler.
  const padded = Buffer.concat([data, Buffer.alloc((4 - (data.length % 4)) % 4, filler)]);
  const head = Buffer.alloc(8);
  head.writeUInt32LE(padded.length, 0);
  head.write(type, 4, 'latin1');
  return Buffer.concat([head, padded]);
};
const body = Buffer.concat([chunk('JSON', Buffer.from(json), ' '), chunk('BIN\0', Buffer.concat(chunks), 0)]);
const header = Buffer.alloc(12);
header.write('glTF', 0, 'latin1');
header.writeUInt32LE(2, 4);
// The length of the whole file, with these 12 bytes of header.
header.writeUInt32LE(12 + body.length, 8);

const target = new URL('../../app/screens/devices/VorentaMap/floorModel.json', import.meta.url);
writeFileSync(target, `${JSON.stringify({glb: Buffer.concat([header, body]).toString('base64')})}\n`);
