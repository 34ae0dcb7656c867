/*
 * Checks how the images of a device are matched with the store: the folder they lie in, which of
 * them are sent and in what order, which file serves, and which frames are answered. The cases
 * about images share one builder whose defaults they override, so a case states just what matters
 * to it. Plain objects are enough, with neither link nor store.
 */
import {expect, test} from 'vitest';
import {isAnswered} from './frames';
import {chooseImages, type DeviceImage, fileOf, ossBucketPrefixOf} from './images';

const image = (more: Partial<DeviceImage>): DeviceImage => ({
  ImageType: 'T',
  Version: '0.2.9.1',
  SecureBootEnable: false,
  DeltaOtaSupport: true,
  ...more,
});

test.each<[Partial<DeviceImage>, string | undefined]>([
  [{ImageType: 'LIGHT_PROXY', Version: 'x'}, 'bld/'],
  [{Version: '0.1.9.9', SecureBootEnable: true}, 'xelv/T/'],
  [{Version: '0.2.0.0', SecureBootEnable: true}, 'xelv_ota/sign/T/'],
  [{Version: '0.2.0.0'}, 'xelv_ota/unsign/T/'],
  [{Version: 'x'}, undefined],
])('the images for %j lie under %s', (more, prefix) => expect(ossBucketPrefixOf(image(more))).toBe(prefix));

test('what others stand on goes last, and only what is old is replaced', () => {
  // C already runs its latest version and drops out. Of two bases just the first found, A_BASE,
  // moves to the end; D_BASE keeps its place after B.
  const images = ['A_BASE', 'B', 'C', 'D_BASE'].map((ImageType) =>
    image({ImageType, latestVersion: ImageType === 'C' ? '0.2.9.1' : '0.2.10.0'}),
  );
  expect(chooseImages(images, false).map(({image: {ImageType}}) => ImageType)).toEqual(['B', 'D_BASE', 'A_BASE']);
});

test.each([
  [true, true, 'V0.2.9.1-V0.3.0.0'],
  [false, true, '0.3.0.0'],
  [true, false, '0.3.0.0'],
])('of a changed part (allowed: %s, taken: %s) and a whole image, %s goes out', (mayDelta, DeltaOtaSupport, label) => {
  const versions = [{version: '0.3.0.0', fullPath: 'whole'}];
  // diffVer has to equal the label built from the running and the target version, letter for
  // letter.
  const diff = [{diffVer: 'V0.2.9.1-V0.3.0.0', fullPath: 'part'}];
  const chosen = {image: image({versions, diff, DeltaOtaSupport}), target: '0.3.0.0'};
  expect(fileOf(chosen, mayDelta)?.label).toBe(label);
});

const answered = (size: number, ImageType: string, protocol: 'V1' | 'V2') =>
  Array.from({length: Math.ceil(size / 440)}, (_, frame) => frame).filter((frame) =>
    isAnswered(frame, size, {ImageType, protocol}),
  );

test('devices answer after every twentieth of an image, older ones not at all, and proxies always', () => {
  // 44,000 bytes are 100 frames, so the stretch is frame / 5 rounded down. It steps up from frame
  // 4 to 5, which makes 4 the first answered one and 99 the last.
  expect(answered(44_000, 'T', 'V2')).toEqual(Array.from({length: 20}, (_, index) => 5 * index + 4));
  expect(answered(440, 'T', 'V2')).toEqual([0]);
  expect(answered(1320, 'T', 'V1')).toEqual([]);
  expect(answered(1320, 'LIGHT_PROXY', 'V1')).toEqual([0, 1, 2]);
});
