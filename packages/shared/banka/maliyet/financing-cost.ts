// The interest and commission that the products' terms imply, month by month. Estimates: the bank's own count rules.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { addMonthsClamped, monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import { Decimal, HUNDRED, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure } from '../../money/figure.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { type CostTerms, costsError, parseCosts } from '../kredi/cost-terms.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import {
  isInstallmentProduct,
  productLabel,
  productPrincipal,
  productSource,
  riskTypeOf,
} from '../kredi/product.ts';
import type { EngineProduct, ProductPayment } from '../kredi/records.ts';
import { countedPayments, remainingOfProduct } from '../kredi/remaining.ts';
import { type BankScope, scopedActiveProducts } from '../kredi/scope.ts';
import { expiredRisk } from '../risk/current-risk.ts';

/** A monthly rate counts for thirty days, however long the month is. */
const DAYS_OF_MONTHLY_RATE = 30;
const MONTHS_IN_YEAR = 12;

export const FINANCING_ISSUE_TITLES = {
  maliyet_kosulu_gecersiz: 'Faiz veya komisyon koşulu eksik',
  maliyet_tutari_eksik: 'Faiz veya komisyon için tutar eksik',
  faiz_orani_eksik: 'Faiz oranı girilmemiş',
  komisyon_eksik: 'Komisyon girilmemiş',
  gecikme_faizi_yok: 'Gecikme faizi tahmin edilmedi',
} as const;
type IssueCode = keyof typeof FINANCING_ISSUE_TITLES;

/** With one of these, something that will be paid is in no total. */
export const AMOUNT_EXCLUDING_ISSUES: readonly string[] = [
  'maliyet_kosulu_gecersiz',
  'maliyet_tutari_eksik',
  'faiz_orani_eksik',
] satisfies IssueCode[];

/** Interest is paid at the end of each month, or all of it at the maturity. */
export type InterestTiming = 'ay_sonu' | 'vadede';

/** There is at most one for each product, category and month. */
export interface FinancingCostEntry extends Pick<EngineProduct, 'bankId' | 'companyId' | 'currency'> {
  productId: string;
  month: string;
  category: 'interest' | 'commission';
  amount: Decimal;
  note: string;
  dueDate: string | null;
  figure: Figure;
  /** The first day for which interest is paid. */
  paymentWindowStart?: string;
}

export interface FinancingCostInput extends BankScope {
  products: readonly EngineProduct[];
  /** On products without a plan; what is paid back bears no more interest. */
  payments?: readonly ProductPayment[] | undefined;
  asOf: string;
  startMonth: string;
  endMonth: string;
  interestTiming?: InterestTiming | undefined;
  labeler?: Labeler | undefined;
}

type Charge = Pick<FinancingCostEntry, 'category' | 'amount' | 'note' | 'paymentWindowStart'> & {
  dueDate: string;
};

interface Debt {
  principal: Decimal;
  payments: readonly ProductPayment[];
}

/** What is owed on each day, added up; a payment counts from the day after it. */
function owedDays({ principal, payments }: Debt, from: string, to: string): Decimal {
  const daysAfter = (date: string) => Math.max(daysBetween(date, to) ?? 0, 0);
  const days = daysAfter(addDays(from, -1));
  const spared = payments.map(({ paidDate, amountMinor }) =>
    fromMinor(amountMinor).times(Math.min(daysAfter(paidDate), days)),
  );
  return Decimal.max(principal.times(days).minus(Decimal.sum(ZERO, ...spared)), ZERO);
}

/** Simple interest for the days after the start, up to and with the maturity. */
function interestCharges(debt: Debt, terms: CostTerms, maturity: string | null, input: FinancingCostInput) {
  const { rate, interestStart } = terms;
  const basis = terms.ratePeriod === 'aylik' ? DAYS_OF_MONTHLY_RATE : terms.dayBasis;
  if (!rate || !basis || !interestStart || !maturity) return [];
  const firstDay = addDays(interestStart, 1);
  const spans =
    input.interestTiming === 'vadede'
      ? [{ from: firstDay, to: maturity }]
      : monthRange(input.startMonth, input.endMonth).map((month) => ({
          from: month > monthOf(firstDay) ? `${month}-01` : firstDay,
          to: month < monthOf(maturity) ? monthEnd(month) : maturity,
        }));
  return spans
    .filter(({ from, to }) => from <= to)
    .map(({ from, to }): Charge => {
      const days = (daysBetween(from, to) ?? 0) + 1;
      return {
        category: 'interest',
        amount: owedDays(debt, from, to).times(rate).dividedBy(HUNDRED.times(basis)),
        dueDate: to,
        paymentWindowStart: from,
        note: `${formatDateTR(from)}–${formatDateTR(to)} arası ${days} gün için tahmini basit faiz (${basis} gün esası); vergi dahil değildir.`,
      };
    });
}

/** A commission falls on its date or at each period's start; a last year that the maturity cuts short counts by its days. */
function commissionCharges(
  whole: Decimal,
  terms: CostTerms,
  maturity: string | null,
  endMonth: string,
): Charge[] {
  const { commissionPeriod: period, commissionStart: start, commissionDate, dayBasis } = terms;
  const charge = (dueDate: string, amount: Decimal, note: string): Charge => ({
    category: 'commission',
    amount,
    dueDate,
    note,
  });
  if (period === 'tek_sefer')
    return commissionDate ? [charge(commissionDate, whole, 'Tek seferlik tahmini komisyon.')] : [];
  if (!start || !maturity) return [];
  const step = period === 'yillik' ? MONTHS_IN_YEAR : 1;
  const charges: Charge[] = [];
  for (let months = 0; ; months += step) {
    const dueDate = addMonthsClamped(start, months);
    if (dueDate >= maturity || monthOf(dueDate) > endMonth) return charges;
    const days = daysBetween(dueDate, maturity) ?? 0;
    charges.push(
      period === 'yillik' && dayBasis && days < dayBasis
        ? charge(
            dueDate,
            whole.times(days).dividedBy(dayBasis),
            `Vadeye kalan ${days} gün için tahmini komisyon.`,
          )
        : charge(dueDate, whole, 'Dönem başında alınan tahmini komisyon.'),
    );
  }
}

function estimate(
  product: EngineProduct,
  input: FinancingCostInput,
  allPayments: readonly ProductPayment[],
  flag: (code: IssueCode, text: string) => void,
) {
  const { maturityDate: maturity } = product;
  // A plan's instalments already hold their interest.
  const byPlan = isInstallmentProduct(product);
  const payments = byPlan ? [] : countedPayments(product, allPayments);
  const owed = byPlan ? productPrincipal(product).value : remainingOfProduct(product, payments);
  if (payments.length && owed?.isZero()) return [];
  const error = costsError(byPlan ? { ...product, interestRate: null } : product);
  if (error) {
    flag('maliyet_kosulu_gecersiz', error);
    return [];
  }
  const terms = parseCosts(product);
  const { rate, commissionKind, commissionValue } = terms;
  const principal = productPrincipal(product).value;
  const bearsInterest = !byPlan && rate?.greaterThan(0);
  const cash = riskTypeOf(product) !== 'gayrinakdi';
  if (cash && !byPlan && !rate) flag('faiz_orani_eksik', 'Faiz oranı girilmediği için faiz tahmin edilmedi.');
  if (!cash && !commissionValue)
    flag('komisyon_eksik', 'Komisyon oranı veya tutarı girilmediği için komisyon tahmin edilmedi.');
  if (!principal && (bearsInterest || commissionKind === 'oran'))
    flag(
      'maliyet_tutari_eksik',
      'Güncel risk ve kullanılan tutar girilmediği için faiz ve oransal komisyon tahmin edilmedi.',
    );
  if (bearsInterest && expiredRisk(product, input.asOf))
    flag('gecikme_faizi_yok', 'Vadesi geçmiş; vadeden sonraki günler için faiz tahmin edilmez.');

  const commission =
    commissionKind === 'oran'
      ? commissionValue && owed?.times(commissionValue).dividedBy(HUNDRED)
      : commissionValue;
  return [
    ...(bearsInterest && principal ? interestCharges({ principal, payments }, terms, maturity, input) : []),
    ...(commission ? commissionCharges(commission, terms, maturity, input.endMonth) : []),
  ];
}

export function financingCostReport(input: FinancingCostInput): {
  entries: FinancingCostEntry[];
  issues: Issue[];
} {
  const { startMonth, endMonth, labeler = PLAIN_LABELER } = input;
  const issues: Issue[] = [];
  const paymentsOf = Map.groupBy(input.payments ?? [], (payment) => payment.productId);
  const entries = scopedActiveProducts(input)
    .filter(({ maturityDate }) => !maturityDate || monthOf(maturityDate) >= startMonth)
    .flatMap((product) => {
      const { id: productId, bankId, companyId, currency } = product;
      const flag = (code: IssueCode, text: string) => {
        const about = { subjectId: productId, companyId, bankId, sources: [productSource(product, labeler)] };
        issues.push(issue(code, 'uyari', `${productLabel(product, labeler)}: ${text}`, about));
      };
      return estimate(product, input, paymentsOf.get(productId) ?? [], flag).map(
        (charge): FinancingCostEntry => {
          const amount = toMoney(charge.amount);
          const figure = estimated(amount, [productSource(product, labeler, amount)], charge.note, 'para');
          return {
            ...charge,
            productId,
            bankId,
            companyId,
            currency,
            month: monthOf(charge.dueDate),
            amount,
            figure,
          };
        },
      );
    })
    .filter(({ month, amount }) => month >= startMonth && month <= endMonth && amount.greaterThan(0));
  return { entries, issues };
}
