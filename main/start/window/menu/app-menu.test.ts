/*
 * Exercises the application menu through the labels that a user sees. The scene function opens a
 * window on a test shell, builds the menus around it and returns a way to choose an entry by its
 * label. A click returns before its work is done, so most tests wait until the shell or window has
 * recorded the expected number of requests, then compare the record.
 */
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { computeDataPaths } from '../../../runtime/data-paths.ts';
import { testFolder } from '../../../testing/test-core.ts';
import { testShell } from '../../../testing/test-shell.ts';
import { HELP_PDF_FILE } from '../../../yonetim/help/booklet-folder.ts';
import { createMainWindow } from '../main-window.ts';
import { buildAppMenu } from './app-menu.ts';

async function scene(options: { isDev?: boolean } = {}) {
  const folder = testFolder();
  const shell = testShell(folder);
  // The window has to be open before shell.windows is read below, because the menu is built around
  // that very window.
  await createMainWindow(shell, {
    rendererDir: folder,
    dynamicRoutes: [],
    isDev: false,
    show: false,
    onBridgeCall: async () => null,
  });
  const [window] = shell.windows;
  if (!window) throw new Error('Pencere yok.');
  const paths = computeDataPaths(folder);
  const silent = () => {};
  const menus = buildAppMenu({
    shell,
    window,
    paths,
    logger: { dir: folder, info: silent, warn: silent, error: silent },
    appVersion: '1.2.3',
    isDev: options.isDev ?? false,
    helpDir: folder,
    quit: silent,
    checkUpdates: async () => {},
  });
  const items = menus.flatMap((menu) => menu.items).filter((item) => item !== 'separator');
  // An unknown label clicks nothing and raises no error here; a renamed entry shows up later, as a
  // wait that times out.
  const choose = (label: string) => items.find((item) => item.label === label)?.click();
  return { folder, shell, window, paths, labels: items.map(({ label }) => label), choose };
}

test('the developer entries are offered in development only', async () => {
  const [packaged, development] = [await scene(), await scene({ isDev: true })];
  expect(development.labels.filter((label) => !packaged.labels.includes(label))).toEqual([
    'Yeniden yükle',
    'Geliştirici araçları',
  ]);
});

test('a folder that does not exist yet is made before it is shown', async () => {
  const { choose, shell, paths } = await scene();
  choose('Yedek klasörünü aç');
  await vi.waitUntil(() => shell.asked.opened.length > 0);
  expect(shell.asked.opened).toEqual([paths.backupDir]);
  expect(existsSync(paths.backupDir)).toBe(true);
});

test('a screen is shown once the window stands in front', async () => {
  const { choose, window } = await scene();
  // The answer is queued before the click, because the focus and the navigation run on their own
  // afterwards.
  window.answers.push(true);
  choose('Kullanım kitapçığı');
  await vi.waitUntil(() => window.asked.length === 2);
  expect(window.asked).toEqual(['focus', expect.stringContaining('#/yonetim/yardim')]);
});

test('a booklet that is missing or does not open is told with the way out', async () => {
  const { choose, shell, folder } = await scene();
  choose('Kullanım kitapçığı (PDF)');
  // Needs no wait after the first click: openBookletPdf looks for the file before its first await,
  // so that click has already found it missing.
  writeFileSync(join(folder, HELP_PDF_FILE), '');
  // Replacing the method after the menu was built works because openBookletPdf reads openPath from
  // the shell at the moment of the click.
  shell.openPath = async () => {
    throw new Error('Program yok');
  };
  choose('Kullanım kitapçığı (PDF)');
  await vi.waitUntil(() => shell.asked.messages.length === 2);
  expect(shell.asked.messages).toMatchObject([
    { title: 'Kitapçık PDF dosyası bulunamadı' },
    {
      title: 'Kitapçık PDF dosyası açılamadı',
      detail: `Program yok\nDosya: ${join(folder, HELP_PDF_FILE)}`,
    },
  ]);
});
