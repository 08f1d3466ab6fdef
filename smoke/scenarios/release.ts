/*
 * Checks the release notes page and the window's menu, then the two version dialogs. The state of
 * a first installation is looked at before anything is changed, because the second half writes an
 * old version into the settings and replaces the updater's check. That replacement touches an
 * object shared with the rest of the run, so it is undone at the end. The menu is read from the
 * window, and the update dialog is opened through its menu item.
 */
import { join } from 'node:path';
import { withTransaction } from '#main/db/connection.ts';
import { systemContext } from '#main/db/history/save.ts';
import { nowIso } from '#main/db/ids.ts';
import { putSetting } from '#main/db/stores/settings.ts';
import type { UpdateCheckResult } from '#main/runtime/platform/updater.ts';
import { FILE_MENU_BACKUP_LABEL, HELP_MENU_LABELS } from '#main/start/window/menu/template.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Menu } from '#shell/types.ts';
import { checkBox } from '../actions/boxes.ts';
import { capturePng, probeBox, reloadAndWait, settle } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const WHATS_NEW = '[data-testid="yenilikler-diyalogu"]';
const UPDATE = '[data-testid="guncelleme-diyalogu"]';

/**
 * Separators are plain strings without a label and are dropped. An unknown menu gives an empty
 * list, so a renamed menu shows up as a failed comparison and not as an exception.
 */
const itemsOf = (menu: readonly Menu[], label: string) =>
  menu.find((one) => one.label === label)?.items.filter((item) => item !== 'separator') ?? [];
const labelsOf = (menu: readonly Menu[], label: string) => itemsOf(menu, label).map((item) => item.label);

/** What the program tells of its versions, and the menu that leads there. */
export async function surumVeMenu(scene: Scene): Promise<void> {
  const { window, dataDir, appVersion } = scene.stage;
  await new User(window).opens('/yonetim/surum-notlari');
  await settle(window);
  const { heading, sections } = await window.run<{ heading: string; sections: string[] }>(`({
    heading: document.querySelector('h1').textContent.trim(),
    sections: [...document.querySelectorAll('[data-testid="surum-notlari-liste"] section[data-version]')]
      .map((section) => section.dataset.version),
  })`);
  scene.check('heading', heading, 'Sürüm Notları');
  scene.check('currentVersionListed', sections.includes(appVersion));
  await capturePng(window, join(dataDir, 'smoke-surum-notlari.png'));

  const { menu } = window;
  scene.check('helpLabels', labelsOf(menu, 'Yardım'), HELP_MENU_LABELS);
  scene.check('fileLabels', labelsOf(menu, 'Dosya'), [
    'Şimdi yedek al',
    'Veri klasörünü aç',
    'Yedek klasörünü aç',
    'Günlük klasörünü aç',
    'Çıkış',
  ]);
  const backup = itemsOf(menu, 'Dosya').find(({ label }) => label === FILE_MENU_BACKUP_LABEL);
  // Only the Shift+B part is looked for, which leaves the modifier before it open.
  scene.check('backupShortcut', backup?.accelerator?.includes('Shift+B'));

  const isOpen = async (selector: string) => (await probeBox(window, selector)).open;
  // Neither dialog may open by itself, and this can be seen only before smokeDialogs brings both
  // of them up.
  const firstInstall = { whatsNewOpen: await isOpen(WHATS_NEW), updateOpen: await isOpen(UPDATE) };
  scene.check('firstInstall', firstInstall, { whatsNewOpen: false, updateOpen: false });
  await smokeDialogs(scene);
}

/** After an update the news come once; a new version is offered to who asks for it. */
async function smokeDialogs(scene: Scene): Promise<void> {
  const { window, core, appVersion } = scene.stage;
  const user = new User(window);
  const { database } = core;
  // A last seen version of 0.0.1 makes the running version look new. The reload that follows is
  // needed for the page to start again with this setting.
  withTransaction(database, () =>
    putSetting(
      systemContext(database.db, nowIso()),
      YONETIM_SETTING_KEYS.whatsNew,
      { lastSeenVersion: '0.0.1' },
      { history: false },
    ),
  );
  await reloadAndWait(window, 'ana');
  await checkBox(scene, 'yenilikler', WHATS_NEW);
  await user.presses('Tamam', WHATS_NEW);
  await settle(window);
  // Closing the dialog must have moved the stored version from 0.0.1 to the current one, so the
  // news are not due again.
  const { show, lastSeenVersion } = await scene.call('surum.whatsNew', {});
  scene.check('yenilikler bir kez', { show, lastSeenVersion }, { show: false, lastSeenVersion: appVersion });

  const { updater } = core.yonetim.platform;
  // The updater's own check is kept here so that the clean-up can put it back.
  const { check } = updater;
  const answer = (result: UpdateCheckResult) => {
    updater.check = async () => result;
  };
  // The order matters: a check answered with "up to date" first replaces the result that announced
  // 9.8.7, and only then does the real check return. The other way round, the clean-up would run
  // the real one.
  scene.atEnd(async () => {
    answer({ status: 'guncel', version: appVersion, message: 'Program güncel.' });
    await scene.call('guncelleme.check', {});
    updater.check = check;
  });
  // The size is 70 × 1024 × 1024 bytes, which the dialog has to show as 70, and the ISO date has
  // to appear as 30.11.2026.
  answer({
    status: 'yeni_surum',
    version: '9.8.7',
    message: 'Yeni sürüm hazır: 9.8.7.',
    releaseNotes: '- Daha hızlı açılış',
    sizeBytes: 73_400_320,
    releaseDate: '2026-11-30',
  });
  // If the item is missing, nothing is clicked and the check of the dialog below fails.
  itemsOf(window.menu, 'Yardım')
    .find(({ label }) => label === 'Güncellemeleri denetle')
    ?.click();
  await checkBox(scene, 'yeni-surum', UPDATE);
  await scene.shows('önerilen sürüm', user.sees('yayım tarihi 30.11.2026 · indirme boyutu 70', UPDATE));
  await user.presses('Daha sonra', UPDATE);
}
