// The saved scene of the 3D location map. The map screen uses `innerCores` and the camera of `orbitControls`; the other
// entries are kept as they are, for the files that other tools write.

import {default3dInnerGirder, default3dInnerNode, type InnerCore, type Point3d} from '../../common/locationMap';

/**
 * Two members have a type of their own. Everything else a saved scene holds passes as `unknown`,
 * so it survives loading and saving, but code that wants to read it must check its shape first.
 */
export interface NodesLocationMap {
  /** one record a girder or lamp, in drawing order */
  innerCores: InnerCore[];
  /**
   * The angles, the distance and the target belong together: a change of one moves the view unless
   * the others make up for it.
   */
  orbitControls: {
    /** radians */
    alpha: number;
    /**
     * Radians too: the default of 7π/10 is 126 degrees.
     */
    beta: number;
    /** scene units */
    radius: number;
    target: Point3d;
    /** added to `alpha` on every frame */
    autoRotateSpeed: number;
    /**
     * Lets the remaining settings of the default, such as damping and zoom limits, stand beside
     * the typed ones.
     */
    [more: string]: unknown;
  };
  [more: string]: unknown;
}

/**
 * One object serves every importer, with its nested lists and the two imported default records, so
 * whoever wants to change a scene has to copy the parts concerned first. The view starts at an
 * `alpha` of -90 degrees, and the sign of `radius` counts: it is -16, not 16. With 0.003 radians
 * added a frame, a screen that draws 60 frames a second turns by 0.18 radians a second, a full
 * round in about 35 seconds.
 */
export const defaultNodesLocationMap: NodesLocationMap = {
  scene: {
    backgroundBlurriness: 0,
    backgroundIntensity: 1,
    backgroundUrls: [],
    envBackgroundUrls: [],
    environmentEnabled: true,
    background: {colorSpace: 'srgb'},
  },
  perspectiveCamera: {
    fov: 50,
    near: 0.1,
    far: 100000,
    zoom: 1,
    layers: {mask: 1},
    filmOffset: 0,
    filmGauge: 35,
    position: {x: 198.202396, y: -11.752535000000018, z: 18.888062999999974},
  },
  webglRenderer: {
    outputColorSpace: 'srgb',
    toneMapping: 0,
    toneMappingExposure: 1,
    shadowMap: {enabled: false, type: 1},
    color: 0,
    opacity: 0,
    sortObjects: true,
    localClippingEnabled: false,
    autoClear: true,
    autoClearColor: true,
    renderListCompare: ['stats', 'controls', 'scene', 'css3DRender', 'css2DRender'].map((name) => ({
      name,
      enabled: true,
    })),
  },
  orbitControls: {
    autoRotate: true,
    autoRotateSpeed: 0.003,
    enableDamping: true,
    dampingFactor: 0.05,
    minDistance: 0.01,
    maxDistance: 1000000,
    maxAzimuthAngle: null,
    minAzimuthAngle: null,
    maxPolarAngle: Math.PI,
    minPolarAngle: 0,
    maxTargetRadius: null,
    minTargetRadius: 0,
    enablePan: true,
    panSpeed: 1,
    enableRotate: true,
    rotateSpeed: 1,
    enableZoom: true,
    zoomSpeed: 1,
    zoomToCursor: false,
    alpha: -Math.PI / 2,
    beta: (7 * Math.PI) / 10,
    radius: -16,
    target: {x: 0, y: 0, z: 0},
  },
  transformControls: {
    mode: 'translate',
    space: 'world',
    size: 1,
    showX: true,
    showY: true,
    showZ: true,
    translationSnap: null,
    rotationSnap: null,
    scaleSnap: null,
  },
  effectComposer: {},
  handler: {
    mode: 'transform',
    openKeyEnable: true,
    rightClickMenusEnable: true,
    selectChildEnabled: false,
    selectChildLevel: 1,
    stats: {showStats: false, statsMode: 0},
    helpers: {
      axes: {showAxes: true, axesLength: 1000},
      grid: {showGrid: true, size: 1000, divisions: 15, colorCenterLine: 0x444444, colorGrid: 0x888888},
      box3: {useBox3: true, color: 0xffff00},
    },
  },
  lightCores: [],
  innerCores: [default3dInnerGirder, default3dInnerNode],
  modelCores: [],
  drawCores: [],
  textCores: [],
  particleCores: [],
  geoCores: {
    url: '',
    isListMaterial: false,
    geoEvent: false,
    geoEventType: 'click',
    geoEventParams: {name: '', _scale: 1, scale: 2, duration: 0.5},
    list: [],
  },
  designCores: [],
  other: {viewAngleList: [], clipping: {size: 20, clipList: []}},
};
