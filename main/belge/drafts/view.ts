/*
 * Builds the preview of one trial balance: a page of its lines, the group totals, the balancing
 * entry, the checks and whether it may be edited. The work is a generator that pauses between the
 * heavier reads, so its driver gets control back in between. Page and sums are read separately:
 * the search and offset shape the page, while groups, totals and live checks rest on the sums per
 * main account. A rejected trial balance takes the same path with empty lines and sums.
 */
import { type AccountSection, accountSection } from '#shared/analiz/account-section.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import type { TrialBalanceStatus } from '#shared/analiz/trial-balance.ts';
import { runBalanceSheetChecks } from '#shared/belge/taninma/kontroller/balance-sheet.ts';
import { type CheckDto, checkDto } from '#shared/belge/taninma/kontroller/check.ts';
import { runTrialBalanceChecks } from '#shared/belge/taninma/kontroller/trial-balance.ts';
import {
  DRAFT_PAGE_SIZE,
  type DraftLine,
  type DraftView,
  type yuklemeTaslak,
} from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { trialBalanceSummary } from '../../analiz/context/summaries.ts';
import { listChecks } from '../../db/stores/analiz/run-results.ts';
import { findBalancingLine, type TrialBalanceLineRow } from '../../db/stores/analiz/trial-balance-lines.ts';
import { type LinePage, trialBalanceLinePage } from '../../db/stores/analiz/trial-balance-steps.ts';
import {
  linesOfSums,
  type MainAccountSum,
  mainAccountSumsInSteps,
} from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

/**
 * `null` means that nothing stands in the way of editing. Keyed by the status type, the table
 * stops compiling when a status is added without its reason.
 */
const EDIT_REASONS: Readonly<Record<TrialBalanceStatus, string | null>> = {
  taslak: null,
  analiz_edildi: 'Analiz edilmiş mizan değiştirilemez; düzeltme için yeni taslak oluşturun.',
  reddedildi: 'Reddedilmiş mizan değiştirilemez.',
};
const BALANCED_NOTE =
  '690 dengeleme kaydı, 6’lı gelir tablosu hesaplarının net tutarını kapatır; böylece bilanço 590/591 dönem sonucunu kullanır. 6’lı satırlar değişince kendiliğinden yenilenir.';
const UNBALANCED_NOTE =
  'Dengeleme kaydı yok: mizan kapanış kayıtlarıyla geldiyse gerek yoktur; açık 6’lı hesaplar varsa dönem kârı tahmini olarak hesaplanır.';

type Page = Pick<InputOf<typeof yuklemeTaslak>, 'ara' | 'offset' | 'sira'>;

/** All that the preview of a trial balance shows, of a long one a page of its lines. */
export function* draftView(
  { db }: HandlerContext,
  trialBalance: TrialBalanceRow,
  { ara, offset, sira }: Page,
): Steps<DraftView> {
  const { id: trialBalanceId, status } = trialBalance;
  // What was rejected may be another company's.
  const isReadable = status !== 'reddedildi';
  // A rejected one is never queried for lines; the empty page has the same shape, so the code
  // below needs no second branch for it.
  const page: LinePage = isReadable
    ? yield* trialBalanceLinePage(db, trialBalanceId, {
        search: ara,
        offset,
        limit: DRAFT_PAGE_SIZE,
        order: sira,
      })
    : { rows: [], total: 0 };
  yield;
  // Neither search nor offset is passed here, so the totals stay the same while the user filters
  // or turns pages.
  const sums = isReadable ? yield* mainAccountSumsInSteps(db, trialBalanceId) : [];
  yield;
  const groups = groupsOf(sums);
  // Each sum falls into exactly one group, so adding up the groups gives the same totals as adding
  // up the sums. With debits of 1000 and credits of 900 the difference below is 100; a negative
  // one means that credits prevail.
  const debitMinor = sumOfMinor(groups, 'debitMinor');
  const creditMinor = sumOfMinor(groups, 'creditMinor');
  return {
    trialBalance: trialBalanceSummary(db, trialBalance),
    lines: page.rows.map(draftLineDto),
    lineCount: page.total,
    groups,
    totals: { debitMinor, creditMinor, differenceMinor: debitMinor - creditMinor },
    balancing: balancingOf(isReadable ? findBalancingLine(db, trialBalanceId) : undefined),
    checks: liveChecks(sums, getCompany(db, trialBalance.companyId)?.companyType),
    uploadChecks: isReadable ? listChecks(db, { trialBalanceId, runId: null }).map(checkDto) : [],
    editable: status === 'taslak',
    editReason: EDIT_REASONS[status],
  };
}

/**
 * The section and group fields are worked out from the account code at each call, so they follow a
 * changed code without being stored.
 */
export const draftLineDto = (line: TrialBalanceLineRow): DraftLine => ({
  id: line.id,
  version: line.version,
  rowNo: line.rowNo,
  accountCode: line.accountCode,
  accountName: line.accountName,
  debitBalanceMinor: line.debitBalanceMinor,
  creditBalanceMinor: line.creditBalanceMinor,
  origin: line.origin,
  ...accountSection(line.accountCode),
});

type Group = DraftView['groups'][number];

/**
 * Adds whole minor units, which avoids the rounding of decimal fractions; no rows give 0.
 */
const sumOfMinor = <Key extends string>(rows: readonly Readonly<Record<Key, number>>[], key: Key) =>
  rows.reduce((total, row) => total + row[key], 0);

function groupsOf(sums: readonly MainAccountSum[]): Group[] {
  const groups = new Map<string, Group>();
  for (const sum of sums) {
    const place = accountSection(sum.accountCode);
    // The section is part of the key, so equal group codes of two sections stay apart, and
    // accounts without a group gather once per section.
    const key = `${place.section} ${place.groupCode}`;
    // The group is changed in place, which is why `emptyGroup` must return a new object each time.
    // Sums of 300 and 200 debit in one group make a single entry of 500.
    const group = groups.get(key) ?? emptyGroup(place);
    group.debitMinor += sum.debitBalanceMinor;
    group.creditMinor += sum.creditBalanceMinor;
    group.lineCount += sum.lineCount;
    groups.set(key, group);
  }
  // Codes are compared as text; the dash that stands for a missing group sorts behind codes that
  // begin with a digit.
  return [...groups.values()].sort((a, b) => (a.groupCode < b.groupCode ? -1 : 1));
}

const emptyGroup = ({ section, sectionLabel, groupCode, groupName }: AccountSection): Group => ({
  section,
  sectionLabel,
  groupCode: groupCode ?? '—',
  groupName,
  debitMinor: 0,
  creditMinor: 0,
  lineCount: 0,
});

function balancingOf(line: TrialBalanceLineRow | undefined): DraftView['balancing'] {
  if (!line) return { present: false, amountMinor: null, side: null, note: UNBALANCED_NOTE };
  // The entry is expected to stand on one side. Debit 0 and credit 25000 give the amount 25000 on
  // side `alacak`; debit 25000 and credit 0 give the same amount on `borc`.
  const { debitBalanceMinor: debit, creditBalanceMinor: credit } = line;
  return {
    present: true,
    amountMinor: debit || credit,
    side: debit > 0 ? 'borc' : 'alacak',
    note: BALANCED_NOTE,
  };
}

/** The checks of the lines as they stand now. */
const liveChecks = (sums: readonly MainAccountSum[], companyType: string | undefined): CheckDto[] =>
  [
    ...runTrialBalanceChecks({
      totalDebit: minorToDecimal(sumOfMinor(sums, 'debitTotalMinor')),
      totalCredit: minorToDecimal(sumOfMinor(sums, 'creditTotalMinor')),
      totalDebitBalance: minorToDecimal(sumOfMinor(sums, 'debitBalanceMinor')),
      totalCreditBalance: minorToDecimal(sumOfMinor(sums, 'creditBalanceMinor')),
      zeroBalanceLines: sumOfMinor(sums, 'zeroLines'),
      lineCount: sumOfMinor(sums, 'lineCount'),
      parseErrors: [],
    }),
    ...runBalanceSheetChecks(buildBalanceSheet(linesOfSums(sums)), companyType),
  ].map(checkDto);
