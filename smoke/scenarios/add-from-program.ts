/*
 * Adds firms from an accounting program whose server is already connected, by way of the company
 * menu and its dialog. A fake server answers, and a second company with another connection makes
 * the choice of server a real one. The scenario goes from the menu through the list of firms to
 * their years, and the first company has to be selected again before the menu is opened.
 */
import { checkBox } from '../actions/boxes.ts';
import { closeDialog } from '../actions/dialogs.ts';
import { pressKey, waitForSelector } from '../actions/fields.ts';
import { inEachView } from '../actions/views.ts';
import { officeServer, PROGRAM_INSTANCE, smokeOrtam } from '../fixtures/office-server.ts';
import { waitUntil } from '../probes.ts';
import { fakeAccountingServer } from '../scene/accounting-server.ts';
import { ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';
import { programKaynaklari } from './setup-wizard.ts';

const PICKER = '[data-sirket-secici]';
const ADD = '[data-sirket-eylem="kaynak"]';
const DIALOG = '[data-testid="kaynaktan-ekle-penceresi"]';

async function openCompanyMenu({ stage: { window } }: Scene): Promise<boolean> {
  // The key press needs the focus on the picker; the result tells whether the menu's entry
  // appeared.
  await window.run(`document.querySelector('${PICKER}')?.focus()`);
  await pressKey(window, 'ArrowDown', PICKER);
  return waitForSelector(window, ADD);
}

/** Chooses the server that companies are already connected to, unless it is the chosen one. */
async function chooseGroup({ stage: { window } }: Scene, group: string): Promise<boolean> {
  // JSON.stringify turns the label into a quoted literal, so quotes in it can't break the script;
  // a missing dialog counts as false.
  const shown = `document.querySelector('${DIALOG}')?.innerText.includes(${JSON.stringify(group)}) ?? false`;
  if (!(await window.run(shown))) await new User(window).chooses('Program bağlantısı', group, DIALOG);
  return waitUntil(window, shown);
}

/** From the company menu to the firms of a program that is connected already. */
export async function programdanEkle(scene: Scene): Promise<void> {
  const { window, companyId } = scene.stage;
  await programKaynaklari(scene);
  fakeAccountingServer(scene, officeServer(), { ortam: smokeOrtam() });
  // A second server, so that there is something to choose.
  const other = await ownCompany(scene, { name: 'Eski Sunucu A.Ş.' });
  await scene.call('kaynak.olustur', {
    companyId: other,
    name: 'Eski sunucu',
    program: 'zirve',
    connection: {
      host: '127.0.0.1',
      instance: 'ESKI',
      database: 'ESKI_2025',
      username: 'zevra_okuyucu',
      password: 'sahte-sunucu',
      encrypt: true,
      trustCert: true,
    },
  });
  await select(scene, companyId);
  const sources = await scene.call('kaynak.liste', { companyId });
  // Sources may lack a group; if no label holds the instance name, the name itself is chosen
  // below.
  const group = sources
    .map(({ programGroup }) => programGroup?.label ?? '')
    .find((label) => label.includes(PROGRAM_INSTANCE));

  scene.check('şirket menüsü', await openCompanyMenu(scene));
  await pressKey(window, 'Enter', ADD);
  await waitForSelector(window, DIALOG);
  scene.check('bağlantı seçildi', await chooseGroup(scene, group ?? PROGRAM_INSTANCE));
  const user = new User(window);
  await user.presses('Firmaları listele', DIALOG);
  await scene.shows('firmalar', user.sees('1 firma ve 2 firma-yılı veri tabanı bulundu.', DIALOG));
  await inEachView(window, async (view) => {
    const { footerVisible } = await checkBox(scene, `programdan-ekle-${view}`, DIALOG);
    scene.check(`pencerenin düğmeleri (${view})`, footerVisible);
  });
  await user.presses('İleri', DIALOG);
  // These are the two firm-years counted above, and both must be shown as connected already.
  await scene.shows('eklenmiş yıllar', user.sees('2026 (bağlı) 2025 (bağlı)', DIALOG));
  await closeDialog(window);
}
