import { daysBetween } from '../../../dates/iso-date.ts';
import { isTaxPayment } from '../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../parametre/tax-deadline.ts';
import { isWithLateInterest } from '../late-interest.ts';
import { MANUAL_MATCH_WINDOW_DAYS } from '../limits.ts';
import type { ReconcileCandidate } from './candidates.ts';
import type { Movement } from './match.ts';

const TAX_OFFICE = 'Vergi dairesi';

/** With whom an item is settled: taxes are paid to one office, whatever their items say of it. */
export const partyOf = ({
  title,
  party = null,
}: Pick<ReconcileCandidate, 'title' | 'party'>): string | null =>
  isTaxPayment({ title, counterparty: party }) ? TAX_OFFICE : party;

/** All sums that a record may have been settled with. */
const amountsOf = ({ amountMinor, dutiesMinor = [], askedMinor = [] }: ReconcileCandidate): number[] => [
  amountMinor,
  ...dutiesMinor.map((dutyMinor) => amountMinor + dutyMinor),
  ...askedMinor,
];

/**
 * The open items that a movement settles together with the one to which a user has matched it: others of the same party, or
 * other taxes, that make just its amount with that one. None where other items would do so, too.
 */
export function paidBeside(
  { txDate, amountMinor }: Pick<Movement, 'txDate' | 'amountMinor'>,
  record: ReconcileCandidate,
  open: Iterable<ReconcileCandidate>,
): readonly ReconcileCandidate[] {
  const [party, wholeMinor] = [partyOf(record), Math.abs(amountMinor)];
  if (record.table !== 'cashflow_items' || !party || amountsOf(record).includes(wholeMinor)) return [];
  const others = [...open].filter(
    (one) =>
      one.table === record.table &&
      one.key !== record.key &&
      one.direction === record.direction &&
      partyOf(one) === party &&
      one.amountMinor > 0 &&
      Math.abs(daysBetween(one.dueDate, txDate) ?? Number.POSITIVE_INFINITY) <=
        MANUAL_MATCH_WINDOW_DAYS.value,
  );
  const found = new Set<readonly ReconcileCandidate[]>();
  const add = (from: number, chosen: readonly ReconcileCandidate[], sums: readonly number[]) => {
    if (chosen.length && sums.includes(wholeMinor)) found.add(chosen);
    if (chosen.length === MOST_BESIDE) return;
    for (const [index, one] of others.entries()) {
      if (index < from) continue;
      const next = sums.flatMap((sum) => amountsOf(one).map((minor) => sum + minor));
      const within = [...new Set(next)].filter((sum) => sum <= wholeMinor);
      if (within.length) add(index + 1, [...chosen, one], within);
    }
  };
  add(0, [], amountsOf(record));
  const [only = [], ...rivals] = found;
  return rivals.length ? [] : only.length ? only : lateWith(record, others, { txDate, wholeMinor });
}

/** The same tax or premiums of other months, all that were due, where the movement paid them with what their delay costs. */
function lateWith(
  record: ReconcileCandidate,
  others: readonly ReconcileCandidate[],
  { txDate, wholeMinor }: { txDate: string; wholeMinor: number },
): readonly ReconcileCandidate[] {
  const taxes = taxesNamedIn(record.title);
  const due = others.filter(
    ({ title, dueDate }) => dueDate <= txDate && [...taxesNamedIn(title)].some((tax) => taxes.has(tax)),
  );
  return isWithLateInterest([record, ...due], txDate, wholeMinor) ? due : [];
}

/** Names them beside the one that a user has chosen. */
export const together = (others: readonly ReconcileCandidate[]): string =>
  `${others.map(({ title }) => `“${title}”`).join(', ')} ile birlikte`;

/** More of them make almost any amount. */
const MOST_BESIDE = 3;
