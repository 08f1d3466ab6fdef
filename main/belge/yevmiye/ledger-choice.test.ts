/*
 * Walks one company through a growing set of ledgers and checks after each addition what is chosen
 * for the period and what is offered to the user. The steps build on each other: first no ledger,
 * then one derived from the journal beside an uploaded sheet, last an archived one. A second
 * company serves only to ask for a ledger that isn't its own.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { testBooks } from '../../testing/test-books.ts';
import { muavinSec, muavinSecenekleri } from './ledger-choice.ts';

test('the current ledger is chosen and recommended; a named one must be open and of the company', () => {
  const { db, company, period, ledger, journalImport } = testBooks();
  const { id: companyId } = company('ADA');
  const { id: otherId } = company('BOR');
  const year = period(companyId, 2025);
  const place = { companyId, periodId: year.id };
  expect(atOnce(muavinSec(db, place))).toMatchObject({
    durum: 'eksik',
    neden: expect.stringContaining('Seçili dönem için muavin yok.'),
  });
  expect(muavinSecenekleri(db, companyId, null).neden).toContain('Bu şirket için muavin yok.');

  const derived = ledger(companyId, 1, {
    source: 'yevmiye',
    periodId: year.id,
    journalImportId: journalImport(year).id,
  });
  // March lies within the period, yet the period's choice stays with the derived ledger and
  // carries the note. Named by its id, the sheet is read alone and without a note.
  const sheet = ledger(companyId, 2, { periodStart: '2025-03-01', periodEnd: '2025-03-31' });
  const not = 'Excel muavini yerine programdan gelen yevmiye kullanılıyor.';
  expect(atOnce(muavinSec(db, place))).toMatchObject({
    durum: 'var',
    muavin: { detail: { batch: { id: derived.id } }, kaynak: 'yevmiye', not },
  });
  expect(atOnce(muavinSec(db, { companyId, batchId: sheet.id }))).toMatchObject({
    muavin: { detail: { batch: { id: sheet.id } }, kaynak: 'excel', not: null },
  });
  expect(muavinSecenekleri(db, companyId, year.id)).toMatchObject({
    muavinler: [
      { id: derived.id, label: 'Programdan · Programdan gelen yevmiye (2025)', onerilen: true },
      { id: sheet.id, onerilen: false },
    ],
    neden: null,
    not,
  });
  expect(muavinSecenekleri(db, companyId, null)).toMatchObject({
    muavinler: [
      { id: sheet.id, onerilen: false },
      { id: derived.id, onerilen: false },
    ],
    not: null,
  });

  // One upload, two refusals: ownership is checked before the status, so the other company is told
  // that it wasn't found, not that it is archived.
  const archived = ledger(companyId, 3, { status: 'arsiv' });
  expect(() => atOnce(muavinSec(db, { companyId, batchId: archived.id }))).toThrow('arşivde');
  expect(() => atOnce(muavinSec(db, { companyId: otherId, batchId: archived.id }))).toThrow('bulunamadı');
});
