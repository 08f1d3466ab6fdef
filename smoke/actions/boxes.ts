import { join } from 'node:path';
import type { BoxProbe } from '../page-scripts.ts';
import { capturePng, probeBox, settle } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { waitForSelector } from './fields.ts';

/** A dialog or popover opens, lies in the window and cuts no text off. The check's name is that of the picture too. */
export async function checkBox(scene: Scene, name: string, selector: string): Promise<BoxProbe> {
  const { window, dataDir } = scene.stage;
  await waitForSelector(window, selector);
  await settle(window);
  const box = await probeBox(window, selector);
  const { open, inViewport, overflowX, textOverflow } = box;
  scene.check(
    name,
    { open, inViewport, overflowX, textOverflow },
    { open: true, inViewport: true, overflowX: false, textOverflow: [] },
  );
  if (open) await capturePng(window, join(dataDir, `smoke-${name}.png`));
  return box;
}
