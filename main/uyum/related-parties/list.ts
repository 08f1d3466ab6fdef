// Whose accounts are those of partners and related persons: as users marked them, and as their names tell.
import { covers, type RelatedPartyMark } from '#engine/uyum/thin-cap.ts';
import {
  CURRENT_ACCOUNTS,
  lenderOf,
  OTHER_CURRENT_ACCOUNTS,
} from '#shared/analiz/accounts/current-accounts.ts';
import { dividedBy, holdsOn } from '#shared/dates/span.ts';
import { sisterFinder } from '#shared/nakit/promises/sister-money.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { readOnce } from '../../db/stores/known-until-written.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import {
  groupOf,
  type Mark,
  markSpan,
  marksOf,
  type Place,
  RELATED_PARTIES_KEY,
  readList,
} from '../../db/stores/uyum/related-parties.ts';
import { partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';

/** A run keeps what it found with the marks of its time. */
const newerMarksNote = (db: Db, { startedAt }: AnalysisRunRow, period: Place): string | null =>
  marksOf(db, period).some(({ updatedAt }) => updatedAt > startedAt)
    ? 'İlişkili taraf işaretleri bu analizden sonra değişti; bu sonuç onları içermez. Güncel sonuç için analizi yeniden çalıştırın.'
    : null;

const NEWER_LEDGER =
  'Ortak ve ilişkili kişi hesaplarının muavini bu analizden sonra yüklendi veya değişti; bu sonuç onu içermez. Güncel sonuç için analizi yeniden çalıştırın.';

/** Why a run's results no longer fit what partners and marked persons owed and lent, each by the indicator's code. */
export function newerPartnerNotes(
  db: Db,
  run: AnalysisRunRow,
): Partial<Record<'ORTULU_SERMAYE' | 'ORTAKLARDAN_ALACAKLAR', string>> {
  const period = periodOfStoredRun(db, run);
  const newerMarks = newerMarksNote(db, run, period);
  const trace = partnerYearTrace(db, period, relatedMarks(db, period));
  const newerLedger =
    !newerMarks && trace !== (resultOf(run).partnerYearTrace ?? '') ? NEWER_LEDGER : undefined;
  return {
    ...((newerMarks ?? newerLedger) && { ORTULU_SERMAYE: newerMarks ?? newerLedger }),
    ...(newerLedger && { ORTAKLARDAN_ALACAKLAR: newerLedger }),
  };
}

/** By the codes that the period's chart of accounts gives the parties. */
export const activeMarks = (db: Db, period: Place): Mark[] =>
  marksOf(db, period)
    .filter(({ status }) => status === 'aktif')
    .map(({ validFrom: _from, closedFrom: _to, ...mark }) => mark);

const OTHER_DEBTS = CURRENT_ACCOUNTS.borrowed.filter((code) => OTHER_CURRENT_ACCOUNTS.includes(code));

/** In the trial balances that stand for the periods of a fiscal year. */
const otherDebts = readOnce((db, { companyId, startDate }: Place) => {
  const lines = listFiscalPeriods(db, companyId)
    .filter((period) => period.startDate === startDate)
    .flatMap(({ id }) => guncelMizan(db, companyId, id) ?? [])
    .flatMap(({ id }) => linesOfAccounts(db, id, OTHER_DEBTS));
  return [...new Map(lines.map((line) => [line.accountCode, line])).values()];
});

/**
 * What is owed to partners and to companies of the group on accounts of other debts, as far as their names tell. Whoever
 * marked such an account, or took a mark back, has decided it.
 */
function namedDebts(db: Db, period: Place): RelatedPartyMark[] {
  const accounts = otherDebts(db, { companyId: period.companyId, startDate: period.startDate });
  if (!accounts.length) return [];
  const sisterCalled = sisterFinder(groupOf(db, period.companyId));
  const decided = marksOf(db, period);
  return accounts.flatMap(({ accountCode, accountName }) => {
    const isSister = sisterCalled(period.companyId, accountName) !== undefined;
    const lender = lenderOf(accountCode, accountName, isSister);
    if (!lender || decided.some((mark) => covers(mark, accountCode))) return [];
    const relation = lender === 'partners' ? 'ortak' : 'iliskili_kisi';
    return [{ accountCode, label: accountName, relation, expenseEffect: 'bilinmiyor' }];
  });
}

/** Those of users, and those that the accounts' names make. */
export const relatedMarks = (db: Db, period: Place): RelatedPartyMark[] => [
  ...activeMarks(db, period),
  ...namedDebts(db, period),
];

/** Gives marks other accounts on these days; before and after them they keep theirs. */
export function moveMarks(
  repo: RepoContext,
  companyId: string,
  days: { from: string; until: string | null },
  movedTo: (mark: Mark) => { accountCode: string; reason: string } | undefined,
): void {
  const { items, version: expectedVersion } = readList(repo.db, companyId);
  const present = items.filter((mark) => mark.status === 'aktif' && holdsOn(markSpan(mark), days.from));
  const moves = new Map(present.map((mark) => [mark, movedTo(mark)] as const));
  const staying = new Set(present.flatMap((mark) => (moves.get(mark) ? [] : mark.accountCode)));
  const reasons: string[] = [];
  const moved = items.flatMap((mark) => {
    const to = moves.get(mark);
    if (!to) return mark;
    reasons.push(to.reason);
    const { now, userId } = repo;
    const { before, during, after } = dividedBy(mark, days);
    const changed = { ...during, accountCode: to.accountCode, updatedAt: now, updatedBy: userId };
    // The user may have marked the new account already.
    const pieces = [before, staying.has(to.accountCode) ? null : changed, after].filter(
      (one) => one !== null,
    );
    const added = { version: 1, createdAt: now, createdBy: userId };
    return pieces.map((one, at) =>
      at ? { ...one, ...added, id: newId() } : { ...one, version: mark.version + (before ? 0 : 1) },
    );
  });
  if (reasons.length)
    putSetting(
      repo,
      RELATED_PARTIES_KEY(companyId),
      { items: moved },
      { expectedVersion, reason: reasons.join(' ') },
    );
}
