// What loans without a plan ask for: the principal when it is due, and the interest as each product pays it.
import { addDays } from '../../dates/iso-date.ts';
import { monthOf } from '../../dates/months.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { parseCosts } from '../kredi/cost-terms.ts';
import { Debt } from '../kredi/debt.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import { isInstallmentProduct, productLabel, productSource, riskTypeOf } from '../kredi/product.ts';
import { isRevolvingProduct } from '../kredi/product-types.ts';
import type { EngineProduct } from '../kredi/records.ts';
import { AMOUNT_EXCLUDING_ISSUES, type FinancingCostInput, financingCostReport } from './financing-cost.ts';

/** Invoices and letters that a bank pays are purchases, no loans. */
export const isLoanWithoutPlan = (product: EngineProduct): boolean =>
  !isInstallmentProduct(product) && riskTypeOf(product) !== 'gayrinakdi';

type Terms = Pick<FinancingCostInput, 'products' | 'earlierTerms' | 'payments' | 'asOf' | 'labeler'>;

export interface InterestDue {
  /** From the day on which is asked. */
  payments: { dueDate: string; amount: Decimal; withPrincipal?: true }[];
  /** What is missing, as a sentence; none when all of it is known. */
  problem: string | null;
}

/** The interest that each loan is still to pay from the day on, as an estimate. */
export function interestDue(input: Terms, from = input.asOf): (productId: string) => InterestDue {
  const loans = input.products.filter(isLoanWithoutPlan);
  const endless = new Set(
    loans.filter((loan) => !loan.maturityDate && parseCosts(loan).rate?.greaterThan(0)).map(({ id }) => id),
  );
  const products = loans.filter(({ id }) => !endless.has(id));
  const startMonth = monthOf(from);
  const last =
    products
      .map(({ maturityDate }) => monthOf(maturityDate ?? from))
      .sort()
      .at(-1) ?? startMonth;
  const { entries, issues } = financingCostReport({
    ...input,
    products,
    startMonth,
    endMonth: [last, startMonth, monthOf(input.asOf)].sort().at(-1) ?? last,
    interestTiming: 'odenince',
  });
  const paid = Map.groupBy(
    entries.filter(({ category, dueDate }) => category === 'interest' && (dueDate ?? '') >= from),
    ({ productId }) => productId,
  );
  const problems = new Map(
    issues
      .filter(({ code }) => AMOUNT_EXCLUDING_ISSUES.includes(code))
      .map(({ subjectId, message }) => [subjectId, message]),
  );
  return (productId) => ({
    payments: (paid.get(productId) ?? []).map(({ dueDate, amount, withPrincipal }) => ({
      dueDate: dueDate ?? from,
      amount,
      withPrincipal,
    })),
    problem: endless.has(productId)
      ? 'Vadesi girilmediği için ödenecek faizin toplamı bilinmiyor.'
      : (problems.get(productId) ?? null),
  });
}

/** All of it as one figure. */
export function interestFigure(
  product: EngineProduct,
  { payments, problem }: InterestDue,
  labeler: Labeler,
): Figure {
  const sources = [productSource(product, labeler)];
  if (problem) return missing(problem, sources, ['Faiz koşulları'], 'para');
  if (!payments.length) return figure(ZERO, sources, { unit: 'para' });
  const total = Decimal.sum(ZERO, ...payments.map(({ amount }) => amount));
  return estimated(total, sources, 'Faiz, girilen koşullardan tahmin edildi; vergi dahil değildir.', 'para');
}

export interface LoanPayment {
  product: EngineProduct;
  label: string;
  dueDate: string;
  principal: Decimal;
  interest: Decimal;
  /** It was paid back, and isn't only due. */
  isRepaid?: true;
  /** What isn't known of the loan, and so lacks in the amounts. */
  unknown?: string;
}

/** When the principal was paid back, or is due; of a loan that was closed early only what was paid counts. */
function repayments(
  product: EngineProduct,
  debt: Debt,
): { date: string | null; amount: Decimal; isRepaid?: true }[] {
  const { maturityDate: maturity } = product;
  const levels = debt.levels ?? [];
  const lowered = levels.flatMap(({ from, amount, isClosing }, index) => {
    const [before, date] = [levels[index - 1]?.amount, addDays(from, -1)];
    if (!before?.greaterThan(amount) || isRevolvingProduct(product)) return [];
    const repaid = { amount: before.minus(amount), isRepaid: true } as const;
    if (!isClosing) return { date, ...repaid };
    return maturity && date >= maturity ? { date: maturity, ...repaid } : [];
  });
  const rest = levels.at(-1)?.amount;
  return rest?.greaterThan(0) ? [...lowered, { date: maturity, amount: rest }] : lowered;
}

/** A revolving loan may have no maturity. Its interest is paid each month all the same. */
function interestWithoutEnd(
  input: Terms,
  { from, to }: { from: string; to: string },
): ReadonlyMap<string, InterestDue['payments']> {
  const endless = input.products.filter((product) => isRevolvingProduct(product) && !product.maturityDate);
  const { entries } = financingCostReport({
    ...input,
    products: endless,
    startMonth: monthOf(from),
    endMonth: monthOf(to),
  });
  const interest = Map.groupBy(
    entries.filter(({ category }) => category === 'interest'),
    ({ productId }) => productId,
  );
  return new Map(
    endless.map(({ id }) => [
      id,
      (interest.get(id) ?? []).map(({ dueDate, amount }) => ({ dueDate: dueDate ?? from, amount })),
    ]),
  );
}

/** What the loans paid and will pay on the days from the first to the last, repaid ones too. */
export function loanPayments(input: Terms, within: { from: string; to: string }): LoanPayment[] {
  const { earlierTerms, payments = [], labeler = PLAIN_LABELER } = input;
  const interest = interestDue(input, within.from);
  const withoutEnd = interestWithoutEnd(input, within);
  const ofProduct = Map.groupBy(payments, ({ productId }) => productId);
  const isWithin = (date: string) => date >= within.from && date <= within.to;
  return input.products.filter(isLoanWithoutPlan).flatMap((product): LoanPayment[] => {
    const debt = new Debt(product, earlierTerms, ofProduct.get(product.id) ?? []);
    const about = { product, label: productLabel(product, labeler), principal: ZERO, interest: ZERO };
    const unknown = (what: string) => [{ ...about, dueDate: within.from, unknown: what }];
    if (!debt.levels) return unknown('tutarı');
    const paid = repayments(product, debt);
    const isUndated = paid.some(({ date }) => !date);
    const monthly = withoutEnd.get(product.id);
    if (isUndated && !monthly) return unknown('vadesi');
    const { payments: due, problem } = monthly ? { payments: monthly, problem: null } : interest(product.id);
    // What is overdue stays on its day, the interest with the principal.
    const dayOf = ({ dueDate, withPrincipal }: InterestDue['payments'][number]) =>
      (withPrincipal && !debt.endedOn && product.maturityDate) || dueDate;
    const own = [
      ...paid.map(({ date, amount, isRepaid }) => ({
        ...about,
        dueDate: date ?? '',
        principal: amount,
        ...(isRepaid && { isRepaid }),
      })),
      ...due.map((payment) => ({ ...about, dueDate: dayOf(payment), interest: payment.amount })),
    ].filter(({ dueDate }) => isWithin(dueDate));
    if (isUndated) return [...unknown('vadesi'), ...own];
    return problem ? own.map((one) => ({ ...one, unknown: 'faiz koşulları' })) : own;
  });
}
