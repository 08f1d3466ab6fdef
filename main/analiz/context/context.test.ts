/*
 * Checks which stored runs a period is compared with and opens from, how many months the compared
 * period counts for, and which sector bands apply to a company. Each test builds its own books
 * with testBooks and then queries the stores or the related-lines steps directly. In the first
 * test the same lookups are repeated as runs are added, so the order of its statements is part of
 * what it proves.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies, ratioThresholds } from '../../db/schema/index.ts';
import { findComparativeRun, findOpeningRun } from '../../db/stores/analiz/related-runs.ts';
import { sectorThresholds } from '../../oran/sektor/sector-thresholds.ts';
import { testBooks } from '../../testing/test-books.ts';
import { comparativeLinesInSteps, openingLinesOfRun } from './related-lines.ts';

test('a period is compared with one of its length, and opens with the end of the year before', () => {
  const { db, company, period, mizan, run, lines } = testBooks();
  const { id: companyId } = company('ADA');
  const [half2023, year2024, half2024, half2025] = [
    period(companyId, 2023, 6),
    period(companyId, 2024),
    period(companyId, 2024, 6),
    period(companyId, 2025, 6),
  ];
  const comparative = () => findComparativeRun(db, half2025)?.period.label;
  run(mizan(half2023));
  expect([comparative(), findOpeningRun(db, half2025)]).toEqual(['2023/6', undefined]);
  // A full 2024 doesn't displace 2023/6 as the comparison, being twelve months against six, yet it
  // becomes the opening at once. The stored line matters further down: a run whose trial balance
  // has no rows is dropped as a related period.
  const closing = mizan(year2024, 0, { rowCount: 1 });
  lines(closing.id, [['100', 5]]);
  const opening = run(closing);
  expect([comparative(), findOpeningRun(db, half2025)?.run]).toEqual(['2023/6', opening]);
  run(mizan(half2024));
  expect(comparative()).toBe('2024/6');

  const ofReturn = run(mizan(half2025, 0, { previousLinesJson: '[{"accountCode":"102"}]' }));
  // The empty result names no opening run, so the one found now is taken. The 2024 run goes before
  // the return's own column: account 100 comes back, not 102.
  expect(openingLinesOfRun(db, ofReturn, {})).toMatchObject({
    source: 'calistirma',
    lines: [{ accountCode: '100' }],
  });
  // No run of 2020 exists here, so the opening falls back to the column; its label comes from the
  // fiscal year that holds the day before 2021-01-01.
  const yearRun = run(mizan(period(companyId, 2021), 0, { previousLinesJson: '[{"accountCode":"102"}]' }));
  expect(openingLinesOfRun(db, yearRun, {})).toMatchObject({
    source: 'beyanname',
    label: '2020 (beyannamedeki önceki dönem kolonu)',
    lines: [{ accountCode: '102' }],
  });
  expect(atOnce(comparativeLinesInSteps(db, yearRun, { previousLabel: '2020' }))).toMatchObject({
    months: 12,
  });
  // Half a year doesn't close its fiscal year, so the column is refused even though a label was
  // stored.
  expect(atOnce(comparativeLinesInSteps(db, ofReturn, { previousLabel: '2024' }))).toBeNull();
});

test('the books of a company that began amid a month are compared as a whole, and are as long as no other period', () => {
  const { db, company, periodOfDays, mizan, run, lines } = testBooks();
  const { id } = company('ADA');
  const first = periodOfDays(id, '2025-11-12', '2025-12-31');
  // These books of the same period stop at 30 November; the run expected below is that of the
  // second trial balance.
  run(mizan(first, 0, { sourceInfoJson: '{"endsOn":"2025-11-30"}' }));
  const closing = mizan(first, 1, { rowCount: 1 });
  lines(closing.id, [['100', 5]]);
  const { id: previousRunId } = run(closing);
  const [january, february] = ['2026-01-31', '2026-02-28'].map((end) => periodOfDays(id, '2026-01-01', end));
  if (!january || !february) throw new Error('No periods');
  expect(findComparativeRun(db, january)?.run.id).toBe(previousRunId);
  const compared = atOnce(comparativeLinesInSteps(db, run(mizan(february)), { previousRunId }));
  // The two calendar months lose the part of November before the 12th: 2 - 11/30 = 1.63.
  expect(compared?.months).toBeCloseTo(1.63);
});

test('a period opens with the balance sheet of the day before its fiscal year, however short that year was', () => {
  const { db, company, periodOfDays, mizan, run } = testBooks();
  const openings = (code: string, ...periods: [startDate: string, endDate: string][]) => {
    const { id } = company(code);
    const rows = periods.map(([startDate, endDate]) => periodOfDays(id, startDate, endDate));
    // Every run is stored before the first lookup, so a later period's run could be picked by
    // mistake; the undefined of the earliest period shows that it isn't.
    for (const row of rows) run(mizan(row));
    return rows.map((row) => findOpeningRun(db, row)?.period.endDate);
  };
  const year2024 = ['2024-01-01', '2024-12-31'] as [string, string];
  // The fiscal year moves to July: the period from 2025-07-01 opens with the six months that ended
  // the day before, not with the last full calendar year.
  expect(openings('YENI YIL', year2024, ['2025-01-01', '2025-06-30'], ['2025-07-01', '2026-06-30'])).toEqual([
    undefined,
    '2024-12-31',
    '2025-06-30',
  ]);
  expect(openings('EKIM', ['2024-10-01', '2024-12-31'], ['2025-01-01', '2025-12-31'])).toEqual([
    undefined,
    '2024-12-31',
  ]);
  // Here the year is split at the end of May, and the rest of 2026 opens with that cut instead of
  // with December 2025.
  expect(
    openings(
      'TASFIYE',
      ['2025-01-01', '2025-12-31'],
      ['2026-01-01', '2026-05-31'],
      ['2026-06-01', '2026-12-31'],
    ),
  ).toEqual([undefined, '2025-12-31', '2026-05-31']);
});

test("the bands of a company's sector are the newest that held at the end of the period", () => {
  const { db, repo, company } = testBooks();
  const { id, version } = company('ADA');
  const ada = saveWithHistory(companies, { id, version, naceCode: '620101' }, repo);
  const threshold = (validFrom: string, min: string, bandsJson?: string) =>
    saveWithHistory(
      ratioThresholds,
      {
        naceCode: '620101',
        ratioCode: 'CARI_ORAN',
        validFrom,
        bandsJson: bandsJson ?? JSON.stringify([{ band: 'IYI', label: 'İyi', min, max: null }]),
        source: 'Oda',
        status: 'onayli',
      },
      repo,
    );
  // At 2025-12-31 the 2026 row isn't valid yet and the 2025 row has an empty list, which is no
  // band list, so 1.2 of 2024 wins over the older 1.1.
  threshold('2023-01-01', '1.1');
  threshold('2024-01-01', '1.2');
  threshold('2025-01-01', '', '[]');
  threshold('2026-01-01', '1.4');
  const { overrides, sectorRatios } = sectorThresholds(db, ada, '2025-12-31');
  expect(sectorRatios).toEqual(['CARI_ORAN']);
  expect(overrides.CARI_ORAN).toMatchObject({
    bands: [{ min: '1.2', meaning: '' }],
    source: 'Oda — NACE 620101',
    verificationStatus: 'DOGRULANDI',
  });
  expect(sectorThresholds(db, company('BOR'), '2025-12-31').sectorRatios).toEqual([]);
});
