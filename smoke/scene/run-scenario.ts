import { join } from 'node:path';
import type { MainWindow } from '#shell/types.ts';
import { capturePng, setDark } from '../probes.ts';
import { messageOf, Scene, type Stage, unexpectedErrors } from './scene.ts';

export interface Scenario {
  /** Names it in the result, its jobs and its files, and on the command line. */
  code: string;
  /** What it tries, as the run's log says it. */
  name: string;
  /** Drives the window; the others only call operations and run in the short check as well. */
  inWindow: boolean;
  run(scene: Scene): Promise<void>;
}

export interface ScenarioResult {
  /** Every check was passed, nothing was raised and the window reported no error. */
  ok: boolean;
  steps: Record<string, boolean>;
  facts: Record<string, unknown>;
  consoleErrors: readonly string[];
  hata?: string;
}

/** Plays a scenario and leaves the window and the data as the next one expects them. */
export async function runScenario(
  { code, run }: Pick<Scenario, 'code' | 'run'>,
  stage: Stage,
): Promise<ScenarioResult> {
  const { window, dataDir, consoleErrors } = stage;
  const errorsBefore = consoleErrors.length;
  const scene = new Scene(code, stage);
  scene.atEnd(await windowKeeper(window));
  let hata: string | undefined;
  try {
    await run(scene);
  } catch (error) {
    hata = messageOf(error);
  }
  const { steps, facts } = scene;
  const passed = () => Object.keys(steps).length > 0 && Object.values(steps).every(Boolean);
  if (hata !== undefined || !passed())
    await capturePng(window, join(dataDir, `smoke-${scene.shortName}-hata.png`));
  await scene.tidyUp();
  const errors = unexpectedErrors(stage, consoleErrors.slice(errorsBefore));
  return {
    ok: hata === undefined && passed() && errors.length === 0,
    steps,
    facts,
    consoleErrors: errors,
    ...(hata !== undefined && { hata }),
  };
}

/** Gives what sets the window's size and theme back to what they are now. */
async function windowKeeper(window: MainWindow): Promise<() => Promise<void>> {
  const size = await window.size();
  const dark = await window.run<boolean>("document.documentElement.classList.contains('dark')");
  return async () => {
    const now = await window.size();
    if (now.width !== size.width || now.height !== size.height) await window.setSize(size);
    await setDark(window, dark);
  };
}
