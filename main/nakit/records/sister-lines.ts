// What bank statements tell of money that one company of a view sent another. It moved on the accounts of both, and the
// other one's older balance doesn't know of it yet.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import type { SisterMovement } from '#shared/nakit/daily/sister-moves.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import type { EngineBalance } from '#shared/nakit/records/engine-records.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { movementsSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { ownerReader } from '../flow-classes/own-transfers.ts';

/** Tells the one company that a movement of another one names, and nobody else. */
function sisterReader(db: Db, companies: readonly CompanyRow[]) {
  // Names and statement texts go through the same folding, so that they can be compared word by
  // word.
  const firstWord = (name: string) => foldText(name).split(' ')[0] ?? '';
  // A company is looked at only if its name's first word occurs in the text, which spares the full
  // reader for the others. Companies that aren't active are never named.
  const byFirstWord = Map.groupBy(
    companies.filter(({ status }) => status === 'aktif'),
    ({ name }) => firstWord(name),
  );
  // A reader is built when a company is first tried, and kept for the lines that follow.
  const readers = new Map<string, (text: string) => boolean>();
  const names = (id: string, text: string) => {
    const reader = readers.get(id) ?? ownerReader(db, id);
    readers.set(id, reader);
    return reader(text);
  };
  return (text: string, companyId: string): string | undefined => {
    const words = new Set(foldText(text).split(' '));
    // The company whose own line it is doesn't count. If two companies fit, the text is ambiguous
    // and the answer is undefined rather than the first of them.
    const [sister, ...others] = [...words]
      .flatMap((word) => byFirstWord.get(word) ?? [])
      .filter(({ id }) => id !== companyId && names(id, text));
    return others.length ? undefined : sister?.id;
  };
}

export function sisterLines(
  db: Db,
  companies: readonly CompanyRow[],
  balances: readonly EngineBalance[],
  from: string,
): SisterMovement[] {
  if (companies.length < 2 || !balances.length) return [];
  // Keeps the latest balance day of each account. ISO dates compare as text, and the empty string
  // stands before all of them, so an account without a balance holds no movement.
  const lastDays = new Map<string, string>();
  for (const { bankAccountId, balanceDate } of balances)
    if (bankAccountId && balanceDate > (lastDays.get(bankAccountId) ?? ''))
      lastDays.set(bankAccountId, balanceDate);
  const isHeld = (line: { bankAccountId: string; txDate: string }) =>
    (lastDays.get(line.bankAccountId) ?? '') >= line.txDate;
  const sisterNamedIn = sisterReader(db, companies);
  // The other company's side may have moved some days earlier.
  const lines = movementsSince(
    db,
    companies.map(({ id }) => id),
    addDays(from, -STATEMENT_MATCH_TOLERANCE_DAYS.value),
  );
  const keyOf = (companyId: string, currency: string, amountMinor: number) =>
    `${companyId}:${currency}:${amountMinor}`;
  // The other side has the opposite sign: a line of -500 in one company looks for +500 in the
  // other one, in the same currency.
  const otherSides = Map.groupBy(lines, (line) => keyOf(line.companyId, line.currency, line.amountMinor));
  return lines.flatMap((line): SisterMovement[] => {
    const { companyId, bankAccountId, currency, txDate, amountMinor } = line;
    // Lines before `from` were read only to serve as other sides. A line its own account's balance
    // doesn't include yet is left out too.
    if (txDate < from || !isHeld(line)) return [];
    const sister = sisterNamedIn(`${line.description} ${line.counterparty ?? ''}`, companyId);
    if (!sister) return [];
    const sides = otherSides.get(keyOf(sister, currency, -amountMinor)) ?? [];
    const otherSide = sides.find(
      (other) =>
        Math.abs(daysBetween(other.txDate, txDate) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
    );
    // `sides` is the list inside the map, so taking the movement out keeps it from answering for a
    // second transfer of the same amount.
    if (otherSide) sides.splice(sides.indexOf(otherSide), 1);
    const own = balances.filter((row) => row.companyId === sister && row.currency === currency);
    // A known other side is checked against its own account. Without one, any balance of the
    // sister in that currency from that day on may include the money, and then nothing is
    // reported.
    const mayHold = otherSide ? isHeld(otherSide) : own.some(({ balanceDate }) => balanceDate >= txDate);
    if (!own.length || mayHold) return [];
    const amount = BigInt(amountMinor);
    return [
      {
        sister,
        money: {
          companyId,
          currency,
          bankId: null,
          bankAccountId: null,
          date: otherSide?.txDate ?? txDate,
          writtenAt: '',
          amountMinor: amount,
          withPapers: false,
          source: src('kayit', bankAccountId, `Hesap · ${line.accountLabel}`, {
            table: 'bank_accounts',
            date: txDate,
            amount: fromMinor(amount < 0n ? -amount : amount),
          }),
        },
      },
    ];
  });
}
