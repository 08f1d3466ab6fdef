// The income tax that was withheld from wages.
import type { KeptBack } from './gross-wage.ts';
import { ownPremiumsTold, partOf } from './own-premiums.ts';
import { areSame, isAmongOthers, type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { OWN_PREMIUMS, ROUNDED } from './premium-rates.ts';
import { EXEMPT, INCOME_TAX, NET_WAGE, NO_PART, OF_STAMP, PAID_OF_NET, PREMIUM } from './words.ts';

/**
 * Both taxes where no column has the income tax alone: what a wage lost beside its premiums. Null where an advance may have been
 * kept back of it, too.
 */
export function taxesLeftOut(payroll: Payroll, whole: Kurus, insured: Kurus): Kurus | null {
  const { amounts, is, valuesIn } = payroll;
  const sumIn = (column: number) => valuesIn(column).reduce((sum, value) => sum + value, 0);
  const [net] = amounts
    .filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX))
    .toSorted((a, b) => sumIn(b) - sumIn(a));
  if (net === undefined) return null;
  const kept = whole.map((wage, row) => wage - (valuesIn(net)[row] ?? 0));
  const advances = amounts.filter(
    (column) =>
      is(column, PAID_OF_NET) &&
      !is(column, INCOME_TAX, OF_STAMP, PREMIUM, EXEMPT) &&
      !areSame(valuesIn(column), kept) &&
      valuesIn(column).some(Boolean),
  );
  const isPaidOfNet = amounts.some((left) => areSame(valuesIn(net), sumsOf(payroll, [left, ...advances])));
  if (advances.length && !isPaidOfNet) return null;
  const own = ownPremiumsTold(payroll, insured) ?? insured.map((wage) => partOf(wage, OWN_PREMIUMS));
  const taxes = kept.map((minor, row) => {
    const rest = minor - (own[row] ?? 0);
    return Math.abs(rest) <= ROUNDED ? 0 : rest;
  });
  return taxes.every((tax) => tax >= 0) ? taxes : null;
}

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
  // Who earns the least wage pays none.
  const isNone = amounts.some(
    (column) =>
      is(column, INCOME_TAX) && !is(column, EXEMPT, OF_STAMP, NO_PART) && !valuesIn(column).some(Boolean),
  );
  if (!taxes.length) return kept && isNone && !exempt.length ? below.map(() => 0) : null;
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
