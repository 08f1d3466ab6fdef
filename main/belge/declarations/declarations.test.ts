/*
 * Checks what becomes of a tax return once its PDF is uploaded: whether it is filed as a
 * declaration, what it replaces, and what rejecting its draft undoes. Each test builds its own
 * scene with a company, a 2025 period and a signed-in owner, then sends generated PDFs through the
 * same calls that the program's upload uses. The results are read from the database as short
 * strings of kind, period, status and totals.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { textPdf } from '#workers/parse/testing/sample-files.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { getComparisonResult } from '../../db/stores/karsilastirma/comparison-results.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';

/**
 * Builds a PDF with one text per line, 15 units apart from 780 downwards. The balance sheet adds
 * up in both columns, 500 = 100 + 400 and 650 = 150 + 500, so that only the title, period, profit
 * and extra lines vary between tests.
 */
const returnTitled = (title: string, period: string, profit = '50,00', ...totals: string[]) => {
  const lines = [
    title,
    `Vergilendirme Donemi ${period}`,
    `Ticari Bilanco Kari ${profit}`,
    ...totals,
    'BILANCO (AYRINTILI) Onceki Donem (2024) Cari Donem (2025)',
    'I. DONEN VARLIKLAR 500,00 650,00',
    'A. Hazir Degerler 500,00 650,00',
    '1. Kasa 100,00 150,00',
    '3. Bankalar 400,00 500,00',
    'III. KISA VADELI YABANCI KAYNAKLAR 100,00 150,00',
    'A. Mali Borclar 100,00 150,00',
    '1. Banka Kredileri 100,00 150,00',
    'V. OZ KAYNAKLAR 400,00 500,00',
    'A. Odenmis Sermaye 400,00 500,00',
    '1. Sermaye 400,00 500,00',
  ];
  return textPdf(lines.map((text, row) => [50, 780 - row * 15, text]));
};
const CORPORATE = 'KURUMLAR VERGISI BEYANNAMESI';
const YEAR = '01.01.2025 - 31.12.2025';

async function scene() {
  const core = await testCore();
  const { db } = core.database;
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  async function upload(file: Uint8Array) {
    const path = join(testFolder(), 'beyanname.pdf');
    writeFileSync(path, file);
    // The path is queued before the call, which takes it as the file that the user picked.
    core.shell.picks.push([path]);
    const jobId = `is-${Math.random()}`;
    const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId });
    if (opened.status !== 'ok') throw new Error(opened.status);
    // Even a supplement of unknown kind must be recognised as a tax return here, so a missing
    // record later can't be due to the detection.
    expect(opened.session.detectedKind).toBe('BEYANNAME');
    const { token } = opened.session;
    return owner.call('analizYukleme.taslakOlustur', { token, companyId, periodId });
  }
  const declared = () =>
    listDeclarations(db).map(({ kind, periodLabel, status, totalsJson }) =>
      [kind, periodLabel, status, totalsJson].join(' '),
    );
  // Tells only that a comparison was stored, not how it came out.
  const compared = () => getComparisonResult(db, companyId, periodId, 'beyan_muavin') !== undefined;
  return { core, db, owner, companyId, upload, declared, compared };
}

test('an uploaded tax return counts as filed; a later one corrects it until it is rejected', async () => {
  const { db, owner, upload, declared, compared } = await scene();
  await upload(returnTitled(CORPORATE, YEAR));
  expect(compared()).toBe(true);
  // The other profit makes this a different file for the same year, so it takes the first one's
  // place.
  const second = await upload(returnTitled(CORPORATE, YEAR, '70,00'));
  // Sorted because the order of the records is not what is tested. Amounts are in kuruş: 70,00 is
  // stored as 7000.
  expect(declared().sort()).toEqual([
    'kurumlar 2025 duzeltme {"ticariKarMinor":5000}',
    'kurumlar 2025 verildi {"ticariKarMinor":7000}',
  ]);
  const [filed] = listDeclarations(db, { statuses: ['verildi'] });
  expect(filed).toMatchObject({ source: 'pdf', sha256: getUploadedFile(db, filed?.fileId ?? '')?.sha256 });

  const { id: trialBalanceId, version } = second;
  // Rejecting the second draft archives its declaration and puts the first one, with 5000, back in
  // force.
  await owner.call('analizYukleme.reddet', { trialBalanceId, version, reason: 'Yanlış dosya yüklendi' });
  expect(declared().sort()).toEqual([
    'kurumlar 2025 arsiv {"ticariKarMinor":7000}',
    'kurumlar 2025 verildi {"ticariKarMinor":5000}',
  ]);
});

test('a return that is uploaded for its tables leaves the correction in force that was filed after it', async () => {
  const { owner, companyId, upload, declared } = await scene();
  const typed = { companyId, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...typed, filedAt: '2026-01-14', totals: { ticariKarMinor: 7000 } });
  // The approval time printed in this file is two days before the filing day of the typed return,
  // so the upload must not replace it.
  await upload(returnTitled(CORPORATE, YEAR, '50,00', 'Onay Zamani: 12/01/2026 10:41:07'));
  expect(declared()).toEqual(['kurumlar 2025 verildi {"ticariKarMinor":7000}']);
});

test.each([
  ['typed before', true],
  ['typed after', false],
])('a return whose file is uploaded for its tables keeps its tax: %s', async (_, isTypedFirst) => {
  const { core, owner, companyId, upload, declared } = await scene();
  // The same bytes serve the typed and the uploaded path, so both carry the same hash.
  const file = returnTitled(CORPORATE, YEAR, '50,00', 'Odenecek Kurumlar Vergisi 112.500,00');
  const type = async () => {
    const path = join(testFolder(), 'elle.pdf');
    writeFileSync(path, file);
    core.shell.picks.push([path]);
    const read = await owner.call('beyanname.ayristir', { companyId });
    if (read.status !== 'ok') throw new Error(read.status);
    const { sha256, okuma } = read;
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kurumlar',
      periodLabel: '2025',
      status: 'verildi',
      source: 'pdf',
      sha256,
      totals: okuma.totals,
    });
  };
  if (isTypedFirst) await type();
  const { id: trialBalanceId, version } = await upload(file);
  if (!isTypedFirst) await type();
  // One record holds both totals, whichever came first; 112.500,00 becomes 11250000 kuruş.
  const filed = ['kurumlar 2025 verildi {"odenecekMinor":11250000,"ticariKarMinor":5000}'];
  expect(declared()).toEqual(filed);
  // The record was also typed in, so it must outlive the rejected draft.
  await owner.call('analizYukleme.reddet', { trialBalanceId, version, reason: 'Tabloları gerekmiyor' });
  expect(declared()).toEqual(filed);
});

test('a provisional return is filed for its quarter, one of an unknown kind or another year not at all', async () => {
  const { upload, declared } = await scene();
  // A span from January to June ends in the second quarter, hence 2025-Q2.
  await upload(returnTitled('GECICI VERGI BEYANNAMESI', '01.01.2025 - 30.06.2025'));
  await upload(returnTitled('BEYANNAME EKI', YEAR));
  await upload(returnTitled(CORPORATE, '01.01.2024 - 31.12.2024'));
  // Here the year is given without a span of days, so it has to be refused by the year alone.
  await upload(returnTitled(CORPORATE, 'Yil 2024'));
  expect(declared()).toEqual(['gecici 2025-Q2 verildi {"ticariKarMinor":5000}']);
});
