/*
 * Checks which calendar rows stay for a company. Each case builds a filter with takvimSuzgeci and
 * gives it to takvimiSuz, mostly comparing the rows kept or their number; one case reads the
 * filter's explanation instead. Rows without a period or due date are judged on 9999-12-31.
 */
import { expect, test } from 'vitest';
import type { CompanyType } from '../sirket/companies/company-types.ts';
import { takvimiSuz, takvimSuzgeci } from './calendar-filter.ts';

/**
 * The expectations below are indexes into this list. Row 2 names neither tax in its title, so its
 * taxpayer can't be told; row 3 is withholding and stays whatever tax on profits is owed.
 */
const ROWS = [
  { title: 'Kurumlar vergisi beyannamesi', taxType: 'Kurumlar Vergisi' },
  { title: 'Gelir geçici vergi beyannamesi', taxType: 'Geçici Vergi' },
  { title: 'Geçici vergi ödemesi', taxType: 'Geçici Vergi' },
  { title: 'Gelir vergisi kesintileri', taxType: 'Gelir Stopajı' },
];

test.each([
  ['AS', [0, 2, 3]],
  ['SAHIS', [1, 2, 3]],
  ['DERNEK', [0, 2, 3]],
  ['APARTMAN', [3]],
  ['KOMANDIT', [0, 2, 3]],
  ['DIGER', [0, 1, 2, 3]],
] as const)('%s loses only the rows that are plainly those of another taxpayer', (type, kept) => {
  // Three rows stay where exactly one tax on profits is possible, and only then is row 2 counted
  // as undetermined. APARTMAN owes none, so the row goes; DIGER may owe either, so it stays
  // uncounted.
  expect(takvimiSuz(ROWS, takvimSuzgeci('Ada', type))).toEqual({
    kalan: kept.map((index) => ROWS[index]),
    gizlenen: ROWS.length - kept.length,
    belirlenemeyen: kept.length === 3 ? 1 : 0,
  });
});

test('the tax on stays is that of hotels alone', () => {
  const row = { title: 'Konaklama Vergisi Beyannamesi ve ödemesi', taxType: 'Konaklama vergisi' };
  const left = (naceCode: string | null) =>
    takvimiSuz([row], takvimSuzgeci('Ada', 'LTD', { naceCode })).kalan.length;
  expect([left('55.10.02'), left('56.10.01'), left(null)]).toEqual([1, 0, 0]);
});

test('a group’s company in another country has none of these deadlines, its branch here has them', () => {
  const left = (name: string, defaultCurrency: string) =>
    takvimiSuz(ROWS, takvimSuzgeci(name, 'LTD', { name, defaultCurrency })).kalan.length;
  // An LTD here keeps rows 0, 2 and 3, hence 3; a company taxed abroad gets an empty list before
  // any row is looked at.
  expect([left('Ege GmbH', 'EUR'), left('Ege GmbH İzmir Şubesi', 'EUR'), left('AG Yapı', 'TRY')]).toEqual([
    0, 3, 3,
  ]);
});

test.each([
  ['ADI_ORTAKLIK', 'isletme', [3], 'Ada'],
  ['ADI_ORTAKLIK', 'bilanco', [0, 2, 3], 'Ada'],
  ['KOLLEKTIF', 'bilanco', [3], 'Ada'],
  ['DERNEK', 'isletme', [3], 'Ada'],
  ['DERNEK', 'bilanco', [0, 2, 3], 'Ada'],
  ['VAKIF', 'isletme', [0, 2, 3], 'Ada Vakfı İktisadi İşletmesi'],
  ['DERNEK', 'isletme', [0, 2, 3], 'Ada Derneği İkt. İşl.'],
  ['DERNEK', 'isletme', [3], 'İşletme Mezunları Derneği'],
] as const)(
  '%s with books of "%s" has no tax on profits where only its partners or its business pay one',
  (type, bookType, kept, name) => {
    // The name is given twice because rows are judged by the card's name, while the first argument
    // serves only the filter's summary and explanation.
    const { kalan } = takvimiSuz(ROWS, takvimSuzgeci(name, type, { name, bookType }));
    expect(kalan.map((row) => ROWS.indexOf(row))).toEqual(kept);
  },
);

test('a building and an association declare no VAT of their own, but that which they withhold', () => {
  const rows = ['KDV Beyannamesi ve ödemesi', '2 No.lu KDV Beyannamesi ve ödemesi'].map((title) => ({
    title,
    taxType: 'Katma Değer Vergisi',
  }));
  const left = (type: CompanyType, name: string) =>
    takvimiSuz(rows, takvimSuzgeci(name, type, { name, bookType: 'isletme' })).kalan.length;
  // The building loses its own VAT row and keeps "2 No.lu", hence 1. A partnership with these
  // books owes no tax on profits itself, yet keeps both VAT rows.
  expect([
    left('APARTMAN', 'Ada Apartmanı'),
    left('DERNEK', 'Ada Derneği'),
    left('DERNEK', 'Ada Derneği İktisadi İşletmesi'),
    left('SAHIS', 'Ece Su'),
    left('ADI_ORTAKLIK', 'Ece Su ve Can Ak Ortaklığı'),
  ]).toEqual([1, 1, 2, 2, 2]);
});

test('a notary pays no provisional tax, a lawyer does', () => {
  const left = (name: string) =>
    takvimiSuz(ROWS, takvimSuzgeci(name, 'SERBEST_MESLEK', { name })).kalan.map((row) => ROWS.indexOf(row));
  // Row 0 goes for both, as they owe income tax; the notary also loses the provisional rows 1 and
  // 2.
  expect([left('Bornova 3. Noterliği'), left('Av. Ece Su')]).toEqual([[3], [1, 2, 3]]);
});

test('only whose type is missing is asked to set it', () => {
  const asks = (type: CompanyType) => takvimSuzgeci('Ada', type).aciklama.includes('türünü');
  expect([asks('DIGER'), asks('DERNEK')]).toEqual([true, false]);
});

// A told tax counts from its date on: 2025-12-09 falls before the end of December 2025, 2026-02-01
// after it. For an association, VAT alone brings in provisional and corporate tax; for a building
// it brings only VAT. Under "basit_usul" a told provisional tax is ignored.
test.each([
  ['DERNEK', 'isletme', { kdv: '2025-12-09' }, ['kdv', 'gecici', 'kurumlar']],
  ['DERNEK', 'isletme', { kdv: '2026-02-01' }, []],
  ['DERNEK', 'isletme', {}, []],
  ['APARTMAN', 'isletme', { kdv: '2025-12-09' }, ['kdv']],
  ['SAHIS', 'basit_usul', {}, ['gelir']],
  ['SAHIS', 'basit_usul', { kdv: '2025-12-01', gecici: '2025-01-01' }, ['kdv', 'gelir']],
] as const)('%s with books of "%s" owes what %j tells', (type, bookType, told, expected) => {
  // The period label makes 2025-12-31 the day of judgement; on the default day in 9999 the start
  // in 2026 would count as well.
  const rows = [
    ['kdv', 'KDV Beyannamesi', 'KDV'],
    ['gecici', 'Geçici Vergi Beyannamesi', 'Geçici vergi'],
    ['kurumlar', 'Kurumlar Vergisi Beyannamesi', 'Kurumlar vergisi'],
    ['gelir', 'Yıllık Gelir Vergisi Beyannamesi', 'Gelir vergisi'],
  ].map(([tax = '', title = '', taxType = '']) => ({ tax, title, taxType, periodLabel: '2025-12' }));
  const filter = takvimSuzgeci('Ada', type, { name: 'Ada', bookType, toldTaxes: () => told });
  expect(takvimiSuz(rows, filter).kalan.map(({ tax }) => tax)).toEqual(expected);
});
