// A payroll's gross wage: less what was kept back it is the net one, and what its employer pays is a legal share of it. A total may
// have it with overtime, or these stand beside each other.
import { paidWageIn } from './paid-wages.ts';
import { areSame, type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { areEmployersShares, areSharesOf, isPartOf, LEFT_OF_GROSS, ROUNDED } from './premium-rates.ts';
import { MOST_PARTS, subsetsOf } from './subsets.ts';
import {
  AGREED_WAGE,
  BESIDE_WAGE,
  COST,
  COUNTED,
  EARNED,
  EMPLOYERS,
  EXEMPT,
  GROSS_WAGE,
  INCOME_TAX,
  isOfInsured,
  LOWERS_PREMIUM,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  OF_STAMP,
  OF_WAGE,
  PAID_OF_NET,
  PREMIUM,
  SEVERANCE,
  TOTAL,
} from './words.ts';

const MOST_BESIDES = 3;

export interface KeptBack {
  gross: number;
  net: number;
  parts: readonly number[];
  /** Paid beside the gross wage. */
  besides: readonly number[];
}

const BESIDE_NO_WAGE = [OF_EMPLOYER, PAID_OF_NET, LOWERS_PREMIUM, NET_WAGE, COST, PREMIUM, COUNTED];

/** Compensation for a dismissal, overtime or journeys may come on top of the gross wage. */
const maybeBesides = ({ amounts, is, valuesIn }: Payroll): readonly number[] =>
  amounts.filter((column) => !is(column, ...OF_WAGE, ...BESIDE_NO_WAGE) && valuesIn(column).some(Boolean));

/** Another wage with overtime or bonuses beside it, where a gross wage is their sum; none where it isn't. */
function partsOfWage(payroll: Payroll, gross: number, wages: readonly number[]): readonly number[] {
  const { valuesIn } = payroll;
  const more = maybeBesides(payroll).filter((column) => !wages.includes(column));
  const sums = wages.flatMap((wage) =>
    wage === gross ? [] : subsetsOf(more.slice(0, MOST_BESIDES)).map((some) => [wage, ...some]),
  );
  return sums.find((some) => some.length > 1 && areSame(valuesIn(gross), sumsOf(payroll, some))) ?? [];
}

/** The gross wage and what was kept back of it, where that leaves the net one in every row. */
export function keptBack(payroll: Payroll): KeptBack | null {
  const { amounts, is, valuesIn } = payroll;
  const are = (...names: RegExp[]) => amounts.filter((column) => is(column, ...names));
  const named = [...are(GROSS_WAGE), ...are(EARNED)];
  // What makes another gross wage with a monthly one was earned, and not kept back.
  const earned = named.flatMap((wage) => partsOfWage(payroll, wage, named));
  const own = named.filter((wage) => !earned.includes(wage));
  const wages = [...new Set([...own.map((wage) => earnedIn(payroll, wage)), ...own])];
  const nets = are(NET_WAGE).filter((column) => !is(column, INCOME_TAX));
  const noParts = [...wages, ...nets, ...are(EMPLOYERS, COST, NO_PART)];
  const all = amounts
    .filter((column) => ![...noParts, ...earned].includes(column) && valuesIn(column).some(Boolean))
    .slice(0, MOST_PARTS);
  // An advance is paid of a net wage, too.
  const taxes = all.filter((column) => is(column, INCOME_TAX));
  const ofEmployer = taxes.length ? taxes : are(OF_EMPLOYER);
  const others = maybeBesides(payroll).filter((column) => all.includes(column));
  for (const besides of subsetsOf(others.slice(0, MOST_BESIDES))) {
    const parts = all.filter((column) => !besides.includes(column));
    const pairs = wages.flatMap((gross) =>
      nets.map((net) => {
        const paid = [gross, ...besides];
        const left = valuesIn(net);
        const kept = left.map(
          (value, row) => paid.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0) - value,
        );
        return { gross, net, kept };
      }),
    );
    const signed = parts.map((column) =>
      valuesIn(column).map((value) => (is(column, EXEMPT) ? -Math.abs(value) : value)),
    );
    for (let chosen = 2 ** parts.length - 1; chosen > 0; chosen -= 1) {
      const isChosen = (_: unknown, at: number) => Math.floor(chosen / 2 ** at) % 2 === 1;
      const some = parts.filter(isChosen);
      if (!some.some((column) => ofEmployer.includes(column))) continue;
      const values = signed.filter(isChosen);
      const found = pairs.find(({ kept }) =>
        kept.every((value, row) => {
          const sum = values.reduce((all, one) => all + (one[row] ?? 0), 0);
          return Math.abs(value - sum) <= ROUNDED;
        }),
      );
      if (found) return { gross: found.gross, net: found.net, parts: some, besides };
    }
  }
  return null;
}

/** The column that has a gross wage and some of those beside it added up, where these are what `isFit` says. */
export function totalOf(
  { amounts, is, valuesIn }: Payroll,
  gross: number,
  isFit: (total: number, parts: readonly number[]) => boolean,
): number | undefined {
  const others = amounts.filter((column) => column !== gross);
  const isSum = (total: number) =>
    others.some((_, from) => {
      const sums = [...valuesIn(gross)];
      return others.slice(from).some((column, length, run) => {
        if (column === total) return false;
        const isLess = is(column, LOWERS_PREMIUM);
        for (const [row, value] of valuesIn(column).entries())
          sums[row] = (sums[row] ?? 0) + (isLess ? -Math.abs(value) : value);
        return (
          valuesIn(total).every((value, row) => value === sums[row]) && isFit(total, run.slice(0, length + 1))
        );
      });
    });
  return others.find((column) => is(column, COST, TOTAL) && isSum(column));
}

/** Overtime, travel and meals are a part of the gross wage where a total has them with it (GVK md. 61). */
export function earnedIn(payroll: Payroll, gross: number): number {
  const { people, is } = payroll;
  // In a month's row other costs may stand beside the wages.
  const isPaidBeside = (total: number, parts: readonly number[]) =>
    people.length > 0 &&
    !is(total, COST) &&
    !parts.some((column) => is(column, ...OF_WAGE, OF_EMPLOYER, NET_WAGE, LOWERS_PREMIUM));
  return totalOf(payroll, gross, isPaidBeside) ?? gross;
}

export interface GrossWage {
  column: number;
  /** Paid beside it. */
  besides: readonly number[];
  kept: KeptBack | null;
  /** What premiums are paid for. */
  insured: Kurus;
}

/** What premiums are paid for: meals and journeys within a wage may be free of them, as the legal shares of another column prove. */
function insuredIn(payroll: Payroll, paid: readonly number[]): Kurus {
  const { amounts, is, valuesIn } = payroll;
  const whole = sumsOf(payroll, paid);
  const premiums = amounts.filter(
    (column) => is(column, PREMIUM, EMPLOYERS, /\bisci\b/) && !is(column, COST, LOWERS_PREMIUM),
  );
  const areInsured = (wages: Kurus) => premiums.some((column) => areSharesOf(valuesIn(column), wages));
  const own = amounts.find(
    (column) =>
      !premiums.includes(column) &&
      !is(column, NET_WAGE, COST) &&
      valuesIn(column).every((value, row) => value <= (whole[row] ?? 0)) &&
      areInsured(valuesIn(column)),
  );
  if (areInsured(whole)) return whole;
  const left =
    own ?? amounts.find((column) => !premiums.includes(column) && isInsuredByNet(payroll, whole, column));
  return left === undefined ? whole : valuesIn(left);
}

/** Whether a net wage is what premiums leave of a column, with all that stands beside that in the whole wage. */
function isInsuredByNet({ amounts, is, valuesIn }: Payroll, whole: Kurus, column: number): boolean {
  if (!is(column, GROSS_WAGE, EARNED)) return false;
  const wages = valuesIn(column);
  const taxes = amounts.filter((one) => is(one, INCOME_TAX, OF_STAMP) && !is(one, NO_PART, EXEMPT));
  return amounts
    .filter((net) => is(net, NET_WAGE) && !is(net, INCOME_TAX))
    .some((net) =>
      wages.some((wage, row) => {
        const free = (whole[row] ?? 0) - wage;
        const left = [net, ...taxes].reduce((sum, one) => sum + (valuesIn(one)[row] ?? 0), 0);
        return free > 0 && isPartOf(left - free, wage, [LEFT_OF_GROSS[0]]);
      }),
    );
}

/**
 * What was paid beside the insured wage and free of premiums, as meals are, where the list has no column for all that was kept back:
 * the net wage is more than could be left of the other alone, or the cost has just that more.
 */
function paidFree(payroll: Payroll, gross: number, insured: Kurus): readonly number[] {
  const { amounts, people, isOfStaff, is, valuesIn } = payroll;
  const wages = valuesIn(gross);
  if (!isOfStaff || !people.length || !areSame(wages, insured)) return [];
  const others = maybeBesides(payroll).filter(
    (column) =>
      column !== gross &&
      !is(column, GROSS_WAGE, EARNED, AGREED_WAGE, TOTAL) &&
      !amounts.some((wage) => areSame(wages, sumsOf(payroll, [wage, column]))),
  );
  const nets = amounts.filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX));
  const isExempt = amounts.some((column) => is(column, EXEMPT));
  const taxes = isExempt
    ? []
    : amounts.filter((column) => is(column, INCOME_TAX, OF_STAMP) && !is(column, NO_PART));
  const isLeft = (net: number, free: Kurus) =>
    sumsOf(payroll, [net, ...taxes]).every((value, row) => {
      const rest = value - (free[row] ?? 0);
      return rest > 0 && rest <= (insured[row] ?? 0) * LEFT_OF_GROSS[0] + ROUNDED;
    });
  const isCost = (cost: number, free: Kurus) =>
    areEmployersShares(
      valuesIn(cost).map((value, row) => value - (wages[row] ?? 0) - (free[row] ?? 0)),
      insured,
    );
  const nothing = wages.map(() => 0);
  const proofs = [
    ...amounts.filter((column) => is(column, COST)).map((cost) => (free: Kurus) => isCost(cost, free)),
    ...nets.map((net) => (free: Kurus) => isLeft(net, free)),
    // Or a column has all that was kept back.
    ...nets.map(
      (net) => (free: Kurus) =>
        amounts.some((kept) =>
          valuesIn(kept).every(
            (value, row) =>
              value > 0 &&
              value < (wages[row] ?? 0) &&
              value + (valuesIn(net)[row] ?? 0) === (wages[row] ?? 0) + (free[row] ?? 0),
          ),
        ),
    ),
  ].filter((isProven) => !isProven(nothing));
  return (
    subsetsOf(others.slice(0, MOST_BESIDES)).find(
      (some) => some.length > 0 && proofs.some((isProven) => isProven(sumsOf(payroll, some))),
    ) ?? []
  );
}

/** The gross wage of a payroll; null where no column has it. */
export function grossWageIn(payroll: Payroll): GrossWage | null {
  const { texts, amounts, isOfStaff, is, valuesIn } = payroll;
  // What was kept back isn't what the law keeps of a gross wage.
  if (paidWageIn(payroll)) return null;
  const kept = isOfStaff ? keptBack(payroll) : null;
  if (kept) {
    const { gross, besides } = kept;
    return { column: gross, besides, kept, insured: insuredIn(payroll, [gross]) };
  }
  const ofEmployer = amounts.filter((column) => is(column, EMPLOYERS) && !is(column, COST));
  const parts = ofEmployer.filter((column) => !is(column, NO_PART));
  const shares = parts.length ? parts : ofEmployer;
  const isProven = (columns: readonly number[]) =>
    areEmployersShares(sumsOf(payroll, shares), sumsOf(payroll, columns));
  const wages = [
    ...new Set([GROSS_WAGE, EARNED].flatMap((name) => amounts.filter((column) => is(column, name)))),
  ].toSorted((a, b) => Number(is(a, AGREED_WAGE)) - Number(is(b, AGREED_WAGE)));
  const earned = isOfStaff ? earnedBesideNet(payroll, wages, (wage) => isProven([wage])) : undefined;
  // A month's whole wage may be called gross, too.
  const ranked = earned === undefined ? wages : [...new Set([earned, ...wages])];
  for (const wage of ranked) {
    const column = earnedIn(payroll, wage);
    // Of overtime premiums are paid, too.
    const others = maybeBesides(payroll).filter((one) => one !== column && !wages.includes(one));
    const proven = subsetsOf(others.slice(0, MOST_BESIDES)).find((some) => isProven([column, ...some]));
    // The state's list has a month's bonus beside its wage.
    const bonuses = isOfInsured(texts) ? others.filter((one) => is(one, BESIDE_WAGE)) : [];
    const besides = proven ?? (bonuses.length ? bonuses : undefined);
    if (besides || is(wage, GROSS_WAGE) || wage === earned || isProven([wage])) {
      const insured = insuredIn(payroll, [column, ...(besides ?? [])]);
      const free = besides?.length ? [] : paidFree(payroll, column, insured);
      return { column, besides: besides?.length ? besides : free, kept, insured };
    }
    const free = paidFree(payroll, wage, valuesIn(wage));
    if (free.length) return { column: wage, besides: free, kept, insured: valuesIn(wage) };
  }
  return null;
}

/** The wage of which a net one is left: exactly, where no tax was withheld; and of several the whole one. */
function earnedBesideNet(
  payroll: Payroll,
  wages: readonly number[],
  isInsured: (wage: number) => boolean,
): number | undefined {
  const { amounts, is, valuesIn } = payroll;
  const nets = amounts.filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX));
  const [most, least] = LEFT_OF_GROSS;
  const found = wages.flatMap((wage) =>
    nets.flatMap((net) => {
      const lefts = valuesIn(net);
      const isLeft = valuesIn(wage).every((value, row) => {
        const left = lefts[row] ?? 0;
        return left >= value * least - ROUNDED && left <= value * most + ROUNDED;
      });
      const untaxed = valuesIn(wage).filter((value, row) => isPartOf(lefts[row] ?? 0, value, [most])).length;
      const isKeptTold = amounts.some((kept) => areSame(valuesIn(wage), sumsOf(payroll, [net, kept])));
      return isLeft
        ? [{ wage, isKeptTold, untaxed, sum: valuesIn(wage).reduce((sum, value) => sum + value, 0) }]
        : [];
    }),
  );
  const rankOf = ({ wage, isKeptTold, untaxed }: (typeof found)[number]) =>
    // A month's whole wage was agreed upon, and less may have been earned.
    [isInsured(wage), isKeptTold, untaxed, !is(wage, AGREED_WAGE)].map(Number);
  const earned = found.toSorted((a, b) => {
    const [own, other] = [rankOf(a), rankOf(b)];
    const at = own.findIndex((rank, place) => rank !== other[place]);
    return at < 0 ? b.sum - a.sum : (other[at] ?? 0) - (own[at] ?? 0);
  })[0]?.wage;
  // What was paid beside a wage may be missing in it.
  const more = maybeBesides(payroll).filter(
    (column) => !wages.includes(column) && !is(column, SEVERANCE, AGREED_WAGE, /^kalan\b/),
  );
  const isWhole = wages.some((wage) =>
    subsetsOf(more).some(
      (some) => some.length > 0 && areSame(valuesIn(earned ?? -1), sumsOf(payroll, [wage, ...some])),
    ),
  );
  return more.length && !isWhole ? undefined : earned;
}
