/*
 * Runs the store queries against test books and expects that none of them is reported as scanning
 * a table. A new list belongs in `queries` to be covered.
 */
import { expect, test } from 'vitest';
import { scannedTables } from '../../../../testing/query-plans.ts';
import { testBooks } from '../../../../testing/test-books.ts';
import { listIstisnaDamgaItems } from './damga.ts';
import * as gumruk from './gumruk.ts';

test('every list of one company or customs file finds its rows through an index', () => {
  const { db, company } = testBooks();
  const { id } = company('ADA');
  const statuses = ['aktif'] as const;
  // Three single queries, then each of the four child lists twice, by company and by file alone: 3
  // + 4 × 2 = 11.
  const queries = [
    () => listIstisnaDamgaItems(db, { companyIds: [id], statuses }),
    () => gumruk.listIstisnaGumrukFiles(db, { companyIds: [id], statuses }),
    () => gumruk.findActiveIstisnaGumrukFileByCode(db, id, 'G1'),
    ...[
      gumruk.listIstisnaGumrukItems,
      gumruk.listIstisnaGumrukDeclarations,
      gumruk.listIstisnaGumrukDeclLines,
      gumruk.listIstisnaGumrukEvents,
    ].flatMap((list) => [() => list(db, { companyIds: [id], statuses }), () => list(db, { fileId: id })]),
  ];
  expect(queries.flatMap((query) => scannedTables(db, query))).toEqual([]);
});
