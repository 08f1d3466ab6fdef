// The values are checked against each other by the law's own rules: a slip of the pen breaks one of them.
import { expect, test } from 'vitest';
import { D, type Decimal } from '../../money/decimal.ts';
import { normalizeParameterValue } from '../ledger/normalize-value.ts';
import { parameterDecimal, resolveParameter } from '../versions.ts';
import { expandTaxCalendar, SEED_CALENDAR } from './calendar.ts';
import { DEFAULT_LEGAL_PARAMETERS, SEED_PARAMETERS } from './index.ts';

const ITEMS = SEED_PARAMETERS.parametreler;
/**
 * Goes through the resolver and not straight to the seeds, so the validity dates are tested along
 * with the values. The result is undefined when no version covers the date.
 */
const textOn = (code: string, date: string) => resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, date)?.value;
/**
 * When no number can be read, -1 stands in. No limit, rate or index is negative, so the comparison
 * fails with a visible wrong number.
 */
const on = (code: string, date: string): Decimal =>
  parameterDecimal({ value: textOn(code, date) ?? '' }) ?? D(-1);

// Grouping keeps the order of the seed list, so this also demands that the versions of a code be
// written oldest first.
test('every value is in its stored form, and the versions of a code never overlap', () => {
  for (const [code, versions] of Map.groupBy(ITEMS, ({ code }) => code))
    versions.forEach(({ valueType, value, validFrom, validTo }, index) => {
      // Normalizing must change nothing: a value that is valid but written in another form than
      // the stored one fails too.
      expect(normalizeParameterValue(valueType, value), code).toEqual({ ok: true, value });
      // ISO dates sort as text in the order of time, so plain string comparison is enough here and
      // below.
      expect(validTo === null || validTo >= validFrom, code).toBe(true);
      const next = versions[index + 1];
      // Only the last version may have an open end. The comparison is strict because both days
      // count: an end on the successor's first day would give that day two values. Gaps between
      // versions are allowed.
      expect(!next || (validTo !== null && validTo < next.validFrom), code).toBe(true);
    });
});

// The tax at each limit, as the communiqués print it.
test.each([
  [2023, '3', [10_500, 26_500, 85_900, 621_400]],
  [2023, '3_UCRET', [10_500, 26_500, 134_500, 607_000]],
  [2024, '3', [16_500, 40_500, 135_000, 982_000]],
  [2024, '3_UCRET', [16_500, 40_500, 213_300, 958_800]],
  [2025, '3', [23_700, 58_100, 185_000, 1_410_000]],
  [2025, '3_UCRET', [23_700, 58_100, 293_000, 1_378_000]],
  [2026, '3', [28_500, 70_500, 232_500, 1_737_500]],
  [2026, '3_UCRET', [28_500, 70_500, 367_500, 1_697_500]],
])('the tariff of %i with limit %s has the running sums of the law', (year, third, sums) => {
  const day = `${year}-12-31`;
  let [lower, tax] = [D(0), D(0)];
  // The fifth rate has no upper limit and therefore no sum to compare. Only the third limit
  // differs between the general and the wage tariff.
  const running = ['1', '2', third, '4'].map((limit, index) => {
    const upper = on(`GV_TARIFE_DILIM_${limit}`, day);
    // Adds the tax of one slice. For 2026: 190000 × 0.15 = 28500, then 210000 × 0.20 brings 70500,
    // 600000 × 0.27 brings 232500 and 4300000 × 0.35 brings 1737500.
    tax = tax.plus(upper.minus(lower).times(on(`GV_TARIFE_ORAN_${index + 1}`, day)));
    lower = upper;
    return tax.toNumber();
  });
  expect(running).toEqual(sums);
});

test('every vehicle tax of 2026 is that of 2025 raised by 18.95 % and cut to the lira', () => {
  const codes = new Set(ITEMS.map(({ code }) => code).filter((code) => /^MTV_\w+_\d\d$/.test(code)));
  // The amounts are the part after the last "|", separated by semicolons.
  const amounts = (code: string, year: number) =>
    textOn(code, `${year}-01-01`)?.split('|').at(-1)?.split(';');
  // Without this count a pattern that matched nothing would let the loop pass unchecked.
  expect(codes.size).toBe(46);
  for (const code of codes)
    expect(amounts(code, 2026), code).toEqual(
      amounts(code, 2025)?.map((old) => D(old).times('1.1895').floor().toString()),
    );
});

test('every revaluation rate is the rise of the producer prices since November', () => {
  // Adds the monthly indices from November of the year before. Date.UTC carries months past
  // December into the next year, so sum(2025, 12) runs from November 2024 to October 2025.
  const sum = (year: number, months: number) =>
    Array.from({ length: months }, (_, index) => new Date(Date.UTC(year - 1, 10 + index, 1)))
      .map((month) => on('YI_UFE', month.toISOString().slice(0, 10)))
      .reduce((total, index) => total.plus(index));
  const yearly = ITEMS.filter(({ code }) => code === 'YENIDEN_DEGERLEME_ORANI');
  // Guards the loop below against an empty or shortened list.
  expect(yearly).toHaveLength(12);
  for (const { validFrom, value } of yearly) {
    const year = Number(validFrom.slice(0, 4));
    // The rise of a twelve-month average equals the rise of the sum, as the twelve cancels out.
    // Three digits means that the difference must stay below 0.0005.
    expect(
      sum(year, 12)
        .div(sum(year - 1, 12))
        .minus(1)
        .toNumber(),
      validFrom,
    ).toBeCloseTo(Number(value), 3);
  }
});

// These figures are set anew and must not be carried on silently. A span given as the number 2026
// ends on 2026-12-31, so a missing new version shows as undefined on the next day.
test.each([
  'ASGARI_UCRET_BRUT',
  'KIDEM_TAVANI',
  'GV_TARIFE_DILIM_1',
  'BINEK_AYLIK_KIRA_HADDI',
  'DAMGA_MUHSGK',
  'MTV_I_01',
  'VUK_FATURA_SINIRI',
  'YASAL_FAIZ_YILLIK',
])('%s runs out with 2026', (code) =>
  expect([textOn(code, '2026-12-31') !== undefined, textOn(code, '2027-01-01')]).toEqual([true, undefined]),
);

test('the calendar dates each period, and knows no fourth quarter before that of 2025', () => {
  const rows = expandTaxCalendar(SEED_CALENDAR);
  const due = (taxType: string, year: string) =>
    rows
      .filter((row) => row.taxType === taxType && row.dueDate.startsWith(year))
      .map((row) => `${row.periodLabel} ${row.dueDate}`);
  // Rows are chosen by due date, so a period of the previous year can come first. 31 January and
  // 28 February 2026 are Saturdays, which moves both dates to the Monday.
  expect(due('SGK primi', '2026').slice(0, 2)).toEqual(['2025-12 2026-02-02', '2026-01 2026-03-02']);
  expect(due('Geçici vergi', '2025')).toHaveLength(3);
  // The last row, labelled with the year alone, is the fourth quarter of 2025, which falls due in
  // 2026.
  expect(due('Geçici vergi', '2026')).toEqual([
    '2026-Ç1 2026-05-18',
    '2026-Ç2 2026-08-17',
    '2026-Ç3 2026-11-17',
    '2025 2026-02-17',
  ]);
  // 28 to 30 May 2026 are Kurban Bayramı and a Saturday; 28 October 2026 is only an eve.
  expect(due('KDV', '2026').filter((row) => /-(04|09) /.test(row))).toEqual([
    '2026-04 2026-06-01',
    '2026-09 2026-10-28',
  ]);
  expect(rows[0]?.title).toBe('KDV Beyannamesi ve ödemesi · Aralık 2024 dönemi');
});
