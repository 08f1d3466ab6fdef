// Whole books that are loaded month by month balance. Where the next month carries other sums forward than were known, a
// voucher was booked since; whoever doesn't move in that month isn't named there, and keeps a balance that is no longer his.
import { and, between, eq, not, type SQL, sql, sum } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import { isRounding } from '#shared/belge/muavin/open-items.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { meets, type Span } from '#shared/dates/span.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { type CountedUpload, countedLines } from './ledger-parts.ts';

interface Books extends CountedUpload {
  isWhole: boolean;
  isCard: boolean;
  /** Whoever isn't carried forward in it has no balance. */
  namesIdle: boolean;
  days: Span;
  opening: SQL;
  closing: SQL;
  openingDays: readonly string[];
}

type Nets = ReadonlyMap<string, bigint>;

function netsOf(db: Db, { batchId, without, ...part }: Books, lines: SQL | undefined): Nets {
  const { accountCode, debitMinor, creditMinor } = ledgerEntries;
  const rows = db
    .select({ accountCode, net: sum(sql`${debitMinor} - ${creditMinor}`) })
    .from(ledgerEntries)
    .where(and(countedLines({ batchId, without }), not(part.closing), lines))
    .groupBy(accountCode)
    .all();
  return new Map(rows.map((row) => [canonicalCode(row.accountCode), BigInt(row.net ?? 0)]));
}

const isMoney = (code: string): boolean => code.startsWith('10');
const isCari = (code: string): boolean => CARI_ANA_HESAPLAR.includes(anaHesapKodu(code));

export interface BookedSince {
  /** The last day of what was booked since. */
  lastDay: string;
  /** What no account that is carried forward explains. */
  missingMinor: bigint;
}

/**
 * What was paid or collected after its month's ledger had been loaded, and whose isn't known. `turns` are the days since the
 * opening on which months carry their accounts forward.
 */
export function* bookedSince(
  db: Db,
  all: readonly Books[],
  { from, turns }: { from: string; turns: readonly string[] },
): Steps<BookedSince | null> {
  const parts = all.filter(({ days }) => meets(days, { from, to: turns.at(-1) }));
  if (!turns.length || !parts.every(({ isWhole, isCard }) => isWhole || isCard)) return null;
  const known = new Map<string, bigint>();
  const add = (nets: Nets) => {
    for (const [code, net] of nets) known.set(code, (known.get(code) ?? 0n) + net);
  };
  const { txDate } = ledgerEntries;
  let [begins, missingMinor, lastDay] = [from, 0n, ''];
  for (const day of turns) {
    const before = { from: begins, to: addDays(day, -1) };
    for (const part of parts.filter(({ days }) => meets(days, before))) {
      const isOpened = begins === from && part.openingDays.includes(from);
      const moved = isOpened ? undefined : not(part.opening);
      add(netsOf(db, part, and(between(txDate, before.from, before.to), moved)));
      yield;
    }
    // Who hasn't loaded all of the first month knows of no difference.
    if (begins === from && !isRounding([...known.values()].reduce((total, net) => total + net, 0n)))
      return null;
    let [changed, paid, owed] = [0n, 0n, 0n];
    const named = new Set<string>();
    for (const part of parts.filter(({ openingDays }) => openingDays.includes(day))) {
      const opened = netsOf(db, part, and(eq(txDate, day), part.opening));
      // Whoever moves in it and isn't carried forward had come to nothing.
      const moving = netsOf(db, part, not(part.opening)).keys();
      const others = part.namesIdle && !part.isCard ? known.keys() : moving;
      for (const [code, net] of new Map([...[...others].map((one) => [one, 0n] as const), ...opened])) {
        const by = net - (known.get(code) ?? 0n);
        changed += by;
        if (isMoney(code)) paid += by;
        if (isCari(code)) owed += by;
        known.set(code, net);
        named.add(code);
      }
      yield;
    }
    begins = day;
    // Depreciation or a month's VAT, which many book late, moves nothing between money and counterparties.
    if (isRounding(changed) || changed !== paid + owed) continue;
    // What a customer was granted stands on an account that rarely moves; another counterparty has it only as a whole.
    const isOwed = [...known].some(([code, net]) => isCari(code) && !named.has(code) && net === changed);
    if (!missingMinor && !paid && !isOwed) continue;
    missingMinor += changed;
    if (isRounding(missingMinor)) [missingMinor, lastDay] = [0n, ''];
    else lastDay ||= addDays(day, -1);
  }
  return lastDay ? { lastDay, missingMinor } : null;
}
