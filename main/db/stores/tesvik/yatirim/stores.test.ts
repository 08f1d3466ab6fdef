/*
 * Checks the incentive stores by what their queries give back: which certificate a number finds,
 * how contribution uses are filtered and ordered, and how spendings are folded into rows. Each
 * test calls `certificates()` for books with one company; the first three save rows through
 * `saveWithHistory` and read them back through the stores. The last one saves no certificate and
 * looks only at how the queries reach their tables.
 */
import { expect, test } from 'vitest';
import { scannedTables } from '../../../../testing/query-plans.ts';
import { testBooks } from '../../../../testing/test-books.ts';
import { saveWithHistory } from '../../../history/save.ts';
import { contributionUses, incentiveCertificates, incentiveSpendings } from '../../../schema/index.ts';
import { findActiveCertificateByNo, listIncentiveCertificates } from './certificates.ts';
import * as contribution from './contribution.ts';
import { findActiveDiibByNo, listDiibCertificates } from './diib.ts';
import * as lifecycle from './lifecycle.ts';
import * as spendings from './spendings.ts';

const { listContributionUses } = contribution;

/**
 * Amounts and rates are zero because no test here reads them; a test sets only the number, the
 * status and, where given, the application date.
 */
function certificates() {
  const books = testBooks();
  const companyId = books.company('ADA').id;
  const certificate = (
    certificateNo: string,
    status: 'aktif' | 'iptal' | 'arsiv',
    applicationDate?: string,
  ) =>
    saveWithHistory(
      incentiveCertificates,
      {
        companyId,
        certificateNo,
        status,
        applicationDate,
        investmentMinor: 0,
        contributionRate: '0',
        discountRate: '0',
        regime: '9903',
      },
      books.repo,
    ).id;
  return { ...books, companyId, certificate };
}

test('an archived certificate leaves its number free, a cancelled one and the edited one itself don’t clash', () => {
  const { db, companyId, certificate } = certificates();
  certificate('A1', 'arsiv');
  const cancelled = certificate('B2', 'iptal');
  expect(findActiveCertificateByNo(db, companyId, 'A1')).toBeUndefined();
  // The number was saved as 'B2' and is asked for as 'b 2', so the lookup must disregard case and
  // spaces. It also has to find a cancelled certificate, while the archived 'A1' above stays
  // hidden.
  expect(findActiveCertificateByNo(db, companyId, 'b 2')?.id).toBe(cancelled);
  // The last argument is the id of the certificate being edited, which must not count as a clash
  // with itself.
  expect(findActiveCertificateByNo(db, companyId, 'B2', cancelled)).toBeUndefined();
});

test('uses are listed by the text of their periods, and an empty list of certificates gives none', () => {
  const { db, repo, companyId, certificate } = certificates();
  const certificateId = certificate('A1', 'aktif');
  for (const period of ['2025', '2024', '2025-Q3'])
    saveWithHistory(
      contributionUses,
      {
        companyId,
        certificateId,
        period,
        source: 'yatirim',
        cumulativeBaseMinor: 0,
        taxableBaseMinor: 0,
        usedContributionMinor: 0,
        corporateRate: '0.25',
        discountRate: '0.6',
      },
      repo,
    );
  // Descending text order: '2025-Q3' comes before '2025' because a longer text sorts above its own
  // beginning.
  expect(listContributionUses(db).map(({ period }) => period)).toEqual(['2025-Q3', '2025', '2024']);
  // The two kinds of empty list differ: no certificate ids means no rows, whereas an empty list of
  // statuses, two lines below, filters nothing and gives all three.
  expect(listContributionUses(db, { companyIds: [companyId], certificateIds: [] })).toEqual([]);
  expect(listContributionUses(db, { statuses: ['iptal'] })).toEqual([]);
  expect(listContributionUses(db, { statuses: [] })).toHaveLength(3);
});

test('the spendings that the same supports count are added up after the first ones', () => {
  const { db, repo, companyId, certificate } = certificates();
  // The application date plays no part in the grouping; `groupedSpendings` goes by the days passed
  // to it.
  const certificateId = certificate('A1', 'aktif', '2026-02-01');
  const spend = (spentOn: string, amountMinor: number, tags: string, status: 'aktif' | 'arsiv' = 'aktif') =>
    saveWithHistory(
      incentiveSpendings,
      { companyId, certificateId, spentOn, amountMinor, tags, status, kind: 'bina' },
      repo,
    );
  // Saved out of day order, so the places must come from `spentOn` and not from the order of
  // saving.
  spend('2026-03-04', 40, 'vergi');
  spend('2026-03-01', 10, 'vergi');
  spend('2026-03-03', 30, 'vergi');
  spend('2026-03-02', 20, 'vergi');
  spend('2026-01-31', 5, 'vergi');
  spend('2026-03-02', 7, 'kdv');
  // Archived, so its 900 must show up in no sum.
  spend('2026-03-02', 900, 'vergi', 'arsiv');
  spend('2026-04-02', 3, 'vergi');
  // With `alone` at 2 the place is capped at 3. The counted 'vergi' rows of March 1 and 2 get
  // places 1 and 2, while those of March 3 and 4 both get 3 and merge into 30 + 40 = 70. January
  // 31 and April 2 lie outside the days and form a partition of their own, with places 1 and 2, so
  // they stay single rows.
  const rows = spendings.groupedSpendings(db, [certificateId], 2, {
    days: { first: { [certificateId]: '2026-02-01' }, last: { [certificateId]: '2026-04-01' } },
  });
  // Rows are ordered by their earliest day, then by their lowest id. The two of March 2 share a
  // day, so 'vergi' precedes 'kdv' only if ids rise in the order of saving.
  expect(rows.map(({ spentOn, tags, amountMinor, count }) => [spentOn, tags, amountMinor, count])).toEqual([
    ['2026-01-31', 'vergi', 5, 1],
    ['2026-03-01', 'vergi', 10, 1],
    ['2026-03-02', 'vergi', 20, 1],
    ['2026-03-02', 'kdv', 7, 1],
    ['2026-03-03', 'vergi', 70, 2],
    ['2026-04-02', 'vergi', 3, 1],
  ]);
});

test('every list of one company or certificate finds its rows through an index', () => {
  const { db, companyId } = certificates();
  const ofCompany = { companyIds: [companyId] };
  const ofCertificate = { certificateIds: [companyId] };
  // Functions rather than results, so that `scannedTables` can run each query itself. A new store
  // list that filters by company and certificate belongs in the spread array, which tries it once
  // with each filter.
  const queries = [
    () => findActiveCertificateByNo(db, companyId, 'A'),
    () => findActiveDiibByNo(db, companyId, 'A'),
    () => contribution.findActivePeriodEarning(db, companyId, '2025', 'diger'),
    () => listDiibCertificates(db, ofCompany),
    () => listIncentiveCertificates(db, ofCompany),
    () => contribution.listPeriodEarnings(db, ofCompany),
    () => lifecycle.listIncentiveSupportLinks(db, { supportIds: [companyId] }),
    () => spendings.countSpendings(db, companyId, ['aktif']),
    () => spendings.countSpendingsBefore(db, { [companyId]: '2026-01-01' }),
    () => spendings.latestSpendings(db, [companyId], [], 9),
    () => spendings.pageOfSpendings(db, companyId, [], { offset: 0, limit: 9 }),
    () => spendings.groupedSpendings(db, [companyId], 9),
    ...[
      contribution.listContributionUses,
      spendings.listIncentiveSpendings,
      contribution.listKvCertificateTerms,
      lifecycle.listIncentiveAssessments,
      lifecycle.listIncentiveEmploymentChecks,
      lifecycle.listIncentiveEvents,
      lifecycle.listIncentiveMachines,
      lifecycle.listIncentiveSupports,
    ].flatMap((list) => [() => list(db, ofCompany), () => list(db, ofCertificate)]),
  ];
  expect(queries.flatMap((query) => scannedTables(db, query))).toEqual([]);
});
