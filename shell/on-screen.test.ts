// What the browser does only in a window on a screen, with a real mouse and keyboard: on Linux a virtual screen serves.
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { startEngine } from './engine/engine.ts';
import { openMainWindow } from './window/main-window.ts';

const LOOK = { title: 'Zevra', size: { width: 1200, height: 800 }, backgroundColor: 'white', show: true };
/**
 * The report is taller than its frame, so the wheel has something to scroll. The page objects to
 * closing once a test sets `unsaved`.
 */
const PAGE = `<input><iframe srcdoc="<p style='height: 2000px'>Rapor"></iframe>
<script>addEventListener('beforeunload', (event) => window.unsaved && event.preventDefault())</script>`;

/** Only a fault takes this long, however busy the machine is. */
const PATIENCE_MS = 30_000;

/**
 * An error here means that the tool couldn't be started; its exit code doesn't matter. Without
 * both tools the tests are skipped.
 */
const canDraw = ['Xvfb', 'xdotool'].every((tool) => !spawnSync(tool, ['-help'], { stdio: 'ignore' }).error);
/**
 * The tests share this profile one after the other. The engine deletes only folders that it made
 * itself, so this one is removed at the end.
 */
const folder = mkdtempSync(join(tmpdir(), 'zevra-ekran-'));
let screen: ReturnType<typeof spawn> | undefined;

beforeAll(async () => {
  if (!canDraw) return;
  screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1300x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  // Xvfb picks a free display and writes its number to descriptor 3 once it is ready: "1\n"
  // becomes ":1". The browser inherits the variable, so it must be set before the first start.
  const display = await new Promise((resolve) => screen?.stdio[3]?.once('data', resolve));
  vi.stubEnv('DISPLAY', `:${String(display).trim()}`);
});
afterAll(() => {
  screen?.kill();
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

async function openWindow() {
  const engine = await startEngine({ ...LOOK, network: 'yok', profileDir: folder });
  // Registered before the window opens, so that the browser ends even if opening it or the test
  // fails.
  onTestFinished(() => engine.close());
  const window = await openMainWindow(engine, {
    ...LOOK,
    developerTools: false,
    url: 'zv://app/',
    minSize: { width: 1100, height: 700 },
    policy: {
      answer: async () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: PAGE }),
      allowNavigation: () => true,
      onNewWindow() {},
    },
    bridgeScript: '',
    onBridgeCall: async () => null,
  });
  return { engine, window };
}
const hand = (...args: (string | number)[]) => execFileSync('xdotool', args.map(String));

test.runIf(canDraw)(
  'Ctrl and the wheel over a report change no size, the wheel alone goes on scrolling, and the menu brings the size back',
  async () => {
    const { window } = await openWindow();
    // Page zoom shows in this width, which is counted in CSS pixels: 1200 would become about 1091
    // at 110 %.
    const widthOf = () => window.run<number>('top.innerWidth');
    const width = await widthOf();
    // Each frame knows its place only within its parent, so the offsets add up: with the window at
    // 0, the program at 40 and the report at 60, y is 0 + 40 + 60 + 50 = 150.
    const { x, y } = await window.run<{ x: number; y: number }>(`(() => {
    const [frame, page] = [document.querySelector('iframe'), top.document.querySelector('iframe')]
      .map((element) => element.getBoundingClientRect());
    return { x: Math.round(screenX + page.x + frame.x + 50), y: Math.round(screenY + page.y + frame.y + 50) };
  })()`);
    await window.run("document.querySelector('input').focus()");
    hand('mousemove', x, y);
    // Once the frame scrolls, everything that came before has arrived there, too.
    const scrolls = async () => {
      const place = () => window.run<number>("document.querySelector('iframe').contentWindow.scrollY");
      const before = await place();
      await vi.waitUntil(
        async () => {
          // Button 5 is a wheel step down and 4 a step up. The step is repeated until the report
          // has moved, as early ones may come before it can scroll.
          hand('click', 5);
          return (await place()) > before;
        },
        { timeout: PATIENCE_MS, interval: 200 },
      );
    };
    await scrolls();
    // One command holds Ctrl over five steps up, which a browser would normally answer by
    // enlarging the page.
    hand('keydown', 'ctrl', 'click', '--repeat', 5, 4, 'keyup', 'ctrl');
    await scrolls();
    expect(await widthOf()).toBe(width);
    // The menu's sizes concern only the program below it.
    const ownWidth = () => window.run<number>('innerWidth');
    const usual = await ownWidth();
    await window.zoom('in');
    // Enlarging leaves fewer CSS pixels in the same frame, so the width falls. It takes effect a
    // little later, hence the polling.
    await vi.waitUntil(async () => (await ownWidth()) < usual, PATIENCE_MS);
    await window.zoom('reset');
    await vi.waitUntil(async () => (await ownWidth()) === usual, PATIENCE_MS);
    await window.close();
  },
  60_000,
);

test.runIf(canDraw)(
  'printing opens the browser’s print window',
  async () => {
    const { engine, window } = await openWindow();
    const addresses = async () =>
      (await engine.root.send('Target.getTargets')).targetInfos.map(({ url }) => url);
    // print() holds the page's script until its window closes. Started from a timer, it lets this
    // call return first.
    await window.run('void setTimeout(() => print())');
    await vi.waitUntil(async () => (await addresses()).includes('chrome://print/'), PATIENCE_MS);
    hand('key', 'Escape');
    await vi.waitUntil(async () => !(await addresses()).includes('chrome://print/'), PATIENCE_MS);
    await window.close();
  },
  60_000,
);

test.runIf(canDraw)(
  'a window with unsaved entries asks before it closes, but never holds the program’s end up',
  async () => {
    const { window } = await openWindow();
    await window.run('void (window.unsaved = true)');
    // Browsers ask about unsaved entries only after the user has touched the page, so a real click
    // and key are needed.
    hand('mousemove', 60, 60, 'click', 1, 'key', 'a');
    const asked = new Promise((resolve) => window.session.on('Page.javascriptDialogOpening', resolve));
    // Not awaited, because the test looks at the window while the question is still open. The
    // listener above must already be in place by then.
    void window.askToClose();
    expect(await asked).toMatchObject({ type: 'beforeunload' });
    expect(window.closed).toBe(false);
    // The question still stands unanswered here, and closing must succeed all the same.
    await window.close();
    expect(window.closed).toBe(true);
  },
  60_000,
);
