// With what a period opened whose books came from an accounting program.
import { and, eq, max } from 'drizzle-orm';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../connection.ts';
import { carriesBalances, journalLines, trialBalanceLines } from '../../schema/index.ts';
import type { MizanLine } from '../analiz/trial-balance-steps.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { total } from '../totals.ts';

type OpeningLine = Omit<MizanLine, 'id'>;

/** The period's turnovers are known apart from its opening. */
export const tellsOpening = ({ sourceInfoJson }: Pick<TrialBalanceRow, 'sourceInfoJson'>): boolean =>
  parseWireJson<SourceInfo>(sourceInfoJson)?.held !== undefined;

/**
 * Its opening voucher by account, or what earlier books carried over. None of a trial balance from a file, of books
 * that brought no balances, and of readings whose journal is no longer kept.
 */
export function journalOpening(
  db: Db,
  { id, sourceInfoJson }: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>,
): OpeningLine[] | null {
  const held = parseWireJson<SourceInfo>(sourceInfoJson)?.held;
  if (!held?.opening || !held.journalId) return null;
  const { accountCode, debitMinor, creditMinor, lineClass } = journalLines;
  const names = new Map(
    db
      .select({ code: trialBalanceLines.accountCode, name: max(trialBalanceLines.accountName) })
      .from(trialBalanceLines)
      .where(eq(trialBalanceLines.trialBalanceId, id))
      .groupBy(trialBalanceLines.accountCode)
      .all()
      .map(({ code, name }) => [code, name]),
  );
  const balances = db
    .select({ accountCode, debit: total(debitMinor), credit: total(creditMinor) })
    .from(journalLines)
    .where(
      and(
        eq(journalLines.importId, held.journalId),
        eq(lineClass, 'acilis'),
        carriesBalances(lineClass),
        eq(journalLines.inTrialBalance, true),
      ),
    )
    .groupBy(accountCode)
    .all();
  const lines = balances.map(({ debit, credit, ...account }, index) => ({
    ...account,
    rowNo: index + 1,
    accountName: names.get(account.accountCode) ?? `Hesap ${account.accountCode}`,
    debitTotal: minorToDecimal(debit),
    creditTotal: minorToDecimal(credit),
    debitBalance: minorToDecimal(Math.max(debit - credit, 0)),
    creditBalance: minorToDecimal(Math.max(credit - debit, 0)),
  }));
  return lines.length ? lines : null;
}
