// Light strings that follow the sound around the phone: bars for the effect "musicBeat", brightness for any other.

import type {EffectScene} from '../../common/effectRecords';
import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {permissions} from '../../platform/permissions';
import {recorder} from '../../platform/recorder';
import {toasts} from '../../platform/toasts';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import {isLightString} from '../sigMesh/lightStringNodes';
import {histogramOf, powerLevel} from './analysis';

/** What is read of the store, each time anew. */
export interface CadenceView {
  sceneCadenceOn: boolean;
  /**
   * Looked at when following starts and ends, not for the frames between.
   */
  connected: boolean;
  meshModule?: MeshModule;
  meshOnline: readonly {isOnline?: boolean}[];
  /** valid nodes of the current mesh */
  nodesFetched: readonly MeshNode[];
  /** of the current kind of light string */
  scenes?: readonly EffectScene[];
  sceneIdSelected?: number;
}

interface CadenceSurroundings {
  view(): CadenceView;
  /** Calls an operation of the driver for each target that is chosen on the screen. */
  tellSelected(request: {
    func: 'setAudioFrequencyHistogram' | 'onOffAudioFrequencyHistogram' | 'changeBrightness';
    param: Record<string, unknown>;
    /**
     * False for frames, which follow each other quickly, and true for switching the histogram.
     */
    sleepBetweenCmd: boolean;
  }): unknown;
  switchOff(): void;
}

const MUSIC_BEAT = 'musicBeat';
const BANNER_MS = 1000;
/** What the mesh carries when several lights follow. */
const FRAME_MS = 240;
const SLOW_STOP_MS = 1000;
const FULL = 255;
/**
 * Upper limit for sound: a level of 100 percent would give 255 and is cut to 254. The full 255 is
 * sent when following ends.
 */
const LOUDEST = 254;

const banner = (key: 'Cadence Switched ON' | 'Cadence Switched OFF') =>
  toasts.banner({text: config.localeGet(config.locale, key), duration: BANNER_MS});

/** Light strings take 0..255; the others the percentages that their sliders have. */
function toBrightness(driver: MeshModule, level: number, type?: number): number {
  if (isLightString(driver, type)) return level;
  const {BRIGHTNESS_MIN: min, BRIGHTNESS_MAX: max} = driver;
  // Level 0 gives the minimum and 255 the maximum. In a range from 42 to 100, level 254 gives 99.
  return Math.trunc(min + ((max - min) * level) / FULL);
}

export function createSceneCadence({view, tellSelected, switchOff}: CadenceSurroundings) {
  // Number of the latest start or stop. A call keeps its own number and compares it after waiting;
  // if another call has come in between, it leaves the rest to that one.
  let run = 0;
  let isFollowing = false;
  // Lets the first frame pass whatever the uptime is.
  let lastFrameAt = Number.NEGATIVE_INFINITY;

  // Without scenes, or with an id that is not among them, the answer is false and the sound
  // changes the brightness.
  const isMusicBeat = ({scenes, sceneIdSelected}: CadenceView) =>
    scenes?.find(({sceneId}) => sceneId === sceneIdSelected)?.name === MUSIC_BEAT;
  const switchHistogram = (value: 0 | 1) =>
    tellSelected({func: 'onOffAudioFrequencyHistogram', param: {value}, sleepBetweenCmd: true});

  function onAudioPcmData(samples: Int16Array): void {
    // Read for each frame, so choosing another effect takes hold without a restart.
    const state = view();
    const {sceneCadenceOn, meshModule, nodesFetched} = state;
    if (!sceneCadenceOn || !meshModule) return;
    // Half loudness gives 127.5, cut to 127.
    const loudness = Math.min(LOUDEST, Math.trunc((FULL * powerLevel(samples)) / 100));
    if (isMusicBeat(state)) {
      const {shapeBulbsWidth: lines, shapeBulbsHeight: height, liveAudioStream} = config;
      const value = histogramOf(samples, {sampleRate: liveAudioStream.sampleRate, lines, height});
      const param = {value, loudness, immediate: true};
      tellSelected({func: 'setAudioFrequencyHistogram', param, sleepBetweenCmd: false});
    } else if (nodesFetched.length) {
      // The first node decides the scale for all targets, which is why an empty list sends
      // nothing.
      const param = {value: toBrightness(meshModule, loudness, nodesFetched[0].t), immediate: true};
      tellSelected({func: 'changeBrightness', param, sleepBetweenCmd: false});
    }
  }

  function onLiveAudioStream(samples: Int16Array): void {
    const online = view().meshOnline.filter(({isOnline}) => isOnline).length;
    // Frames that come too early are dropped, not kept for later, so the light does not lag behind
    // the sound. A single light has no such limit.
    if (!online || (online > 1 && uptime() - lastFrameAt < FRAME_MS)) return;
    lastFrameAt = uptime();
    onAudioPcmData(samples);
  }

  async function startCadence(): Promise<void> {
    const own = ++run;
    if (!(await permissions.request('microphone'))) {
      switchOff();
      return;
    }
    // The user may have changed their mind while they were asked.
    if (own !== run) return;
    // Set before the recorder starts, so that a stop during the start still does its work.
    isFollowing = true;
    const state = view();
    // Sent ahead of the recorder's start, so the string is switched over before the first bars
    // arrive.
    if (isMusicBeat(state) && state.connected) switchHistogram(1);
    try {
      await recorder.start(config.liveAudioStream.sampleRate, onLiveAudioStream);
    } catch (error) {
      LOG.extend('MESH').warn('The microphone cannot be used:', error);
      switchOff();
      return;
    }
    // A stop that came while the recorder was starting leaves nothing to announce.
    if (own === run) banner('Cadence Switched ON');
  }

  async function stopCadence(): Promise<void> {
    // Counted up even when nothing is followed yet: this cancels a start that still waits for the
    // permission.
    const own = ++run;
    if (!isFollowing) return;
    // Cleared before the first wait, so a second stop meanwhile returns at once.
    isFollowing = false;
    // The recorder ends first, or another frame could undo the full brightness set below.
    await recorder.stop();
    const {connected, meshModule, nodesFetched} = view();
    if (connected && meshModule) {
      await sleepMs(config.strings.isSlowToStop ? SLOW_STOP_MS : meshModule.DELAY_MS_COMMAND);
      // A new start during the pause takes the lights over; setting them to full now would disturb
      // it.
      if (own !== run) return;
      const type = nodesFetched[0]?.t;
      // Goes to the group of all lights, not just to the chosen targets, and to address 0 if the
      // driver names no such group.
      meshModule.changeBrightness({
        meshAddress: meshModule.defaultAllGroupAddress ?? 0,
        value: toBrightness(meshModule, FULL, type),
        type,
      });
      switchHistogram(0);
    }
    banner('Cadence Switched OFF');
  }

  return {startCadence, stopCadence, onLiveAudioStream, onAudioPcmData};
}
