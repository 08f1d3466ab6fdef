/*
 * Pins how a lira value gets its exchange rate, from the choice of one row to the sum of many
 * amounts. The first table calls findRate directly, and the later tests reach the rate through
 * convert and sumTry, which add a status, a note and the sources. The rows come from the small
 * builders below and nearly all are dated relative to DATE, so moving that day changes which of
 * them count as exact.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '../money/decimal.ts';
import { src } from '../money/source-ref.ts';
import { type ConversionItem, convert, sumTry } from './lira-value.ts';
import { findRate, type RateOptions, type RateTableRow } from './rate-lookup.ts';

/**
 * Only the forex selling quote is filled, the field that findRate reads by default. `more` is
 * spread last and can replace any field, the id included.
 */
const rate = (
  rateDate: string,
  forexSelling: string | null,
  more: Partial<RateTableRow> = {},
): RateTableRow => ({
  id: `${more.currency ?? 'USD'} ${rateDate}`,
  fetchedAt: '',
  rateDate,
  currency: 'USD',
  unit: 1,
  buying: null,
  selling: null,
  forexBuying: null,
  forexSelling,
  source: 'TCMB',
  ...more,
});
const typed = (rateDate: string, forexSelling: string) => rate(rateDate, forexSelling, { source: 'manuel' });

/** A Thursday. */
const DATE = '2026-01-15';

// For Thursday the 15th a bulletin is asked for from the 14th. The 4th is still accepted and the
// 3rd isn't, so the default look-back is ten days. A typed row may be as late as the 15th itself,
// which is how 45 beats the newer-looking bulletin of the 14th. With `ayni_gun` both rows share
// the 15th and the bulletin wins the tie. A null quote is passed over, so the 13th stands in
// without being exact.
test.each<[string, RateTableRow[], RateOptions, string | null]>([
  ['the previous business day', [rate(DATE, '42'), rate('2026-01-14', '41')], {}, '41 exact'],
  ['an older day that stands in', [rate('2026-01-09', '39'), rate('2026-01-12', '40')], {}, '40'],
  ['the last day of the look-back', [rate('2026-01-04', '38')], {}, '38'],
  ['no day before it', [rate('2026-01-03', '38')], {}, null],
  ['the bulletin, not of a user', [typed('2026-01-14', '45'), rate('2026-01-14', '41')], {}, '41 exact'],
  ['a user who typed it for the day', [rate('2026-01-14', '41'), typed(DATE, '45')], {}, '45 exact'],
  ['the day itself on request', [rate(DATE, '42'), typed(DATE, '45')], { basis: 'ayni_gun' }, '42 exact'],
  ['a row that has the field', [rate('2026-01-14', null), rate('2026-01-13', '40')], {}, '40'],
  ['a hundred units', [rate('2026-01-14', '25', { unit: 100 })], {}, '0.25 exact'],
])('the rate is that of %s', (_, table, options, expected) => {
  const found = findRate(table, 'USD', DATE, options);
  // A missing rate stays null here, so the null in the table is compared as it is and not as text.
  expect(found && `${found.rate}${found.exact ? ' exact' : ''}`).toBe(expected);
});

// 23 April is a public holiday in Türkiye, so for Friday the 24th the bulletin of the 22nd is
// still exact and that of the 21st only an estimate. A typed rate of Saturday the 10th lies after
// Friday the 9th, the day asked for on Monday the 12th, and isn't of the 12th either, so it is an
// estimate too.
test.each([
  ['2026-04-24', rate('2026-04-22', '45'), 'kesin', undefined],
  ['2026-04-24', rate('2026-04-21', '45'), 'tahmini', '2026-04-22 tarihli kur yayımlanmadığı için'],
  ['2026-01-15', typed('2026-01-14', '45'), 'kesin', undefined],
  ['2026-01-12', typed('2026-01-10', '45'), 'tahmini', '2026-01-10 tarihi için elle girilmiştir'],
])('on %s the rate of the last working day before it is exact', (date, row, status, note) => {
  const lira = convert(D(1), 'USD', [row], date);
  expect(lira.status).toBe(status);
  if (note) expect(lira.note).toContain(note);
});

test('an amount tells which rate it was converted with', () => {
  const amount = D('100.005');
  expect(convert(amount, 'TRY', [], DATE)).toMatchObject({
    value: D('100.01'),
    status: 'kesin',
    sources: [],
  });
  // The product is rounded once, at the end: 100.005 × 41.9277 = 4192.9796, so 4192.98. Rounding
  // the amount to 100.01 first would give 4193.19. Since toEqual compares the whole result, a note
  // on an exact rate would fail here.
  expect(convert(amount, 'USD', [rate('2026-01-14', '41.9277')], DATE)).toEqual({
    value: D('4192.98'),
    status: 'kesin',
    unit: 'para',
    sources: [
      src('kur', 'USD 2026-01-14', 'USD · TCMB döviz satış · 2026-01-14', {
        table: 'fx_rates',
        date: '2026-01-14',
        amount: D('41.9277'),
      }),
    ],
  });
  expect(convert(amount, 'USD', [rate('2026-01-12', '40')], DATE)).toMatchObject({
    status: 'tahmini',
    note: 'USD kuru 2026-01-12 tarihlidir; 2026-01-14 tarihli kur yayımlanmadığı için en yakın önceki kur kullanıldı.',
  });
  expect(convert(amount, 'USD', [], DATE)).toMatchObject({
    value: null,
    status: 'eksik',
    missing: ['USD kuru'],
    note: 'USD için 2026-01-15 tarihinde kullanılabilir kur bulunamadı; TL karşılığı hesaplanmadı.',
  });
});

const item = (currency: string, amount: number, more: Partial<ConversionItem> = {}): ConversionItem => ({
  currency,
  amount: D(amount),
  sources: [src('kayit', `${currency} ${amount}`, 'Kredi')],
  ...more,
});
const unknown = item('EUR', 0, { amount: ZERO, unknown: 'Çek tutarı' });
const exact = [rate('2026-01-14', '40')];
const older = [rate('2026-01-13', '40')];

// Two dollars at 40 and five lira make 85, and the zero in EUR needs no rate. An unknown amount
// makes the sum partial even where the rate is an estimate as well. One missing rate leaves no
// value at all, and the missing currencies are listed by code, not in the order of the items.
test.each<[string, ConversionItem[], RateTableRow[], object]>([
  [
    'known amounts',
    [item('USD', 2), item('TRY', 5), item('EUR', 0)],
    exact,
    { value: D(85), status: 'kesin' },
  ],
  ['an older rate', [item('USD', 2)], older, { value: D(80), status: 'tahmini' }],
  ['an estimated amount', [item('TRY', 2, { estimated: true })], [], { value: D(2), status: 'tahmini' }],
  [
    'an unknown amount',
    [item('USD', 2), unknown],
    older,
    { value: D(80), status: 'kismi', note: 'Kısmi toplam: Çek tutarı eksik.' },
  ],
  [
    'a currency without a rate',
    [item('USD', 2), item('GBP', 1), item('EUR', 1)],
    exact,
    {
      value: null,
      status: 'eksik',
      missing: ['EUR kuru', 'GBP kuru'],
      note: 'Kur eksik olduğu için TL karşılığı hesaplanmadı: EUR, GBP kuru bekleniyor.',
    },
  ],
])('a sum in lira with %s', (_, items, table, expected) => {
  expect(sumTry(items, table, DATE)).toMatchObject(expected);
});

// The order counts: the shared rate follows the amounts converted with it, and the unknown amount
// still shows its source.
test('a rate used for several amounts is one source with its own value', () => {
  const { sources } = sumTry([item('USD', 2), item('USD', 3), unknown], exact, DATE);
  expect(sources.map(({ id, amount }) => [id, amount])).toEqual([
    ['USD 2', undefined],
    ['USD 3', undefined],
    ['USD 2026-01-14', D(40)],
    ['EUR 0', undefined],
  ]);
});
