/*
 * Tries the verdict and the clean-up of runScenario on a core from testCore and a window opened
 * through its shell. The helper builds a stage around both and plays one scenario; the table pairs
 * scenarios with the verdict they must get, and the last test looks at the core and the window
 * once a failed run has been undone. Scenario and stage share one error array, so whatever a
 * scenario pushes counts as reported by the window.
 */
import { expect, test } from 'vitest';
import { testCore, testFolder } from '#main/testing/test-core.ts';
import { fakeNetwork } from './network.ts';
import { runScenario } from './run-scenario.ts';
import type { Scene } from './scene.ts';

async function play(run: (scene: Scene) => Promise<void>, consoleErrors: string[] = []) {
  const core = await testCore();
  const window = await core.shell.openMainWindow({
    title: '',
    url: '',
    backgroundColor: '',
    show: false,
    developerTools: false,
    bridgeScript: '',
    size: { width: 1500, height: 950 },
    minSize: { width: 1100, height: 700 },
    policy: { answer: async () => null, allowNavigation: () => false, onNewWindow() {} },
    onBridgeCall: async () => null,
  });
  const stage = {
    shell: core.shell,
    window,
    core,
    dataDir: testFolder(),
    companyId: '',
    password: '',
    appVersion: '',
    consoleErrors,
    expectedErrors: [],
  };
  return { core, window, result: await runScenario({ code: 'smokeDeneme', run }, stage) };
}

/**
 * The expected `ok` comes first. What the function returns is awaited but otherwise ignored, so
 * only a throw, a rejection or the scene's own state can change the verdict.
 */
const scenarios: Record<string, [boolean, (scene: Scene, errors: string[]) => unknown]> = {
  'its check passes': [true, (scene) => scene.check('toplam', 3, 3)],
  'it checks nothing': [false, () => {}],
  'an earlier check of the same name failed': [
    false,
    (scene) => [scene.check('toplam', 2, 3), scene.check('toplam', 3, 3)],
  ],
  'a check failed before what was waited for came under its name': [
    false,
    (scene) => {
      // Leaves the step false. `shows` remembers that value and puts it back once the promise
      // resolves, instead of writing true.
      scene.check('toplam', 2, 3);
      return scene.shows('toplam', Promise.resolve());
    },
  ],
  'it raises after its check': [
    false,
    (scene) => {
      scene.check('toplam', 3, 3);
      throw new Error('Olmadı.');
    },
  ],
  'it can’t undo its work': [
    false,
    (scene) => {
      scene.check('toplam', 3, 3);
      // The check has passed, so the verdict falls only because tidyUp catches this rejection and
      // adds a false step before the steps are judged again.
      scene.atEnd(() => Promise.reject(new Error('Arşive alınamadı.')));
    },
  ],
  'the window reported an error': [
    false,
    (scene, errors) => {
      scene.check('toplam', 3, 3);
      // Arrives after runScenario noted the array's length, so its slice contains it, and no
      // expected error filters it out.
      errors.push('TypeError');
    },
  ],
};

test.each(Object.entries(scenarios))('the verdict when %s', async (_, [ok, run]) => {
  const errors: string[] = [];
  const { result } = await play(async (scene) => {
    await run(scene, errors);
  }, errors);
  expect(result.ok).toBe(ok);
});

test('a scenario that fails leaves the network off and the window as it was', async () => {
  const { core, window } = await play(async (scene) => {
    fakeNetwork(scene, async () => new Response('sahte'), { packageKey: 'sahte anahtar' });
    await scene.stage.window.setSize({ width: 1100, height: 700 });
    throw new Error('Olmadı.');
  });
  const { networkEnabled, fetchImpl, packageKey } = core.yonetim.platform;
  expect({ networkEnabled, fetchImpl }).toEqual({ networkEnabled: false, fetchImpl: undefined });
  expect(packageKey).not.toBe('sahte anahtar');
  expect(await window.size()).toEqual({ width: 1500, height: 950 });
});
