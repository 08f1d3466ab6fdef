// Sales that bear no VAT, a technopark's software for instance, stand in no base that is declared.
import { creditNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { VAT_TOLERANCE } from '#shared/denetim/audit/method.ts';
import { isNoSaleForVat } from '#shared/vergi/kdv/no-sale.ts';
import { lacking, type PeriodVat, wholePeriodSum } from './answers.ts';
import {
  type Amount,
  type Books,
  credit,
  debit,
  hasNoVat,
  netSales,
  type OpenBooks,
  sourcesOf,
  sumLines,
  under,
} from './books.ts';
import { declarableVat } from './reckoned-vat.ts';

/** Exports are exempt, and the VAT of returned goods is deducted, not taken off the base. */
export function domesticSales(
  books: OpenBooks,
): Amount & Record<'exported' | 'returned' | 'granted', Amount> {
  const [sales, exported, returned] = [netSales(books), credit(books, '601'), debit(books, '610')];
  const granted = sumLines(under(books, '600', '602').filter(isNoSaleForVat), creditNetOf);
  return {
    value: sales.value.minus(exported.value).minus(granted.value).plus(returned.value),
    sources: sourcesOf(sales, exported, returned, granted),
    exported,
    returned,
    granted,
  };
}

/**
 * Where the VAT agrees, nothing taxed is missing on either side: the base differs by sales that bear none, or that no account
 * of sales tells, as a machine's.
 */
export function isWholeVatBooked(vat: PeriodVat, books: Books): boolean {
  const declared = wholePeriodSum(vat, 'hesaplananMinor');
  return (
    books.totalsWhole &&
    !lacking(declared) &&
    (hasNoVat(books, '391', declared.value) ||
      declarableVat(books).some(({ value }) => value.minus(declared.value).abs().lte(VAT_TOLERANCE.value)))
  );
}
