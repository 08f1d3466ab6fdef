// What the screens show of an accounting program's sources.
import { join } from 'node:path';
import { fakeBakBytes } from '#main/testing/sql/fake-tools.ts';
import { pickFixture } from '../actions/uploads.ts';
import { capturePng, probeScreen, settle } from '../probes.ts';
import { select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { MIN_WINDOW } from '../screen-pass.ts';
import { User } from '../user.ts';
import { smokeKaynakStep } from './data-source.ts';

const SOURCES = '/analiz/veri-kaynaklari';
const CAPRAZ_TITLE = 'Muhasebe programına göre';
/** The screens that hold their own records against the program's books. */
const CAPRAZ_ROUTES = { bakiye: '/nakit/bakiye-ve-bloke', limit: '/banka/limit-ve-findeks' };

/** Looks at the sources that the scenario of the server has left; alone, it plays that one first. */
export async function smokeKaynakWindow(scene: Scene): Promise<void> {
  // The scenario rests on a source called exactly 'Smoke Zirve'. When the list lacks it,
  // smokeKaynakStep runs here to create, map and sync it, so this scenario can also be started
  // alone.
  const { window, companyId } = scene.stage;
  const sources = await scene.call('kaynak.liste', { companyId });
  if (!sources.some(({ name }) => name === 'Smoke Zirve')) await smokeKaynakStep(scene);
  // The window has not heard of what was done behind it.
  await select(scene, companyId);

  const user = new User(window);
  await user.opens(SOURCES);
  await scene.shows('reddedildiRozeti', user.sees('Reddedildi (yazma yetkisi)', 'main'));
  await scene.shows('saltOkunurRozeti', user.sees('Salt okunur doğrulandı', 'main'));
  // The fixture is handed over before the buttons are pressed, so a file is ready when the screen
  // asks for one.
  pickFixture(scene, 'smoke-zirve-pencere.bak', fakeBakBytes('pencere'));
  await user.presses('Yedek dosyası');
  await user.presses('Yedek dosyası seç');
  await scene.shows('bicimTanindi', user.sees('SQL Server tam yedeği (.bak)', 'main'));

  await caprazRoutes(scene, 'smoke-capraz');
  // The size is read before the window shrinks to MIN_WINDOW and is set back afterwards, so the
  // sync tab is shown and captured at the former size.
  const size = await window.size();
  await window.setSize(MIN_WINDOW);
  await caprazRoutes(scene, 'smoke-capraz-min');
  await window.setSize(size);
  await caprazSyncTab(scene);
}

const panelOf = (layout: string) => `[data-capraz="${layout}"]`;

/**
 * The lookup has no guard for a missing panel, so callers first wait until something on the panel
 * or its tab can be seen.
 */
const showPanel = ({ stage }: Scene, layout: string) =>
  stage.window.run(`document.querySelector('${panelOf(layout)}').scrollIntoView({ block: 'start' })`);

/**
 * Opens both routes and checks and captures the panel on each. The prefix goes into the check
 * names and the PNG names, which keeps the pass at minimum size from overwriting the pictures of
 * the first one.
 */
async function caprazRoutes(scene: Scene, prefix: string): Promise<void> {
  const { window, dataDir } = scene.stage;
  const user = new User(window);
  for (const [layout, route] of Object.entries(CAPRAZ_ROUTES)) {
    await user.opens(route);
    await scene.shows(`${prefix}-${layout}`, user.sees(CAPRAZ_TITLE, panelOf(layout)));
    await settle(window);
    await showPanel(scene, layout);
    // Only these two findings are compared: a screen passes when nothing overflows sideways and
    // the list of bad texts is empty.
    const { overflowX, badText } = await probeScreen(window);
    scene.check(`${prefix}-${layout} okunur`, { overflowX, badText }, { overflowX: false, badText: [] });
    await capturePng(window, join(dataDir, `${prefix}-${layout}.png`));
  }
}

async function caprazSyncTab(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  const user = new User(window);
  await user.opens(SOURCES);
  await user.opensRow('Smoke Zirve');
  await user.sees('Kaynak listesine dön', 'main');
  await user.presses('Senkron');
  await scene.shows('caprazSenkronSekmesi', user.sees('Çapraz kontrol (muhasebe programına göre)', 'main'));
  await scene.shows('kodKumeleri', user.sees('Kod kümelerini düzenle', 'main'));
  // What customers owe, by the program's vouchers and by the ledger that came with them.
  const receivables = user.reads({ Alıcılar: ['60.000,60', '60.000,60', '0,00', ''] });
  // Both sides must read 60.000,60 and their difference 0,00. It is the same pair that
  // smokeCaprazStep expects as '60000.6' from the operation itself, here in the form the screen
  // gives it.
  await scene.shows('alıcılar', receivables);
  await showPanel(scene, 'senkron');
  await capturePng(window, join(dataDir, 'smoke-capraz-senkron.png'));
}
