/*
 * Looks up which counter-account the ledgers book against a bank movement, so that its class can
 * rest on bookkeeping evidence. ledgersOfStatement picks the ledgers around a statement's days;
 * buildMuavinIndex then reads their entries for the wanted amounts once and groups them by signed
 * amount. The returned index answers per movement from that group, and gives null when nothing is
 * near enough or the near entries disagree.
 */
import type { Steps } from '#shared/data/steps.ts';
import { addDays, isValidIsoDate } from '#shared/dates/iso-date.ts';
import { MUAVIN_MATCH_WINDOW_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { dayGaps } from '#shared/nakit/ekstre/matching/day-gaps.ts';
import { accountDigits, accountRuleOf, type LedgerEvidence } from '#shared/nakit/flow-class-evidence.ts';
import type { Db } from '../../db/connection.ts';
import { currentLedger } from '../../db/stores/belge/current-ledger.ts';
import { ledgerEntriesOfAmounts } from '../../db/stores/belge/ledger-entries.ts';
import type { CountedUpload, Ledger } from '../../db/stores/belge/ledger-parts.ts';
import { daysOfStatement } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import { knownPartyFinder } from '../../db/stores/uyum/related-parties.ts';

interface Movement {
  txDate: string;
  amountMinor: number;
}

export interface MuavinIndex {
  find(line: Movement): LedgerEvidence | null;
}

const EMPTY_INDEX: MuavinIndex = { find: () => null };
const WINDOW = MUAVIN_MATCH_WINDOW_DAYS.value;
/** Cash and banks: the movement's own side. */
const OWN_ACCOUNTS = '10';

/** What the ledgers hold of the statement's days, in its currency. */
export function* ledgersOfStatement(
  db: Db,
  { id, companyId, currency }: BankStatementRow,
): Steps<readonly CountedUpload[]> {
  // A statement without days has no ledgers to offer. Otherwise the range is widened on both
  // sides, because an entry may be dated before or after the bank's own day.
  const { from, to } = daysOfStatement(db, id);
  if (!from || !to) return [];
  const days = { from: addDays(from, -WINDOW), until: addDays(to, WINDOW) };
  return (yield* currentLedger(db, { companyId, accounts: [], ...days, currency }))?.ledger ?? [];
}

/** Finds the counter-accounts of these movements; of the ledgers it reads only their days and amounts. */
export function buildMuavinIndex(
  db: Db,
  ledger: Ledger,
  { companyId, currency }: Pick<BankStatementRow, 'companyId' | 'currency'>,
  lines: readonly Movement[],
): MuavinIndex {
  // ISO dates sort as text in calendar order, so the first and last are the range; invalid ones
  // would spoil it and are dropped.
  const dates = [...new Set(lines.map(({ txDate }) => txDate))].filter(isValidIsoDate).sort();
  const [from, to] = [dates.at(0), dates.at(-1)];
  if (!from || !to) return EMPTY_INDEX;
  // Amounts are asked for without sign, so 500 and -500 become one; zero is left out because it
  // could match nothing below.
  const wanted = {
    from: addDays(from, -WINDOW),
    to: addDays(to, WINDOW),
    amounts: [...new Set(lines.map(({ amountMinor }) => Math.abs(amountMinor)))].filter(Boolean),
  };
  const knownParty = knownPartyFinder(db, { companyId, startDate: from });
  const sides = ledgerEntriesOfAmounts(db, ledger, wanted)
    .filter(({ accountCode }) => !accountDigits(accountCode).startsWith(OWN_ACCOUNTS))
    .map((entry) => ({ ...entry, known: knownParty(entry.accountCode, entry.accountName) }))
    .flatMap((entry) => {
      // An entry with credit 500 and debit 0 becomes one side of +500, and a debit of 500 becomes
      // -500. Zeros are filtered out, and an entry with both sides filled yields two.
      const { accountCode, accountName, known } = entry;
      // An account without a rule keeps an undefined class instead of being dropped, so that it
      // still makes a nearby match ambiguous in search.
      const flowClass = accountRuleOf(accountCode, accountName, known)?.flowClass;
      // Money in is credited to its counter-account, money out debited.
      return [Math.max(entry.creditMinor, 0), Math.min(-entry.debitMinor, 0)]
        .filter(Boolean)
        .map((movedMinor) => ({ movedMinor, flowClass, entry }));
    });
  const byAmount = Map.groupBy(sides, ({ movedMinor }) => movedMinor);
  const gap = dayGaps();

  function search({ txDate, amountMinor }: Movement): LedgerEvidence | null {
    const near = (byAmount.get(amountMinor) ?? []).filter(({ entry }) => gap(entry.txDate, txDate) <= WINDOW);
    const [nearest] = near.sort((a, b) => gap(a.entry.txDate, txDate) - gap(b.entry.txDate, txDate));
    // Closeness only chooses which entry is shown as evidence. If one near entry points to KIRA
    // and another to ORTAK, the answer is null, even when one of them is on the very same day.
    if (!nearest?.flowClass || near.some(({ flowClass }) => flowClass !== nearest.flowClass)) return null;
    return {
      ...nearest.entry,
      currency,
      amountMinor: Math.abs(amountMinor),
      side: amountMinor > 0 ? 'alacak' : 'borc',
    };
  }

  // Thousands of movements may share one amount; each of its days is searched once.
  const found = new Map<string, LedgerEvidence | null>();
  return {
    find(line) {
      if (!byAmount.has(line.amountMinor)) return null;
      const key = `${line.txDate}:${line.amountMinor}`;
      // Testing with has keeps a remembered null apart from a key that was not searched yet.
      if (!found.has(key)) found.set(key, search(line));
      return found.get(key) ?? null;
    },
  };
}
