// Pictures of screens as the window draws them, below its menu bar, against the real services:
// node tools/shot.ts ROUTE FILE.png [ROUTE FILE.png]… [--dark] [--size WxH] [--do "click:Ara"] [--do "type:mizan"] [--do "press:Enter"]
// --pick FILE answers the next file dialog.
import { parseArgs } from 'node:util';
import puppeteer, { type Frame, type KeyInput, type Page } from 'puppeteer-core';
import { DATES_OF_PAGE, findBrowser } from '#shell/browser.ts';

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    dark: { type: 'boolean', default: false },
    size: { type: 'string', default: '1500x950' },
    /** Steps before each picture is taken; an element is clicked by its accessible name. */
    do: { type: 'string', multiple: true, default: [] },
    pick: { type: 'string', multiple: true, default: [] },
  },
});
const shots = positionals.flatMap((route, index) =>
  index % 2 ? [] : { route, file: positionals[index + 1] ?? '' },
);
const [width, height] = values.size.split('x').map(Number);
if (!shots.length || shots.some(({ file }) => !file.endsWith('.png')) || !width || !height) {
  console.error(
    'Kullanım: node tools/shot.ts ROUTE FILE.png [ROUTE FILE.png]… [--dark] [--size WxH] [--do ADIM]…',
  );
  process.exit(1);
}

/** Longer than the 300 ms for which React keeps back a part whose code has just come. */
const QUIET_MS = 450;
const settled = (page: Page) => page.waitForNetworkIdle({ idleTime: QUIET_MS });

async function act(page: Page, frame: Frame, step: string): Promise<void> {
  const [action, ...rest] = step.split(':');
  const target = rest.join(':');
  if (action === 'click') await frame.locator(`::-p-aria(${target})`).setTimeout(5000).click();
  else if (action === 'type') await page.keyboard.type(target);
  else if (action === 'press') await page.keyboard.press(target as KeyInput);
  else throw new Error(`Bilinmeyen adım: ${step}`);
  await settled(page);
}

// The browser starts while the program's code is read.
const [browser, preview] = await Promise.all([
  puppeteer.launch({
    executablePath: findBrowser(),
    defaultViewport: { width, height },
    args: [`--enable-features=${DATES_OF_PAGE}`, ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])],
  }),
  import('./preview/server.ts').then(({ startPreview }) => startPreview(0, values.pick)),
]);
try {
  const page = await browser.newPage();
  page.on('console', (message) => message.type() === 'error' && console.error(message.text()));
  page.on('pageerror', (error) => console.error(error));
  await page.emulateMediaFeatures([
    { name: 'prefers-color-scheme', value: values.dark ? 'dark' : 'light' },
    { name: 'prefers-reduced-motion', value: 'reduce' },
  ]);
  await page.goto(preview.frameUrl(shots[0]?.route ?? '/'));
  const [frame] = page.mainFrame().childFrames();
  if (!frame) throw new Error('Pencere açılamadı.');
  await page.focus('iframe');
  for (const [index, { route, file }] of shots.entries()) {
    if (index > 0) await frame.evaluate(`location.hash = ${JSON.stringify(route)}`);
    await frame.waitForSelector('h1, h2');
    await settled(page);
    for (const step of values.do) await act(page, frame, step);
    await page.screenshot({ path: file as `${string}.png` });
  }
} finally {
  await browser.close();
  preview.close();
}
