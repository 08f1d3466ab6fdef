// The income tax that was withheld from wages.
import type { KeptBack } from './gross-wage.ts';
import { isAmongOthers, type Kurus, type Payroll } from './payroll-list.ts';
import { ROUNDED } from './premium-rates.ts';
import { EXEMPT, INCOME_TAX, NET_WAGE, NO_PART, OF_STAMP, PREMIUM } from './words.ts';

/** The income tax that was withheld from each wage; null where the list doesn't tell which of its amounts that is. */
export function withheldTax(
  payroll: Payroll,
  { kept, whole }: { kept: KeptBack | null; whole: Kurus },
  ofBoth: readonly number[] = [],
): Kurus | null {
  const { amounts, below, is, valuesIn } = payroll;
  const sumOf = (columns: readonly number[]): Kurus =>
    below.map((_, row) => columns.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0));
  const among = kept?.parts ?? amounts.filter((column) => !is(column, NO_PART));
  const taxes = among.filter((column) => is(column, INCOME_TAX) && !is(column, EXEMPT, OF_STAMP));
  const exempt = among.filter((column) => is(column, EXEMPT));
  if (!taxes.length) return null;
  if (kept) {
    const ofTax = exempt.filter((column) => !is(column, OF_STAMP));
    // "Asgari ücret istisnası" alone may be that of both taxes.
    const isOfBoth =
      ofTax.length === exempt.length &&
      !ofTax.some((column) => is(column, INCOME_TAX)) &&
      among.some((column) => is(column, OF_STAMP));
    if (ofTax.length && isOfBoth) return null;
    const lowered = sumOf(ofTax);
    return sumOf(taxes).map((tax, row) => tax - Math.abs(lowered[row] ?? 0));
  }
  const [tax, another] = taxes;
  if (tax === undefined || another !== undefined || exempt.length || isAmongOthers(payroll, among))
    return null;
  // A tax before its exemption is more than what was kept back.
  const net = amounts.find((column) => is(column, NET_WAGE)) ?? -1;
  const premiums = amounts.filter(
    (column) => !ofBoth.includes(column) && is(column, PREMIUM) && !is(column, /\bisveren\b/, NO_PART),
  );
  const least = sumOf([tax, ...premiums]);
  const isWithin = whole.every(
    (wage, row) => (least[row] ?? 0) <= wage - (valuesIn(net)[row] ?? 0) + ROUNDED,
  );
  return isWithin ? valuesIn(tax) : null;
}
