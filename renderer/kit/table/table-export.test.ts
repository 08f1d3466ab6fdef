/*
 * Checks how `buildTableExport` labels currencies, types figures by their units and carries
 * totals. Columns come from the `columnsOf` builders, and a null container makes the export read
 * values from the columns instead of drawn cells.
 */
import { expect, test } from 'vitest';
import type { FigureUnit } from '#shared/money/figure.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { columnsOf } from './columns-of.tsx';
import { buildTableExport } from './table-export.ts';

interface Sale {
  currency: string;
  minor: number | null;
}

/**
 * The callback gives the currency of a row, which the money and currency columns share.
 */
const column = columnsOf<Sale>(({ currency }) => currency);
const amount = column.money('Tutar', ({ minor }) => minor);
const TRY = { currency: 'TRY', minor: 100 };
const USD = { currency: 'USD', minor: 100 };

// Lira goes unmentioned, a single other currency goes into the label, and several need a column of
// their own unless a shown one already tells them. The empty TRY amount in the second case doesn't
// count as a second currency.
test.each([
  ['lira', [TRY], [amount], ['Tutar']],
  ['one other currency', [USD, { currency: 'TRY', minor: null }], [amount], ['Tutar (USD)']],
  ['several', [TRY, USD], [amount], ['Tutar', 'Tutar para birimi']],
  ['several with their column', [TRY, USD], [amount, column.currency()], ['Tutar', 'Para birimi']],
])('exported amounts tell their currency: %s', (_, rows, columns, labels) => {
  const table = buildTableExport({ columns, rows, container: null });
  expect(table.columns.map(({ label }) => label)).toEqual(labels);
  expect(table.rows.map((row) => row['Tutar para birimi'] ?? row['Para birimi'] ?? 'TRY')).toEqual(
    labels.length > 1 ? ['TRY', 'USD'] : rows.map(() => 'TRY'),
  );
});

test('exported figures have the units in which they are shown', () => {
  const ofFigure = columnsOf<FigureDto>();
  const value = ofFigure.figure('Değer', (figure) => figure);
  const exported = (...rows: FigureDto[]) => {
    const table = buildTableExport({ columns: [value], rows, container: null });
    const cells = table.rows.map(({ Değer: cell }) => cell && typeof cell === 'object' && cell.value);
    return [table.columns[0]?.type, ...cells];
  };
  const of = (unit: FigureUnit, amount: string | null): FigureDto => ({
    value: amount,
    unit,
    status: amount ? 'tahmini' : 'eksik',
    sources: [],
  });
  const [margin, capital] = [of('yuzde', '0.186'), of('para', '5450000')];
  // Money has no entry among the types by unit, so the column's own type 'sayi' stands; the
  // percentage below takes 'yuzde' from its unit.
  expect(exported(capital, of('para', null))).toEqual(['sayi', '5450000', null]);
  expect(exported(margin, of('yuzde', null))).toEqual(['yuzde', '0.186', null]);
  // Three units in one column can't share a number type, so each cell becomes a formatted text.
  expect(exported(margin, capital, of('kat', '1.334'))).toEqual(['metin', '%18,6', '5.450.000,00 ₺', '1,33']);
});

test('the totals below a table are exported with it', () => {
  // The footer is display text; the export takes `exportTotal` instead.
  const total = { ...amount, footer: '2,00 ₺', meta: { ...amount.meta, exportTotal: '2' } };
  expect(buildTableExport({ columns: [total], rows: [TRY, TRY], container: null }).totals).toEqual({
    Tutar: '2',
  });
  expect(buildTableExport({ columns: [amount], rows: [TRY], container: null })).not.toHaveProperty('totals');
});
