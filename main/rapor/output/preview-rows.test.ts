/*
 * Checks that the row limit works per table, and that a document within the limit comes back
 * unchanged.
 */
import { expect, test } from 'vitest';
import { amountTable } from '#workers/report/testing/samples.ts';
import { testDocument } from '../../testing/test-reports.ts';
import { limitPreviewRows } from './preview-rows.ts';

test('a preview cuts each long table, keeps its totals and says so', () => {
  const long = amountTable(Array(2500).fill({ tutar: 1 }), { totals: { tutar: 2500 } });
  const document = { ...testDocument(long, amountTable([{}])), footnotes: ['Not.'] };
  const cut = limitPreviewRows(document, 1000);
  // The limit leaves 1000 of 2500 rows in the first table and the single row of the second: 1001
  // of 2501.
  expect(cut).toMatchObject({ truncated: true, shownRows: 1001, totalRows: 2501 });
  expect(cut.document.sections).toMatchObject([
    { rows: { length: 1000 }, totals: { tutar: 2500 } },
    { rows: [{}] },
  ]);
  expect(cut.document.footnotes).toEqual(['Not.', expect.stringContaining('ilk 1.000 satır')]);
  // A table exactly at the limit isn't cut, so no footnote is added.
  expect(limitPreviewRows(document, 2500)).toEqual({
    document,
    truncated: false,
    shownRows: 2501,
    totalRows: 2501,
  });
});
