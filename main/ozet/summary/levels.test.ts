/*
 * Checks how serious the reports make a run look, from trial balances small enough to add up by
 * hand. `evaluations` analyses a balance for 2025 and fetches the evaluation of each report asked
 * for. The tests then compare a sound company, one that has lost most of its capital, and three
 * whose result needs an explanation. Balance rows hold the account code, the debit and the credit.
 */
import { expect, test } from 'vitest';
import {
  BANK_FILE_REPORT_CODE,
  FINANCIAL_STATEMENTS_REPORT_CODE,
  GENEL_DEGERLENDIRME_REPORT_CODE,
  GENEL_OZET_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  RISK_KURALLARI_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
  STRES_TESTLERI_REPORT_CODE,
  TREND_KPI_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';

/**
 * The order matters: the first test expects a critical item in the first four of these.
 */
const OF_STATEMENTS = [
  GENEL_OZET_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
  GENEL_DEGERLENDIRME_REPORT_CODE,
  FINANCIAL_STATEMENTS_REPORT_CODE,
];
const OF_RATIOS = [
  BANK_FILE_REPORT_CODE,
  RISK_KURALLARI_REPORT_CODE,
  STRES_TESTLERI_REPORT_CODE,
  TREND_KPI_REPORT_CODE,
];

/**
 * Gives the evaluations in the order of `codes`, on which callers rely when they slice or
 * destructure. The trend report is asked for by company alone, the others also by the run.
 */
async function evaluations(balances: readonly TestBalance[], codes: readonly string[]) {
  const { owner, companyId, run } = await testAnalyses();
  const { id } = await run(2025, balances);
  const found = [];
  for (const code of codes) {
    const params = { sirket: companyId, ...(code !== TREND_KPI_REPORT_CODE && { calistirma: id }) };
    found.push((await owner.call('degerlendirme.getir', { code, params })).degerlendirme);
  }
  return found;
}

// Sales of 2000 less costs of 1500 and 300 leave a profit of 200, and equity of 1000 stands
// against debts of 200.
test('a sound company is critical in no report because inflation is high or a test supposes the worst', async () => {
  const found = await evaluations(
    [
      ['102', '900'],
      ['120', '300'],
      ['320', '', '200'],
      ['500', '', '800'],
      ['600', '', '2000'],
      ['621', '1500'],
      ['632', '300'],
    ],
    [...OF_STATEMENTS, ...OF_RATIOS],
  );
  // Critical items may well be listed. What must not follow from them is the level of the report,
  // which the next check looks at.
  expect(found.map((one) => one?.dikkat.some(({ oncelik }) => oncelik === 'kritik')).slice(0, 4)).toEqual(
    Array(4).fill(true),
  );
  expect(found.filter((one) => one?.duzey === 'kritik' || one?.duzey === 'yuksek')).toEqual([]);
});

// Of the capital of 1000, losses of 750 leave 250, so three quarters are gone, which is past the
// two thirds. Sales and costs of 900 each add nothing.
test('two thirds of the capital lost come first, within thirty days; a bank also reads the critical ratios', async () => {
  const [summary, statements, bank] = await evaluations(
    [
      ['102', '50'],
      ['120', '1300'],
      ['320', '', '1100'],
      ['500', '', '1000'],
      ['580', '750'],
      ['600', '', '900'],
      ['621', '900'],
    ],
    [GENEL_OZET_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE, BANK_FILE_REPORT_CODE],
  );
  expect(summary?.dikkat[0]).toMatchObject({
    oncelik: 'kritik',
    metin: expect.stringContaining('TTK md. 376'),
  });
  expect(summary?.yol[0]).toMatchObject({
    sure: '30 gün içinde',
    adim: expect.stringContaining('genel kurul'),
  });
  expect(statements?.dikkat[0]?.metin).toMatch(/üçte ikisi/);
  expect(bank?.yargi).toMatch(/düzey kritik\. Düzeyi belirleyen: .*üçte ikisi karşılıksız/);
  // Debts of 1100 over equity of 250 give the 4,40.
  expect(bank?.dikkat.map(({ metin }) => metin).join()).toMatch(/Borç \/ Özkaynak Oranı .*bantta: 4,40 kat/);
});

// In the first case there is no cost row, so the sales of 500 would all count as profit. In the
// last the profit of 200 already stands in account 590 and the sales account is down to zero.
test.each<[string, TestBalance[], RegExp]>([
  [
    'whose cost of sales is missing',
    [
      ['102', '300'],
      ['153', '1200'],
      ['320', '', '600'],
      ['500', '', '400'],
      ['600', '', '500'],
    ],
    /hiç kaydedilmemiş.*güvenilir değil/,
  ],
  [
    'of work over several years',
    [
      ['102', '300'],
      ['170', '1200'],
      ['350', '', '1100'],
      ['500', '', '450'],
      ['632', '50'],
    ],
    /GVK md\. 42/,
  ],
  [
    'of closed books',
    [
      ['102', '1000'],
      ['320', '', '200'],
      ['500', '', '600'],
      ['590', '', '200'],
      ['600', '0', '0'],
    ],
    /kapatılmış.*Kapanış kayıtlarından önceki mizanı/,
  ],
])('the result %s is explained on the first page of every report on it', async (_name, balances, note) => {
  // Both groups are asked, so a report that drops the note fails here even if the others show it.
  const found = await evaluations(balances, [...OF_STATEMENTS, ...OF_RATIOS]);
  for (const one of found) expect(one?.dikkat.map(({ metin }) => metin).join()).toMatch(note);
});
