// Whether the ledgers that users load come to the balances of the trial balance. Who loads them month by month lacks what
// was booked in an earlier month afterwards.
import { and, desc, eq, gte, lte } from 'drizzle-orm';
import { canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import { type EngineEntry, entryNet, ledgerKeyOf } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import type { Span } from '#shared/dates/span.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { heldEnd } from '../analiz/held-period.ts';
import { hasAccountLine, linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import { isUsableMizan } from '../analiz/trial-balances.ts';
import { newestFirst, unlessArchived } from '../conditions.ts';

export interface PrintedOtherwise {
  /** The counterparties' codes that stand on the account. */
  codes: readonly string[];
  text: string;
}

const LIRA = 100n;

/** The latest trial balance of these days. */
export const printedWithin = (db: Db, companyId: string, { from, to }: Span) =>
  db
    .select({ id: trialBalances.id, endDate: heldEnd })
    .from(trialBalances)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
    .where(
      and(
        eq(trialBalances.companyId, companyId),
        isUsableMizan,
        // Thousands are rounded.
        eq(trialBalances.scale, '1'),
        eq(trialBalances.currency, 'TRY'),
        unlessArchived(fiscalPeriods.status),
        gte(heldEnd, from ?? ''),
        lte(heldEnd, to ?? ''),
      ),
    )
    .orderBy(desc(heldEnd), ...newestFirst(trialBalances))
    .all()
    // Without its capital it was printed before the year was opened.
    .find(({ id }) => hasAccountLine(db, id, ['50']));

/** The accounts that both have with another balance. */
export function* printedOtherwise(
  db: Db,
  companyId: string,
  entries: readonly EngineEntry[],
  days: Span,
): Steps<{ day: string; differences: PrintedOtherwise[] }> {
  const printed = printedWithin(db, companyId, days);
  if (!printed) return { day: '', differences: [] };
  const accounts = new Map<string, { net: bigint; keys: Set<string>; isRenamed: boolean }>();
  for (const [index, entry] of entries.entries()) {
    if (index % 10_000 === 0) yield;
    if (entry.txDate > printed.endDate) continue;
    const code = canonicalCode(entry.accountCode);
    const account = accounts.get(code) ?? { net: 0n, keys: new Set(), isRenamed: false };
    account.net += entryNet(entry);
    account.keys.add(canonicalCode(ledgerKeyOf(entry)));
    account.isRenamed ||= Boolean(entry.formerCodes?.length);
    accounts.set(code, account);
  }
  const mains = [...new Set([...accounts.keys()].map((code) => code.slice(0, 3)))];
  const lines = mains.length ? linesOfAccounts(db, printed.id, mains) : [];
  const differences = lines.flatMap((line) => {
    const account = accounts.get(canonicalCode(postedCode(line)));
    const balance = BigInt(line.debitBalanceMinor - line.creditBalanceMinor);
    const by = account && !account.isRenamed ? balance - account.net : 0n;
    return account && (by >= LIRA || by <= -LIRA)
      ? {
          codes: [...account.keys],
          text: `${line.accountCode} ${line.accountName} muavinde ${formatMoneyMinor(account.net)}, mizanda ${formatMoneyMinor(balance)}`,
        }
      : [];
  });
  return { day: formatDateTR(printed.endDate), differences };
}
