// What was owed on a product day by day, and at what rate. A new risk counts from its date and a new rate from the start of
// its interest; a change that leaves the date as it was is a correction and holds for the whole time, but for a renewal.
import { addDays } from '../../dates/iso-date.ts';
import { daysHeld } from '../../dates/span.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { type CommissionTerm, commissionTerms } from './commission-terms.ts';
import { type CostTerms, parseCosts } from './cost-terms.ts';
import { isDrawnAnew, isExtended, isExtendedWhenDue, productPrincipal, validDate } from './product.ts';
import type { EngineProduct, ProductPayment } from './records.ts';
import { countedPayments, isAfterRisk } from './remaining.ts';

/** The product as it was before each change of its terms, the oldest first; by its id. */
export type EarlierTerms = ReadonlyMap<string, readonly EngineProduct[]>;

/** The product from the day on which it was first used: that of a loan that was renewed or drawn anew may be a later one. */
export function sinceFirstUse(product: EngineProduct, earlier: EarlierTerms): EngineProduct {
  const versions = [...(earlier.get(product.id) ?? []), product];
  const first = versions.find((version, index) => {
    const next = versions[index + 1];
    return !next || isExtended(version, next) || isDrawnAnew(version, next.usedDate);
  });
  return { ...product, usedDate: (first ?? product).usedDate };
}

/** What is drawn anew before it is due goes on bearing its interest. */
function withFirstUse(versions: readonly EngineProduct[]): EngineProduct[] {
  let first: string | null = null;
  return versions.map((version, index) => {
    const before = versions[index - 1];
    const goesOn = before && !isExtended(before, version) && isDrawnAnew(before, version.usedDate);
    if (before?.usedDate !== version.usedDate && !goesOn) first = version.usedDate;
    return { ...version, usedDate: first };
  });
}

interface Dated<Value> {
  /** None for the first, which holds since ever. */
  from: string | null;
  value: Value;
}

/** Of the versions in their order what held from when: one with another date than the version before begins a step of its own. */
function stepsOf(
  versions: readonly EngineProduct[],
  dateOf: (version: EngineProduct) => string | null,
  sameValue: (a: EngineProduct, b: EngineProduct) => boolean = () => false,
): Dated<EngineProduct>[] {
  const steps: Dated<EngineProduct>[] = [];
  for (const value of versions) {
    const last = steps.at(-1);
    const date = dateOf(value);
    if (!last) steps.push({ from: null, value });
    else if (!date || date === dateOf(last.value)) last.value = value;
    else if (sameValue(value, last.value)) Object.assign(last, { value, from: last.from && date });
    else {
      while (steps.length > 1 && (steps.at(-1)?.from ?? '') >= date) steps.pop();
      steps.push({ from: date, value });
    }
  }
  return steps;
}

/** An amount from the day after that on which it changed: interest is counted for the days after its start. */
interface Level {
  from: string;
  amount: Decimal;
  /** Nobody said that the rest was paid: the product was closed with it. */
  isClosing?: true;
}

const SINCE_EVER = '0001-01-01';
const dayAfter = (date: string | null) => (date ? addDays(date, 1) : SINCE_EVER);

export class Debt {
  /** None when nobody has entered an amount. */
  readonly levels: readonly Level[] | null;
  /** The oldest first. */
  readonly rates: readonly { start: string; maturity: string | null; terms: CostTerms }[];
  readonly commissions: readonly CommissionTerm[];
  /** The day on which the last of it was paid, or on which the product was closed. */
  readonly endedOn: string | null;

  constructor(product: EngineProduct, earlier: EarlierTerms, payments: readonly ProductPayment[]) {
    const versions = [...(earlier.get(product.id) ?? []), product];
    this.levels = productPrincipal(product).value && levelsOf(product, versions, payments);
    const bearing = parseCosts(product).rate
      ? withFirstUse(versions).filter((version) => parseCosts(version).rate && version.interestStartDate)
      : [];
    this.rates = stepsOf(withRenewals(bearing), ({ interestStartDate }) => interestStartDate, sameTerm).map(
      ({ from, value }) => ({
        start: [from ?? value.interestStartDate ?? '', value.usedDate ?? ''].sort().at(-1) || SINCE_EVER,
        maturity: value.maturityDate,
        terms: parseCosts(value),
      }),
    );
    this.commissions = commissionTerms(versions);
    const last = this.levels?.at(-1);
    const closedFrom = product.status === 'kapali' ? product.closedFrom : null;
    this.endedOn = last?.amount.isZero() && last.from > SINCE_EVER ? addDays(last.from, -1) : closedFrom;
  }

  /** With what was paid and changed until then. */
  owedAfter(date: string): Decimal | null {
    const next = dayAfter(date);
    return this.levels?.findLast(({ from }) => from <= next)?.amount ?? null;
  }

  /** What is owed on each day, added up. */
  owedDays(from: string, to: string): Decimal {
    const levels = this.levels ?? [];
    return Decimal.sum(
      ZERO,
      ...levels.map((level, index) => {
        const next = levels[index + 1]?.from;
        const held = daysHeld({ from: level.from, to: next && addDays(next, -1) }, { from, to });
        return level.amount.times(held);
      }),
    );
  }
}

/** Whoever extends a loan often leaves the start of its interest: the old rate and term hold until the old maturity. */
function withRenewals(versions: readonly EngineProduct[]): EngineProduct[] {
  let start: string | null = null;
  return versions.map((version, index) => {
    const before = versions[index - 1];
    if (before?.interestStartDate !== version.interestStartDate) start = version.interestStartDate;
    else if (before && isRenewal(before, version)) start = before.maturityDate;
    return { ...version, interestStartDate: start };
  });
}

const isRenewal = (before: EngineProduct, after: EngineProduct): boolean =>
  isExtendedWhenDue(before, after) ||
  (isExtended(before, after) && parseCosts(before).rate?.equals(parseCosts(after).rate ?? ZERO) === false);

/** Neither another rate nor a renewal: only the start of the interest was corrected. */
const sameTerm = (a: EngineProduct, b: EngineProduct): boolean =>
  a.maturityDate === b.maturityDate &&
  a.ratePeriod === b.ratePeriod &&
  a.dayBasis === b.dayBasis &&
  parseCosts(a).rate?.equals(parseCosts(b).rate ?? ZERO) === true;

function levelsOf(
  product: EngineProduct,
  versions: readonly EngineProduct[],
  payments: readonly ProductPayment[],
): Level[] {
  const steps = stepsOf(
    versions.filter((version) => productPrincipal(version).value),
    ({ riskDate }) => validDate(riskDate),
  );
  const levels = steps.flatMap(({ from, value }, index): Level[] => {
    const next = steps[index + 1];
    // Of the payments on the day of a new risk that holds some, these were still on the old one.
    const isOfStep = (payment: ProductPayment) =>
      !next?.from ||
      payment.paidDate < next.from ||
      (payment.paidDate === next.from && !isAfterRisk(next.value, payment));
    let amount = productPrincipal(value).value ?? ZERO;
    const own = countedPayments(value, payments)
      .filter(isOfStep)
      .toSorted((a, b) => (a.paidDate < b.paidDate ? -1 : 1));
    return [
      { from: dayAfter(from), amount },
      ...own.map(({ paidDate, amountMinor }) => {
        amount = Decimal.max(amount.minus(fromMinor(amountMinor)), ZERO);
        return { from: dayAfter(paidDate), amount };
      }),
    ];
  });
  const closedFrom = product.status === 'kapali' ? product.closedFrom : null;
  if (!closedFrom) return levels;
  const end = dayAfter(closedFrom);
  return levels.at(-1)?.amount.isZero()
    ? levels
    : [...levels.filter(({ from }) => from <= end), { from: end, amount: ZERO, isClosing: true }];
}
