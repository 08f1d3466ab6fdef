/*
 * Tests which version of a legal parameter answers for a day, how the lists treat empty filters,
 * what the history keeps and what happens to a repeated deadline. The records are written through
 * the stores or saveWithHistory and then read back with the stores' own queries.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { legalParameters } from '../../schema/index.ts';
import { ekleVadeTakvimiSatiri, listTaxCalendar } from '../takvim/tax-calendar.ts';
import {
  findLegalParameter,
  listLegalParameterHistory,
  listLegalParameterVersions,
} from './legal-parameters.ts';
import { insertParameterPackage } from './parameter-packages.ts';

test('the latest start in force answers, an approved version first; a withdrawn one never does', () => {
  const { db, at } = testBooks();
  const version = (
    value: string,
    validFrom: string,
    validTo: string | null,
    status: 'onayli' | 'dogrulanmali' | 'pasif',
    minute = 0,
  ) => {
    const named = {
      code: 'KV_ORANI',
      category: 'kv',
      name: '',
      valueType: 'oran',
      basis: '',
      enteredBy: '',
    } as const;
    // The minute sets the entries apart in time, so that createdAt can decide between 5 and 6,
    // which share start and status.
    return saveWithHistory(legalParameters, { ...named, value, validFrom, validTo, status }, at(minute)).id;
  };
  const first = version('1', '2024-01-01', '2024-12-31', 'onayli');
  version('2', '2025-01-01', null, 'onayli', 1);
  version('3', '2025-01-01', null, 'dogrulanmali', 2);
  version('4', '2026-01-01', null, 'pasif');
  version('5', '2026-02-01', null, 'dogrulanmali', 3);
  version('6', '2026-02-01', null, 'dogrulanmali', 4);
  const valueOn = (date: string) => findLegalParameter(db, 'KV_ORANI', date)?.value;
  const days = ['2023-12-31', '2024-12-31', '2025-01-01', '2026-01-31', '2026-02-01'];
  // The last day of validTo still counts, so 2024-12-31 gives '1'. On 2025-01-01 both 2 and 3 have
  // started; 3 was entered later, but 2 is approved and wins. On 2026-01-31 the withdrawn 4 is
  // passed over and 2 still answers.
  expect(days.map(valueOn)).toEqual([undefined, '1', '2', '2', '6']);

  // An empty codes list matches nothing, while the empty statuses list below sets no limit and
  // lets the withdrawn 4 through.
  expect(listLegalParameterVersions(db, { codes: [] })).toEqual([]);
  expect(
    listLegalParameterVersions(db, { code: 'KV_ORANI', statuses: [] }).map(({ value }) => value),
  ).toEqual(['6', '5', '4', '3', '2', '1']);
  // The change carries the row's id and its version so far; afterwards the history holds versions
  // 1 and 2.
  saveWithHistory(legalParameters, { id: first, version: 1, status: 'pasif' }, at(5));
  expect(listLegalParameterHistory(db, [first]).map((row) => row.version)).toEqual([1, 2]);
});

test('a deadline that a user adds twice stands once', () => {
  const { db, repo } = testBooks();
  const row = {
    dueDate: '2026-01-26',
    title: 'KDV',
    taxType: 'KDV',
    periodLabel: '',
    basis: null,
    note: null,
  };
  const added = ekleVadeTakvimiSatiri(db, { ...row, fetchedAt: repo.now });
  // Only fetchedAt differs from the first call, and that doesn't make it another deadline: the
  // first id comes back.
  expect(ekleVadeTakvimiSatiri(db, { ...row, fetchedAt: null })).toEqual({ id: added.id, yeni: false });
  // One day later is a deadline of its own, which the query for the 26th alone must leave out.
  ekleVadeTakvimiSatiri(db, { ...row, dueDate: '2026-01-27', fetchedAt: null });
  expect(listTaxCalendar(db, { from: '2026-01-26', to: '2026-01-26' })).toMatchObject([{ id: added.id }]);
  expect(listTaxCalendar(db, { sources: [] })).toEqual([]);
  const imported = { version: '2026.1', publishedAt: repo.now, signatureOk: true, summaryJson: '{}' };
  expect(insertParameterPackage(repo, imported)).toMatchObject({
    importedBy: 'sistem',
    importedAt: repo.now,
  });
});
