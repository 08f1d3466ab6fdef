import { expect, test } from 'vitest';
import { columnsOf } from './columns-of.tsx';
import { buildTableExport } from './table-export.ts';

interface Sale {
  currency: string;
  minor: number | null;
}

const column = columnsOf<Sale>(({ currency }) => currency);
const amount = column.money('Tutar', ({ minor }) => minor);
const TRY = { currency: 'TRY', minor: 100 };
const USD = { currency: 'USD', minor: 100 };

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
