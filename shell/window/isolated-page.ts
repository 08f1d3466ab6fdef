import { startEngine } from '../engine/engine.ts';
import type { IsolatedPageOptions } from '../types.ts';
import { Page } from './page.ts';
import { guardScripts, type PageScript } from './page-scripts.ts';
import { answerRequests } from './requests.ts';

/** A window of its own whose page reaches nothing: no host, no other page, no new window. */
export async function openIsolatedPage(
  { html, title, size, show = true }: IsolatedPageOptions,
  scripts: readonly PageScript[] = [],
): Promise<Page> {
  const engine = await startEngine({ title, size, show, backgroundColor: 'Canvas', network: 'yok' });
  const page = new Page(engine);
  await Promise.all([
    page.watch([...guardScripts, ...scripts]),
    answerRequests(page.session, async () => null),
    engine.root.send('Browser.grantPermissions', { permissions: [] }),
  ]);
  const loaded = page.nextLoad(page.mainFrame);
  const url = `data:text/html;charset=utf-8;base64,${Buffer.from(html).toString('base64')}`;
  await page.goTo(url).catch(async (error) => {
    await page.close();
    throw error;
  });
  await loaded;
  await page.comeIntoView();
  // What has just stopped loading may have been the window's blank start: a title set too early is lost.
  await page.run(`(async () => {
    if (document.readyState !== 'complete') await new Promise((done) => addEventListener('load', done));
    document.title = ${JSON.stringify(title)};
  })()`);
  return page;
}
