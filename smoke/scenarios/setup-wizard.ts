// From an empty installation to the accounting program's first trial balances, as the setup wizard leads there.
import { join } from 'node:path';
import { officeServer, PROGRAM_INSTANCE, smokeOrtam } from '../fixtures/office-server.ts';
import { capturePng, probeScreen } from '../probes.ts';
import { fakeAccountingServer } from '../scene/accounting-server.ts';
import { select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { MIN_WINDOW } from '../screen-pass.ts';
import { User } from '../user.ts';

/**
 * Sources that belong to no program group have no label to search; they give undefined and drop
 * out of the list.
 */
async function sourcesOfProgram(scene: Scene) {
  const sources = await scene.call('kaynak.liste', { companyId: scene.stage.companyId });
  return sources.filter(({ programGroup }) => programGroup?.label.includes(PROGRAM_INSTANCE));
}

/** Leaves the company with both years of the program's firm as sources. */
export async function smokeKurulumSihirbaziWindow(scene: Scene): Promise<void> {
  const { window, dataDir, companyId } = scene.stage;
  const user = new User(window);
  // Looks only inside the main area, so the same words in a menu or a heading outside it do not
  // count.
  const sees = (step: string, text: string) => scene.shows(step, user.sees(text, 'main'));
  // The measurements are checked before the picture is taken: no sideways overflow, no text that
  // runs out of its box and no bad text. The pictures carry the step's number in their names.
  async function picture(name: string) {
    const { overflowX, textOverflow, badText } = await probeScreen(window);
    scene.check(
      `${name} okunur`,
      { overflowX, textOverflow, badText },
      { overflowX: false, textOverflow: [], badText: [] },
    );
    await capturePng(window, join(dataDir, `smoke-kurulum-${name}.png`));
  }
  fakeAccountingServer(scene, officeServer(), { ortam: smokeOrtam() });
  await select(scene, companyId);
  // The wizard is played in the smallest window, where overflow that picture looks for shows
  // first.
  await window.setSize(MIN_WINDOW);

  await user.opens('/analiz/kurulum-sihirbazi');
  await sees('acildi', 'Zevra ne yapar?');
  await user.presses('Başlayalım');
  await sees('sirketDonem', 'Şirket ve dönem');
  await user.presses('İleri');
  await sees('kaynakAdimi', 'Veriler nereden gelecek?');
  await user.presses('Zirve');
  await user.presses('İleri');
  // The option's label joins the instance and its state, so choosing it also shows that the
  // instance was found running.
  await user.chooses('SQL Server örneği', `${PROGRAM_INSTANCE} · Çalışıyor`);
  await user.presses('Firmaları listele');
  await sees('firmalarListelendi', '1 firma ve 2 firma-yılı veri tabanı bulundu');
  await picture('4-program');

  await user.presses('İleri');
  await sees('firmaAdimi', 'Tümünü seç');
  // After this press both years of the one firm count as chosen, which the next line confirms
  // before the selection is applied.
  await user.presses('2025');
  await sees('ikiYilSecildi', '1 firma, 2 firma-yılı seçildi.');
  await picture('5-firmalar');
  await user.presses('Seçimi uygula ve devam et');

  await user.presses('Windows kimliğiyle oluştur');
  // The reader account has to be reported ready before going on, as the next step checks the
  // sources' read-only access.
  await sees('okuyucuWindows', 'Hazır: okuyucu kullanıcı açıldı');
  await user.presses('İleri');
  await sees('agKontrolu', 'TCP/IP açık (smoke).');
  // One source for each chosen year, hence two of two.
  await sees('saltOkunur', '2 / 2 kaynak salt okunur doğrulandı');
  await picture('7-ag');

  await user.presses('İleri');
  await user.presses('Keşfet ve mizanları önizle');
  // Opening 100.000,00 and a sale of 60.000,60; in 2026 also an expense of 7.250,25.
  await sees('2025 mizanı', '6 hesap · Borç 160.000,60 ₺ · Alacak 160.000,60 ₺');
  // 100.000,00 + 60.000,60 = 160.000,60 for 2025, and 7.250,25 more makes 167.250,85. The expense
  // also brings the seventh account. Debit and credit agree in both years.
  await sees('2026 mizanı', '7 hesap · Borç 167.250,85 ₺ · Alacak 167.250,85 ₺');
  await picture('8-mizan');
  await user.presses('Daha sonra');
  await sees('dahaSonra', 'Şirketler');

  // Reads back what the wizard stored. The pairs are sorted before comparing, so the order in
  // which the sources are listed does not matter; arrays sort by their joined text, here by
  // database name.
  const made = (await sourcesOfProgram(scene)).map(({ database, status }) => [database, status]);
  scene.check('kaynaklar', made.sort(), [
    ['DENEME_2025', 'hazir'],
    ['DENEME_2026', 'hazir'],
  ]);
}

/** For a scenario that needs the company's two sources: the wizard is played unless it was before. */
export async function programKaynaklari(scene: Scene): Promise<void> {
  // Lets scenarios run alone or after the wizard: with both sources present nothing is played
  // again.
  if ((await sourcesOfProgram(scene)).length < 2) await smokeKurulumSihirbaziWindow(scene);
  // The sources are counted afresh, so a wizard that ended without making both is noticed here and
  // not in the scenario that relies on them.
  scene.check('onkosul', (await sourcesOfProgram(scene)).length, 2);
}
