// The program's main road as a user walks it: from a picked file to the statements of two versions side by side.

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Core } from '#main/start/core.ts';
import type { MainWindow } from '#shell/types.ts';
import { call } from '../call.ts';
import { capturePng } from '../probes.ts';
import type { SmokeRecord } from '../record.ts';
import { User } from '../user.ts';
import { CORRECTED_FILE, FIRST_FILE, OPENING_ROWS } from './books.ts';
import { holdAnswer, rowsOfRuns, setNextPickedFile } from './stage.ts';

interface Surroundings {
  window: MainWindow;
  core: Core;
  dataDir: string;
  companyId: string;
  /**
   * The array itself, still growing: the walk compares its length before and after a stretch, so a
   * copy taken at the start would hide new errors.
   */
  consoleErrors: readonly string[];
}
type Walk = Surroundings & { user: User };

/**
 * Narrows a press or a check to the open list of sources, as the same names and amounts also stand
 * in the table behind it.
 */
const SOURCES = '[data-slot="popover-content"]';

/** Gives the walk's own company. Its year before is analysed already; the cash flow starts from it. */
export async function openBooks(core: Core): Promise<string> {
  const failure = 'Açılış bilançosu hazırlanamadı';
  const { id: companyId } = await call(core, failure, 'companies.create', {
    code: 'YOL',
    name: 'Yol Ticaret A.Ş.',
    companyType: 'AS',
    naceCode: '46.90',
  });
  const periodOf = (year: number) =>
    call(core, failure, 'periods.create', { companyId, year, interimMonths: 12 });
  const { id: periodId } = await periodOf(2024);
  // 2025 gets no figures here; the upload stretches bring them. Only the id of 2024 is kept, for
  // the opening rows.
  await periodOf(2025);
  const draft = await call(core, failure, 'analizYukleme.elleGiris', {
    companyId,
    periodId,
    rows: OPENING_ROWS,
    wizardId: 'smoke-acilis',
  });
  // This run of 2024 gives the statements their second column and counts as one of the three runs
  // that `compare` expects.
  await call(core, failure, 'analiz.baslat', { trialBalanceId: draft.id, jobId: 'smoke-acilis' });
  return companyId;
}

/**
 * The order matters, and string keys like these are walked as written. Each stretch starts from
 * what the one before left: `upload` leaves a draft, `cancelHalfway` must keep it, and `analyse`
 * then turns that same draft into version 1.
 */
const STRETCHES: Readonly<Record<string, (walk: Walk) => Promise<void>>> = {
  yükleme: (walk) => upload(walk, FIRST_FILE, '645.000,50'),
  'yarıda iptal': cancelHalfway,
  analiz: (walk) => analyse(walk, 1),
  'mali tablolar': readStatements,
  'bulgudan hesaba': traceFinding,
  // Receivables and sales are both 15.000 higher, so both totals rise from 645.000,50 to
  // 660.000,50. The second analysis of the same year must become version 2 and leave version 1 in
  // place.
  async 'düzeltilmiş dosya'(walk) {
    await upload(walk, CORRECTED_FILE, '660.000,50');
    await analyse(walk, 2);
  },
  karşılaştırma: compare,
};

/** Each stretch is a step of the run; the first that fails ends it and leaves a picture of the window. */
export async function walkToStatements(surroundings: Surroundings, record: SmokeRecord): Promise<void> {
  const { window, dataDir, consoleErrors } = surroundings;
  const walk = { ...surroundings, user: new User(window) };
  for (const [name, stretch] of Object.entries(STRETCHES)) {
    const passed = await record.step(`yürüyüş: ${name}`, async () => {
      // Errors from earlier stretches aren't held against this one: only what was added after this
      // length makes the step fail.
      const errorsBefore = consoleErrors.length;
      await stretch(walk);
      return { ok: consoleErrors.length === errorsBefore, consoleErrors: consoleErrors.slice(errorsBefore) };
    });
    if (passed) continue;
    // Taken at once, while the window still shows where the stretch got stuck. The later ones
    // build on its result, so they aren't tried.
    await capturePng(window, join(dataDir, 'yuruyus-hatasi.png'));
    return;
  }
}

async function upload({ user, core, dataDir }: Walk, file: typeof FIRST_FILE, total: string): Promise<void> {
  const path = join(dataDir, file.name);
  writeFileSync(path, file.text);
  await user.opens('/veri/belge-yukle');
  // Has to come before the press: the button asks for a file straight away, and the prepared
  // answer serves one dialog only.
  setNextPickedFile(core, path);
  await user.presses('Dosya seç');
  await user.sees(`“${file.name}” büyük olasılıkla Mizan.`);
  await user.presses('Devam et');
  // The file has 14 account rows. 13 remain when the main account 102 is left out, because its
  // 120.000 is already in 102.01 and 102.02; counting it as well would put the debit total 120.000
  // above the credit total.
  await user.sees(`Mizan olarak okundu: 13 satır; borç bakiyeleri ${total} ₺, alacak bakiyeleri ${total} ₺.`);
}

async function cancelHalfway({ user, core, companyId }: Walk): Promise<void> {
  const listed = () => call(core, 'Mizanlar okunamadı', 'analizYukleme.liste', { companyId });
  // The draft has checks of its own.
  await user.presses('Satırları düzelt');
  await user.sees('Reddedilen taslak analiz edilmez.');
  // The count can't be expected to be zero: the run of 2024 and the draft's checks already have
  // rows in these tables. So the state before is compared with the state after.
  const rowsBefore = rowsOfRuns(core);
  const start = 'Analizi başlat';
  // Comes back once the analysis has its answer but before that answer is handed on, so the cancel
  // below meets a finished calculation that must still not be stored.
  await holdAnswer(core, start, () => user.presses(start));
  await user.presses('İptal et');
  await user.sees('İşlem iptal edildi; kayıt yazılmadı.');
  // Two things must hold: the six tables have as many rows as before, and a trial balance is still
  // a draft. Without the draft the next stretch would have nothing to analyse.
  if (rowsOfRuns(core) !== rowsBefore || !(await listed()).some(({ status }) => status === 'taslak'))
    throw new Error('İptal edilen analiz kayıt bıraktı.');
}

/**
 * `runNo` is the version expected for 2025. That it is 1 after the cancelled attempt also shows
 * that the attempt used up no number.
 */
async function analyse({ user }: Walk, runNo: number): Promise<void> {
  await user.presses('Analizi başlat');
  await user.sees(`Analiz tamamlandı: 2025, sürüm ${runNo}`, 'main');
  await user.presses('Mali tabloları aç');
  await user.sees(`2025 · sürüm ${runNo}`, '#analiz-calistirmasi');
}

async function readStatements({ user }: Walk): Promise<void> {
  // The first figure is 2025, the second 2024. Assets: 125.000,50 + receivables 80.000 + goods
  // 60.000 + fixed assets 24.000 (30.000 less 6.000 depreciation) = 289.000,50. The other side:
  // loans 100.000 + suppliers 89.000,50 + equity 100.000.
  await user.reads({
    // 5.000,50 + 100.000 + 20.000: the main account 102 doesn't count again.
    'Hazır Değerler': ['125.000,50', '10.000,00'],
    'Maddi Duran Varlıklar': ['24.000,00', ''],
    'Aktif (Varlıklar) Toplamı': ['289.000,50', '50.000,00'],
    // Capital 50.000 and the year's profit.
    Özkaynaklar: ['100.000,00', '50.000,00'],
    'Pasif (Kaynaklar) Toplamı': ['289.000,50', '50.000,00'],
  });
  await user.presses('125.000,50');
  await user.sees('102.02 Vadeli hesap Mizan satırı 20.000,00', SOURCES);
  await user.presses('125.000,50');

  await user.presses('Gelir tablosu');
  // 400.000 − 300.000 − 50.000 of expenses leaves 50.000. The opening rows of 2024 hold balance
  // sheet accounts only, hence the empty second column.
  await user.reads({
    'Net Satışlar': ['400.000,00', ''],
    'Satışların Maliyeti (-)': ['−300.000,00', ''],
    'Dönem Net Kârı veya Zararı': ['50.000,00', ''],
  });

  await user.presses('Nakit akım');
  // The three parts add up to 115.000,50, which is also cash at the end less cash at the start:
  // 125.000,50 − 10.000.
  await user.reads({
    // Profit 50.000 + depreciation 6.000 − receivables 80.000 − goods 20.000 + suppliers 89.000,50.
    'İşletme faaliyetlerinden net nakit': ['45.000,50'],
    'Yatırım faaliyetlerinden net nakit': ['−30.000,00'],
    'Finansman faaliyetlerinden net nakit': ['100.000,00'],
    'Nakitteki net değişim': ['115.000,50'],
  });
}

/** All debts are due within a year: from that finding to the supplier. */
async function traceFinding({ user }: Walk): Promise<void> {
  await user.presses('Bulgular ve kontroller');
  // Bank loans 100.000 + suppliers 89.000,50. The presses that follow go down one level each, from
  // the group to the account and its row in the file.
  await user.presses('189.000,50', 'article[aria-label="Kısa Vadeli Borç Payı"]');
  await user.presses('Kısa Vadeli Yabancı Kaynaklar', SOURCES);
  await user.presses('32 Ticari Borçlar', SOURCES);
  await user.sees('320.01 Güneş Toptan Mizan satırı 89.000,50', SOURCES);
  await user.presses('Kapat', '[role="dialog"]');
}

async function compare({ user }: Walk): Promise<void> {
  await user.opens('/veri/calistirmalar');
  // One run of 2024 and two of 2025; the cancelled one must not be listed.
  await user.sees('2 dönemde 3 çalıştırma var.');
  await user.presses('2025 · sürüm 2');
  await user.presses('2025 · sürüm 1');
  await user.presses('Seçilenleri karşılaştır');
  // Version 2 was chosen first and stands first. Its assets are higher by the invoice alone:
  // 289.000,50 + 15.000 = 304.000,50.
  await user.reads({
    'Ticari Alacaklar': ['95.000,00', '80.000,00'],
    'Aktif (Varlıklar) Toplamı': ['304.000,50', '289.000,50'],
  });
  // The earlier version keeps its own accounts.
  await user.presses('289.000,50');
  await user.presses('Dönen Varlıklar', SOURCES);
  await user.presses('12 Ticari Alacaklar', SOURCES);
  await user.sees('120.01 Işık Gıda Mizan satırı 80.000,00', SOURCES);
  await user.presses('Gelir tablosu');
  // The added 15.000 of sales brings no cost with it, so the profit rises by the full amount.
  await user.reads({ 'Dönem Net Kârı veya Zararı': ['65.000,00', '50.000,00'] });
}
