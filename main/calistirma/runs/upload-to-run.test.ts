/*
 * Follows one trial balance from a CSV file to its second analysis, through the calls a user's
 * session makes. The steps build on each other: the upload becomes a draft, a critical error
 * blocks it, a corrected row unblocks it, one analysis is cancelled and two succeed. The draft's
 * version has to be counted along, since each saved row raises it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { listStatements } from '../../db/stores/analiz/run-results.ts';
import { listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';

/** A shop that sold for 1.000 what cost 600. Its cash is 100 short. */
const MIZAN = `Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye
100;Kasa;2.400,00;1.600,00;800,00;0,00
500;Sermaye;0,00;500,00;0,00;500,00
600;Yurt İçi Satışlar;0,00;1.000,00;0,00;1.000,00
621;Satılan Ticari Mallar Maliyeti;600,00;0,00;600,00;0,00
`;

test('an uploaded trial balance is corrected, cancelled halfway, analysed and analysed again', async () => {
  const core = await testCore();
  const { db } = core.database;
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');

  const file = join(testFolder(), 'mizan.csv');
  writeFileSync(file, MIZAN);
  // Queues the answer to the file dialog that `dosyaAc` opens.
  core.shell.picks.push([file]);
  const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'yukleme' });
  if (opened.status !== 'ok') throw new Error(opened.status);
  const { token } = opened.session;
  const { id: trialBalanceId, ...draft } = await owner.call('analizYukleme.taslakOlustur', {
    token,
    companyId,
    periodId,
    wizardId: 'w',
  });
  expect(draft).toMatchObject({ sourceType: 'csv', sourceLabel: 'mizan.csv · Mizan', rowCount: 4 });

  const start = (jobId: string) => owner.call('analiz.baslat', { trialBalanceId, jobId });
  const control = await owner.call('analizYukleme.kontrol', { trialBalanceId, jobId: 'kontrol' });
  // Debit balances come to 1.400 and credit balances to 1.500. Such an error blocks the analysis,
  // so accepting warnings is not even offered.
  expect(control).toMatchObject({ blocking: true, requiresAcceptance: false });
  await expect(start('a')).rejects.toThrow('Kritik veri hatası nedeniyle analiz durduruldu.');

  const [cash] = (await owner.call('analizYukleme.taslak', { trialBalanceId })).lines;
  if (!cash) throw new Error('Kasa yok.');
  const corrected = { trialBalanceId, id: cash.id, accountCode: '100', accountName: 'Merkez kasa' };
  // Reads the stored turnovers of the first line, the cash account, in minor units.
  const turnovers = () => {
    const [line] = listTrialBalanceLines(db, trialBalanceId);
    return [line?.debitTotalMinor, line?.creditTotalMinor];
  };
  // 800 is the balance the row already has (2.400 less 1.600), so renaming the account leaves its
  // turnovers alone.
  await owner.call('analizYukleme.satirKaydet', { ...corrected, version: 1, debit: '800' });
  expect(turnovers()).toEqual([240_000, 160_000]);
  // A balance of 900 needs 100 more in debit: the debit turnover rises from 2.400 to 2.500 and the
  // credit turnover stays.
  await owner.call('analizYukleme.satirKaydet', { ...corrected, version: 2, debit: '900' });
  expect(turnovers()).toEqual([250_000, 160_000]);

  // Not awaited, so that the job can be cancelled while it runs.
  const halfway = start('b');
  const status = () => owner.call('analizIs.durum', { jobId: 'b' });
  // Waits until the job is known, since before that there is nothing to cancel. Each round yields
  // to the event loop, without which the start could not get on.
  while ((await status()).state === 'yok') await setImmediate();
  await owner.call('analizIs.iptal', { jobId: 'b' });
  await expect(halfway).rejects.toMatchObject({
    message: 'İşlem iptal edildi; kayıt yazılmadı.',
    details: { cancelled: true },
  });
  expect(await status()).toMatchObject({ state: 'iptal' });
  expect(await owner.call('analiz.calistirmalar', { companyId })).toEqual([]);

  // A cancelled job's id can be used again, and the run is number 1 because the cancelled one left
  // no record.
  const run = await start('b');
  expect(run).toMatchObject({ runNo: 1, sourceLabel: 'mizan.csv · Mizan' });
  // Assets are the 900 in cash; the other side is 500 capital and 400 profit.
  const [balance] = listStatements(db, run.id);
  expect(balance).toMatchObject({ type: 'bilanco', totalAssetsMinor: 90_000, totalLiabEquityMinor: 90_000 });
  // Version 3 is the current one after two saves, so the refusal comes from the analysis and not
  // from a version conflict.
  await expect(
    owner.call('analizYukleme.satirKaydet', { ...corrected, version: 3, debit: '1' }),
  ).rejects.toThrow('Analiz edilmiş mizan değiştirilemez.');
  expect(await start('c')).toMatchObject({ runNo: 2 });
});
