// What the company pays its banks besides the repayment plans: estimated charges and commissions entered by hand.
import { monthRange } from '../../dates/months.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { type Lookups, makeLabeler } from '../kredi/labeler.ts';
import { productTitle } from '../kredi/product.ts';
import { inScope } from '../kredi/scope.ts';
import { type FinancingCostInput, financingCostReport } from './financing-cost.ts';
import { commissionItem, type ManualCommission } from './manual-commissions.ts';
import { EntryBuilder, type FinancingChargesReport } from './payment-entries.ts';

/**
 * The caller passes lookups in place of a labeler, and the report builds one labeler from them for
 * estimates and manual rows alike.
 */
export interface FinancingChargesInput extends Omit<FinancingCostInput, 'labeler'>, Lookups {
  rateTable: readonly RateTableRow[];
  manualCommissions?: readonly ManualCommission[];
}

/**
 * Both kinds of charge go through one builder, which has to receive the issues and the entries
 * before finish() is called.
 */
export function financingChargesReport(input: FinancingChargesInput): FinancingChargesReport {
  const labeler = makeLabeler(input);
  const builder = new EntryBuilder(input.rateTable, input.asOf, monthRange(input.startMonth, input.endMonth));
  const titles = new Map(input.products.map((product) => [product.id, productTitle(product)]));
  const { entries, issues } = financingCostReport({ ...input, labeler });
  // Issues of the estimate must reach the builder too: a loan without a rate makes the totals
  // partial.
  builder.issues.push(...issues);

  for (const { productId, companyId, bankId, currency, ...entry } of entries) {
    const owner = { productId, companyId, bankId, currency, title: titles.get(productId) ?? '' };
    builder.add(owner, entry.month, entry.category, entry.amount, entry.note, {
      dueDate: entry.dueDate,
      estimated: true,
      sources: entry.figure.sources,
      windowStart: entry.paymentWindowStart,
    });
  }
  // The estimates were already limited to the scope inside financingCostReport; the manual rows
  // were not, so they are filtered here.
  for (const row of input.manualCommissions?.filter((one) => inScope(input, one)) ?? []) {
    const { companyId, bankId, currency } = row;
    const { month, amount, sources } = commissionItem(row, labeler);
    // A manual commission belongs to no product, so the title alone tells what it is.
    const owner = { productId: null, companyId, bankId, currency, title: 'Manuel komisyon' };
    // "||" also replaces an empty description, which "??" would let through.
    const note = `Manuel komisyon: ${row.description || 'ilgili aya girilen tutar'}. Tahmini komisyonda aynı ücret varsa mükerrer girmeyin.`;
    // These rows are entered for a month, so they get no due date and, unlike the charges above,
    // no estimated mark.
    builder.add(owner, month, 'commission', amount, note, { sources });
  }
  return builder.finish();
}
