// Without a gross wage its parts are the cost: the net one, what was withheld from it and the premiums of both sides (GVK md. 40/1-2).
// Of a gross wage 85 % are left before its taxes, and the premiums are legal shares of it: so they prove what a list has.
import { cellText } from '../../../../sheets/sheet.ts';
import { reliefsIn } from './employers-part.ts';
import { earnedIn } from './gross-wage.ts';
import { areSame, type Payroll, sumsOf } from './payroll-list.ts';
import { ABOVE_EMPLOYERS, grossOf, LEAST_OF_NET, MOST_OF_NET, type ProvenWage } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import {
  COST,
  EARNED,
  EMPLOYERS,
  GROSS_WAGE,
  INCOME_TAX,
  NET_WAGE,
  NO_PART,
  OF_STAMP,
  OF_WORKER,
  PREMIUM,
} from './words.ts';

/** A net wage and what stands beside it. */
export interface NetWage {
  column: number;
  /** Also what was paid of it, and how. */
  nets: readonly number[];
  /** Income tax and stamp duty; none where no worker is named: they may be the owner's. */
  taxes: readonly number[];
  premiums: readonly number[];
}

/** A net wage with its taxes and the premiums of both sides comes to so many times itself. */
const COST_OF_NET = [1.3, 2.5] as const;

const premiumsIn = ({ amounts, is }: Payroll): readonly number[] =>
  amounts.filter((column) => is(column, PREMIUM, EMPLOYERS) && !is(column, COST, /\bmatrah/));

/**
 * Whether a column beside people's names has what was left of their wages, as the premiums for them prove: of the fees for
 * patients, who come on many days, the state pays other parts.
 */
function areLeftOfWages(payroll: Payroll, wage: number): boolean {
  const { texts, below, people, is, valuesIn } = payroll;
  const premiums = premiumsIn(payroll);
  const areEmployers = premiums.every((column) => is(column, EMPLOYERS));
  const day = texts.findIndex((text) => /\btarih/.test(text));
  const days = new Set(below.map((row) => cellText(row[day] ?? null)));
  if (!people.length || !premiums.length || (premiums.length > 1 && !areEmployers) || days.size > 1)
    return false;
  const paid = sumsOf(payroll, premiums);
  return (
    paid.some(Boolean) &&
    valuesIn(wage).every((value, row) => {
      const premium = paid[row] ?? 0;
      const part = premium / value;
      if (!part) return true;
      return areEmployers
        ? part > ABOVE_EMPLOYERS || grossOf(value, premium) !== null
        : part >= LEAST_OF_NET && part <= MOST_OF_NET;
    })
  );
}

/** Whether a cost has the wage with premiums and taxes beside it, to the kuruş in each row. */
function isWithinCost(payroll: Payroll, wage: number): boolean {
  const { people, amounts, is, valuesIn } = payroll;
  const beside = amounts.filter((column) => is(column, PREMIUM, INCOME_TAX, OF_STAMP));
  const sums = subsetsOf(beside).filter((some) => some.some((column) => is(column, PREMIUM)));
  return (
    people.length > 0 &&
    is(wage, EARNED) &&
    amounts.some(
      (cost) =>
        is(cost, COST) && sums.some((some) => areSame(valuesIn(cost), sumsOf(payroll, [wage, ...some]))),
    )
  );
}

/** The net wage of a payroll without a gross one. */
export function netWageIn(payroll: Payroll): NetWage | null {
  const { texts, amounts, people, isOfStaff, is, valuesIn } = payroll;
  const told = amounts.filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX, PREMIUM, COST));
  const premiums = premiumsIn(payroll);
  const proven = told.length
    ? told
    : amounts.filter((column) => areLeftOfWages(payroll, column) || isWithinCost(payroll, column));
  const earned = told.length ? told : proven.filter((column) => is(column, EARNED));
  // Beside his employer's share the only other amount is a worker's wage, whatever it is called.
  const [only, another] = amounts.filter((column) => !premiums.includes(column));
  const isAlone = only !== undefined && another === undefined && premiums.every((one) => is(one, EMPLOYERS));
  const named = earned.length || !isAlone ? earned : proven.filter((column) => column === only);
  // Overtime may stand beside it, and their sum behind them.
  const sums = named.map((column) => earnedIn(payroll, column));
  const nets = [
    ...new Set([...named, ...sums.filter((sum, at) => !isCostOfNet(payroll, sum, named[at] ?? sum))]),
  ];
  const isAbove = (column: number, other: number) =>
    valuesIn(other).every((value, row) => value <= (valuesIn(column)[row] ?? 0));
  const column = nets.findLast((one) => nets.every((other) => isAbove(one, other)));
  if (column === undefined) return null;
  // Of a patient's fee the state may have paid a part.
  const areWages =
    nets.some((one) => is(one, /\bmaas/)) ||
    (people.length > 0 && amounts.some((one) => is(one, COST))) ||
    (isOfStaff && (texts.some((text) => OF_WORKER.test(text)) || areLeftOfWages(payroll, column)));
  if (!areWages) return null;
  const taxes = people.length
    ? amounts.filter((one) => is(one, INCOME_TAX, OF_STAMP) && !is(one, NO_PART, PREMIUM))
    : [];
  return { column, nets, taxes, premiums };
}

interface WholeCost {
  column: number;
  /** What it has in it beside the net wage, as far as that is proven. */
  parts: readonly number[];
}

const isCostOfNet = ({ valuesIn }: Payroll, cost: number, net: number): boolean =>
  valuesIn(cost).every((value, row) => {
    const times = value / (valuesIn(net)[row] || 1);
    return !value || (times >= COST_OF_NET[0] && times <= COST_OF_NET[1]);
  });

/** The column that has all that a worker costs: his net wage with others beside it, and as much above it as the law has it. */
export function costBesideNet(payroll: Payroll, wage: NetWage): WholeCost | null {
  const { column: net, nets } = wage;
  const { amounts, people, is, valuesIn } = payroll;
  const known = [...nets, ...sumsOfPaid(payroll, wage)];
  const others = amounts.filter((column) => !known.includes(column));
  const isLikely = (one: number) => isCostOfNet(payroll, one, net);
  for (const column of people.length ? others.filter((one) => is(one, COST) || isLikely(one)) : []) {
    const parts = subsetsOf(others.filter((one) => one !== column)).find(
      (some) => some.length > 0 && areSame(valuesIn(column), sumsOf(payroll, [net, ...some])),
    );
    if (parts || (is(column, COST) && isLikely(column))) return { column, parts: parts ?? [] };
  }
  return null;
}

/** A total that has the net wage and its employer's shares lacks what was withheld. */
export function sumsOfPaid(payroll: Payroll, { column: net, premiums }: NetWage): readonly number[] {
  const { amounts, is, valuesIn } = payroll;
  const shares = subsetsOf(premiums.filter((one) => is(one, EMPLOYERS))).filter((some) => some.length > 0);
  return amounts.filter((column) =>
    shares.some((some) => areSame(valuesIn(column), sumsOf(payroll, [net, ...some]))),
  );
}

/** Whether another column may have more than the wage in it. */
export const mayHaveMore = (payroll: Payroll, wage: NetWage): boolean => {
  const known = [...wage.nets, ...sumsOfPaid(payroll, wage)];
  return payroll.amounts.some(
    (one) => !known.includes(one) && payroll.is(one, GROSS_WAGE, EARNED, COST, /^(?:genel )?toplam\b/),
  );
};

/** What was transferred of the premiums: "SGK toplamı" has both shares, and a premium what the state pays of it. */
export function transferredOf(
  payroll: Payroll,
  { premiums }: NetWage,
): { whole: number | undefined; parts: readonly number[] } {
  const all = [...new Set([...premiums, ...reliefsIn(payroll)])];
  const whole = premiums.find((column) => {
    const others = all.filter((one) => one !== column);
    return others.length > 0 && areSame(payroll.valuesIn(column), sumsOf(payroll, others));
  });
  return { whole, parts: premiums.filter((column) => column !== whole) };
}

/** What each wage was before its premiums and taxes; null where the premiums beside it don't prove it. */
export function grossOfNet(payroll: Payroll, wage: NetWage): readonly (ProvenWage | null)[] {
  const left = sumsOf(payroll, [wage.column, ...wage.taxes]);
  const paid = sumsOf(payroll, transferredOf(payroll, wage).parts);
  return left.map((value, row) => grossOf(value, paid[row] ?? 0));
}
