// Firms that come out of an accounting program's folder.
import { join } from 'node:path';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { zirveFixtureServer } from '#main/testing/sql/data-files.ts';
import { ADD_WINDOW, openWizard, openWizardAndScan } from '../actions/add-from-source.ts';
import {
  ISLETME_FIRMA,
  isletmeKlasorKur,
  kunyeFixtureKur,
  ZIRVE_FIRMA_A,
  ZIRVE_SENTETIK_PAROLA,
  zirveFixtureKur,
} from '../fixtures/program-folder.ts';
import { fakeAccountingServer } from '../scene/accounting-server.ts';
import { temizle } from '../scene/clean-up.ts';
import { select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/** A star takes every column. */
const FORBIDDEN_COLUMN = /Sifre|KullaniciAdi|TcKimlikNo|Iban|(?:SELECT(?: TOP \(\S+\))?|[,.])\s*\*/i;

/** Puts a server beside the folder that can attach its files; what was never to be read is looked for at the end. */
function program(scene: Scene) {
  const driver = fakeAccountingServer(scene, zirveFixtureServer());
  return {
    user: new User(scene.stage.window),
    parent: join(scene.stage.dataDir, `smoke-${scene.shortName}`),
    driver,
    async checkSecrets() {
      const page = await scene.stage.window.run<string>('document.documentElement.outerHTML');
      scene.check('parola ekranda yok', page.includes(ZIRVE_SENTETIK_PAROLA), false);
      scene.check(
        'yasak sütun okunmadı',
        driver.readStatements.filter((sql) => FORBIDDEN_COLUMN.test(sql)),
        [],
      );
    },
  };
}

const firmOf = async (scene: Scene, taxNo: string) =>
  (await scene.call('companies.list', {})).find((company) => company.taxNo === taxNo);

/** Chooses one year of one firm in the open list and brings it in. */
async function importYear(scene: Scene, user: User, firm: { ad: string; vkn: string }, year: number) {
  scene.atEnd(async () => {
    const company = await firmOf(scene, firm.vkn);
    if (company) await temizle(scene, company.id, []);
  });
  await user.presses(`${firm.ad} ${year} yılını seç`, ADD_WINDOW);
  await user.presses('Bu bilgileri aktarmaya yetkiliyim', ADD_WINDOW);
  await user.presses('Seçilenleri aktar', ADD_WINDOW);
}

/** A folder without firm descriptions: the firms, their years and their employees come from the data files. */
export async function klasordenFirmalar(scene: Scene): Promise<void> {
  const { user, parent, driver, checkSecrets } = program(scene);
  const { kok, adaylar } = zirveFixtureKur(parent);
  const { window, core } = scene.stage;
  const pick = () => setKaynakTestHooks(core.router, { nextPickedFolder: kok });

  scene.check('klasör türü seçildi', await openWizard(window));
  pick();
  await user.presses('Program klasörünü seç ve tara', ADD_WINDOW);
  await scene.shows('dosyalar bulundu', user.sees('7 veri dosyası adayı', ADD_WINDOW));
  await user.presses('Yıl verilerini önceden oku', ADD_WINDOW);
  await scene.shows('dosyalar okundu', user.sees('6 dosyanın içeriği okundu, 0 bekliyor', ADD_WINDOW));
  await user.presses('İleri', ADD_WINDOW);
  await scene.shows('kayıt listesindeki firma', user.sees('Gama Tekstil A.Ş.', ADD_WINDOW));
  await checkSecrets();
  await user.presses('Kapat', ADD_WINDOW);

  pick();
  const jobId = scene.jobId('tarama');
  const { tarama } = await scene.call('zirveKls.klasorSec', { jobId });
  scene.check('aday dosyalar', tarama?.turSayilari, adaylar);
  scene.check('okunan yeniden okunmaz', tarama?.onbellektenGelen, 7);
  const scanId = tarama?.scanId ?? '';
  const firms = tarama?.firmalar.map(({ ad, yillar }) => [
    ad,
    ...yillar.map(({ yil, fisSatiri }) => [yil, fisSatiri]),
  ]);
  scene.check('firmalar ve fiş satırları', firms, [
    ['Alfa Gıda Ltd. Şti.', [2026, 10]],
    ['Beta Makina A.Ş.', [2026, 10], [2025, 8]],
    ['Gama Tekstil A.Ş.'],
  ]);
  const firmaKey = tarama?.firmalar[0]?.key ?? '';
  const payroll = await scene.call('zirveKls.sgkOku', { scanId, jobId, firmaKey, yil: 2026 });
  scene.check(
    'çalışanlar',
    payroll.satirlar.map(({ code, displayName, exitDate, disabled }) => [
      code,
      displayName,
      exitDate,
      disabled,
    ]),
    [
      ['001', 'Ayşe Kaya', null, false],
      ['002', 'Can Er', '2026-06-30', true],
      ['003', 'Elif Tan', null, false],
    ],
  );
  // The employees' tables hold identity numbers and bank accounts.
  await checkSecrets();
  scene.check('geçici kopya kalmadı', driver.server.databases, []);
}

/** A small trader has no trial balance: his income and expense book is summed up instead. */
export async function klasordenIsletme(scene: Scene): Promise<void> {
  const { user, parent, checkSecrets } = program(scene);
  const { kok } = isletmeKlasorKur(parent);
  scene.check('firma listesi', await openWizardAndScan(scene, kok));
  await importYear(scene, user, ISLETME_FIRMA, 2026);
  await scene.shows('mizan üretilmedi', user.sees('Mizan yok', ADD_WINDOW));
  const result = 'gelir 20.000,75 ₺, gider 5.250,75 ₺; fark 14.750,00 ₺ (gelir fazlası)';
  await scene.shows('defterin sonucu', user.sees(result, ADD_WINDOW));
  await checkSecrets();
  await user.presses('Kapat', ADD_WINDOW);
  const company = await firmOf(scene, ISLETME_FIRMA.vkn);
  scene.check('defter türü', company?.bookType, 'isletme');
}

/** A firm that is described in the folder comes in with its card, and its year up to the statements. */
export async function klasordenYil(scene: Scene): Promise<void> {
  const { user, parent, checkSecrets } = program(scene);
  const { kok } = kunyeFixtureKur(parent);
  scene.check('firma listesi', await openWizardAndScan(scene, kok));
  await importYear(scene, user, ZIRVE_FIRMA_A, 2025);
  await scene.shows('analiz', user.sees('Analiz kaydı oluşturuldu', ADD_WINDOW));
  await checkSecrets();
  await user.presses('Kapat', ADD_WINDOW);
  const company = await firmOf(scene, ZIRVE_FIRMA_A.vkn);
  scene.check('şirket kartı', [company?.name, company?.city], [ZIRVE_FIRMA_A.ad, 'Bursa']);
  await select(scene, company?.id ?? '');
  await user.opens('/analiz/mali-tablolar');
  // 10.000,00 in the safe, 82.749,75 at the bank and 60.000,60 with customers.
  await scene.shows('aktif toplamı', user.reads({ 'Aktif (Varlıklar) Toplamı': ['152.750,35'] }));
}
