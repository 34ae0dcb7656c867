// Girders and lights as few drawings: all boxes of one size and opacity at once, and all shadows.

import {
  BoxGeometry,
  Color,
  Euler,
  Group,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  Quaternion,
  type Raycaster,
  SRGBColorSpace,
  Vector3,
} from 'three';
import {type Color3d, type InnerCore, type Point3d, selected3dInnerColor} from '../../../common/locationMap';
import {isShown, type MapItem} from './mapItems';

const SHADOW_HEIGHT = 0.02;

/**
 * The records hold sRGB parts from 0 to 1. Without the colour space three would read them as
 * linear light, and the boxes would come out too pale.
 */
const colorOf = ({r, g, b}: Color3d) => new Color().setRGB(r, g, b, SRGBColorSpace);
const vectorOf = ({x, y, z}: Point3d) => new Vector3(x, y, z);

function matrixOf({position, rotation, scale}: InnerCore, at: Point3d = position): Matrix4 {
  const turned = new Quaternion().setFromEuler(new Euler(rotation.x, rotation.y, rotation.z));
  return new Matrix4().compose(vectorOf(at), turned, vectorOf(scale));
}

/** What a box would throw on the floor if the light came from right above. */
function shadowOf({position, rotation, scale, geometry}: InnerCore, at: Point3d = position): Matrix4 {
  // The shadow is a plane of 1 by 1, so the size of the box has to go into its scale: a depth of 4
  // at scale 1.1 gives 4.4.
  const {width, depth} = geometry.parameters;
  const turned = new Quaternion().setFromEuler(new Euler(0, rotation.y, 0));
  return new Matrix4().compose(
    new Vector3(at.x, SHADOW_HEIGHT, at.z),
    turned,
    new Vector3(scale.x * width, 1, scale.z * depth),
  );
}

/**
 * Where an item has its box and its shadow among the instances, so that one item can be moved
 * without building the rest again.
 */
interface Drawn {
  item: MapItem;
  mesh: InstancedMesh;
  place: number;
  shadowPlace: number;
}

export function createBoxes() {
  const group = new Group();
  // Shared by the shadows of every show, and therefore freed in dispose and not in clear.
  const shadows = {
    geometry: new PlaneGeometry(1, 1).rotateX(-Math.PI / 2),
    material: new MeshBasicMaterial({color: 'black', transparent: true, opacity: 0.16, depthWrite: false}),
  };
  let shadow: InstancedMesh | undefined;
  let drawn = new Map<number, Drawn>();

  function clear(): void {
    // Works on a copy, since remove changes group.children during the loop.
    for (const mesh of [...group.children] as InstancedMesh[]) {
      group.remove(mesh);
      mesh.dispose();
      if (mesh === shadow) continue;
      mesh.geometry.dispose();
      (mesh.material as MeshLambertMaterial).dispose();
    }
    drawn = new Map();
  }

  // Expects at least one item, all of the same size and opacity, because the first one gives the
  // geometry and material for the whole mesh. The shadow mesh must exist already; these items fill
  // its places from firstShadow on.
  function drawAlike(alike: readonly MapItem[], marked: number | undefined, firstShadow: number): void {
    const [{core}] = alike;
    const {width, height, depth} = core.geometry.parameters;
    const {opacity} = core.material;
    const material = new MeshLambertMaterial({transparent: opacity < 1, opacity});
    const mesh = new InstancedMesh(new BoxGeometry(width, height, depth), material, alike.length);
    alike.forEach((item, place) => {
      mesh.setMatrixAt(place, matrixOf(item.core));
      mesh.setColorAt(place, colorOf(item.key === marked ? selected3dInnerColor : item.core.material.unselectedColor));
      shadow?.setMatrixAt(firstShadow + place, shadowOf(item.core));
      drawn.set(item.key, {item, mesh, place, shadowPlace: firstShadow + place});
    });
    group.add(mesh);
  }

  return {
    group,
    show(items: readonly MapItem[], marked: number | undefined): void {
      clear();
      // Has to come before anything else reads the items: a stored record may lack the geometry or
      // vectors that the matrices need.
      const shown = items.filter(isShown);
      if (!shown.length) return;
      shadow = new InstancedMesh(shadows.geometry, shadows.material, shown.length);
      const shapes = new Map<string, MapItem[]>();
      for (const item of shown) {
        const {geometry, material} = item.core;
        const {width, height, depth} = geometry.parameters;
        const shape = [width, height, depth, material.opacity].join();
        const alike = shapes.get(shape);
        if (alike) alike.push(item);
        else shapes.set(shape, [item]);
      }
      let count = 0;
      // Shadows lie in one mesh across all shapes, so each group starts where the one before
      // ended: groups of 3 and 2 start at 0 and 3.
      for (const alike of shapes.values()) {
        drawAlike(alike, marked, count);
        count += alike.length;
      }
      group.add(shadow);
    },
    /** While a finger moves it; its record follows when the finger has gone. */
    move(key: number, to: Point3d): void {
      const one = drawn.get(key);
      if (!one || !shadow) return;
      one.mesh.setMatrixAt(one.place, matrixOf(one.item.core, to));
      one.mesh.instanceMatrix.needsUpdate = true;
      // Three keeps this sphere once computed, and uses it for culling and for rays. With the old
      // one, a box dragged out of it could vanish or miss presses.
      one.mesh.computeBoundingSphere();
      shadow.setMatrixAt(one.shadowPlace, shadowOf(one.item.core, to));
      shadow.instanceMatrix.needsUpdate = true;
    },
    // The place in the record, which move leaves alone: during a drag this is still where the drag
    // began.
    positionOf: (key: number): Point3d | undefined => drawn.get(key)?.item.core.position,
    /** The nearest one that the ray meets, and how far away. */
    hit(ray: Raycaster): {key: number; distance: number} | undefined {
      const solid = group.children.filter((mesh) => mesh !== shadow);
      const [first] = ray.intersectObjects(solid, false);
      if (!first) return undefined;
      // The ray gives a mesh and an instance number, which are turned back into the key of the
      // item here.
      for (const [key, {mesh, place}] of drawn) {
        if (mesh === first.object && place === first.instanceId) return {key, distance: first.distance};
      }
      return undefined;
    },
    dispose(): void {
      clear();
      shadows.geometry.dispose();
      shadows.material.dispose();
    },
  };
}
