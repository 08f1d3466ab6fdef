/*
 * Describes the File, View and Help menus as plain data with click handlers. The handlers call
 * what the caller passed in: the window for zoom, full screen and the developer entries,
 * openFolder for the folders, and dispatch for what is expressed as a MenuAction. The Help menu
 * comes from one table, which also yields the exported list of its labels.
 */
import { RELEASE_NOTES_ROUTE } from '#shared/yonetim/surum/release-notes-route.ts';
import type { MainWindow, Menu, MenuItem } from '#shell/types.ts';
import type { DataPaths } from '../../../runtime/data-paths.ts';

/** What an entry asks for; the window carries out what only it can. */
export type MenuAction =
  | { kind: 'yedek-al' }
  | { kind: 'yardim-baglam' }
  | { kind: 'git'; route: string }
  | { kind: 'kitapcik-pdf' }
  | { kind: 'guncelleme-denetle' }
  | { kind: 'hakkinda' };

export const FILE_MENU_BACKUP_LABEL = 'Şimdi yedek al';
/**
 * Paths of screens inside the page, without the leading #; the first one ends up as
 * #/yonetim/yardim in the window.
 */
export const HELP_MENU_ROUTES = {
  kitapcik: '/yonetim/yardim',
  surumNotlari: RELEASE_NOTES_ROUTE,
  kurulumSihirbazi: '/analiz/kurulum-sihirbazi',
} as const;

/**
 * Row order is the order on screen. The satisfies clause checks each row, so a misspelled kind
 * doesn't compile, while as const keeps the exact labels and routes in the type.
 */
const HELP_ENTRIES = [
  { label: 'Bu ekranın yardımı', accelerator: 'F1', action: { kind: 'yardim-baglam' } },
  { label: 'Kullanım kitapçığı', action: { kind: 'git', route: HELP_MENU_ROUTES.kitapcik } },
  { label: 'Kullanım kitapçığı (PDF)', action: { kind: 'kitapcik-pdf' } },
  { label: 'Sürüm notları', action: { kind: 'git', route: HELP_MENU_ROUTES.surumNotlari } },
  { label: 'Kurulum sihirbazı', action: { kind: 'git', route: HELP_MENU_ROUTES.kurulumSihirbazi } },
  'separator',
  { label: 'Güncellemeleri denetle', action: { kind: 'guncelleme-denetle' } },
  'separator',
  { label: 'Zevra hakkında', action: { kind: 'hakkinda' } },
] as const satisfies readonly ('separator' | { label: string; accelerator?: string; action: MenuAction })[];

/**
 * Separators become empty lists and vanish in the flattening: nine rows give seven labels.
 */
export const HELP_MENU_LABELS = HELP_ENTRIES.flatMap((entry) => (entry === 'separator' ? [] : entry.label));

export interface MenuTemplateOptions {
  paths: Pick<DataPaths, 'dataDir' | 'backupDir' | 'logDir'>;
  isDev: boolean;
  window: Pick<MainWindow, 'zoom' | 'toggleFullScreen' | 'reload' | 'openDeveloperTools'>;
  quit(): void;
  openFolder(folder: string): void;
  /**
   * Returns nothing, so an async handler fits here, but the click doesn't wait for it.
   */
  dispatch(action: MenuAction): void;
}

export function buildMenuTemplate(options: MenuTemplateOptions): Menu[] {
  const { paths, isDev, window, quit, openFolder, dispatch } = options;
  // Starts with its own separator, so that outside development neither a stray line nor the two
  // shortcuts remain in the View menu.
  const developerEntries: MenuItem[] = [
    'separator',
    { label: 'Yeniden yükle', accelerator: 'CmdOrCtrl+R', click: () => window.reload() },
    {
      label: 'Geliştirici araçları',
      accelerator: 'CmdOrCtrl+Shift+I',
      click: () => window.openDeveloperTools(),
    },
  ];
  // Each Help row is copied with a click that dispatches its own action. A new row with an
  // existing kind therefore needs no change here; a new kind also needs a case where actions are
  // carried out.
  return [
    {
      label: 'Dosya',
      items: [
        {
          label: FILE_MENU_BACKUP_LABEL,
          accelerator: 'CmdOrCtrl+Shift+B',
          click: () => dispatch({ kind: 'yedek-al' }),
        },
        'separator',
        { label: 'Veri klasörünü aç', click: () => openFolder(paths.dataDir) },
        { label: 'Yedek klasörünü aç', click: () => openFolder(paths.backupDir) },
        { label: 'Günlük klasörünü aç', click: () => openFolder(paths.logDir) },
        'separator',
        { label: 'Çıkış', accelerator: 'Alt+F4', click: quit },
      ],
    },
    {
      label: 'Görünüm',
      items: [
        { label: 'Normal boyut', accelerator: 'CmdOrCtrl+0', click: () => window.zoom('reset') },
        { label: 'Büyüt', accelerator: 'CmdOrCtrl+Plus', click: () => window.zoom('in') },
        { label: 'Küçült', accelerator: 'CmdOrCtrl+-', click: () => window.zoom('out') },
        'separator',
        { label: 'Tam ekran', accelerator: 'F11', click: () => window.toggleFullScreen() },
        ...(isDev ? developerEntries : []),
      ],
    },
    {
      label: 'Yardım',
      items: HELP_ENTRIES.map((entry) =>
        entry === 'separator' ? entry : { ...entry, click: () => dispatch(entry.action) },
      ),
    },
  ];
}
