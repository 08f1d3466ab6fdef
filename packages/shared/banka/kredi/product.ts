// What every calculation needs to know of a credit product and its instalments.
import { payDayOf } from '../../dates/due-day.ts';
import { addDays, isIsoDate, localDateIso } from '../../dates/iso-date.ts';
import { closableSpan, type Span } from '../../dates/span.ts';
import type { Decimal } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { compareText } from '../../text/folding.ts';
import type { Labeler } from './labeler.ts';
import { isCompanyCard } from './product-types.ts';
import type { EngineInstallment, EngineProduct } from './records.ts';
import type { RiskType } from './terms.ts';

export const USED_AMOUNT_NOTE = 'Güncel risk girilmediği için kullanılan tutar esas alındı.';

export const validDate = (date: string | null): string | null => (isIsoDate(date) ? date : null);

/** What falls due on the valuation date itself, or on the weekend before it, isn't overdue yet. */
export const isPastDue = (date: string | null, asOf: string): boolean =>
  isIsoDate(date) && date < asOf && payDayOf(date) < asOf;

/** A loan counts from the day on which it was used. */
export const productSpan = (product: Pick<EngineProduct, 'status' | 'usedDate' | 'closedFrom'>): Span =>
  closableSpan(product, { from: product.usedDate });

/** It is paid by its plan; any other product is paid at its maturity. */
export const isInstallmentProduct = (product: Pick<EngineProduct, 'installmentFrequency'>): boolean =>
  product.installmentFrequency !== 'yok';

export const riskTypeOf = (product: Pick<EngineProduct, 'cashNoncash'>): RiskType =>
  product.cashNoncash ?? 'belirtilmedi';

/** Whether its bank takes interest with what is paid back: invoices, letters and card purchases are paid as they stand. */
export const bearsInterest = (product: Pick<EngineProduct, 'cashNoncash' | 'productType'>): boolean =>
  riskTypeOf(product) !== 'gayrinakdi' && !isCompanyCard(product);

export function productPrincipal({ currentRiskMinor, usedAmountMinor }: EngineProduct): {
  value: Decimal | null;
  fromUsedAmount: boolean;
} {
  if (currentRiskMinor !== null) return { value: fromMinor(currentRiskMinor), fromUsedAmount: false };
  if (usedAmountMinor !== null) return { value: fromMinor(usedAmountMinor), fromUsedAmount: true };
  return { value: null, fromUsedAmount: false };
}

type Named = Pick<EngineProduct, 'productType' | 'contractNo'>;

/** "Spot kredi · 2025/17" */
export const productTitle = ({ productType, contractNo }: Named): string =>
  contractNo ? `${productType} · ${contractNo}` : productType;

export const productLabel = (product: Named & { bankId: string }, labeler: Labeler): string =>
  `${labeler.bank(product.bankId)} · ${productTitle(product)}`;

export const installmentLabel = (seqNo: number, count: number | null): string =>
  `${seqNo}. taksit / ${count ?? '?'}`;

export const productSource = (
  product: Named & Pick<EngineProduct, 'id' | 'bankId' | 'maturityDate' | 'doubt'>,
  labeler: Labeler,
  amount?: Decimal | null,
): SourceRef =>
  src('kayit', product.id, productLabel(product, labeler), {
    table: 'products',
    ...(product.maturityDate && { date: product.maturityDate }),
    ...(amount && { amount }),
    doubt: product.doubt,
  });

export const installmentSource = (
  product: EngineProduct,
  installment: EngineInstallment,
  count: number,
  labeler: Labeler,
  amount?: Decimal,
): SourceRef =>
  src(
    'taksit',
    installment.id,
    `${productLabel(product, labeler)} · ${installmentLabel(installment.seqNo, count)}`,
    {
      table: 'installments',
      date: installment.dueDate,
      ...(amount && { amount }),
      doubt: product.doubt,
    },
  );

export const byDueDate = (a: EngineInstallment, b: EngineInstallment): number =>
  a.dueDate === b.dueDate ? a.seqNo - b.seqNo : compareText(a.dueDate, b.dueDate);

/** The plan of each product, in the order in which it falls due. */
export function groupInstallments(
  installments: readonly EngineInstallment[],
): Map<string, EngineInstallment[]> {
  const plans = Map.groupBy(installments, (installment) => installment.productId);
  for (const plan of plans.values()) plan.sort(byDueDate);
  return plans;
}

const savedDay = ({ updatedAt }: Pick<EngineProduct, 'updatedAt'>) =>
  updatedAt && localDateIso(new Date(updatedAt));

/** What is changed on the day on which it was entered was a slip. */
export const isChangedLater = (before: EngineProduct, after: EngineProduct): boolean =>
  savedDay(before) !== savedDay(after);

/** What was in use when it was recorded wasn't first used later: it was drawn once more. */
export const isDrawnAnew = (
  before: Pick<EngineProduct, 'usedDate' | 'updatedAt'>,
  usedDate: string | null | undefined,
): boolean => {
  const saved = savedDay(before) ?? '';
  return before.usedDate !== null && before.usedDate <= saved && saved < (usedDate ?? '');
};

export const isExtended = (before: EngineProduct, after: EngineProduct): boolean =>
  before.maturityDate !== null &&
  (after.maturityDate ?? '') > before.maturityDate &&
  isChangedLater(before, after);

/** Banks agree to renew a loan in the days before it is due. */
const RENEWAL_DAYS = 7;

/** Put off when it was due, and not only planned otherwise: a bank takes the interest of the term that is over. */
export const isExtendedWhenDue = (before: EngineProduct, after: EngineProduct): boolean =>
  isExtended(before, after) &&
  before.maturityDate !== null &&
  (savedDay(after) ?? '') >= addDays(before.maturityDate, -RENEWAL_DAYS);
