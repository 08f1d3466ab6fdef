import { type AccountSection, accountSection } from '#shared/analiz/account-section.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { TrialBalanceStatus } from '#shared/analiz/trial-balance.ts';
import { runBalanceSheetChecks } from '#shared/belge/taninma/kontroller/balance-sheet.ts';
import { type CheckDto, checkDto } from '#shared/belge/taninma/kontroller/check.ts';
import { runTrialBalanceChecks } from '#shared/belge/taninma/kontroller/trial-balance.ts';
import { totalsOf } from '#shared/belge/taninma/mizan/totals.ts';
import type { DraftLine, DraftView } from '#shared/contracts/belge/analiz-yukleme.ts';
import { trialBalanceSummary } from '../../analiz/context/summaries.ts';
import { listChecks } from '../../db/stores/analiz/run-results.ts';
import {
  linesWithMovements,
  listTrialBalanceLines,
  type TrialBalanceLineRow,
} from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

const EDIT_REASONS: Readonly<Record<TrialBalanceStatus, string | null>> = {
  taslak: null,
  analiz_edildi: 'Analiz edilmiş mizan değiştirilemez; düzeltme için yeni taslak oluşturun.',
  reddedildi: 'Reddedilmiş mizan değiştirilemez.',
};
const BALANCED_NOTE =
  '690 dengeleme kaydı, 6’lı gelir tablosu hesaplarının net tutarını kapatır; böylece bilanço 590/591 dönem sonucunu kullanır. 6’lı satırlar değişince kendiliğinden yenilenir.';
const UNBALANCED_NOTE =
  'Dengeleme kaydı yok: mizan kapanış kayıtlarıyla geldiyse gerek yoktur; açık 6’lı hesaplar varsa dönem kârı tahmini olarak hesaplanır.';

/** All that the preview of a trial balance shows. */
export function draftView({ db }: HandlerContext, trialBalance: TrialBalanceRow): DraftView {
  const { id: trialBalanceId, status } = trialBalance;
  // What was rejected may be another company's.
  const rows = status === 'reddedildi' ? [] : listTrialBalanceLines(db, trialBalanceId);
  const lines = rows.map(draftLineDto);
  const groups = groupsOf(lines);
  const debitMinor = sum(groups, 'debitMinor');
  const creditMinor = sum(groups, 'creditMinor');
  return {
    trialBalance: trialBalanceSummary(db, trialBalance),
    lines,
    groups,
    totals: { debitMinor, creditMinor, differenceMinor: debitMinor - creditMinor },
    balancing: balancingOf(lines),
    checks: liveChecks(linesWithMovements(rows), getCompany(db, trialBalance.companyId)?.companyType),
    uploadChecks:
      status === 'reddedildi' ? [] : listChecks(db, { trialBalanceId, runId: null }).map(checkDto),
    editable: status === 'taslak',
    editReason: EDIT_REASONS[status],
  };
}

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

const sum = (groups: readonly Group[], side: 'debitMinor' | 'creditMinor') =>
  groups.reduce((total, group) => total + group[side], 0);

function groupsOf(lines: readonly DraftLine[]): Group[] {
  const groups = new Map<string, Group>();
  for (const line of lines) {
    const key = `${line.section} ${line.groupCode}`;
    const group = groups.get(key) ?? emptyGroup(line);
    group.debitMinor += line.debitBalanceMinor;
    group.creditMinor += line.creditBalanceMinor;
    group.lineCount++;
    groups.set(key, group);
  }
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

function balancingOf(lines: readonly DraftLine[]): DraftView['balancing'] {
  const line = lines.find(({ origin }) => origin === 'dengeleme');
  if (!line) return { present: false, amountMinor: null, side: null, note: UNBALANCED_NOTE };
  const { debitBalanceMinor: debit, creditBalanceMinor: credit } = line;
  return {
    present: true,
    amountMinor: debit || credit,
    side: debit > 0 ? 'borc' : 'alacak',
    note: BALANCED_NOTE,
  };
}

/** The checks of the lines as they stand now. */
export const liveChecks = (lines: readonly ParsedMizanLine[], companyType: string | undefined): CheckDto[] =>
  [
    ...runTrialBalanceChecks({ ...totalsOf(lines), lineCount: lines.length, parseErrors: [] }),
    ...runBalanceSheetChecks(buildBalanceSheet(lines), companyType),
  ].map(checkDto);
