/*
 * Ties the menu's entries to the work behind them. The template turns a click into a MenuAction
 * and hands it to carryOut, which does the work in the main process or passes the action on to the
 * page. Folder entries go through openFolder instead, and zooming or reloading goes straight from
 * the template to the window.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { MainWindow, Menu, Shell } from '#shell/types.ts';
import { openFolder } from '../../../files/open-folder.ts';
import type { DataPaths } from '../../../runtime/data-paths.ts';
import type { Logger } from '../../../runtime/log/logger.ts';
import { HELP_PDF_FILE } from '../../../yonetim/help/booklet-folder.ts';
import { navigateWhenReady } from '../../navigate.ts';
import { buildMenuTemplate, type MenuAction } from './template.ts';

export interface AppMenuOptions {
  shell: Pick<Shell, 'dialogs' | 'openPath'>;
  window: MainWindow;
  paths: DataPaths;
  logger: Logger;
  appVersion: string;
  isDev: boolean;
  /** The folder of the help booklet, when this installation has one. */
  helpDir: string | undefined;
  quit(): void;
  checkUpdates(): Promise<void>;
}

export function buildAppMenu(options: AppMenuOptions): Menu[] {
  const { shell, window, paths, logger, isDev, quit } = options;
  return buildMenuTemplate({
    paths,
    isDev,
    window,
    quit,
    openFolder: (folder) => openFolder(folder, { shell, logger }),
    // Passes the whole options on, since the booklet, the update check and the about box each need
    // a different part of them.
    dispatch: (action) => carryOut(action, options),
  });
}

async function carryOut(action: MenuAction, options: AppMenuOptions): Promise<void> {
  const { window } = options;
  switch (action.kind) {
    case 'git':
      // Focus comes first and is awaited, so the screen changes in a window that already stands in
      // front.
      await window.focus();
      await navigateWhenReady(window, action.route);
      return;
    case 'kitapcik-pdf':
      return openBookletPdf(options);
    case 'guncelleme-denetle':
      return options.checkUpdates();
    case 'hakkinda':
      return showAbout(options);
    // The page does these two itself. It gets the whole action and tells them apart by kind.
    case 'yedek-al':
    case 'yardim-baglam':
      window.send('menu.action', action);
      return;
    default:
      // Does nothing at run time; a new kind of MenuAction without a case above fails to compile
      // here.
      action satisfies never;
  }
}

async function openBookletPdf({ shell, helpDir }: AppMenuOptions): Promise<void> {
  // Without a help folder there is no path, and that ends in the same message as a missing file.
  // The check runs at each click, so a booklet added later is found without rebuilding the menu.
  const file = helpDir && join(helpDir, HELP_PDF_FILE);
  if (!file || !existsSync(file)) {
    await shell.dialogs.messageBox({
      kind: 'warning',
      title: 'Kitapçık PDF dosyası bulunamadı',
      message: 'Kullanım kitapçığının PDF dosyası bu kurulumda bulunamadı.',
      detail:
        'Kitapçığı program içinden Yardım > Kullanım kitapçığı ile okuyabilirsiniz. PDF için programı yeniden kurun.',
      buttons: ['Tamam'],
    });
    return;
  }
  try {
    // The await keeps a rejected opening inside this try; without it the second message would not
    // appear.
    await shell.openPath(file);
  } catch (error) {
    await shell.dialogs.messageBox({
      kind: 'warning',
      title: 'Kitapçık PDF dosyası açılamadı',
      message: 'Kitapçık PDF dosyası açılamadı.',
      detail: `${error instanceof Error ? error.message : error}\nDosya: ${file}`,
      buttons: ['Tamam'],
    });
  }
}

async function showAbout({ shell, appVersion, paths }: AppMenuOptions): Promise<void> {
  await shell.dialogs.messageBox({
    kind: 'info',
    title: 'Zevra',
    message: `Zevra ${appVersion}`,
    detail: [
      'Veriler yalnız bu bilgisayarda saklanır; buluta hiçbir veri gönderilmez.',
      `Veri klasörü: ${paths.dataDir}`,
      'Zevra bir karar destek aracıdır; resmî derecelendirme, bağımsız denetim veya mali müşavirlik hizmeti yerine geçmez.',
    ].join('\n'),
    buttons: ['Tamam'],
  });
}
