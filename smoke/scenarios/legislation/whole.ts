/*
 * Fills the store with each kind of legislation record and then walks through the screens in a
 * small dark window. The seeding writes straight to the database in one transaction and returns
 * the id of the analysis, which the last screen's address needs. A folder of old reports is then
 * imported through the program's own preview and apply calls. The search comes after both, so it
 * has to tell the seeded report from the imported one.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { withTransaction } from '#main/db/connection.ts';
import { systemContext } from '#main/db/history/save.ts';
import { kaydetMevzuatSurumu } from '#main/db/stores/mevzuat/depo/write-text.ts';
import { eskiRaporKaydi, mevzuatKaydi, ozelgeKaydi } from '#main/mevzuat/depo/records.ts';
import { parseMevzuatMetni } from '#shared/mevzuat/kaynak/metin/ayristir.ts';
import { MEVZUAT_ANALIZ_ROUTE } from '#shared/mevzuat/yerler.ts';
import { gorunum, MEVZUAT_EKRANLARI } from '../../actions/legislation.ts';
import { seedFinishedAnalysis } from '../../actions/seed-analysis.ts';
import { kanun99001 } from '../../fixtures/legislation/laws.ts';
import { OZELGE_99101 } from '../../fixtures/legislation/rulings.ts';
import { setDark } from '../../probes.ts';
import { fakeLegislation } from '../../scene/network.ts';
import type { Scene } from '../../scene/scene.ts';
import { MIN_WINDOW } from '../../screen-pass.ts';

/**
 * Three Mondays in a row: the first wording of the law, then the second wording with the ruling
 * and the report, then the time of writing. The cast is needed because map returns a plain array,
 * whose elements may count as undefined.
 */
const [ISO_1, ISO_2, ISO_3] = ['2026-04-06', '2026-04-13', '2026-04-20'].map(
  (day) => `${day}T09:00:00.000Z`,
) as [string, string, string];
const SHA256_LENGTH = 64;

/**
 * Both wordings carry the same source key, which makes them two versions of one law and not two
 * laws. The name goes in as the first line of the text to be parsed.
 */
const kayit = (surum: 1 | 2, erisimTarihi: string) => {
  const { ad, satirlar } = kanun99001(surum);
  return mevzuatKaydi({
    parsed: parseMevzuatMetni([ad, ...satirlar].join('\n'), { turIpucu: 'kanun' }),
    kaynakAnahtari: 'mevzuat:1.5.99001',
    kaynakTuru: 'mevzuat-gov',
    kaynakBicimi: 'html',
    kaynakUrl: null,
    resmiUrl: null,
    erisimTarihi,
    kaynakSha256: null,
    bayt: null,
  });
};

const eskiRapor = (baslik: string, cumle: string) =>
  `<html><head><title>${baslik}</title></head><body><p>${`${cumle} `.repeat(6)}</p></body></html>`;

/** Something of every kind: a law in two versions, a ruling, an old report and an analysed issue. */
function seed({ stage }: Scene): string {
  const { database } = stage.core;
  return withTransaction(database, () => {
    const repo = systemContext(database.db, ISO_3);
    // The result may be empty, which is why the list below takes the report in only if there is
    // one.
    const rapor = eskiRaporKaydi({
      kaynakAnahtari: 'eski-rapor:smoke-99001',
      dosyaAdi: 'smoke-99001.html',
      erisimTarihi: ISO_2,
      html: eskiRapor('Smoke eski rapor 99001', 'Bu eski panel raporu bütünleşik smoke denemesidir.'),
      kaynakSha256: 'c'.repeat(SHA256_LENGTH),
      bayt: 400,
    });
    // The first wording is saved before the second, so that the second becomes the newer version.
    for (const text of [
      kayit(1, ISO_1),
      kayit(2, ISO_2),
      ozelgeKaydi(OZELGE_99101, ISO_2),
      ...(rapor ? [rapor] : []),
    ])
      kaydetMevzuatSurumu(repo, text, 'Smoke testi: bütünleşik');
    return seedFinishedAnalysis(
      { ...repo, username: 'smoke' },
      {
        dosyaAdi: 'smoke-butunlesik-99002.pdf',
        gazeteTarihi: '2026-04-20',
        gazeteSayisi: '99002',
        ozet: 'd',
        bolumBasligi: 'SMOKE BÜTÜNLEŞİK DENETİM KANUNU',
        kanun: { no: '99001', ad: 'Smoke Bütünleşik Denetim Kanunu' },
        yeniMetin: 'Denetim her yıl iki kez yapılır.',
      },
    );
  });
}

/** What the former panel left in its folder comes into the store, and nothing secret with it. */
async function eskiPanel(scene: Scene): Promise<void> {
  const klasor = join(scene.stage.dataDir, 'eski-panel');
  // Creates the outer folder along with the inner one; the step at the end removes both with all
  // they hold.
  mkdirSync(join(klasor, 'raporlar'), { recursive: true });
  scene.atEnd(() => rmSync(klasor, { recursive: true }));
  writeFileSync(
    join(klasor, 'raporlar', 'hafta.html'),
    eskiRapor('Smoke haftalık rapor', 'Bu hafta değişiklik yoktur.'),
  );
  // Lies beside the report so that the preview has something to turn down: it is to be listed as
  // 'yasak', not left out.
  writeFileSync(join(klasor, 'raporlar', 'parola.txt'), 'sentetik');
  // The preview call takes no path; the folder reaches it as the answer of the faked folder
  // picker.
  fakeLegislation(scene, { nextPickedFolder: klasor });
  const { dosyalar, onizlemeKimligi } = await scene.call('mevzuat.eskiPanelOnizle', {});
  // Sorting makes the check independent of the order in which the folder is read. Each pair is
  // compared as joined text, so 'raporlar/hafta.html' comes before 'raporlar/parola.txt'.
  scene.check('eski panelin dosyaları', dosyalar.map(({ yol, durum }) => [yol, durum]).sort(), [
    ['raporlar/hafta.html', 'hazir'],
    ['raporlar/parola.txt', 'yasak'],
  ]);
  // The import names the preview it belongs to, so the preview has to come first. Of the two files
  // listed there, one new document is expected.
  const { yeniBelge } = await scene.call('mevzuat.eskiPanelUygula', {
    onizlemeKimligi: onizlemeKimligi ?? '',
  });
  scene.check('aktarılan rapor', yeniBelge, 1);
}

/** Every screen of legislation tracking with data on it, in a small dark window. */
export async function smokeWp99(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const analizId = seed(scene);
  await eskiPanel(scene);
  // Both words stand in the sentence of the seeded report. The weekly report is in the store by
  // now too, but has neither of them, so a single result is right.
  const { sonuclar } = await scene.call('mevzuat.ara', { q: 'bütünleşik raporu' });
  scene.check(
    'eski rapor bulunur',
    sonuclar.map(({ belgeAdi }) => belgeAdi),
    ['Smoke eski rapor 99001'],
  );

  // Size and dark colours are set before the walk, so that they hold for all the screens it opens.
  await window.setSize(MIN_WINDOW);
  await setDark(window, true);
  const ekranlar = [...MEVZUAT_EKRANLARI, `${MEVZUAT_ANALIZ_ROUTE}?analiz=${analizId}`];
  await gorunum(scene, 'koyu', { ekranlar, belge: 'SMOKE BÜTÜNLEŞİK' });
}
