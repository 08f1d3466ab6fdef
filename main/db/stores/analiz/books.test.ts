/*
 * Checks which records of a company count and in what order its entries are read, and when a saved
 * comparison gets a new version. Each test builds its own books with `testBooks`, whose
 * `at(minute)` gives every save its time, so order and timestamps can be foretold. The stepwise
 * readers are run to their end by `atOnce`, which hands back the whole list.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { bookEntries, bookSummaries } from '../../schema/index.ts';
import { type NewComparison, saveComparisonResult } from '../karsilastirma/comparison-results.ts';
import {
  countBookEntries,
  countPeriodRecords,
  entriesOfDaysInSteps,
  entriesOfPeriodInSteps,
} from './books.ts';

test('a company has period records once anything stands that was neither rejected nor cancelled', () => {
  const { db, at, company, period, mizan, run } = testBooks();
  const { id: companyId } = company('ADA');
  const [year, next] = [period(companyId, 2025), period(companyId, 2026)];
  const entry = (minute: number, documentNo: string, values: Partial<typeof bookEntries.$inferInsert> = {}) =>
    saveWithHistory(
      bookEntries,
      {
        companyId,
        periodId: year.id,
        entryDate: '2025-01-01',
        documentNo,
        documentType: 'fatura',
        kind: 'gelir',
        description: '',
        amountMinor: 1,
        source: 'elle',
        ...values,
      },
      at(minute),
    );
  const rejected = mizan(year, 0, { status: 'reddedildi' });
  const cancelled = entry(1, 'A1', { status: 'iptal' });
  expect(countPeriodRecords(db, companyId)).toBe(0);

  // A run counts by its company alone, so this one does, though it is archived and its trial
  // balance was rejected.
  run(rejected, 0, { archivedAt: '2026-01-15' });
  // The later minute is saved first, so only sorting by creation time puts `early` before `late`
  // on their shared day.
  const [late, early] = [entry(3, 'A1'), entry(2, 'A2')];
  const other = entry(4, 'A1', { periodId: next.id, entryDate: '2026-01-01' });
  const summary = { companyId, periodId: year.id, span: 'yil', source: 'elle' };
  saveWithHistory(bookSummaries, summary, at(5));
  // One run, three active entries and one summary: 1 + 3 + 1 = 5. The rejected trial balance and
  // the cancelled entry still add nothing.
  expect(countPeriodRecords(db, companyId)).toBe(5);
  expect(countBookEntries(db, companyId, year.id)).toBe(2);
  const days = { startDate: '2025-01-01', endDate: '2026-01-01' };
  // `other` lies on the end date itself, so the last day is included. The cancelled entry is read
  // too, though the counts leave it out.
  expect(atOnce(entriesOfDaysInSteps(db, [year, next], days))).toEqual([cancelled, early, late, other]);
  expect(atOnce(entriesOfPeriodInSteps(db, companyId, year.id))).toEqual([cancelled, early, late]);
});

test('a comparison that says nothing new keeps its version and history', () => {
  const { at, company, period } = testBooks();
  const { id: companyId } = company('ADA');
  const result: NewComparison = {
    companyId,
    periodId: period(companyId, 2025).id,
    tur: 'ekstre_102',
    durum: 'eksik',
    neden: 'Ekstre yok.',
    kaynakEtiketi: null,
    satirSayisi: 0,
    farkSayisi: 0,
    farkliGrupSayisi: 0,
    karsilastirilamayanSayisi: 0,
    enBuyukFarkMinor: null,
    toplamFarkMinor: null,
    inputHash: 'a',
    resultJson: '{}',
    runId: null,
  };
  // Values are laid over the same `result` each time, so nothing passed to one save carries over
  // to the next.
  const save = (minute: number, values: Partial<NewComparison> = {}) => {
    const { row, outcome } = saveComparisonResult(at(minute), { ...result, ...values });
    return [outcome, row.version, row.neden, row.runId, row.calculatedAt === at(minute).now];
  };
  expect(save(1)).toEqual(['created', 1, 'Ekstre yok.', null, true]);
  // The row still takes the new run and calculation time; only the version stays at 1.
  expect(save(2, { runId: 'r' })).toEqual(['unchanged', 1, 'Ekstre yok.', 'r', true]);
  expect(save(3, { tur: 'mizan_yevmiye' })).toEqual(['created', 1, 'Ekstre yok.', null, true]);
  // Compared with the first kind's row, not the one just created: its version goes from 1 to 2,
  // and the run 'r' gives way to null.
  expect(save(4, { inputHash: 'b', durum: 'hesaplandi', neden: null })).toEqual([
    'changed',
    2,
    null,
    null,
    true,
  ]);
});
