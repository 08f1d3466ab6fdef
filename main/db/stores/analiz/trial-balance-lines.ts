import { and, asc, count, eq, max, ne, or, sql } from 'drizzle-orm';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalanceLines, trialBalances } from '../../schema/index.ts';
import { inList, onlyActive, startsWithAny, unlessArchived } from '../conditions.ts';
import { periodLabel as labelOfPeriod } from '../sirket/period-columns.ts';
import { heldEnd, lastBooked } from './held-period.ts';
import { isUsableMizan, type TrialBalanceRow } from './trial-balances.ts';

export type TrialBalanceLineRow = typeof trialBalanceLines.$inferSelect;

export const isActiveLine = onlyActive(trialBalanceLines.status);
export const inRowOrder = [asc(trialBalanceLines.rowNo), asc(trialBalanceLines.id)];

export const listTrialBalanceLines = (
  db: Db,
  trialBalanceId: string,
  { includeRemoved, prefixes }: { includeRemoved?: boolean; prefixes?: readonly string[] } = {},
): TrialBalanceLineRow[] =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        onlyActive(trialBalanceLines.status, includeRemoved),
        prefixes && startsWithAny(trialBalanceLines.accountCode, prefixes),
      ),
    )
    .orderBy(...inRowOrder)
    .all();

/** As SQLite reads a limit. */
const ALL = -1;

/** The active lines of the accounts under the prefixes. */
export const linesOfAccounts = (
  db: Db,
  trialBalanceId: string,
  prefixes: readonly string[],
  limit = ALL,
): TrialBalanceLineRow[] =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        isActiveLine,
        startsWithAny(trialBalanceLines.accountCode, prefixes),
      ),
    )
    .orderBy(...inRowOrder)
    .limit(limit)
    .all();

const BALANCE_CLASSES = ['1', '2', '3', '4', '5'];

/** Whether it tells what the company had and owed: an income statement alone doesn't. */
export const holdsBalances = (db: Db, trialBalanceId: string): boolean =>
  linesOfAccounts(db, trialBalanceId, BALANCE_CLASSES, 1).length > 0;

const CUSTOMERS_AND_SUPPLIERS = ['120', '320'];
const FIRST_OF_THEM = 500;

/** The first accounts of customers and suppliers: a large trial balance has tens of thousands. */
export const firstCounterparties = (db: Db, trialBalanceId: string): TrialBalanceLineRow[] =>
  linesOfAccounts(db, trialBalanceId, CUSTOMERS_AND_SUPPLIERS, FIRST_OF_THEM);

/**
 * false for a source that has balances only: its turnovers are zero or repeat the balance. One that was made of vouchers
 * or prints both has them, though in young books each account may have one side only.
 */
export const hasMovementTotals = (
  db: Db,
  {
    id: trialBalanceId,
    sourceType,
    sourceInfoJson,
  }: Pick<TrialBalanceRow, 'id' | 'sourceType' | 'sourceInfoJson'>,
): boolean =>
  sourceType === 'sql' ||
  db
    .select({ id: trialBalanceLines.id })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        isActiveLine,
        or(ne(trialBalanceLines.debitTotalMinor, 0), ne(trialBalanceLines.creditTotalMinor, 0)),
        or(
          ne(trialBalanceLines.debitTotalMinor, trialBalanceLines.debitBalanceMinor),
          ne(trialBalanceLines.creditTotalMinor, trialBalanceLines.creditBalanceMinor),
        ),
      ),
    )
    .limit(1)
    .get() !== undefined ||
  (parseWireJson<SourceInfo>(sourceInfoJson)?.printsTurnovers ?? false);

/** The names that the accounts have in the trial balance. */
export function accountNames(
  db: Db,
  trialBalanceId: string | null,
  accountCodes: readonly string[],
): Map<string, string> {
  if (!trialBalanceId) return new Map();
  const { accountCode, accountName } = trialBalanceLines;
  const named = db
    .select({ accountCode, accountName })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        inList(accountCode, accountCodes),
        isActiveLine,
      ),
    )
    .all();
  return new Map(named.map((line) => [line.accountCode, line.accountName]));
}

/** 0 without lines. */
export const maxTrialBalanceRowNo = (db: Db, trialBalanceId: string): number =>
  db
    .select({ rowNo: max(trialBalanceLines.rowNo) })
    .from(trialBalanceLines)
    .where(eq(trialBalanceLines.trialBalanceId, trialBalanceId))
    .get()?.rowNo ?? 0;

/** Changes whenever an active line is added, removed or edited. */
export function mizanIcerikIzi(db: Db, trialBalanceId: string): string {
  const lines = db
    .select({ count: count(), changedAt: max(trialBalanceLines.updatedAt) })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActiveLine))
    .get();
  return `${lines?.count ?? 0}:${lines?.changedAt ?? '-'}`;
}

/** The automatic line that closes the income accounts; none once a user has changed it. */
export const findBalancingLine = (db: Db, trialBalanceId: string): TrialBalanceLineRow | undefined =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        eq(trialBalanceLines.origin, 'dengeleme'),
        isActiveLine,
      ),
    )
    .get();

/** Whether one of these accounts has an active line. */
export const hasAccountLine = (db: Db, trialBalanceId: string, accounts: readonly string[]): boolean =>
  db
    .select({ id: trialBalanceLines.id })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        startsWithAny(trialBalanceLines.accountCode, accounts),
        isActiveLine,
      ),
    )
    .limit(1)
    .get() !== undefined;

/** Whether a user typed, changed or removed a line. */
export const hasCorrectedLine = (db: Db, trialBalanceId: string): boolean =>
  db
    .select({ id: trialBalanceLines.id })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        or(inList(trialBalanceLines.origin, ['elle', 'duzenlendi']), ne(trialBalanceLines.status, 'aktif')),
      ),
    )
    .limit(1)
    .get() !== undefined;

/** From a file, typed, or read from a program and then changed. */
export const isMadeByHand = (db: Db, { id, sourceType }: TrialBalanceRow): boolean =>
  sourceType !== 'sql' || hasCorrectedLine(db, id);

/** After the year's closing voucher no account has a balance any more: that tells nothing of what there was. */
export const isClosedMizan = (db: Db, id: string): boolean =>
  db
    .select({ one: sql`1` })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, id),
        isActiveLine,
        ne(trialBalanceLines.debitBalanceMinor, trialBalanceLines.creditBalanceMinor),
      ),
    )
    .limit(1)
    .get() === undefined;

export interface LatestMizan {
  companyId: string;
  periodLabel: string;
  /** A program's books may end before their period does, and amid a month. */
  periodEnd: string;
  trialBalanceId: string;
  lines: Pick<
    TrialBalanceLineRow,
    'accountCode' | 'accountName' | 'debitBalanceMinor' | 'creditBalanceMinor'
  >[];
}

/** Each company's trial balance of its latest period that isn't archived, with the lines of the accounts under the prefixes. */
export function sonMizanSatirlari(
  db: Db,
  companyIds: readonly string[],
  onekler: readonly string[],
): LatestMizan[] {
  if (!companyIds.length || !onekler.length) return [];
  const latest = latestMizanOfEach(db, companyIds).map((mizan): LatestMizan => ({ ...mizan, lines: [] }));
  const byId = new Map(latest.map((mizan) => [mizan.trialBalanceId, mizan]));
  const { trialBalanceId, accountCode, accountName, debitBalanceMinor, creditBalanceMinor } =
    trialBalanceLines;
  const rows = db
    .select({ trialBalanceId, accountCode, accountName, debitBalanceMinor, creditBalanceMinor })
    .from(trialBalanceLines)
    .where(and(inList(trialBalanceId, [...byId.keys()]), isActiveLine, startsWithAny(accountCode, onekler)))
    .orderBy(...inRowOrder)
    .all();
  for (const { trialBalanceId: id, ...line } of rows) byId.get(id)?.lines.push(line);
  return latest;
}

/** Of the trial balances that stand for their periods, the one that goes furthest. */
function latestMizanOfEach(db: Db, companyIds: readonly string[]): Omit<LatestMizan, 'lines'>[] {
  const { id: trialBalanceId, companyId, periodId, createdAt } = trialBalances;
  const ofPeriods = db
    .select({
      companyId,
      trialBalanceId,
      periodLabel: labelOfPeriod,
      periodEnd: lastBooked,
      // SQLite takes the other columns from the row that holds the maximum.
      newest: sql`max(${createdAt} || ${trialBalanceId})`,
    })
    .from(trialBalances)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, periodId))
    .where(and(inList(companyId, companyIds), isUsableMizan, unlessArchived(fiscalPeriods.status)))
    .groupBy(periodId)
    .orderBy(heldEnd, fiscalPeriods.endDate, trialBalanceId)
    .all();
  const latest = new Map(ofPeriods.map(({ newest: _, ...mizan }) => [mizan.companyId, mizan]));
  return [...latest.values()];
}
