// Which VAT of account 391 the seller declares himself.

import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isWithheldVat, WITHHELD_VAT_ACCOUNTS } from '#shared/vergi/kdv/carried.ts';
import { type Amount, type Books, sourcesOf, toldMovement, toldMovementOn, under } from './books.ts';

const withheldBy = (books: Books) => under(books, ...WITHHELD_VAT_ACCOUNTS).filter(isWithheldVat);
const isOfVat = ({ accountName }: { accountName: string }) => taxesNamedIn(accountName).has('kdv');
const toPay = (books: Books) => under(books, '360').filter(isOfVat);
const askedBack = (books: Books) =>
  under(books, ...WITHHELD_VAT_ACCOUNTS).filter((line) => isOfVat(line) && !isWithheldVat(line));

/**
 * What the debits of 391 hold beside the months' netting, which moves them to 190, 191 and what is to be paid: VAT that
 * buyers withhold and that of cancelled invoices. None where an account of several taxes hides what was to be paid.
 */
function takenBack(books: Books): Decimal | null {
  const taxes = under(books, '360');
  if (!taxes.some(isOfVat) && taxes.some(({ accountName }) => !taxesNamedIn(accountName).size)) return null;
  const moved = (linesOf: Parameters<typeof toldMovementOn>[1], field: 'debitTotal' | 'creditTotal') =>
    toldMovementOn(books, linesOf, field)?.value ?? ZERO;
  const onAccount = (code: string) => (of: Books) => under(of, code);
  const netted = [onAccount('190'), onAccount('191'), toPay, withheldBy]
    .reduce((sum, linesOf) => sum.plus(moved(linesOf, 'creditTotal')), ZERO)
    .minus(moved(onAccount('190'), 'debitTotal'))
    .minus(moved(askedBack, 'debitTotal'));
  return Decimal.max(moved(onAccount('391'), 'debitTotal').minus(netted), ZERO);
}

/**
 * What returns may declare of the reckoned VAT: all that was booked, with that of deliveries for export where it stands on
 * 392, or without what buyers withheld, which many sellers book on a receivable or on both sides of 391.
 */
export function declarableVat(books: Books): Amount[] {
  const booked = toldMovement(books, '391', 'creditTotal');
  if (!booked) return [];
  const without = (amount: Decimal | null | undefined) =>
    amount?.gt(0) ? [{ ...booked, value: booked.value.minus(amount) }] : [];
  const deferred = toldMovement(books, '392', 'creditTotal');
  return [
    booked,
    ...(deferred?.value.gt(0)
      ? [{ value: booked.value.plus(deferred.value), sources: sourcesOf(booked, deferred) }]
      : []),
    ...without(toldMovementOn(books, withheldBy, 'debitTotal')?.value),
    ...without(takenBack(books)),
  ];
}
