/*
 * Tests that money partners lent or drew during a year is judged even when the closing balance no
 * longer shows it. The first test has only an interim analysis to tell of it, so the interest is
 * an estimate. The second imports a ledger between two analyses of the same balance and compares
 * the results, which shows that the earlier run stays as stored and the later one takes the ledger
 * into account.
 */
import { expect, test } from 'vitest';
import { UYUM_REPORT_CODE } from '#shared/rapor/codes.ts';
import { type TestBalance, testAnalyses } from '../testing/test-analyses.ts';
import { importLedger } from '../testing/test-customers.ts';
import { reportText } from '../testing/test-reports.ts';

/**
 * Partner A lends 5.400.000 and then 3.100.000, so 8.500.000 is owed from 10 June to 10 November,
 * and all of it is repaid by 22 December. Partner B draws 1.400.000 on 1 March and returns it on
 * the last day. Both accounts end at zero.
 */
const LEDGER = [
  'Tarih;Evrak No;Hesap Kodu;Hesap Adı;Borç;Alacak',
  '10.02.2025;1;331 01;Ortak A;;5.400.000,00',
  '10.06.2025;2;331 01;Ortak A;;3.100.000,00',
  '10.11.2025;3;331 01;Ortak A;3.100.000,00;',
  '22.12.2025;4;331 01;Ortak A;5.400.000,00;',
  '01.03.2025;5;131 01;Ortak B;1.400.000,00;',
  '31.12.2025;6;131 01;Ortak B;;1.400.000,00',
];
/**
 * Has neither account 131 nor 331, as both were settled. Debit and credit are 8.000.000 each, and
 * income equals expense, so equity is 4.000.000 and assets are 5.000.000.
 */
const YEAR: TestBalance[] = [
  ['102', '5000000'],
  ['500', '', '1000000'],
  ['570', '', '3000000'],
  ['320', '', '1000000'],
  ['600', '', '3000000'],
  ['770', '3000000'],
];

test('what partners had drawn by June bears interest, though it was repaid by the year’s end and no ledger tells it', async () => {
  const { owner, run } = await testAnalyses();
  // The analysis as of June is the only place where the 600.000 drawn by partners appears; the one
  // for the full year below has no such account.
  await run(
    2025,
    [
      ['102', '100000'],
      ['131', '600000'],
      ['500', '', '700000'],
    ],
    6,
  );
  const { id: runId } = await run(2025, [
    ['102', '700000'],
    ['500', '', '700000'],
  ]);
  const signals = await owner.call('uyum.vergiRiski', { runId });
  expect(signals.items.find(({ code }) => code === 'ORTAKLARDAN_ALACAKLAR')).toMatchObject({
    rawLevel: 'YUKSEK',
    message: expect.stringMatching(/600\.000,00 ₺ \(30\.06\.2025\).*emsal faiz yaklaşık/),
  });
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  // Without a ledger the days are unknown, so the impact is marked as estimated.
  expect(items.find(({ code }) => code === 'ORTAK_CARI')).toMatchObject({
    message: expect.stringContaining('adat faizi yaklaşık'),
    impact: { status: 'tahmini' },
  });
});

test('what partners lent and drew within the year counts, though all of it was returned by its last day', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  // Supplies the equity of 1.000.000 with which 2025 opens, against which the partners' loans are
  // measured.
  await run(2024, [
    ['102', '1000000'],
    ['500', '', '1000000'],
  ]);
  const { id: before } = await run(2025, YEAR);
  const thinCapital = async (runId: string) =>
    (await owner.call('uyum.testler', { runId })).items.find(({ code }) => code === 'ORTULU_SERMAYE');
  // Judged by the closing balance alone nothing was lent, so the test passes.
  expect(await thinCapital(before)).toMatchObject({ status: 'UYGUN' });

  await importLedger(core, companyId, LEDGER);
  // The stored result stays, and says that it doesn't know the ledger.
  expect((await thinCapital(before))?.detail[0]).toContain('muavini bu analizden sonra');
  const signalOf = async (runId: string) =>
    (await owner.call('uyum.vergiRiski', { runId })).items.find(
      ({ code }) => code === 'ORTAKLARDAN_ALACAKLAR',
    );
  expect((await signalOf(before))?.message).toContain('muavini bu analizden sonra');

  // The balance is the same as before, so whatever differs now comes from the imported ledger.
  const { id: runId } = await run(2025, YEAR);
  expect(await thinCapital(runId)).toMatchObject({
    status: 'RISKLI',
    resultText: expect.stringContaining('aşan 5.500.000,00'),
  });
  // The peak of 8.500.000 less three times the opening equity of 1.000.000 leaves 5.500.000.
  expect((await owner.call('uyum.testler', { runId })).thinCap.excess.value).toBe('5500000');
  // 1.400.000 for 305 days, at each day's own rate.
  const signal = await signalOf(runId);
  // 1.400.000 drawn against equity of 4.000.000 gives 0,35, although the account is empty at the
  // end of the year.
  expect(signal).toMatchObject({ rawLevel: 'YUKSEK', value: { value: '0.35' } });
  expect(signal?.message).toMatch(/01\.03\.2025.*509\.897,26/);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  // The closing check arrives at the same interest as the tax signal, and calls it certain because
  // the ledger gives the dates.
  expect(items.find(({ code }) => code === 'ORTAK_CARI')).toMatchObject({
    status: 'yapilmamis',
    impact: { value: '509897.26', status: 'kesin' },
  });
  const { result } = await owner.call('denetim.ozet', { companyId, analysisRunId: runId });
  const audited = new Map(result.findings.map((finding) => [finding.code, finding]));
  // The audit measures the same 1.400.000 against total assets of 5.000.000, hence 0,28 and not
  // 0,35.
  expect(audited.get('OK_ADAT_FAIZ')).toMatchObject({ level: 'yuksek', value: { value: '0.28' } });
  // The peak loan of 8.500.000 is 8,5 times the opening equity.
  expect(audited.get('OS_KAT')).toMatchObject({ level: 'yuksek', value: { value: '8.5' } });
  // The file for an inspector names what the indicators don't.
  const file = await reportText(owner, UYUM_REPORT_CODE, { sirket: companyId, calistirma: runId });
  expect(file).toContain('Ortaklardan alacak var, faiz geliri yok');
});
