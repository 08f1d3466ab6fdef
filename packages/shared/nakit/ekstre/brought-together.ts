// Banks pay several records' money in one sum, of which they have kept something.
import { daysBetween } from '../../dates/iso-date.ts';
import { selectionsBySum } from '../daily/fewest-that-add-up.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { LiraMovement } from '../daily/paid-in-lira.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from './limits.ts';

/** A record that is said to have brought its money. */
export interface CollectedRecord {
  id: string;
  companyId: string;
  amountMinor: bigint;
  settledOn: string | null;
}

/** What one movement brought, and the records that it brought it for. */
interface Batch<Collected> {
  companyId: string;
  date: string;
  movement: BankMovement;
  records: Collected[];
  /** Whether the movement may be what was left of so much. */
  fits: (sumMinor: bigint) => boolean;
}

const sumOf = (records: readonly CollectedRecord[]) =>
  records.reduce((sum, { amountMinor }) => sum + amountMinor, 0n);

/** Those of the records whose sum is the least of which the movement may have been left. */
function leastThatFit<Collected extends CollectedRecord>(
  records: readonly Collected[],
  fits: (sumMinor: bigint) => boolean,
): Collected[] {
  const fitting = [...selectionsBySum(records)].filter(([sum]) => fits(sum));
  const [, least = []] = fitting.reduce((a, b) => (b[0] < a[0] ? b : a), fitting[0] ?? [0n, []]);
  return least.length || !fits(sumOf(records)) ? [...least] : [...records];
}

/** Each record's part of what came for all of them. */
function sharesOf({ movement, records }: Batch<CollectedRecord>): [string, BankMovement][] {
  let [moneyLeft, recordsLeft] = [movement.amountMinor, sumOf(records)];
  return records.map(({ id, amountMinor: recordMinor }) => {
    const amountMinor = (moneyLeft * recordMinor) / recordsLeft;
    moneyLeft -= amountMinor;
    recordsLeft -= recordMinor;
    return [id, { ...movement, amountMinor }];
  });
}

/**
 * The movements that nobody has matched, by the records whose money they brought; `known` are the matched ones. What may
 * have come in another way takes only what the collected records leave.
 */
export function broughtTogether<Collected extends CollectedRecord>(
  { collected, maybe = [] }: { collected: readonly Collected[]; maybe?: readonly Collected[] },
  known: ReadonlyMap<string, BankMovement>,
  lines: readonly LiraMovement[],
  mayBeLeftOf: (came: Pick<LiraMovement, 'companyId' | 'amountMinor' | 'text'>, sumMinor: number) => boolean,
  {
    latestDays = STATEMENT_MATCH_TOLERANCE_DAYS.value,
    isAnothers = () => false,
  }: {
    /** How many days after its money came a record may have been entered. */
    latestDays?: number;
    /** Whether a movement's text or day tells that it isn't this record's. */
    isAnothers?: (line: LiraMovement, record: Collected) => boolean;
  } = {},
): Map<string, BankMovement> {
  const left = new Set(lines);
  const tolerance = STATEMENT_MATCH_TOLERANCE_DAYS.value;
  const gapOf = ({ settledOn }: Collected, day: string) =>
    Math.abs(daysBetween(settledOn ?? '', day) ?? Infinity);
  const mayBeOf = (record: Collected, { companyId, date }: Batch<Collected>, reach: number) =>
    record.companyId === companyId &&
    gapOf(record, date) <= ((record.settledOn ?? '') < date ? Math.min(reach, tolerance) : reach);
  const batchOf = (
    movement: BankMovement,
    companyId: string,
    text: string,
    records: Collected[],
  ): Batch<Collected> => ({
    companyId,
    date: movement.date,
    movement,
    records,
    fits: (sum) => mayBeLeftOf({ companyId, text, amountMinor: Number(movement.amountMinor) }, Number(sum)),
  });
  const batches = collected.flatMap((record) => {
    const movement = known.get(record.id);
    return movement && movement.amountMinor > record.amountMinor
      ? batchOf(movement, record.companyId, '', [record])
      : [];
  });
  /** Gives those of the records for which no movement is left. */
  const findMovements = (records: readonly Collected[], reach: number) => {
    let open = records;
    for (const line of left) {
      const { companyId, txDate: date, bankId, bankAccountId, text } = line;
      const movement = { date, bankId, bankAccountId, amountMinor: BigInt(line.amountMinor), applied: false };
      const batch = batchOf(movement, companyId, text, []);
      batch.records = leastThatFit(
        open.filter((record) => mayBeOf(record, batch, reach) && !isAnothers(line, record)),
        batch.fits,
      );
      if (!batch.records.length) continue;
      left.delete(line);
      open = open.filter((record) => !batch.records.includes(record));
      batches.push(batch);
    }
    return open;
  };
  let open: readonly Collected[] = collected.filter(({ id }) => !known.has(id));
  let maybeOpen: readonly Collected[] = maybe.filter(({ id }) => !known.has(id));
  // A user may have entered some of them on another day than the money came.
  for (const reach of new Set([0, tolerance, latestDays])) {
    open = findMovements(open, reach);
    maybeOpen = findMovements(maybeOpen, reach);
  }
  for (const record of open)
    batches
      .filter((batch) => mayBeOf(record, batch, tolerance))
      .sort((a, b) => gapOf(record, a.date) - gapOf(record, b.date))
      .find(
        ({ date, movement, records, fits }) =>
          movement.amountMinor > sumOf(records) ||
          (record.settledOn === date && fits(sumOf([...records, record]))),
      )
      ?.records.push(record);
  return new Map(batches.filter(({ records, fits }) => fits(sumOf(records))).flatMap(sharesOf));
}
