// The owner's own premium or his accountant's fee may be paid with a payroll's premiums and taxes, in a sum that nothing proves. What it
// is more than these is told, so that it isn't lost with them.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { duesOf } from './support-taken-off.ts';
import { sumWithheld } from './taxes-beside.ts';
import { type DutiesByMonth, mayPayWithheld } from './taxes-paid.ts';
import { columnsOf } from './wages-columns.ts';

const NAMES_TAX = /\b(?:vergi\w*|muhtasar|stopaj\w*)\b/;
const NAMES_PREMIUM = /\b(?:s[gs]k|prim\w*|sigorta\w*)\b/;

/** By how much a payment is more than what its text says that it pays of its month or the one before; 0 where nobody knows that. */
export function moreThanOwed(
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): number {
  const month = monthPaidFor(entry) ?? addMonths(monthOf(entry.entryDate), -1);
  const wages = payroll.filter(({ entryDate }) => monthOf(entryDate) === month);
  const rules = duties[month];
  const text = normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
  const paysPremium = categoryOf(entry) === 'sgk' || NAMES_PREMIUM.test(text);
  const paysTax = NAMES_TAX.test(text) || (!paysPremium && mayPayWithheld(entry));
  const told = columnsOf(wages, rules?.columns);
  if (!rules || !told || !paysPremium) return 0;
  const [premium] = duesOf(wages, rules);
  const tax = paysTax ? sumWithheld(wages) + (told.stampMinor ?? 0) : 0;
  return premium ? Math.max(0, Math.round(entry.amountMinor - premium.minor - tax)) : 0;
}

/** What the question about such payments says of it. */
export const ofMoreThanOwed = (paid: ReadonlyMap<{ description: string }, number>): string =>
  Array.from(
    paid,
    ([{ description }, minor]) =>
      ` “${description}” bordrodakinden ${formatMoneyMinor(minor)} fazla: fazlası Bağ-Kur priminiz ya da müşavir ücreti gibi bir giderse onu Kayıtlar sekmesinde ayrıca ekleyin; gecikme zammı gider yazılmaz.`,
  ).join('');
