/*
 * Checks what `analiz.oranBilgi` answers about a ratio, by calling it on runs made from small
 * trial balances. Each test sets up its own analyses. The expected figures follow from the
 * balances given, so changing an amount in a helper changes the expected texts too.
 */
import { expect, test } from 'vitest';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';

/**
 * Each line is an account with its debit and then its credit. Account 580 takes whatever keeps the
 * two sides equal: cash of 900 and debt of 500 leave 100 there, so both sides come to 1000. Cash
 * must stay within debt plus 500, or that line turns negative.
 */
const shop = (cash: string, debt: string): TestBalance[] => [
  ['100', cash],
  ['320', '', debt],
  ['500', '', '500'],
  ['580', String(Number(debt) + 500 - Number(cash))],
];

test('a ratio tells its value, its terms, the year before and what to do', async () => {
  const { owner, run, companyId } = await testAnalyses();
  await run(2024, shop('900', '500'));
  const { id: runId } = await run(2025, shop('550', '500'));
  const info = await owner.call('analiz.oranBilgi', { code: 'CARI_ORAN', runId, companyId });
  // Cash over debt gives 550 / 500 = 1.10 now and 900 / 500 = 1.80 the year before, hence a change
  // of −0.70. The change is written with a true minus sign, not a hyphen.
  expect(info).toMatchObject({
    context: { runId, companyId, runLabel: '2025 · sürüm 1' },
    idealBand: { band: 'IYI', rangeText: '1,50 – 2,50 kat' },
    current: {
      valueText: '1,10 kat',
      band: 'ZAYIF',
      numerator: { valueText: '550,00 ₺', value: { value: '550', status: 'kesin' } },
    },
    previous: { valueText: '1,80 kat', periodLabel: '2024', changeText: '−0,70 kat' },
    comment: { code: 'CARI_ORAN' },
    missingReason: null,
  });
  expect(info.current?.value.sources).not.toHaveLength(0);
  expect(info.whatToDo.map(({ source }) => source)).toContain('plan');
  // The step must quote the amount exactly as the evidence writes it, so both have to be formatted
  // alike.
  expect(info.whatToDo.find(({ horizon }) => horizon === '60')?.text).toContain(info.evidence.donen_artis);
});

test('without a run only the definition is told; a ratio that runs do not keep is computed', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const catalogue = await owner.call('analiz.oranKatalog', {});
  expect([catalogue.at(0)?.scope, catalogue.at(-1)?.scope]).toEqual(['temel', 'ek']);

  const general = await owner.call('analiz.oranBilgi', { code: 'CARI_ORAN', companyId });
  expect(general).toMatchObject({ context: { runId: null, companyId }, current: null, previous: null });
  expect(general.whatToDo[0]?.source).toBe('genel');

  // The two extra lines add 10 to each side, so the books still balance. There are no income
  // accounts, which leaves the run without sales.
  const { id: runId } = await run(2025, [...shop('550', '500'), ['102', '10'], ['300', '', '10']]);
  const lacking = await owner.call('analiz.oranBilgi', { code: 'DSCR', runId });
  // The pattern also covers the note that is appended to the reason of a ratio computed on
  // request.
  expect(lacking).toMatchObject({
    current: null,
    missingReason: expect.stringMatching(/hesaplanamadı: .*\. Ek oranlar/),
  });
  // Sales of 200 against costs of 190 and 10 come to nothing, so the balance of `shop` holds. The
  // finance expense is 10 / 200 = 5% of sales.
  const selling = await run(2026, [...shop('550', '500'), ['600', '', '200'], ['621', '190'], ['660', '10']]);
  const extended = await owner.call('analiz.oranBilgi', { code: 'FIN_GIDER_SATIS', runId: selling.id });
  expect(extended).toMatchObject({ current: { valueText: '%5,0', band: 'KABUL' }, missingReason: null });
  // Nothing is held in stock.
  const stock = await owner.call('analiz.oranBilgi', { code: 'DIO', runId });
  // A ratio that doesn't apply is not a missing one: the reason moves to `notApplicable` and must
  // read as a sentence, with a capital and a full stop.
  expect(stock).toMatchObject({
    current: null,
    missingReason: null,
    notApplicable: expect.stringMatching(/^\p{Lu}.*\.$/u),
  });
});

test('a ratio is told as the run judged it: its tier, its terms in their unit, its own numbers', async () => {
  const { owner, run } = await testAnalyses();
  // Equity in account 500 is what remains after the year's profit, which is 730 − cost − 10. With
  // receivables of 400 and a cost of 365 the profit is 355 and equity 430 − 355 = 75, and both
  // sides come to 835.
  const trader = (receivables: number, cost: number): TestBalance[] => [
    ['120', `${receivables}`],
    ['153', '60'],
    ['320', '', '30'],
    ['500', '', `${receivables + 30 - (730 - cost - 10)}`],
    ['600', '', '730'],
    ['621', `${cost}`],
    ['660', '10'],
  ];
  const first = await run(2024, trader(400, 365));
  const { id: runId } = await run(2025, trader(400, 600));
  const info = (code: string, id = runId) => owner.call('analiz.oranBilgi', { code, runId: id });

  // The margins are 120 / 730 = 16.4% and, the year before, 355 / 730 = 48.6%.
  expect(await info('NET_MARJ')).toMatchObject({
    current: { valueText: '%16,4', band: 'ZAYIF', bandLabel: 'Zayıf' },
    previous: { valueText: '%48,6', band: 'KABUL' },
    comment: {
      aksiyon: '"Dönem net kârı" tarafını artıran adımlar planlayın.',
      hedef: 'Hedef: önceki dönemin düzeyine dönmek.',
    },
  });
  // On a year of 365 days, receivables stand for 200 days (400 / 730), stock for 60 (60 / 365) and
  // payables for 30 (30 / 365). So the terms are 200 + 60 = 260 and 30, and the result is 230.
  expect((await info('NAKIT_DONUSUM', first.id)).current).toMatchObject({
    valueText: '230 gün',
    numerator: { valueText: '260 gün', value: { unit: 'gun' } },
    denominator: { valueText: '30 gün', value: { unit: 'gun' } },
  });
  const collection = await info('DSO');
  expect(collection.whatToDo.map(({ source }) => source)).toContain('plan');
  // The run does have a finance expense of 10, but it has no place among the numbers told with
  // this ratio.
  expect(collection.evidence).not.toHaveProperty('finansman_gideri');
  expect(JSON.stringify((await info('FIN_GIDER_SATIS')).whatToDo)).not.toContain('seçilmelidir');
  // The first run has no year before it, so growth can't be computed.
  expect((await info('SATIS_BUYUME', first.id)).missingReason).toMatch(
    /^Satış Büyümesi hesaplanamadı: .+\.$/,
  );
});

test('the value in a company is for those who may see its analyses', async () => {
  const { core, owner, run, books } = await testAnalyses();
  const { id: runId } = await run(2025, shop('550', '500'));
  const companyId = books.company('DENIZ').id;
  // The run belongs to another company than the one named in the call.
  await expect(owner.call('analiz.oranBilgi', { code: 'CARI_ORAN', runId, companyId })).rejects.toThrow(
    'Seçilen analiz çalıştırması bu şirkete ait değil.',
  );
  await expect(owner.call('analiz.oranBilgi', { code: 'YOK' })).rejects.toMatchObject({ code: 'BULUNAMADI' });
  // This user has another module only, so asking with a run is refused even for a ratio that
  // exists.
  const cashier = await core.signedIn('finans', { modules: ['nakit'] });
  await expect(cashier.call('analiz.oranBilgi', { code: 'CARI_ORAN', runId })).rejects.toThrow(
    'Analiz modülünün açık olması gerekir.',
  );
});
