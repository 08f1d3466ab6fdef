/*
 * Pins down the edges of the money helpers with literal cases: parsing and printing decimals,
 * converting to and from minor units, and how sums, ratios, differences and totals treat
 * estimated, partial and missing figures. The figures are built with the real constructors, so
 * their notes and statuses are checked along with the arithmetic.
 */
import { expect, test } from 'vitest';
import { totalOf } from './bucket.ts';
import { combineDiff, combineRatio, combineSum } from './combine.ts';
import { D, type DecimalInput, decimalText, toRatio } from './decimal.ts';
import { estimated, type Figure, figure, missing, partial } from './figure.ts';
import { bigIntToMinor, fromMinor, sumMinor, toMinor } from './minor.ts';

// The 35-digit integer keeps all its digits, since the precision of 34 limits the results of
// arithmetic and not the parsing. The last rows sit at the limits of plain notation: 1e29 is still
// written out, while an exponent of -20 already is not.
test.each<[DecimalInput, string]>([
  [0.1, '0.1'],
  ['-0.000125', '-0.000125'],
  ['1234.50', '1234.5'],
  ['-0', '0'],
  [12345678901234567890123456789012345n, '1.2345678901234567890123456789012345e+34'],
  ['1e29', '100000000000000000000000000000'],
  ['0.000000000000000000015', '1.5e-20'],
])('%s is the decimal %s', (value, text) => {
  expect(decimalText(D(value))).toBe(text);
});

test('what is not a number is refused', () => {
  expect(() => D(Number.NaN)).toThrow(new RangeError('Sonlu olmayan sayı Decimal yapılamaz.'));
  // D puts quotes round text that its pattern rejects, so the library refuses even forms that it
  // would otherwise read, such as '0x10'.
  for (const text of ['', 'NaN', 'Infinity', '0x10', '1_000', '1,5', ' 1'])
    expect(() => D(text), text).toThrow('Invalid argument');
});

test('lira and kuruş turn into each other with a tie away from zero', () => {
  // 1.005 becomes 100.5 and then 101, and the negative goes to -101. -0.4 rounds to zero, which
  // has no sign as a big integer.
  expect(['1.005', '-1.005', '-0.004', '2.345'].map((lira) => toMinor(lira))).toEqual([
    101n,
    -101n,
    0n,
    235n,
  ]);
  expect(toMinor('1.23455', 4)).toBe(12346n);
  expect(fromMinor(12345, 4)).toEqual(D('1.2345'));
  expect(() => fromMinor('1.5')).toThrow('Kuruş değeri tam sayı olmalıdır.');
  // The sum is two above the largest safe integer, which only a big integer holds exactly. The
  // next line refuses to turn that same amount into a number.
  expect(sumMinor([Number.MAX_SAFE_INTEGER, null, 2n, undefined])).toBe(9007199254740993n);
  expect(() => bigIntToMinor(9007199254740993n)).toThrow('Tutar çok büyük.');
  expect(toRatio(D(2).dividedBy(3))).toEqual(D('0.666667'));
});

const kur = missing('Kur girilmedi.', [], ['kur']);
/**
 * With neither a note nor names, this one makes the sum fall back on 'bilinmeyen kaynak'.
 */
const unexplained = missing('');

test.each<[string, Figure, Partial<Record<keyof Figure, unknown>>]>([
  ['an estimate', combineSum([figure(10), estimated(5)]), { value: D(15), status: 'tahmini' }],
  [
    'missing parts, each named once',
    combineSum([kur, figure(10), partial(5, [], ['stok', 'kur'])]),
    { value: D(15), status: 'kismi', missing: ['kur', 'stok'], note: 'Kısmi toplam: kur, stok eksik.' },
  ],
  [
    'a missing part that is told by a sentence',
    combineSum([kur, figure(10), missing('', [], ['Kredi: Faiz oranı girilmedi.'])]),
    {
      value: D(10),
      status: 'kismi',
      missing: ['kur', 'Kredi: Faiz oranı girilmedi.'],
      note: 'Kısmi toplam: kur eksik. Kredi: Faiz oranı girilmedi.',
    },
  ],
  [
    'nothing known',
    combineSum([unexplained, kur], 'para', 'Toplam varlık'),
    {
      value: null,
      status: 'eksik',
      missing: ['bilinmeyen kaynak', 'kur'],
      note: 'Toplam varlık hesaplanamadı: kaynak veri yok.',
      unit: 'para',
    },
  ],
  ['no parts', combineSum([]), { value: D(0), status: 'kesin' }],
])('a sum over %s', (_, sum, expected) => {
  // toEqual also fails on an extra property, so the rows without a note or unit prove that none
  // was added.
  expect(sum).toEqual({ sources: [], ...expected });
});

test.each<[string, Figure, Partial<Record<keyof Figure, unknown>>]>([
  [
    'of an estimate',
    combineRatio(estimated(1), figure(4)),
    { value: D('0.25'), status: 'tahmini', unit: 'kat' },
  ],
  [
    'by zero',
    combineRatio(figure(1), figure(0)),
    { value: null, status: 'eksik', missing: [], note: 'Payda sıfır veya uygun değil.' },
  ],
  ['by a negative value', combineRatio(figure(1), figure(-5), 'kat', 'Oran'), { value: null, missing: [] }],
  [
    'of a partial value',
    combineRatio(partial(1, [], ['stok']), figure(4), 'kat', 'Cari oran'),
    { value: null, missing: ['stok'], note: 'Cari oran hesaplanamadı: stok eksik.' },
  ],
])('a ratio %s', (_, ratio, expected) => {
  // toMatchObject compares only the listed properties. The rows without a label expect the bare
  // reason with a capital first letter.
  expect(ratio).toMatchObject(expected);
});

test('a total of which no amount is known is none, not zero', () => {
  const unknown = { amount: D(0), sources: [], unknown: 'Kuzey' };
  const known = { amount: D(5), sources: [] };
  // One unknown item alone gives null, a known 5 beside it gives 5, and an empty list gives zero
  // because nothing in it is unknown.
  expect([[unknown], [unknown, known], []].map((items) => totalOf(items).value)).toEqual([null, D(5), D(0)]);
});

test('a difference may be partial but needs both sides', () => {
  const stok = partial(5, [], ['stok']);
  expect(combineDiff(stok, estimated(2))).toMatchObject({ value: D(3), status: 'kismi', missing: ['stok'] });
  expect(combineDiff(stok, estimated(2))).not.toHaveProperty('note');
  // Without a label the note stays general, and 'kur' appears only among the missing names.
  expect(combineDiff(figure(1), kur)).toMatchObject({ value: null, missing: ['kur'], note: 'Kaynak eksik.' });
});
