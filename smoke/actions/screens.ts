import type { Scene } from '../scene/scene.ts';
import { technicalNames } from '../screen-pass.ts';
import { visitProblems, visitRoutes } from '../visit-routes.ts';

/** What every screen must meet, of screens that now have figures; `view` tells how they are looked at. */
export async function checkScreens(
  scene: Scene,
  view: string,
  routes: readonly string[],
  filePrefix: string,
): Promise<void> {
  const { window, core, dataDir, consoleErrors } = scene.stage;
  const options = { dataDir, consoleErrors, filePrefix, names: technicalNames(core) };
  for (const visit of await visitRoutes(window, routes, options))
    scene.check(`${visit.route} (${view})`, visitProblems(visit), []);
}
