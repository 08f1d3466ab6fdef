// With what a period opened whose books came from an accounting program.
import { and, eq, gte, lt, max, type SQL, sql } from 'drizzle-orm';
import { holdsTurnoversAlone } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { carriesBalances, journalLines, trialBalanceLines, trialBalances } from '../../schema/index.ts';
import { periodBefore } from '../analiz/own-turnovers.ts';
import type { MizanLine } from '../analiz/trial-balance-steps.ts';
import { mainAccountLines } from '../analiz/trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from '../analiz/trial-balances.ts';
import { knownOfRecord } from '../known-until-written.ts';
import { getCompany } from '../sirket/companies.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../sirket/periods.ts';
import { total } from '../totals.ts';

type OpeningLine = Omit<MizanLine, 'id'>;

/** What the reading held of its period; none of a trial balance from a file. */
export const heldBooks = ({ sourceInfoJson }: Pick<TrialBalanceRow, 'sourceInfoJson'>) =>
  parseWireJson<SourceInfo>(sourceInfoJson)?.held;

/** The file or the user said so; of a company whose card names another currency nothing else tells. */
export const isSaidInLira = (db: Db, trialBalanceId: string): boolean =>
  parseWireJson<SourceInfo>(findById({ db }, trialBalances, trialBalanceId)?.sourceInfoJson ?? null)
    ?.isInLira ?? false;

/** Ends what is said of books whose amounts may be no lira. */
export const COUNTED_AS_LIRA =
  'program ise bütün tutarları lira sayar. Defterler lira ise karttaki para birimini TRY yapın; değilse mizanı TL tutarlarıyla yükleyin.';

/** Why a trial balance's amounts may be no lira. An accounting program's tables don't name their currency. */
export function currencyDoubtOf(db: Db, { companyId, id }: Pick<TrialBalanceRow, 'companyId' | 'id'>) {
  const currency = getCompany(db, companyId)?.defaultCurrency ?? 'TRY';
  return currency === 'TRY' || isSaidInLira(db, id)
    ? null
    : `Şirket kartındaki para birimi ${currency}, ${COUNTED_AS_LIRA}`;
}

/** A program's books of a company that existed before them, but brought no balances: what rests on one isn't whole. */
export function lacksOpening(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'companyId' | 'periodId' | 'sourceInfoJson'>,
): boolean {
  if (heldBooks(mizan)?.opening !== null) return false;
  const period = getFiscalPeriod(db, mizan.periodId);
  const years = companyYears(db, mizan.companyId);
  return !period || !years.beganOn || years.beganOn < years.fiscalYearOf(period).startDate;
}

/** The day with which books begin that another program kept before, without that program's income and costs. */
export function incomeBeginsOn(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'companyId' | 'sourceInfoJson'>,
): string | null {
  const { movedFrom, lacksIncome } = heldBooks(mizan) ?? {};
  if (!movedFrom || !lacksIncome) return null;
  return (companyYears(db, mizan.companyId).beganOn ?? '') < movedFrom ? movedFrom : null;
}

/** A file's trial balance that was printed without what its accounts opened with, as offices do until the year before is closed. */
const isPrintedWithoutOpening = knownOfRecord((db: Db, mizan: TrialBalanceRow): boolean => {
  const period = heldBooks(mizan) ? undefined : getFiscalPeriod(db, mizan.periodId);
  const before = period && periodBefore(db, period)?.mizan.id;
  const linesOf = (id: string) => mainAccountLines(db, id);
  return period !== undefined && holdsTurnoversAlone(linesOf(mizan.id), before ? linesOf(before) : null);
});

const beginsWithNothing = (db: Db, mizan: TrialBalanceRow | undefined): boolean =>
  mizan !== undefined && (lacksOpening(db, mizan) || isPrintedWithoutOpening(db, mizan));

/** Whether that is so of the trial balance that a run or a journal names. */
export function namedBooksLackOpening(
  db: Db,
  { trialBalanceId }: { trialBalanceId: string | null },
): boolean {
  return beginsWithNothing(db, trialBalanceId ? findById({ db }, trialBalances, trialBalanceId) : undefined);
}

/** Of the trial balance that stands for the period now. */
export const currentBooksLackOpening = (db: Db, companyId: string, periodId: string): boolean =>
  beginsWithNothing(db, guncelMizan(db, companyId, periodId));

/** The accounting program's own voucher tells the opening; otherwise it was carried over. */
export const opensWithVoucher = (mizan: Pick<TrialBalanceRow, 'sourceInfoJson'>): boolean =>
  heldBooks(mizan)?.opening === 'fis';

/** The period's turnovers are known apart from its opening. */
export const tellsOpening = (mizan: Pick<TrialBalanceRow, 'sourceInfoJson'>): boolean =>
  heldBooks(mizan) !== undefined;

/** The lines with which the period of a reading opened; none when its journal doesn't tell, or is no longer kept. */
function openingLines(mizan: Pick<TrialBalanceRow, 'sourceInfoJson'>): SQL | undefined {
  const held = heldBooks(mizan);
  return held?.opening && held.journalId
    ? and(
        eq(journalLines.importId, held.journalId),
        eq(journalLines.lineClass, 'acilis'),
        carriesBalances(journalLines.lineClass),
        eq(journalLines.inTrialBalance, true),
      )
    : undefined;
}

/** Debit less credit of each main account. */
export function journalOpeningNets(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'sourceInfoJson'>,
): { mainCode: string; netMinor: number }[] {
  const lines = openingLines(mizan);
  const { mainCode, debitMinor, creditMinor } = journalLines;
  return lines
    ? db
        .select({ mainCode, netMinor: total(sql`${debitMinor} - ${creditMinor}`) })
        .from(journalLines)
        .where(lines)
        .groupBy(mainCode)
        .all()
    : [];
}

export interface Reopened {
  accountCode: string;
  accountName: string;
  ended: number;
  opened: number;
}

/** Accounts that kept their code and name, but not the balance with which the earlier trial balance left them. */
export function reopenedOtherwise(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>,
  earlierId: string,
): Reopened[] {
  const lines = openingLines(mizan);
  return lines
    ? db.all<Reopened>(sql`
        WITH opening AS (
          SELECT account_code AS code, sum(debit_minor - credit_minor) AS net
          FROM ${journalLines} WHERE ${lines} GROUP BY account_code
        )
        SELECT now.account_code AS accountCode, now.account_name AS accountName,
          before.debit_balance_minor - before.credit_balance_minor AS ended, coalesce(opening.net, 0) AS opened
        FROM trial_balance_lines before
        JOIN trial_balance_lines now ON now.trial_balance_id = ${mizan.id} AND now.status = 'aktif'
          AND now.account_code = before.account_code AND now.account_name = before.account_name
        LEFT JOIN opening ON opening.code = now.account_code
        WHERE before.trial_balance_id = ${earlierId} AND before.status = 'aktif' AND ended <> opened`)
    : [];
}

/**
 * Its opening voucher by account, or what earlier books carried over. None of a trial balance from a file, of books
 * that brought no balances, and of readings whose journal is no longer kept.
 */
export function journalOpening(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>,
): OpeningLine[] | null {
  const lines = openingLines(mizan);
  return lines ? openingByAccount(db, mizan.id, lines) : null;
}

/** With what the year opened amid which a period begins, where its reading holds that voucher, too. */
export function openingOfYear(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>,
  [since, until]: readonly [since: string, until: string],
): OpeningLine[] | null {
  const journalId = heldBooks(mizan)?.journalId;
  const { importId, lineClass, txDate } = journalLines;
  return journalId
    ? openingByAccount(
        db,
        mizan.id,
        and(
          eq(importId, journalId),
          eq(lineClass, 'acilis'),
          carriesBalances(lineClass),
          eq(journalLines.inTrialBalance, false),
          gte(txDate, since),
          lt(txDate, until),
        ),
      )
    : null;
}

function openingByAccount(db: Db, trialBalanceId: string, lines: SQL | undefined): OpeningLine[] | null {
  const { accountCode, debitMinor, creditMinor } = journalLines;
  const names = new Map(
    db
      .select({ code: trialBalanceLines.accountCode, name: max(trialBalanceLines.accountName) })
      .from(trialBalanceLines)
      .where(eq(trialBalanceLines.trialBalanceId, trialBalanceId))
      .groupBy(trialBalanceLines.accountCode)
      .all()
      .map(({ code, name }) => [code, name]),
  );
  const opening = db
    .select({ accountCode, debit: total(debitMinor), credit: total(creditMinor) })
    .from(journalLines)
    .where(lines)
    .groupBy(accountCode)
    .all()
    .map(({ debit, credit, ...account }, index) => ({
      ...account,
      rowNo: index + 1,
      accountName: names.get(account.accountCode) ?? `Hesap ${account.accountCode}`,
      debitTotal: minorToDecimal(debit),
      creditTotal: minorToDecimal(credit),
      debitBalance: minorToDecimal(Math.max(debit - credit, 0)),
      creditBalance: minorToDecimal(Math.max(credit - debit, 0)),
    }));
  return opening.length ? opening : null;
}
