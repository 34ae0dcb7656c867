// Draws the map: boxes over a floor, under a sky. It comes with the engine and the model of the floor, so the page loads it
// when it opens.

import {
  AmbientLight,
  BackSide,
  BufferAttribute,
  Color,
  DirectionalLight,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Plane,
  Raycaster,
  Scene,
  SphereGeometry,
  Vector2,
  Vector3,
  WebGLRenderer,
} from 'three';
import {GLTFLoader} from 'three/examples/jsm/loaders/GLTFLoader.js';
import type {Point3d} from '../../../common/locationMap';
import type {Surface3d} from '../../../platform/scene3d/types';
import type {NodesLocationMap} from '../../../store/device/state';
import {LOG} from '../../../utils/log';
import {normalize} from '../../../utils/numbers';
import {createBoxes} from './boxes';
import {createOrbit} from './camera';
import floorModel from './floorModel.json';
import type {MapItem} from './mapItems';

export {scene3d} from '../../../platform/scene3d';

/** How far from the middle an item can be dragged, to either side. */
const DRAG_LIMIT = 5;
const SKY_RADIUS = 500;

/** Of the view: from −1 to 1, to the right and upwards. */
export interface ViewPoint {
  x: number;
  y: number;
}

export type MapScene = ReturnType<typeof createMapScene>;

/** From the sine of the height, since the camera looks down: blue above, light in the middle, the page's colour below. */
const skyColors = [
  {at: -0.15, color: '#9ABBE3'},
  {at: -0.55, color: '#E6EDF5'},
  {at: -0.9, color: '#D5D5E0'},
].map(({at, color}) => ({at, color: new Color(color)}));

function skyColor(height: number): Color {
  const below = skyColors.findIndex(({at}) => at <= height);
  const lower = skyColors[below] ?? skyColors[skyColors.length - 1];
  const upper = skyColors[below - 1];
  if (!upper) return lower.color;
  return lower.color.clone().lerp(upper.color, (height - lower.at) / (upper.at - lower.at));
}

function skyOf(): Mesh {
  const geometry = new SphereGeometry(SKY_RADIUS, 16, 48);
  const places = geometry.getAttribute('position');
  const colors = new Float32Array(places.count * 3);
  for (let i = 0; i < places.count; i++) skyColor(places.getY(i) / SKY_RADIUS).toArray(colors, 3 * i);
  geometry.setAttribute('color', new BufferAttribute(colors, 3));
  return new Mesh(geometry, new MeshBasicMaterial({vertexColors: true, side: BackSide, depthWrite: false}));
}

/** Gives the floor, which takes presses; the model has more than that. */
async function addFloor(scene: Scene): Promise<Object3D | undefined> {
  const bytes = Uint8Array.from(atob(floorModel.glb), (letter) => letter.charCodeAt(0));
  const {scene: model} = await new GLTFLoader().parseAsync(bytes.buffer, '');
  const meshes = model.children.filter((child) => (child as Mesh).isMesh);
  scene.add(model);
  return meshes[1];
}

const limited = (value: number) => normalize(value, -DRAG_LIMIT, DRAG_LIMIT);

export function createMapScene(surface: Surface3d, controls: NodesLocationMap['orbitControls']) {
  const {canvas, context} = surface;
  const renderer = new WebGLRenderer({canvas, context, antialias: true});
  const scene = new Scene();
  const sun = new DirectionalLight('white', 1.7);
  sun.position.set(4, 10, 7);
  scene.add(new AmbientLight('white', 1.5), sun, skyOf());
  const boxes = createBoxes();
  scene.add(boxes.group);
  const orbit = createOrbit(controls);
  const ray = new Raycaster();
  let floor: Object3D | undefined;
  let isTurning = false;
  let isPaused = false;
  /** Nothing is drawn while nothing changes. */
  let isStale = true;
  let frame = 0;
  let drawn = {width: 0, height: 0};

  const ready = addFloor(scene).then(
    (found) => {
      floor = found;
      isStale = true;
    },
    (failure) => LOG.warn('The map has no floor:', failure),
  );

  function adapt(): void {
    const {width, height} = surface.size();
    if (width === drawn.width && height === drawn.height) return;
    drawn = {width, height};
    renderer.setSize(width, height, false);
    orbit.camera.aspect = width / height;
    orbit.camera.updateProjectionMatrix();
    isStale = true;
  }
  function draw(): void {
    frame = requestAnimationFrame(draw);
    if (isPaused) return;
    adapt();
    if (isTurning) orbit.turn(controls.autoRotateSpeed, 0);
    if (!isStale && !isTurning) return;
    isStale = false;
    orbit.place();
    renderer.render(scene, orbit.camera);
    surface.present();
  }
  draw();

  function aim({x, y}: ViewPoint): void {
    // The view may have changed since the last frame.
    adapt();
    orbit.place();
    ray.setFromCamera(new Vector2(x, y), orbit.camera);
  }

  return {
    /** It can be touched. */
    ready,
    show(items: readonly MapItem[], marked: number | undefined): void {
      boxes.show(items, marked);
      isStale = true;
    },
    setTurning: (value: boolean) => {
      isTurning = value;
    },
    setPaused: (value: boolean) => {
      isPaused = value;
      isStale = true;
    },
    turn(byAround: number, byDown: number): void {
      orbit.turn(byAround, byDown);
      isStale = true;
    },
    zoom(factor: number): void {
      orbit.zoom(factor);
      isStale = true;
    },
    /** The item there, or the floor; nothing in the sky. */
    pick(point: ViewPoint): number | 'floor' | undefined {
      aim(point);
      const item = boxes.hit(ray);
      const ground = floor && ray.intersectObject(floor)[0];
      if (item && (!ground || item.distance < ground.distance)) return item.key;
      return ground ? 'floor' : undefined;
    },
    /** Moves the item with a finger, at its own height. Each call gives where it is then. */
    drag(key: number, from: ViewPoint): (to: ViewPoint) => Point3d | undefined {
      const start = boxes.positionOf(key);
      if (!start) return () => undefined;
      const plane = new Plane(new Vector3(0, 1, 0), -start.y);
      const under = (point: ViewPoint) => {
        aim(point);
        return ray.ray.intersectPlane(plane, new Vector3());
      };
      const first = under(from);
      let last: Point3d = start;
      return (to) => {
        const now = under(to);
        if (first && now) {
          last = {x: limited(start.x + now.x - first.x), y: start.y, z: limited(start.z + now.z - first.z)};
          boxes.move(key, last);
          isStale = true;
        }
        return last;
      };
    },
    end(): void {
      cancelAnimationFrame(frame);
      boxes.dispose();
      renderer.dispose();
    },
  };
}
