import { startEngine } from '../engine/engine.ts';
import type { BrowsingWindowOptions } from '../types.ts';
import { watchDownloads } from './downloads.ts';
import { Page } from './page.ts';

/** The user's own browsing: nothing of it is shared with the program's window, and all is forgotten at its end. */
export async function openBrowsingWindow({
  url,
  title,
  size,
  onDownload,
  show = true,
}: BrowsingWindowOptions): Promise<Page> {
  const engine = await startEngine({ title, size, show, backgroundColor: 'Canvas', network: 'acik' });
  const page = new Page(engine);
  await Promise.all([page.watch([]), watchDownloads(engine, onDownload)]);
  await page.session.send('Page.navigate', { url });
  await page.comeIntoView();
  return page;
}
