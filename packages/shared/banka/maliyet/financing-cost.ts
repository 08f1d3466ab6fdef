// The interest and commission that the products' terms imply, month by month. Estimates: the bank's own count rules.
import { addDays, daysBetween, localDateIso } from '../../dates/iso-date.ts';
import { addMonthsClamped, monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import { meets } from '../../dates/span.ts';
import { D, Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure } from '../../money/figure.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { formatDateTR } from '../../text/dates.ts';
import { type CostTerms, costsError, parseCosts } from '../kredi/cost-terms.ts';
import { Debt, type EarlierTerms, sinceFirstUse } from '../kredi/debt.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import {
  isExtendedWhenDue,
  isInstallmentProduct,
  productLabel,
  productSource,
  productSpan,
  riskTypeOf,
} from '../kredi/product.ts';
import {
  DBS_PRODUCT_TYPE,
  findProductType,
  isCompanyCard,
  isRevolvingProduct,
} from '../kredi/product-types.ts';
import type { EngineProduct, ProductPayment } from '../kredi/records.ts';
import { type BankScope, scopedProducts } from '../kredi/scope.ts';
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

/** As it runs up in each month, or when it is paid: most loans pay it with their principal, a revolving one each month. */
export type InterestTiming = 'ay_sonu' | 'odenince';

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
  /** Paid on the day on which the loan itself is. */
  withPrincipal?: true;
}

export interface FinancingCostInput extends BankScope {
  products: readonly EngineProduct[];
  earlierTerms: EarlierTerms;
  /** On products without a plan; what is paid back bears no more interest. */
  payments?: readonly ProductPayment[] | undefined;
  asOf: string;
  startMonth: string;
  endMonth: string;
  interestTiming?: InterestTiming | undefined;
  labeler?: Labeler | undefined;
}

type Charge = Pick<
  FinancingCostEntry,
  'category' | 'amount' | 'note' | 'paymentWindowStart' | 'withPrincipal'
> & {
  dueDate: string;
};

const earlier = (a: string, b: string | null | undefined) => (b && b < a ? b : a);
const later = (a: string, b: string) => (a > b ? a : b);

interface Period {
  from: string;
  to: string;
}

/** The days that a loan's interest covers at once when it is paid with the principal; one that was renewed paid it then. */
function termsOfLoan({ rates, endedOn }: Debt): Period[] {
  const periods: Period[] = [];
  let from = '';
  for (const [index, { start, maturity }] of rates.entries()) {
    const next = rates[index + 1]?.start;
    from ||= addDays(start, 1);
    if (!maturity || (next && next < maturity)) continue;
    periods.push({ from, to: earlier(maturity, endedOn) });
    from = '';
  }
  return periods;
}

function monthsOfLoan(
  product: EngineProduct,
  { rates, endedOn }: Debt,
  { startMonth, endMonth }: FinancingCostInput,
): Period[] {
  const [first, last] = [rates[0], rates.at(-1)];
  if (!first || !last) return [];
  // A revolving loan of which nothing is drawn just now still pays the month's interest at its end.
  const isOpen = isRevolvingProduct(product) && product.status === 'aktif';
  const end = earlier(last.maturity ?? monthEnd(endMonth), isOpen ? null : endedOn);
  return monthRange(startMonth, endMonth).map((month) => ({
    from: later(`${month}-01`, addDays(first.start, 1)),
    to: earlier(monthEnd(month), end),
  }));
}

const basisOf = ({ ratePeriod, dayBasis }: CostTerms) =>
  ratePeriod === 'aylik' ? DAYS_OF_MONTHLY_RATE : dayBasis;

/** Simple interest for the days after the start, up to and with the maturity. */
function interestCharges(product: EngineProduct, debt: Debt, input: FinancingCostInput): Charge[] {
  const atOnce = input.interestTiming === 'odenince' && !isRevolvingProduct(product);
  const end = product.maturityDate && earlier(product.maturityDate, debt.endedOn);
  return (atOnce ? termsOfLoan(debt) : monthsOfLoan(product, debt, input))
    .filter(({ from, to }) => from <= to)
    .map(({ from, to }): Charge => {
      const parts = debt.rates.flatMap(({ start, terms }, index) => {
        const basis = basisOf(terms);
        const [first, last] = [later(from, addDays(start, 1)), earlier(to, debt.rates[index + 1]?.start)];
        if (!basis || !terms.rate || first > last) return [];
        return {
          basis,
          amount: debt.owedDays(first, last).times(terms.rate).dividedBy(HUNDRED.times(basis)),
        };
      });
      const days = (daysBetween(from, to) ?? 0) + 1;
      const bases = [...new Set(parts.map(({ basis }) => basis))].join(' ve ');
      return {
        category: 'interest',
        amount: Decimal.sum(ZERO, ...parts.map(({ amount }) => amount)),
        // It is still to be paid with what is overdue.
        dueDate: atOnce && !debt.endedOn && to === product.maturityDate ? later(to, input.asOf) : to,
        paymentWindowStart: from,
        ...(atOnce && to === end && { withPrincipal: true }),
        note: `${formatDateTR(from)}–${formatDateTR(to)} arası ${days} gün için tahmini basit faiz (${bases} gün esası); vergi dahil değildir.`,
      };
    });
}

/**
 * A commission falls on its date or at each period's start, until the maturity or, without one, until the product is
 * closed; a last year that the maturity cuts short counts by its days.
 */
function commissionCharges(debt: Debt, endMonth: string): Charge[] {
  const isOver = (date: string) => debt.endedOn !== null && date >= debt.endedOn;
  return debt.commissions.flatMap(({ from, maturity, terms }, index) => {
    const { commissionKind, commissionValue, commissionPeriod: period, commissionDate, dayBasis } = terms;
    const charge = (dueDate: string, note: string, share = ONE): Charge[] => {
      const owed = commissionKind === 'oran' ? debt.owedAfter(dueDate) : HUNDRED;
      const amount = commissionValue && owed?.times(commissionValue).dividedBy(HUNDRED).times(share);
      return amount ? [{ category: 'commission', amount, dueDate, note }] : [];
    };
    const next = debt.commissions[index + 1];
    if (period === 'tek_sefer')
      return commissionDate &&
        commissionDate !== next?.terms.commissionDate &&
        !(debt.endedOn && commissionDate > debt.endedOn)
        ? charge(commissionDate, 'Tek seferlik tahmini komisyon.')
        : [];
    // Months go on as they began; a year begins anew with each extension.
    const start = period === 'yillik' ? from : terms.commissionStart;
    if (!start) return [];
    const charges: Charge[] = [];
    for (let months = 0; ; months += period === 'yillik' ? MONTHS_IN_YEAR : 1) {
      const dueDate = addMonthsClamped(start, months);
      if (maturity && dueDate >= maturity) return charges;
      if ((next?.from && dueDate >= next.from) || isOver(dueDate) || monthOf(dueDate) > endMonth)
        return charges;
      if (from && dueDate < from) continue;
      const days = maturity ? (daysBetween(dueDate, maturity) ?? 0) : Number.POSITIVE_INFINITY;
      charges.push(
        ...(period === 'yillik' && dayBasis && days < dayBasis
          ? charge(dueDate, `Vadeye kalan ${days} gün için tahmini komisyon.`, D(days).dividedBy(dayBasis))
          : charge(dueDate, 'Dönem başında alınan tahmini komisyon.')),
      );
    }
  });
}

function estimate(
  product: EngineProduct,
  input: FinancingCostInput,
  payments: readonly ProductPayment[],
  flag: (code: IssueCode, text: string) => void,
) {
  // A plan's instalments already hold their interest.
  const byPlan = isInstallmentProduct(product);
  const debt = new Debt(product, input.earlierTerms, payments);
  if (debt.endedOn && monthOf(debt.endedOn) < input.startMonth) return [];
  const error = costsError(byPlan ? { ...product, interestRate: null } : product);
  if (error) {
    flag('maliyet_kosulu_gecersiz', error);
    return [];
  }
  const terms = parseCosts(product);
  const { rate, commissionKind, commissionValue } = terms;
  const bearsInterest = !byPlan && rate?.greaterThan(0);
  const cash = riskTypeOf(product) !== 'gayrinakdi';
  if (cash && !byPlan && !rate && !isCompanyCard(product))
    flag('faiz_orani_eksik', 'Faiz oranı girilmediği için faiz tahmin edilmedi.');
  // An invoice that the bank pays for its buyer has no commission of its own.
  const isInvoice = findProductType(product.productType)?.name === DBS_PRODUCT_TYPE.value;
  if (!cash && !commissionValue && !isInvoice)
    flag('komisyon_eksik', 'Komisyon oranı veya tutarı girilmediği için komisyon tahmin edilmedi.');
  if (!debt.levels && (bearsInterest || commissionKind === 'oran'))
    flag(
      'maliyet_tutari_eksik',
      'Güncel risk ve kullanılan tutar girilmediği için faiz ve oransal komisyon tahmin edilmedi.',
    );
  if (bearsInterest && !debt.endedOn && expiredRisk(product, input.asOf))
    flag('gecikme_faizi_yok', 'Vadesi geçmiş; vadeden sonraki günler için faiz tahmin edilmez.');
  return [
    ...(bearsInterest ? interestCharges(product, debt, input) : []),
    ...commissionCharges(debt, input.endMonth),
  ];
}

/** A plan that was only entered later changes nothing. */
function beforePlan(
  product: EngineProduct,
  earlierTerms: EarlierTerms,
): { loan: EngineProduct; terms: readonly EngineProduct[] }[] {
  const versions = [...(earlierTerms.get(product.id) ?? []), product];
  const index = versions.findLastIndex((version) => !isInstallmentProduct(version));
  const [before, after] = [versions[index], versions[index + 1]];
  if (!before || !after?.updatedAt || product.status === 'arsiv' || !isExtendedWhenDue(before, after))
    return [];
  const changedOn = localDateIso(new Date(after.updatedAt));
  const isNewStart = (after.interestStartDate ?? '') > (before.interestStartDate ?? '');
  const closedFrom = earlier(changedOn, isNewStart ? after.interestStartDate : null);
  return [{ loan: { ...before, status: 'kapali', closedFrom }, terms: versions.slice(0, index) }];
}

/** Those that were turned into instalments when they were due, as they were until then: their plans don't hold the interest of the first term. */
export function untilTheirPlans(products: readonly EngineProduct[], earlierTerms: EarlierTerms) {
  const turned = products
    .filter(isInstallmentProduct)
    .flatMap((product) => beforePlan(product, earlierTerms));
  return {
    products: turned.map(({ loan }) => loan),
    earlierTerms: new Map(turned.map(({ loan, terms }) => [loan.id, terms])),
  };
}

interface FinancingCosts {
  entries: FinancingCostEntry[];
  issues: Issue[];
}

export function financingCostReport(input: FinancingCostInput): FinancingCosts {
  const { entries, issues } = costsOf(input);
  const turned = untilTheirPlans(input.products, input.earlierTerms);
  if (!turned.products.length) return { entries, issues };
  const until = costsOf({ ...input, ...turned });
  return {
    entries: [...entries, ...until.entries.filter(({ category }) => category === 'interest')],
    issues,
  };
}

function costsOf(input: FinancingCostInput): FinancingCosts {
  const { startMonth, endMonth, labeler = PLAIN_LABELER } = input;
  const issues: Issue[] = [];
  const paymentsOf = Map.groupBy(input.payments ?? [], (payment) => payment.productId);
  // The day on which a loan was closed still bears interest.
  const window = { from: addDays(`${startMonth}-01`, -1), to: monthEnd(endMonth) };
  const entries = scopedProducts(input)
    // One that is still to be used costs nothing yet; one that was closed since did.
    .filter((product) => {
      const held = sinceFirstUse(product, input.earlierTerms);
      return meets(productSpan(held), window) && (held.usedDate ?? '') <= input.asOf;
    })
    .filter(
      ({ maturityDate, cashNoncash }) =>
        !maturityDate ||
        monthOf(maturityDate) >= startMonth ||
        (input.interestTiming === 'odenince' && cashNoncash !== 'gayrinakdi'),
    )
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
