import {type App, journey} from './app';
import {until} from './home';
import {openRoute} from './routes';

/** Middle of the view, and how the map lies around it: the window looks at the middle of the floor. */
async function viewOf({page}: App) {
  const box = await page.locator('canvas').boundingBox();
  if (!box) throw new Error('The map is not drawn.');
  return {x: box.x + box.width / 2, y: box.y + box.height / 2};
}

async function drag({page}: App, from: {x: number; y: number}, by: {x: number; y: number}) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  for (let step = 1; step <= 5; step++) {
    await page.mouse.move(from.x + (by.x * step) / 5, from.y + (by.y * step) / 5);
  }
  await page.mouse.up();
}

journey('the map is edited with the fingers, saved and opened again', {scenario: 'furnished'}, async (app) => {
  const {page, press, shoot} = app;
  const open = async () => {
    await openRoute(app, 'VorentaMap', 1);
    await page.locator('[aria-busy=false] canvas').waitFor();
  };
  // Else the camera turns by itself, and nothing stays where it was.
  await page.emulateMedia({reducedMotion: 'reduce'});
  const tool = (name: string) => page.getByRole('button', {name, exact: true});
  await open();
  await shoot('map-demo');
  await press('Edit', 'tab');
  await press('Light');
  const middle = await viewOf(app);
  const at = (x: number, y: number) => ({x: middle.x + x, y: middle.y + y});
  const tap = async ({x, y}: {x: number; y: number}) => page.mouse.click(x, y);
  // A light hangs two units above the middle of the floor.
  await tap(at(0, -45));
  await tool('Pair BT ADDR').waitFor();
  await drag(app, at(0, -45), {x: -90, y: 60});
  await tap(at(-150, 100));
  await tool('Girder').waitFor();
  await tap(at(32, -5));
  await press('Rotate');
  await press('Lengthen');
  await shoot('map-edit');
  await press('Save');

  await open();
  await press('Edit', 'tab');
  // The tools take room from the map, which is then drawn anew.
  await until(() => viewOf(app), middle);
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
  await tap(at(-90, 15));
  await tool('Pair BT ADDR').waitFor();
  await tap(at(90, -45));
  await tool('Rotate').waitFor();
  await shoot('map-again');
});
