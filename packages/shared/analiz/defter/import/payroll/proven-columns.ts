// What a payroll's figures alone tell of its columns, whatever these are called: a worker and his employer pay legal shares of a
// gross wage, less what was kept back it is the net one, and with the employer's shares it is what the worker costs. Headings choose
// only where the figures leave several ways.
import type { Kurus, Payroll } from './payroll-list.ts';
import {
  areEmployersShares,
  arePremiumsOfBoth,
  isPartOf,
  OWN_PREMIUMS,
  PENSIONERS_OWN,
  ROUNDED,
  UNEMPLOYMENT,
} from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import {
  AGREED_WAGE,
  BESIDE_WAGE,
  COST,
  EARNED,
  EMPLOYERS,
  EXEMPT,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  OF_STAMP,
  OF_WAGE,
  PAID_OF_NET,
  PAID_TO_WORKER,
  PREMIUM,
  TOTAL,
} from './words.ts';

type Figures = Pick<Payroll, 'amounts' | 'is' | 'valuesIn'>;

/** Of a gross wage, before its exemption. */
const MOST_STAMP = 0.0076;
/** Less may be in any relation by chance. */
export const LEAST_WAGE = 1000_00;
const WHOLE_LIRA = 100;
const MOST_KEPT = 8;
const MOST_FREE = 2;
const OF_ANY_WAGE = /\b(?:ucret\w*|maas\w*|kazanc\w*|brut|aylik|hakedis\w*)\b/;

const [OLD_AGE = 0, OWN_UNEMPLOYMENT = 0] = OWN_PREMIUMS;

interface Premiums {
  own: readonly number[];
  ofEmployer: readonly number[];
}

interface Wage {
  gross: number;
  net: number | undefined;
  /** What was kept back beside the premiums. */
  kept: readonly number[];
  /** Paid with it, free of premiums and taxes. */
  free: readonly number[];
  cost: number | undefined;
}

const plus = (values: Kurus, others: Kurus): Kurus => values.map((value, row) => value + (others[row] ?? 0));
const minus = (values: Kurus, others: Kurus): Kurus => values.map((value, row) => value - (others[row] ?? 0));

/** Asks of columns whether they come to these amounts. Who writes down whole lira, or adds up workers, rounds them. */
function areSumReader({ is, valuesIn }: Figures, amounts: Kurus): (columns: readonly number[]) => boolean {
  const isWhole = amounts.every((value) => value % WHOLE_LIRA === 0);
  const tolerated = isWhole ? WHOLE_LIRA : ROUNDED + amounts.length / 2;
  return (columns) => {
    const parts = columns.map((column) => ({ values: valuesIn(column), sign: is(column, EXEMPT) ? -1 : 1 }));
    return amounts.every((amount, row) => {
      const sum = parts.reduce((all, { values, sign }) => all + sign * Math.abs(values[row] ?? 0), 0);
      return Math.abs(amount - sum) <= tolerated;
    });
  };
}

/** The place of the first name that a column has. */
function rankIn({ is }: Figures, names: readonly RegExp[], column: number): number {
  const at = names.findIndex((name) => is(column, name));
  return at < 0 ? names.length : at;
}

/** The columns that have legal shares of a wage; null without any. */
function premiumsOf({ amounts, is, valuesIn }: Figures, base: number): Premiums | null {
  const wages = valuesIn(base);
  const others = amounts.filter(
    (column) => column !== base && !is(column, LOWERS_PREMIUM) && valuesIn(column).some(Boolean),
  );
  const shareOf = (...rates: number[]) =>
    others.find((column) => valuesIn(column).every((value, row) => isPartOf(value, wages[row] ?? 0, rates)));
  // A bonus may come to a pensioner's share by chance.
  const isOfOldAge = (column: number) =>
    is(column, /\b(?:s[gs]k|sgdp|sigorta\w*|isci)\b/) ||
    valuesIn(column).some(
      (value, row) => value && isPartOf(value, wages[row] ?? 0, [OLD_AGE, OLD_AGE + OWN_UNEMPLOYMENT]),
    );
  const ofAge = shareOf(OLD_AGE, PENSIONERS_OWN);
  const old = ofAge !== undefined && isOfOldAge(ofAge) ? ofAge : undefined;
  const both = shareOf(OLD_AGE + OWN_UNEMPLOYMENT, PENSIONERS_OWN);
  const own =
    old === undefined
      ? [both !== undefined && isOfOldAge(both) ? both : undefined]
      : [old, shareOf(OWN_UNEMPLOYMENT, 0)];
  // A fifth of what a pensioner's premium leaves, his tax, is as much as an employer's lowered share.
  const ofEmployer = others.filter(
    (column) => !is(column, INCOME_TAX) && areEmployersShares(valuesIn(column), wages),
  );
  const unemployment = ofEmployer.length ? [shareOf(UNEMPLOYMENT, 0)] : [];
  const found = [own, [...ofEmployer, ...unemployment]].map((some) =>
    some.filter((column) => column !== undefined),
  );
  const [ofWorker = [], more = []] = found;
  // Or a column has those of both sides, or the wage with its employer's.
  const isProven = others.some((column) => {
    const values = valuesIn(column);
    return arePremiumsOfBoth(values, wages) || areEmployersShares(minus(values, wages), wages);
  });
  const isNamed = ofWorker.some((column) => is(column, PREMIUM));
  return ofWorker.length + more.length > 1 || isNamed || isProven
    ? { own: ofWorker, ofEmployer: more }
    : null;
}

/** What is left of a wage, and what was kept back of it: the fewest columns that make it. */
function netOf(
  figures: Figures,
  gross: number,
  premiums: Premiums,
  base: Kurus,
): Pick<Wage, 'net' | 'kept' | 'free'> {
  const { amounts, is, valuesIn } = figures;
  const taxed = valuesIn(gross).map((value, row) =>
    premiums.own.length
      ? premiums.own.reduce((left, column) => left - (valuesIn(column)[row] ?? 0), value)
      : value - Math.round((base[row] ?? 0) * (OLD_AGE + OWN_UNEMPLOYMENT)),
  );
  const others = amounts.filter(
    (column) =>
      column !== gross &&
      ![...premiums.own, ...premiums.ofEmployer].includes(column) &&
      valuesIn(column).some(Boolean),
  );
  // Before its taxes a wage is their base, and some share may be as much as others leave of a cost.
  const mayBeFree = others.filter((column) => is(column, PAID_TO_WORKER) && !is(column, PAID_OF_NET));
  const pairs = subsetsOf(mayBeFree.slice(0, MOST_FREE)).flatMap((free) =>
    others.filter((net) => !free.includes(net)).map((net) => ({ net, free })),
  );
  const ways = pairs.flatMap(({ net, free }) => {
    if (is(net, COST, EMPLOYERS, INCOME_TAX, OF_STAMP, EXEMPT, /\bmatrah/)) return [];
    const paid = free.reduce<Kurus>((values, column) => plus(values, valuesIn(column)), taxed);
    const left = minus(paid, valuesIn(net));
    if (left.some((value) => value < -WHOLE_LIRA)) return [];
    const isExempt = others.some((column) => is(column, EXEMPT));
    const within = others.filter(
      (column) =>
        column !== net &&
        !free.includes(column) &&
        (isExempt || valuesIn(column).every((value, row) => value <= (left[row] ?? 0) + WHOLE_LIRA)),
    );
    return subsetsOf(within.slice(0, MOST_KEPT))
      .filter(areSumReader(figures, left))
      .map((kept) => ({ net, kept, free }));
  });
  const names = [NET_WAGE, /^(?!.*\b(?:matrah|avans|kesinti|verg))/];
  const isNamed = ({ net }: (typeof ways)[number]) => Number(is(net, NET_WAGE));
  const sum = (column: number) => valuesIn(column).reduce((all, value) => all + value, 0);
  return (
    ways.toSorted(
      (a, b) =>
        isNamed(b) - isNamed(a) ||
        a.kept.length + a.free.length - b.kept.length - b.free.length ||
        rankIn(figures, names, a.net) - rankIn(figures, names, b.net) ||
        sum(b.net) - sum(a.net),
    )[0] ?? { net: undefined, kept: [], free: [] }
  );
}

function costOf(
  figures: Figures,
  gross: number,
  { own, ofEmployer }: Premiums,
  base: Kurus,
  free: readonly number[],
): number | undefined {
  const { amounts, valuesIn } = figures;
  const shares = subsetsOf(ofEmployer).filter((some) => some.length > 0);
  const paid = free.reduce<Kurus>((values, column) => plus(values, valuesIn(column)), valuesIn(gross));
  return amounts.find((column) => {
    const more = minus(valuesIn(column), paid);
    if ([gross, ...own, ...ofEmployer].includes(column) || !more.some((value) => value > 0)) return false;
    return shares.length ? shares.some(areSumReader(figures, more)) : areEmployersShares(more, base);
  });
}

/** The gross wage that the figures bear out best. */
function wageOf(figures: Figures): (Wage & Premiums) | null {
  const { amounts, is, valuesIn } = figures;
  const found = amounts.flatMap((base) => {
    const insured = valuesIn(base);
    const premiums = insured.some((value) => value >= LEAST_WAGE) ? premiumsOf(figures, base) : null;
    if (!premiums) return [];
    return amounts.flatMap((gross) => {
      const isAbove = valuesIn(gross).every((value, row) => value >= (insured[row] ?? 0));
      if (!isAbove || is(gross, COST) || [...premiums.own, ...premiums.ofEmployer].includes(gross)) return [];
      const { net, kept, free } = netOf(figures, gross, premiums, insured);
      const cost = costOf(figures, gross, premiums, insured, free);
      const proofs = Number(cost !== undefined) + Number(net !== undefined);
      const isProven = proofs > 0 || (gross === base && premiums.own.length > 0);
      return isProven ? [{ gross, cost, net, kept, free, proofs, ...premiums }] : [];
    });
  });
  const names = [GROSS_WAGE, EARNED, /^(?!.*\b(?:matrah\w*|pek|spek|esas)\b)/];
  const rankOf = (column: number) => rankIn(figures, names, column);
  return (
    found.toSorted(
      (a, b) => b.proofs - a.proofs || a.kept.length - b.kept.length || rankOf(a.gross) - rankOf(b.gross),
    )[0] ?? null
  );
}

/** What the columns are called by which the figures prove what they are; null where they prove nothing. */
export function provenNames(figures: Figures): ReadonlyMap<number, string> | null {
  const wage = wageOf(figures);
  if (!wage) return null;
  const { amounts, is, valuesIn } = figures;
  const { gross, net, cost, kept, free, own, ofEmployer } = wage;
  const names = new Map<number, string>();
  const name = (column: number | undefined, as: string, isKnown: (column: number) => boolean) => {
    if (column !== undefined && !isKnown(column)) names.set(column, as);
  };
  const earned = valuesIn(gross);
  name(gross, 'brut ucret', (column) => is(column, GROSS_WAGE));
  name(net, 'net ucret', (column) => is(column, NET_WAGE));
  name(cost, 'toplam maliyet', (column) => is(column, COST, TOTAL) && !is(column, GROSS_WAGE, EARNED));
  // Where no cost has them in it, "SGK" and "SGK" are told apart by what they come to.
  const ofAnybody = cost === undefined ? [PREMIUM] : [];
  for (const column of own) name(column, 'sgk isci payi', () => is(column, /\bisci\b/, ...ofAnybody));
  for (const column of ofEmployer)
    name(column, 'sgk isveren payi', () => is(column, EMPLOYERS, ...ofAnybody));
  const isStamp = (column: number) =>
    is(column, OF_STAMP) || valuesIn(column).every((value, row) => value <= (earned[row] ?? 0) * MOST_STAMP);
  const isTax = (column: number) => is(column, INCOME_TAX, /\bverg/) && !is(column, EXEMPT, OF_STAMP);
  const [tax, another] = kept.some(isTax)
    ? kept.filter(isTax)
    : kept.filter((column) => !isStamp(column) && !is(column, PAID_OF_NET, EXEMPT, BESIDE_WAGE));
  const isTold = (column: number) => !is(column, NO_PART, GROSS_WAGE, EARNED, NET_WAGE, EMPLOYERS, COST);
  for (const column of kept) {
    const isOnlyTax = column === tax && another === undefined && (isTax(column) || kept.some(isStamp));
    if (isOnlyTax) name(column, 'gelir vergisi', () => is(column, INCOME_TAX) && isTold(column));
    else if (is(column, EXEMPT)) name(column, 'istisna', isTold);
    else name(column, isStamp(column) ? 'damga vergisi' : 'kesinti', isTold);
  }
  // A month's whole wage of which less was earned, and what it was lowered by; and what has others in it.
  const roles = [gross, net, cost, ...own, ...ofEmployer, ...kept, ...free];
  const others = amounts.filter(
    (column) => !roles.includes(column) && !is(column, LOWERS_PREMIUM) && valuesIn(column).some(Boolean),
  );
  for (const column of others) {
    const isWhole =
      is(column, OF_ANY_WAGE) &&
      !is(column, BESIDE_WAGE, NET_WAGE) &&
      (is(column, AGREED_WAGE) || valuesIn(column).every((value, row) => value >= (earned[row] ?? 0)));
    if (!isWhole) continue;
    names.set(column, 'matrah');
    const areLowered = areSumReader(figures, minus(valuesIn(column), earned));
    const lowers = subsetsOf(others.filter((one) => one !== column)).find(areLowered);
    for (const one of lowers ?? []) names.set(one, 'matrah');
  }
  const parts = [gross, ...own, ...ofEmployer, ...kept];
  for (const column of others) {
    const isKnown =
      names.has(column) || is(column, ...OF_WAGE, OF_EMPLOYER, NET_WAGE, COST, GROSS_WAGE, EARNED);
    if (!isKnown && subsetsOf(parts).some(areSumReader(figures, valuesIn(column))))
      names.set(column, 'matrah');
  }
  return names;
}
