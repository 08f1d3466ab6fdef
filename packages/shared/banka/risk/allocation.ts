// When the remaining risk of one product falls due.
import { monthOf } from '../../dates/months.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import {
  installmentSource,
  isInstallmentProduct,
  isPastDue,
  productSource,
  validDate,
} from '../kredi/product.ts';
import type { EngineInstallment, EngineProduct, ProductPayment } from '../kredi/records.ts';
import { planOf, remainingOfInstallment, remainingOfProduct } from '../kredi/remaining.ts';
import { currentRiskValue } from './current-risk.ts';

/** Without an end it is open towards the future. */
export interface MonthWindow {
  startMonth: string;
  endMonth?: string | null | undefined;
}

/**
 * Both ends belong to the window. Months are compared as text, so they must be written year first
 * and with equal width: for 2025-01 to 2025-03, "2025-03" gives 'ay' and "2025-04" gives
 * 'sonrasi'.
 */
export function placeMonth(
  month: string,
  { startMonth, endMonth }: MonthWindow,
): 'oncesi' | 'ay' | 'sonrasi' {
  if (month < startMonth) return 'oncesi';
  return endMonth && month > endMonth ? 'sonrasi' : 'ay';
}

export interface AllocationLine {
  bucket: 'gecmis' | 'vadesiz' | ReturnType<typeof placeMonth>;
  /** Of a line inside the window. */
  month: string | null;
  amount: Decimal;
  dueDate: string | null;
  source: SourceRef;
  origin: 'urun' | 'taksit';
}

export interface Allocation {
  product: EngineProduct;
  source: SourceRef;
  lines: AllocationLine[];
  /** The current risk; zero when it is unknown. Of an instalment product it is principal, its lines include interest. */
  current: Decimal;
  currentEstimated: boolean;
  unknownAmount: boolean;
  /** Why the product couldn't be spread, or only in part; empty when all is well. */
  reason: string;
}

type Spread = Pick<Allocation, 'lines' | 'reason'>;
type Placer = (date: string | null) => Pick<AllocationLine, 'bucket' | 'month' | 'dueDate'>;

/**
 * Binds the window and the day once, so that products and instalments are placed by the same
 * rules.
 */
const placer =
  (window: MonthWindow, asOf: string): Placer =>
  (date) => {
    const dueDate = validDate(date);
    if (!dueDate) return { bucket: 'vadesiz', month: null, dueDate };
    // Being past due is decided before the window: an unpaid date earlier in the current month
    // goes to 'gecmis', though its month may lie inside the window. Such a line gets no month
    // either.
    const bucket = isPastDue(dueDate, asOf) ? 'gecmis' : placeMonth(monthOf(dueDate), window);
    return { bucket, month: bucket === 'ay' ? monthOf(dueDate) : null, dueDate };
  };

function spreadMaturity(
  product: EngineProduct,
  amount: Decimal | null,
  place: Placer,
  labeler: Labeler,
): Spread {
  // A null amount is unknown and needs a reason; an amount of zero or less is known to leave
  // nothing to spread, so it gives no lines and no reason.
  if (!amount) return { lines: [], reason: 'Ürün tutarı girilmediği için vade dağılımı hesaplanamadı.' };
  if (!amount.greaterThan(0)) return { lines: [], reason: '' };
  const source = productSource(product, labeler, amount);
  const line: AllocationLine = { ...place(product.maturityDate), amount, source, origin: 'urun' };
  // The line is kept without a date, under 'vadesiz', so the amount stays visible while the reason
  // tells what is missing.
  return { lines: [line], reason: line.dueDate ? '' : 'Ürün vadesi eksik.' };
}

function spreadPlan(
  product: EngineProduct,
  plan: EngineInstallment[],
  place: Placer,
  labeler: Labeler,
): Spread {
  const lines: AllocationLine[] = [];
  // Holds one reason at a time: a later instalment with a fault replaces the text of an earlier
  // one.
  let reason = plan.length ? '' : 'Ödeme planı bulunmuyor. Taksit tutarlarını ve vadelerini ekleyin.';
  for (const installment of plan.filter(({ status }) => status !== 'odendi')) {
    if (installment.totalMinor <= 0n) reason = 'Taksit tutarı eksik veya geçersiz.';
    const amount = remainingOfInstallment(installment);
    // Skips the line only; a reason set just above for a bad total stays.
    if (amount.isZero()) continue;
    // Takes the length of the full plan, paid instalments included, and not of the filtered list.
    const source = installmentSource(product, installment, plan.length, labeler, amount);
    const line: AllocationLine = { ...place(installment.dueDate), amount, source, origin: 'taksit' };
    if (!line.dueDate) reason = 'Bazı taksit vadeleri eksik veya geçersiz.';
    lines.push(line);
  }
  return { lines, reason };
}

export function allocateRisk(
  product: EngineProduct,
  installments: readonly EngineInstallment[],
  payments: readonly ProductPayment[],
  window: MonthWindow,
  asOf: string,
  labeler: Labeler = PLAIN_LABELER,
): Allocation {
  // `current` and the lines come from separate calculations and need not agree. A product without
  // instalments that is past its maturity has a `current` of zero, while its line still holds the
  // unpaid balance under 'gecmis'.
  const risk = currentRiskValue(product, asOf, payments);
  const place = placer(window, asOf);
  return {
    product,
    source: productSource(product, labeler, risk.value),
    current: risk.value ?? ZERO,
    currentEstimated: risk.estimated,
    unknownAmount: !risk.value,
    ...(isInstallmentProduct(product)
      ? spreadPlan(product, planOf(product, installments), place, labeler)
      : spreadMaturity(product, remainingOfProduct(product, payments), place, labeler)),
  };
}
