// A bank gives less for a customer's cheque or note before its day.
import { daysBetween } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import { chequeMoney } from '../records/cheques.ts';
import type { EngineCheque } from '../records/engine-records.ts';
import { LEAST_DISCOUNTED_SHARE, STATEMENT_MATCH_TOLERANCE_DAYS } from './limits.ts';

/** Whether so much may have come for a paper of this amount. */
export const isDiscountOf = (cameMinor: number, paperMinor: number): boolean =>
  cameMinor < paperMinor && cameMinor >= paperMinor * LEAST_DISCOUNTED_SHARE.value;

const NAMES_DISCOUNT = /\b(iskonto|kirdir|kirim)/;

interface Movement {
  companyId: string;
  bankId: string;
  bankAccountId: string;
  txDate: string;
  amountMinor: number;
  text: string;
}

/** The movements that brought the money of papers collected before their day, where nobody has matched them. */
export function discountedByBank(
  papers: readonly EngineCheque[],
  known: ReadonlyMap<string, BankMovement>,
  from: string,
  lira: () => readonly Movement[],
): Map<string, BankMovement> {
  const early = papers.filter(
    ({ id, direction, currency, settledOn, dueDate, ...paper }) =>
      direction === 'alinan' &&
      currency === 'TRY' &&
      chequeMoney(paper) === 'moved' &&
      settledOn !== null &&
      settledOn >= from &&
      settledOn < dueDate &&
      !known.has(id),
  );
  const left = new Set(
    early.length
      ? lira().filter(({ amountMinor, text }) => amountMinor > 0 && NAMES_DISCOUNT.test(foldText(text)))
      : [],
  );
  const found = new Map<string, BankMovement>();
  for (const { id, companyId, settledOn, amountMinor } of early) {
    const gapTo = ({ txDate }: Movement) => Math.abs(daysBetween(settledOn ?? '', txDate) ?? Infinity);
    const [nearest] = [...left]
      .filter(
        (movement) =>
          movement.companyId === companyId &&
          gapTo(movement) <= STATEMENT_MATCH_TOLERANCE_DAYS.value &&
          isDiscountOf(movement.amountMinor, Number(amountMinor)),
      )
      .sort((a, b) => gapTo(a) - gapTo(b) || b.amountMinor - a.amountMinor);
    if (!nearest) continue;
    left.delete(nearest);
    const { txDate: date, bankId, bankAccountId } = nearest;
    found.set(id, { date, bankId, bankAccountId, amountMinor: BigInt(nearest.amountMinor), applied: false });
  }
  return found;
}
