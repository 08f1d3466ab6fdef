import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import puppeteer from 'puppeteer-core';
import type { MainWindowOptions } from './types.ts';

const PAGE_ORIGIN = 'https://app.zv.invalid';
const toPageUrl = (url: string) => url.replace(/^zv:\/\/app/, PAGE_ORIGIN);
const toProgramUrl = (url: string) =>
  url.startsWith(PAGE_ORIGIN) ? `zv://app${url.slice(PAGE_ORIGIN.length)}` : url;

export async function openMainWindow(options: MainWindowOptions & { browser: string }) {
  const browser = await puppeteer.launch({
    executablePath: options.browser,
    pipe: true,
    headless: !options.show,
    defaultViewport: null,
    userDataDir: mkdtempSync(join(tmpdir(), 'zevra-pencere-')),
    ignoreDefaultArgs: ['--enable-automation'],
    args: [
      '--app=data:text/html,',
      `--window-size=${options.size.width},${options.size.height}`,
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
  });
  const [page] = await browser.pages();
  if (!page) throw new Error('Pencere açılamadı.');
  await page.setRequestInterception(true);
  page.on('request', async (request) => {
    const url = toProgramUrl(request.url());
    const answer = await options.policy.answer({ method: request.method(), url, headers: {} });
    if (!answer) return void request.abort();
    const { status, headers, body } = answer;
    await request.respond({ status, headers, body: typeof body === 'string' ? body : Buffer.from(body) });
  });
  await page.exposeFunction('zvInvoke', (message: unknown) =>
    options.onBridgeCall(message, toProgramUrl(page.url())),
  );
  await page.evaluateOnNewDocument(`window.zv = {
    invoke: (name, payload = {}, context) => window.zvInvoke({ name, payload, context }),
    on: () => () => {},
  };`);
  await page.goto(toPageUrl(options.url));
  return { browser, page };
}
