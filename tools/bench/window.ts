/*
 * Measures how long the built program takes from launch to its first screen, and how long one
 * operation takes when called from a page. Each is set against the least the browser engine itself
 * needs: opening an empty page, and answering a bare bound function. The fastest of several tries
 * counts on both sides. The start is measured first, in a temporary folder that is removed at the
 * end even after a failure; the calls then run against a test core in this process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { registerIpc } from '#main/router/ipc.ts';
import { computeDataPaths } from '#main/runtime/data-paths.ts';
import { FIRST_SCREEN_SHOWN } from '#main/start/program.ts';
import { BRIDGE_SCRIPT } from '#main/start/window/main-window.ts';
import { testCore } from '#main/testing/test-core.ts';
import { type Engine, startEngine } from '#shell/engine/engine.ts';
import { openMainWindow } from '#shell/window/main-window.ts';
import { Page } from '#shell/window/page.ts';
import type { Measurement } from './run.ts';

/**
 * This is the build's output and not the source, so the program must be built before this
 * measurement.
 */
const PROGRAM = join(import.meta.dirname, '..', '..', 'dist', 'main', 'main.js');
const STARTS = 5;
/** The browser of a killed program holds its folder for a moment. */
const BROWSER_END_MS = 500;
const CALLS = 300;
const LOOK = {
  title: 'Zevra',
  size: { width: 1500, height: 950 },
  backgroundColor: 'white',
  show: false,
  developerTools: false,
};
/**
 * A frame callback runs before its frame is painted; the timeout set inside it resolves only after
 * that callback is over, which puts the end of the measurement past the frame's start.
 */
const PAINTED = 'new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))';

const fastest = async (times: number, measure: () => Promise<number>) => {
  const measured: number[] = [];
  for (let done = 0; done < times; done++) measured.push(await measure());
  return Math.min(...measured);
};

async function showEmptyPage(engine: Engine): Promise<Page> {
  const page = new Page(engine);
  await page.watch([]);
  // Waiting for the load is set up before the navigation is sent, or a quick load could be over
  // before anyone listens.
  const loaded = page.nextLoad(page.targetId);
  await page.session.send('Page.navigate', { url: 'data:text/html,' });
  await loaded;
  return page;
}

async function openEmptyPage(profileDir: string): Promise<number> {
  const begin = performance.now();
  const page = await showEmptyPage(await startEngine({ ...LOOK, profileDir, network: 'yok' }));
  await page.run(PAINTED);
  // Taken before closing, so the time covers the engine's start up to the painted page and nothing
  // more.
  const took = performance.now() - begin;
  await page.close();
  return took;
}

const selfCheck = (dataDir: string) =>
  spawn(process.execPath, [PROGRAM, `--data-dir=${dataDir}`, '--smoke-test'], { stdio: 'ignore' });

async function startProgram(dataDir: string): Promise<number> {
  const { logDir } = computeDataPaths(dataDir, dataDir);
  // An old log still holds the message that the first screen was shown, and the loop below would
  // take it for this start's.
  rmSync(logDir, { recursive: true, force: true });
  const begin = performance.now();
  const program = selfCheck(dataDir);
  // The listener is in place before the kill, so the exit can't be missed.
  const ended = once(program, 'exit');
  // Looks into the log every 5 ms, so the measured time may run over by about that much.
  while (!isShown(logDir)) await wait(5);
  const took = performance.now() - begin;
  program.kill('SIGKILL');
  await ended;
  await wait(BROWSER_END_MS);
  return took;
}

/** The program says in its log when the window has painted its first screen. */
const isShown = (logDir: string): boolean =>
  existsSync(logDir) &&
  readdirSync(logDir).some((file) => readFileSync(join(logDir, file), 'utf8').includes(FIRST_SCREEN_SHOWN));

async function measureStart(folder: string): Promise<Measurement> {
  const profileDir = join(folder, 'bos');
  const dataDir = join(folder, 'veri');
  // The first start of both lays their folders; the program's leaves an owner, so that it opens as on any morning.
  await openEmptyPage(profileDir);
  await once(selfCheck(dataDir), 'exit');
  // In turns: what else the computer does meanwhile then slows both.
  let empty = Number.POSITIVE_INFINITY;
  let program = Number.POSITIVE_INFINITY;
  for (let done = 0; done < STARTS; done++) {
    empty = Math.min(empty, await openEmptyPage(profileDir));
    program = Math.min(program, await startProgram(dataDir));
  }
  return { name: 'açılıştan giriş ekranına, boş sayfaya göre', ratio: program / empty, goal: 1.5 };
}

/** How long the calls take in the page, one after the other. */
const timeCalls = (page: Pick<Page, 'run'>, call: string) =>
  fastest(STARTS, () =>
    page.run<number>(`(async () => {
      const begin = performance.now();
      for (let done = 0; done < ${CALLS}; done++) await ${call};
      return performance.now() - begin;
    })()`),
  );

/** A bound function that is answered at once: the least that any call from a page can cost. */
async function timeBareCalls(engine: Engine): Promise<number> {
  const page = await showEmptyPage(engine);
  const { session } = page;
  // The answer is evaluated in the context that called, where the page has left its resolve
  // function.
  session.on('Runtime.bindingCalled', ({ name, executionContextId }) => {
    if (name === 'yalin')
      session.send('Runtime.evaluate', { expression: 'yanitla()', contextId: executionContextId });
  });
  await session.send('Runtime.addBinding', { name: 'yalin' });
  // The page stores the resolve function first and calls out after that. One global name is
  // enough, because each call waits for its answer before the next begins.
  return timeCalls(page, "new Promise((resolve) => { globalThis.yanitla = resolve; yalin(''); })");
}

async function measureCall(): Promise<Measurement> {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // One call ahead of the measurement, so that what only a first call has to do isn't counted.
  await owner.call('system.ping', {});
  const engine = await startEngine({ ...LOOK, network: 'yok' });
  // The bare calls use the same engine as the window after them, so both sides of the ratio meet
  // the same browser.
  const bare = await timeBareCalls(engine);
  const window = await openMainWindow(engine, {
    ...LOOK,
    url: 'zv://app/',
    minSize: LOOK.size,
    policy: {
      answer: async () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: '' }),
      allowNavigation: () => true,
      onNewWindow() {},
    },
    bridgeScript: BRIDGE_SCRIPT,
    onBridgeCall: registerIpc(core.router, core.deps.logger),
  });
  const operation = await timeCalls(window, "zv.invoke('system.ping')");
  await window.close();
  return { name: 'pencereden bir işlem, yalın bir çağrıya göre', ratio: operation / bare, goal: 2 };
}

export default async function measureWindow(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  try {
    // The elements are awaited in order: the starts are over before the calls begin.
    return [await measureStart(folder), await measureCall()];
  } finally {
    // Deleting is tried again up to ten times, as a browser that has just ended may still hold
    // files in the folder.
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}
