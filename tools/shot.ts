// node tools/shot.ts ROUTE FILE.png [--dark] [--size WxH]: a picture of a screen as the window draws it.
import { parseArgs } from 'node:util';
import puppeteer from 'puppeteer-core';

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { dark: { type: 'boolean', default: false }, size: { type: 'string', default: '1500x950' } },
});
const [route, file] = positionals;
const [width, height] = values.size.split('x').map(Number);
if (!route || !file?.endsWith('.png') || !width || !height) {
  console.error('Kullanım: node tools/shot.ts ROUTE FILE.png [--dark] [--size WxH]');
  process.exit(1);
}

// The browser starts while the program's code is read.
const [browser, preview] = await Promise.all([
  puppeteer.launch({
    executablePath: '/usr/bin/chromium',
    defaultViewport: { width, height },
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  }),
  import('./preview/server.ts').then(({ startPreview }) => startPreview()),
]);
try {
  const page = await browser.newPage();
  page.on('console', (message) => message.type() === 'error' && console.error(message.text()));
  page.on('pageerror', (error) => console.error(error));
  await page.emulateMediaFeatures([
    { name: 'prefers-color-scheme', value: values.dark ? 'dark' : 'light' },
    { name: 'prefers-reduced-motion', value: 'reduce' },
  ]);
  await page.goto(`${preview.url}#${route}`);
  await page.waitForSelector('h1');
  await page.waitForNetworkIdle({ idleTime: 150 });
  await page.screenshot({ path: file as `${string}.png` });
} finally {
  await browser.close();
  preview.close();
}
