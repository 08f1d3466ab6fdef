/*
 * Checks the life of declaration records against a test database: how filed returns, drafts and
 * estimates replace each other, and how returns and their lines are found. Each test builds its
 * own books and creates records through the same functions the program uses, then reads them back.
 * Within a test the steps build on each other, and the version numbers passed in count the saves a
 * record has had so far, so a step can't be moved or dropped alone.
 */
import { expect, test } from 'vitest';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { listDeclarationLines, replaceDeclarationLines } from './declaration-lines.ts';
import {
  currentDeclaration,
  getDeclaration,
  kurumlarDeclarationOf,
  listDeclarations,
  realDeclarationOf,
  type SlotStatus,
} from './declarations.ts';
import { liveDerivedDeclaration, saveDerivedDeclaration } from './estimates.ts';
import { createDeclaration, type NewDeclaration, setDeclarationStatus, updateDeclaration } from './filing.ts';

/**
 * Gives each test one company and shortcuts that fall back on the same VAT return, kdv1 of
 * 2025-03, so that records compete for one place unless a test overrides the kind or label.
 */
function books() {
  const given = testBooks();
  const { db, repo } = given;
  const companyId = given.company('ADA').id;
  const declare = (status: SlotStatus, values: Partial<NewDeclaration> = {}) =>
    createDeclaration(
      repo,
      {
        companyId,
        kind: 'kdv1',
        periodLabel: '2025-03',
        source: 'elle',
        totalsJson: '{}',
        status,
        ...values,
      },
      'Beyan',
    );
  // The period and its end are passed apart from the label, so that two periods can estimate the
  // same return.
  const estimate = (periodId: string | null, periodEnd: string, totalsJson = '{}') =>
    saveDerivedDeclaration(
      repo,
      {
        companyId,
        periodId,
        periodEnd,
        totalsJson,
        kind: 'kdv1',
        periodLabel: '2025-03',
        sourceLabel: null,
        detailJson: null,
        derivedFromJson: null,
      },
      'Tahmin',
    );
  const statusOf = (id: string) => getDeclaration(db, id)?.status;
  return { ...given, companyId, declare, estimate, statusOf };
}

test('a correction takes the place of the filed return; a draft stands beside it and gives way to none', () => {
  const { db, repo, companyId, declare, statusOf } = books();
  const draft = declare('taslak').row;
  const first = declare('verildi').row;
  expect(() => declare('taslak')).toThrow(
    'Bu dönem için KDV-1 taslağı zaten var. Taslağı güncelleyin veya arşive alıp yeniden kaydedin.',
  );
  // Filing again needs no extra step: the former filed record becomes 'duzeltme' and the new one
  // points to it.
  const second = declare('verildi');
  expect(second).toMatchObject({
    superseded: { id: first.id, status: 'duzeltme' },
    row: { replacesId: first.id },
  });

  const file = (id: string, version: number) =>
    updateDeclaration(repo, { id, version, status: 'verildi' }, 'Verildi');
  // A mere change of status may not push out a filed record, whereas the update below files the
  // same draft as a correction of it.
  expect(() => setDeclarationStatus(repo, draft.id, 1, 'verildi', 'Verildi')).toThrow(
    'Bu dönem için KDV-1 kaydı zaten verilmiş durumda. Önce o kaydı arşive alın.',
  );
  expect(file(draft.id, 1).row).toMatchObject({ status: 'verildi', replacesId: second.row.id });
  // Version 2 is the current one of the first record, since being replaced was its second save; it
  // is refused for its status.
  expect(() => file(first.id, 2)).toThrow('eski sürüm değiştirilemez');
  expect(() => setDeclarationStatus(repo, draft.id, 2, 'verildi', '')).toThrow('Kayıt zaten bu durumda.');

  // Archiving a correction gives the place back to the record it replaced, here the second. The
  // first stays replaced, as the last line of the test checks.
  setDeclarationStatus(repo, draft.id, 2, 'arsiv', 'Yanlış yüklendi');
  expect(() => file(draft.id, 3)).toThrow('Arşivdeki beyanname değiştirilemez.');
  expect(currentDeclaration(db, companyId, 'kdv1', '2025-03')?.id).toBe(second.row.id);
  const later = declare('taslak').row;
  // A filing date alone doesn't file a draft.
  expect(
    updateDeclaration(repo, { id: later.id, version: 1, filedAt: '2025-04-28' }, 'Tarih').row,
  ).toMatchObject({
    status: 'taslak',
    filedAt: '2025-04-28',
  });
  // Without drafts, the filed record is found though a newer draft exists.
  expect(currentDeclaration(db, companyId, 'kdv1', '2025-03', { includeDraft: false })?.id).toBe(
    second.row.id,
  );
  expect(statusOf(first.id)).toBe('duzeltme');
});

test('an estimate lives until a real return arrives; that of the period which ends later stays', () => {
  const { db, repo, companyId, period, declare, estimate, statusOf } = books();
  const [june, year] = [period(companyId, 2025, 6), period(companyId, 2025)];
  const written = estimate(june.id, '2025-06-30', '{"a":1}');
  expect(written.durum).toBe('yazildi');
  expect(estimate(june.id, '2025-06-30').durum).toBe('guncellendi');
  // The year ends after June, so it takes over the same row instead of adding another; June can't
  // take it back afterwards.
  expect(estimate(year.id, '2025-12-30')).toMatchObject({
    durum: 'guncellendi',
    row: { id: written.row.id, periodId: year.id, totalsJson: '{}' },
  });
  expect(estimate(june.id, '2025-06-30')).toMatchObject({ durum: 'baska_donem', row: { periodId: year.id } });
  // An estimate of an archived period is no longer listed and no longer holds its place, so June
  // may now write the row. Reopening the year needs the version that archiving returned.
  const archived = saveWithHistory(fiscalPeriods, { id: year.id, version: 1, status: 'arsiv' }, repo);
  expect(listDeclarations(db, { companyId })).toEqual([]);
  expect(estimate(june.id, '2025-06-30')).toMatchObject({ durum: 'guncellendi', row: { periodId: june.id } });
  saveWithHistory(fiscalPeriods, { id: year.id, version: archived.version, status: 'acik' }, repo);

  expect(realDeclarationOf(db, companyId, 'kdv1', '2025-03')).toBeUndefined();
  // Even a draft counts as a real return: it ends the estimate, and a later estimate is turned
  // away and gets the draft's row back.
  const draft = declare('taslak').row;
  expect(statusOf(written.row.id)).toBe('yerini_aldi');
  expect(liveDerivedDeclaration(db, companyId, 'kdv1', '2025-03')).toBeUndefined();
  expect(estimate(year.id, '2025-12-30')).toMatchObject({ durum: 'gercek_var', row: { id: draft.id } });
});

test('the corporate tax return of a period is also found by its year when the period is a whole one', () => {
  const { db, companyId, period, declare } = books();
  const [june, year] = [period(companyId, 2025, 6), period(companyId, 2025)];
  // This return names no period, only its year.
  const { row: yearly } = declare('verildi', { kind: 'kurumlar', periodLabel: '2025' });
  declare('taslak', { kind: 'kurumlar', periodLabel: '2025' });
  // The filed return wins over the newer draft. Without a year only the period's id could match,
  // and June doesn't close the fiscal year, so neither of the next two finds it.
  expect(kurumlarDeclarationOf(db, companyId, year.id, 2025)?.id).toBe(yearly.id);
  expect(kurumlarDeclarationOf(db, companyId, year.id, null)).toBeUndefined();
  expect(kurumlarDeclarationOf(db, companyId, june.id, 2025)).toBeUndefined();
  // A return that names its period is found by that id, even though its label, 2024, differs from
  // the year asked for.
  const { row: interim } = declare('taslak', { kind: 'kurumlar', periodLabel: '2024', periodId: june.id });
  expect(kurumlarDeclarationOf(db, companyId, june.id, 2025)?.id).toBe(interim.id);
});

test('a year lists its months and quarters, the latest first; an empty list of companies or ids lists nothing', () => {
  const { db, companyId, declare } = books();
  const labels: [DeclarationKind, string][] = [
    ['kdv1', '2025-03'],
    ['gecici', '2025-Q1'],
    ['ba', '2025-03'],
    ['kurumlar', '2024'],
  ];
  for (const [kind, periodLabel] of labels) declare('taslak', { kind, periodLabel });
  const listed = (filter: Parameters<typeof listDeclarations>[1]) =>
    listDeclarations(db, filter).map(({ kind }) => kind);
  // Empty kinds and statuses don't filter, and the empty company list is ignored beside a single
  // company. Labels sort as text in descending order, so '2025-Q1' comes before '2025-03'; within
  // one label, 'ba' precedes 'kdv1'.
  expect(listed({ companyId, companyIds: [], year: 2025, kinds: [], statuses: [] })).toEqual([
    'gecici',
    'ba',
    'kdv1',
  ]);
  expect(listed({ kinds: ['kurumlar', 'ba'], statuses: ['taslak'] })).toEqual(['ba', 'kurumlar']);
  // Here an empty list means none, unlike empty kinds or statuses: a user without companies must
  // not see everyone's returns.
  expect([listed({ companyIds: [] }), listed({ ids: [] })]).toEqual([[], []]);
});

test('saving lines cancels the former ones and numbers the new ones from 1', () => {
  const { db, repo, declare } = books();
  const { id } = declare('taslak').row;
  const line = (code: string) => ({ code, description: code, amountMinor: 5 });
  replaceDeclarationLines(repo, id, [line('a'), line('b')], 'İlk');
  replaceDeclarationLines(repo, id, [line('c')], 'Düzeltme');
  expect(listDeclarationLines(db, id)).toMatchObject([{ code: 'c', rowNo: 1 }]);
  replaceDeclarationLines(repo, id, [], 'Boşaltıldı');
  expect(listDeclarationLines(db, id)).toEqual([]);
  // Both a and c were numbered 1, in separate saves, so they stand together ahead of b.
  expect(listDeclarationLines(db, id, true).map(({ code, rowNo }) => [code, rowNo])).toEqual([
    ['a', 1],
    ['c', 1],
    ['b', 2],
  ]);
});
