// Accounts whose code and name are both new are known by what stands on them.
import { accountAncestors, anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { type EntriesElsewhere, entriesElsewhere } from '../../db/stores/belge/journal-lines.ts';
import { heldBooks, journalOpening } from '../../db/stores/belge/journal-opening.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

/** An invoice and its payment may only have been booked to another firm. */
const FEWEST_ENTRIES = 3;

type Mizan = Pick<TrialBalanceRow, 'id' | 'periodId' | 'sourceInfoJson'>;

/**
 * Under which code each account goes on in books that were read later: those of the same days hold its entries, those of
 * the next year open with its balance. Where several accounts would fit, none is told.
 */
export function provenCodes(
  db: Db,
  beforeId: string,
  afterId: string,
  codes: readonly string[],
): ReadonlyMap<string, string> {
  const [before, after] = [beforeId, afterId].map((id) => findById({ db }, trialBalances, id));
  if (!before || !after || !codes.length) return new Map();
  const [began = '', begins = ''] = [before, after].map(
    ({ periodId }) => getFiscalPeriod(db, periodId)?.startDate,
  );
  if (began === begins) return byEntries(db, before, after, codes);
  return began < begins ? byBalance(db, before, after, codes) : new Map();
}

function byEntries(
  db: Db,
  before: Mizan,
  after: Mizan,
  codes: readonly string[],
): ReadonlyMap<string, string> {
  const [former, present] = [before, after].map((mizan) => heldBooks(mizan)?.journalId);
  if (!former || !present) return new Map();
  const found = onlyFitting(entriesElsewhere(db, former, present, codes));
  const back = onlyFitting(
    entriesElsewhere(db, present, former, [...new Set([...found.values()].map(({ other }) => other))]),
  );
  return new Map(
    [...found].flatMap(([code, { other, shared, known }]) =>
      // Corrections leave most of an account's entries their day and amount.
      shared >= FEWEST_ENTRIES && shared * 2 > known && back.get(other)?.other === code
        ? [[code, other] as const]
        : [],
    ),
  );
}

/** Of each account the one that has more of its entries than all others. */
const onlyFitting = (found: readonly EntriesElsewhere[]): ReadonlyMap<string, EntriesElsewhere> =>
  new Map(
    [...Map.groupBy(found, ({ code }) => code)].flatMap(([code, others]) => {
      const [first, second] = others.sort((a, b) => b.shared - a.shared);
      return first && first.shared !== second?.shared ? [[code, first] as const] : [];
    }),
  );

function byBalance(
  db: Db,
  before: Mizan,
  after: Mizan,
  codes: readonly string[],
): ReadonlyMap<string, string> {
  const prefixes = [...new Set(codes.map(anaHesapKodu))];
  const ended = listTrialBalanceLines(db, before.id, { prefixes }).map((line) => ({
    code: canonicalCode(line.accountCode),
    net: line.debitBalanceMinor - line.creditBalanceMinor,
  }));
  const parents = new Set(ended.flatMap(({ code }) => accountAncestors(code)));
  const opened = (journalOpening(db, after) ?? []).map(({ accountCode, debitTotal, creditTotal }) => ({
    code: canonicalCode(accountCode),
    net: debitTotal.minus(creditTotal).times(100).toNumber(),
  }));
  const byKey = (accounts: typeof ended) =>
    Map.groupBy(accounts, ({ code, net }) => `${anaHesapKodu(code)} ${net}`);
  const openedWith = byKey(opened);
  return new Map(
    [...byKey(ended.filter(({ code, net }) => net && !parents.has(code)))].flatMap(
      ([key, [one, ...more]]) => {
        const [other, another] = openedWith.get(key) ?? [];
        return one && other && !another && !more.length ? [[one.code, other.code] as const] : [];
      },
    ),
  );
}
