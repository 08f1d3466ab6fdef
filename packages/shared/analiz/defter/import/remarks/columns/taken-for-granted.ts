// What was taken for values that a list doesn't have.
import { cellText } from '../../../../../sheets/sheet.ts';
import type { BookList } from '../../list/book-list.ts';
import { EMPLOYERS_SHARE } from '../../payroll/payroll.ts';
import { assumption, type Remark } from '../remark.ts';

/**
 * Each array item is a sentence or a falsy value, and the flatMap drops the falsy ones, so the
 * order here is the order of the remarks. A list with a rate but no VAT column gets the second
 * sentence; one with both gets none of the three about VAT.
 */
export function takenForGranted({ headings, mapping, bookType, days, taxes }: BookList): Remark[] {
  // A default applies only on undefined and may use what stands before it, so expenseVat has to
  // come before vat.
  const { expenseVat, vat = expenseVat, vatRate, collected = mapping.collectedOn } = mapping;
  const areFees = bookType === 'serbest_meslek';
  return [
    vat === undefined && vatRate === undefined && 'KDV sütunu yok; kayıtlar KDV’siz alınır.',
    vat === undefined && vatRate !== undefined && 'KDV tutarı, tutar ile KDV oranından hesaplanır.',
    vat !== undefined && vatRate === undefined && 'KDV oranı, KDV ile tutardan hesaplanır.',
    areFees &&
      collected === undefined &&
      !days.isPaidOn &&
      'Tahsil sütunu yok; gelirler tahsil edilmiş sayılır.',
    areFees && 'Serbest meslekte emtia olmaz: satışlar gelir, alışlar gider olarak alınır.',
    taxes.isToldTaxed && 'Gelir sütununun ardındaki stopaj gelirden kesilmiş sayıldı.',
    headings.some((heading) => cellText(heading) === EMPLOYERS_SHARE) &&
      'SGK primlerinin yalnız işveren payı ayrıca gider sayıldı; işçi payı brüt ücretin içindedir.',
  ].flatMap((text) => (text ? assumption(text) : []));
}
