/*
 * Runs the eligibility evaluation end to end: report parameters are read into an input, the input
 * is turned into lira, and the result is judged with the parameters resolved for a date. The cases
 * share one base input of twenty million lira and spread their own changes over a copy, so none
 * affects another. Further tests call the usage and present value calculations directly with round
 * figures, or only the reader of report parameters. Several expectations read programmes and
 * reasons by position, so they also fix the order in which the evaluation lists them.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { resolveIncentiveParameters } from '../parameters.ts';
import { evaluateEligibility } from './evaluate.ts';
import { type EligibilityInput, eligibilityInputFromReportParams, toEngineInput } from './input.ts';
import { presentValueOf, simulateUsage } from './usage.ts';

/**
 * Passed as the evaluation date, so that the results don't move with the clock.
 */
const TODAY = '2026-03-01';
/**
 * Going through the report reader fills in the schema's defaults: flags are false, and province,
 * region and NACE code are null. The amount becomes 2,000,000,000 in minor units.
 */
const input = eligibilityInputFromReportParams({ tutar: '20.000.000,00' });

/**
 * Changes are spread last and so win over the base. They don't pass through the schema again, so
 * they must already have its output form: amounts in minor units and the discount rate as a
 * fraction in text.
 */
const evaluate = (changes: Partial<EligibilityInput>, asOf = TODAY, ledger: ParameterSet = []) =>
  evaluateEligibility(toEngineInput({ ...input, ...changes }), resolveIncentiveParameters(ledger, asOf));

const outcomes = (changes: Partial<EligibilityInput>) =>
  Object.fromEntries(evaluate(changes).programs.map(({ program, outcome }) => [program, outcome]));

test('an unmet condition rules a programme out, an open one leaves it uncertain', () => {
  // The whole map is compared, so a programme added or dropped fails here too.
  expect(outcomes({ province: 'Konya', naceCode: '26.11', priorityClause: 'b' })).toEqual({
    teknoloji: 'uygun',
    yerel: 'uygun_degil',
    // Twenty million are far below its own least amount.
    stratejik: 'uygun_degil',
    oncelikli: 'belirsiz',
    hedef: 'belirsiz',
  });
  // Without a NACE code the class rests on the user's declaration alone, which leaves the
  // condition open instead of meeting it.
  expect(outcomes({ province: 'Konya', declaredTechnology: 'orta_yuksek' }).teknoloji).toBe('belirsiz');
  // No region, no minimum investment to compare with.
  expect(outcomes({ naceCode: '28.22' }).hedef).toBe('belirsiz');
});

// Each row holds the code, the changes, the outcome and a part of the reason. Amounts are in kuruş
// with the last two digits set apart: 99_999_999_99 is one kuruş short of 100 million lira and
// fails, while 100_000_000_00 is exactly that and passes.
test.each<[string | null, Partial<EligibilityInput>, string, string]>([
  ['47.11', {}, 'uygun_degil', '47.11 kodlu sektör'],
  ['28.22', {}, 'uygun', 'desteklenir'],
  [null, {}, 'belirsiz', 'NACE Rev.2.1 kodu bilinmiyor'],
  ['10', {}, 'belirsiz', 'altı haneli'],
  // 10.12.04 is left out.
  ['10.12', {}, 'belirsiz', 'altı haneli'],
  ['10.12.04', {}, 'uygun_degil', 'listesinde yok'],
  ['55.10', {}, 'belirsiz', 'en az 50 oda'],
  ['22.21', { investmentMinor: 99_999_999_99 }, 'uygun_degil', 'en az 100 milyon'],
  ['22.21', { investmentMinor: 100_000_000_00 }, 'uygun', 'desteklenir'],
  ['13.10.12', { investmentKind: 'tevsi', investmentMinor: 900_000_000_00 }, 'uygun_degil', '500 milyon'],
  ['13.10', {}, 'belirsiz', '500 milyon'],
  ['13.20', {}, 'uygun', 'desteklenir'],
  ['15.11', { industrialZone: true }, 'uygun', 'desteklenir'],
  ['17.12', { province: 'Van' }, 'uygun', 'desteklenir'],
  ['17.12', { investmentMinor: 40_000_000_00 }, 'belirsiz', 'selülozdan'],
  ['08.11', { province: 'İstanbul' }, 'uygun_degil', 'İstanbul dışında'],
  ['82.20', {}, 'uygun_degil', 'yalnız 6. bölgede'],
  ['62.01.01', {}, 'belirsiz', 'NACE Rev.2 kodudur'],
])('a certificate for sector %s with %o is %s', (naceCode, changes, outcome, reason) => {
  // The target programme is taken as the last one and its sector condition as the second. Moving
  // either in the lists breaks these rows, though the outcome may still be right.
  const found = evaluate({ province: 'Manisa', naceCode, ...changes }).programs.at(-1);
  expect([found?.outcome, found?.reasons[1]]).toEqual([outcome, expect.stringContaining(reason)]);
});

// Each row ends with the expected region and whether the least amount is met. Hatay in lower case
// gives region 5 although region 1 was chosen by hand. An amount of exactly 7,500,000 lira is
// enough there, while 7,499,999.99 is too little in region 3.
test.each<[string, Partial<EligibilityInput>, number | null, boolean | null]>([
  ['the province decides', { province: 'hatay', region: 1, investmentMinor: 7_500_000_00 }, 5, true],
  ['so does İstanbul without a province', { inIstanbul: true, investmentMinor: 15_099_999_99 }, 1, false],
  ['else the region', { region: 3, inIstanbul: false, investmentMinor: 7_499_999_99 }, 3, false],
  ['an unknown province doesn’t', { province: 'Atlantis' }, null, null],
])('of the least investment, %s', (_, changes, region, met) => {
  expect(evaluate(changes)).toMatchObject({ region, minimumInvestment: { met } });
});

// The rows climb through the steps of the strategic check: below the least of the three amounts,
// between that and the investment's own amount, and at its own amount. At 200 million the date
// decides: in 2026 the year's amount is unknown, in September 2025 the threshold is met. That last
// row stays uncertain because another condition is still open.
test.each([
  [49_999_999, '2026-03-01', 'uygun_degil', 'asgari tutarının altında (2025'],
  [150_000_000, '2026-03-01', 'belirsiz', 'yalnız asgari tutarı düşük olan'],
  [200_000_000, '2026-03-01', 'belirsiz', 'bu yılki asgari tutarı bilinmiyor'],
  [200_000_000, '2025-09-01', 'belirsiz', 'asgari tutarı sağlanıyor (eşik 200.000.000,00 ₺)'],
])('a strategic investment of %d lira on %s is %s', (lira, asOf, outcome, reason) => {
  const changes = { province: 'Konya', priorityClause: 'b', investmentMinor: lira * 100 };
  const found = evaluate(changes, asOf).programs.find(({ program }) => program === 'stratejik');
  expect([found?.outcome, found?.reasons[0]]).toEqual([outcome, expect.stringContaining(reason)]);
});

test('a declaration bars the tax reduction of every programme, İstanbul that of the target investments', () => {
  // Base and discount rate are both given, so a missing usage can come only from the contribution
  // having no value. Seven letters are enough to tell one block from another.
  const blocksOf = (changes: Partial<EligibilityInput>) =>
    evaluate({ ...changes, annualTaxableBaseMinor: 1_000_000_00, discountRate: '0.4' }).programs.map(
      ({ taxReductionBlock, contribution, usage }) => [
        taxReductionBlock?.slice(0, 7) ?? null,
        contribution.value?.toNumber(),
        usage === null,
      ],
    );
  // Twenty million at 50 % gives 10,000,000 and at 30 % gives 6,000,000. A blocked programme has
  // neither contribution nor usage.
  expect(blocksOf({ province: 'İstanbul' })).toEqual([
    [null, 10_000_000, false],
    [null, 10_000_000, false],
    ['Yatırım', undefined, true],
    [null, 6_000_000, false],
    ['Hedef Y', undefined, true],
  ]);
  // As text, a row with an undefined contribution reads "Finans ,,true". The set folds equal rows
  // into one, so a single entry proves that the block is the same for every programme.
  expect(new Set(blocksOf({ province: 'Konya', financeInsurance: true }).map(String))).toEqual(
    new Set(['Finans ,,true']),
  );
  // The activity can show in the NACE code or in the answer about electricity; either way, only
  // the target programme may name gas in its block.
  for (const energy of [{ naceCode: '35.22.01' }, { electricity: true }])
    expect(
      evaluate({ province: 'Van', investmentMinor: 200_000_000_00, ...energy }).programs.flatMap((each) =>
        each.taxReductionBlock?.includes('gaz') ? each.program : [],
      ),
    ).toEqual(['hedef']);
});

test('the supports follow the place', () => {
  const target = (changes: Partial<EligibilityInput>, asOf?: string) =>
    evaluate(changes, asOf).programs.at(-1)?.supports.join(' | ');
  expect(target({ province: 'Konya' })).not.toContain('Faiz');
  const east = { province: 'Şanlıurfa', industrialZone: true, ek5District: true };
  // The pattern checks the order as well as the words: interest, the employee's share with both
  // reasons for the better place, then the earthquake support right after it.
  expect(target(east)).toMatch(/Faiz.*işçi hissesi.*\(OSB \+ EK-5 ilçesi\) \| Deprem/);
  // The same place at a later date: the arrangement's last application date has passed by then.
  expect(target(east, '2027-01-01')).not.toContain('Deprem');
  // Decree 9903 art. 16 gives machine support under three programmes only.
  const forMachines = evaluate(east).programs.filter(({ supports }) => supports.join().includes('makine'));
  // Sorted, so that the order of the programmes doesn't matter here.
  expect(forMachines.map(({ program }) => program).sort()).toEqual(['stratejik', 'teknoloji', 'yerel']);
});

test('the employer’s share is paid for target and priority investments from region 2 on', () => {
  // Lists the programmes that lack the support, so an empty list means that all of them give it.
  const without = (changes: Partial<EligibilityInput>) =>
    evaluate(changes).programs.flatMap(({ program, supports }) =>
      supports.join().includes('SGK işveren') ? [] : program,
    );
  expect(without({ province: 'Ankara' })).toEqual(['oncelikli', 'hedef']);
  expect(without({ province: 'Ankara', industrialZone: true })).toEqual([]);
  expect(without({ province: 'Konya' })).toEqual([]);
});

test('the contribution is used by the yearly saving, up to the term', () => {
  const parameters = resolveIncentiveParameters([], TODAY);
  // 25 % less 10 %: a base of 2.000.000 saves 300.000 a year.
  const base = D(2_000_000);
  // 1,000,000 at 300,000 a year takes three full periods and a part of a fourth, hence 4. One lira
  // over 3,300,000 opens a twelfth period, which is beyond the ten-year term and brings the
  // warning.
  const usage = (contribution: number) => simulateUsage(D(contribution), base, parameters);
  expect(usage(1_000_000)).toMatchObject({ periodsToExhaust: { value: D(4) }, warning: null });
  expect(usage(3_300_001)?.warning).toContain('yaklaşık 12 hesap dönemi');

  const value = (contribution: number) =>
    presentValueOf(D(contribution), base, D('0.4'), parameters, 'hedef');
  // The last year takes only the 100,000 that is left. Even the first year is discounted: 300,000
  // / 1.4 + 300,000 / 1.96 + 100,000 / 2.744 = 403,790.09.
  expect(value(700_000).schedule.map(({ use }) => use.toNumber())).toEqual([300_000, 300_000, 100_000]);
  // NPV(0.4; 300000; 300000; 100000) of a spreadsheet.
  expect(value(700_000).presentValue.value?.toNumber()).toBe(403_790.09);
  // Using up 9,000,000 would take thirty years; the term stops it after ten, at 3,000,000.
  expect(value(9_000_000)).toMatchObject({ years: { value: D(10) }, nominal: { value: D(3_000_000) } });
});

test('a missing rate is named', () => {
  // An entry whose value is not a number leaves that one parameter without a value, and the note
  // has to give its code.
  const broken = (code: string) =>
    resolveIncentiveParameters(
      [{ code, value: '?', validFrom: '2025-01-01', basis: '', status: 'ONAYLI' }],
      TODAY,
    );
  const noteWithout = (code: string) =>
    presentValueOf(D(1), D(1), D(0), broken(code), 'hedef').presentValue.note;
  expect(noteWithout('KV_ORANI')).toContain('KV_ORANI');
  expect(noteWithout('TESVIK_VERGI_INDIRIM_ORANI')).toContain('TESVIK_VERGI_INDIRIM_ORANI');
  expect(noteWithout('TESVIK_SURE_SINIRI_DONEM')).toContain('TESVIK_SURE_SINIRI_DONEM');
});

// In a rate both the comma and the point mark decimals, so "1.5" is one and a half per cent and
// not fifteen.
test.each([
  ['40', '0.400000'],
  ['40,5', '0.405000'],
  ['%12', '0.120000'],
  ['1.5', '0.015000'],
  ['36,125', '0.361250'],
])('a discount rate of %s is read', (iskonto, expected) => {
  // The taxable base is given only because the schema refuses a discount rate without one.
  expect(eligibilityInputFromReportParams({ tutar: '1', matrah: '2', iskonto }).discountRate).toBe(expected);
});

// Rows with two wrong values fix the order of reading: rate, investment amount, taxable base. "-5"
// can be read as an amount, so it fails on its range and not on its form.
test.each([
  [{ iskonto: 'kırk', tutar: 'x' }, 'İskonto oranı yüzde olarak'],
  [{ tutar: '12,345', matrah: 'x' }, 'Sabit yatırım tutarı 1.234,56 biçiminde'],
  [{ tutar: '-5' }, 'Sabit yatırım tutarı geçerli bir tutar'],
  [{ tutar: '1', matrah: 'x' }, 'Yıllık matrah 1.234,56 biçiminde'],
])('of the report’s parameters the first wrong one is refused: %o', (params, message) => {
  expect(() => eligibilityInputFromReportParams(params)).toThrow(message);
});
