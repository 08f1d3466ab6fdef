// What an employer pays beside a gross wage, and the total that has both.
import { type GrossWage, totalOf } from './gross-wage.ts';
import { ownPremiumsIn, partOf } from './own-premiums.ts';
import { type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import {
  areEmployersShares,
  EMPLOYERS_PART,
  isPartOf,
  LARGEST_STEP,
  LATEST_PREMIUM,
  LOWERED_PREMIUMS,
  MOST_SHARES,
  MOST_UNEMPLOYMENT,
  OWN_PREMIUMS,
  PENSIONERS_OWN,
  PREMIUMS_OF_BOTH,
  ROUNDED,
  UNEMPLOYMENT,
  WHOLE_PREMIUMS,
} from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import {
  BASE_OF_PREMIUMS,
  COST,
  COUNTED,
  EMPLOYERS,
  EMPLOYERS_PREMIUM,
  EXEMPT,
  INCOME_TAX,
  LOWERED,
  LOWERS_PREMIUM,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  OF_STAMP,
  PREMIUM,
  TO_PAY,
  TOTAL,
} from './words.ts';

/**
 * What a worker costs: his gross wage, in which his own shares and taxes are, and what his employer pays besides. −1 where no
 * column has it.
 */
export function costIn(payroll: Payroll, wage: GrossWage): number {
  const { amounts, people, is, valuesIn } = payroll;
  const { column: gross, besides, insured } = wage;
  const others = amounts.filter((column) => column !== gross && !besides.includes(column));
  const areOfWages = (parts: readonly number[]) =>
    people.length > 0 || parts.every((column) => is(column, OF_EMPLOYER, LOWERS_PREMIUM));
  // With what both sides pay, a total has the worker's part twice.
  const ofEmployer = premiumsOfBoth(payroll, wage) ? EMPLOYERS : EMPLOYERS_PREMIUM;
  const proven = totalOf(
    payroll,
    gross,
    (total, parts) =>
      is(total, COST) || (areOfWages(parts) && parts.some((column) => is(column, ofEmployer))),
  );
  if (proven !== undefined) return proven;
  const whole = sumsOf(payroll, [gross, ...besides]);
  const isWithShares = (column: number) => {
    // The state may pay all but the premium for unemployment.
    const paid = valuesIn(column).flatMap((value, row) => {
      const wage = insured[row] ?? 0;
      const share = value - (whole[row] ?? 0);
      return isPartOf(share, wage, [UNEMPLOYMENT]) ? [] : [{ share, wage }];
    });
    return (
      !paid.length ||
      areEmployersShares(
        paid.map(({ share }) => share),
        paid.map(({ wage }) => wage),
      )
    );
  };
  const total = people.length
    ? others.find((column) => is(column, TOTAL) && isWithShares(column))
    : undefined;
  if (total !== undefined) return total;
  // Its heading says so, and it exceeds the wage by no more than an employer's shares.
  const [named = -1, another] = others.filter((column) => is(column, COST));
  const isCost = valuesIn(named).every((value, row) => {
    const wage = whole[row] ?? 0;
    return value >= wage && value <= wage * (1 + MOST_SHARES);
  });
  return another === undefined && isCost ? named : -1;
}

export interface EmployersPart {
  columns: readonly number[];
  values: Kurus;
  /** What the state pays of the premiums in the columns, taken off `values` (5510 md. 81/ı). */
  relief: Kurus;
}

/** What an employer pays beside a gross wage (GVK md. 40/1-2); null where neither headings nor figures tell it. */
export function employersPart(
  payroll: Payroll,
  { column: gross, besides, kept, insured }: GrossWage,
): EmployersPart | null {
  const { amounts, below, is, valuesIn } = payroll;
  const wages = insured;
  const sumOf = (columns: readonly number[]): Kurus =>
    below.map((_, row) => columns.reduce((sum, column) => sum + Math.abs(valuesIn(column)[row] ?? 0), 0));
  const others = amounts.filter(
    (column) => column !== gross && !besides.includes(column) && !kept?.parts.includes(column),
  );
  const reliefs = reliefsIn(payroll).filter((column) => others.includes(column));
  // "SGK" alone may be anybody's.
  const unnamed = others.filter(
    (column) =>
      is(column, PREMIUM) &&
      !is(column, EMPLOYERS, COUNTED, TO_PAY, /\bisci\b/, NO_PART) &&
      !reliefs.includes(column),
  );
  const [least, most] = EMPLOYERS_PART;
  const isOfEmployer = sumOf(unnamed).every((value, row) => {
    const part = value / (wages[row] || 1);
    return !value || (part > least && part < most);
  });
  const named = others.filter(
    (column) => is(column, EMPLOYERS) && !is(column, COST) && !reliefs.includes(column),
  );
  // His worker pays half as much for unemployment.
  const ofUnemployment = [...named, ...unnamed].filter((column) =>
    valuesIn(column).every((value, row) => isPartOf(value, wages[row] ?? 0, [UNEMPLOYMENT])),
  );
  const alone = isOfEmployer ? unnamed : [];
  const premiums = named.length ? [...new Set([...named, ...ofUnemployment])] : alone;
  const isAbove = (column: number) =>
    valuesIn(column).some((value, row) => value && value >= (wages[row] ?? 0));
  if (!sumOf(premiums).some(Boolean) || premiums.some(isAbove)) return null;
  // "İşveren toplamı" and "Ödenecek SGK işveren" have others in them.
  const isMadeOf = (column: number, rest: readonly number[]) =>
    subsetsOf([...rest, ...reliefs]).some(
      (some) =>
        some.some((one) => rest.includes(one)) &&
        (some.length > 1 || is(column, TOTAL)) &&
        valuesIn(column).every(
          (value, row) =>
            value ===
            some.reduce((sum, one) => {
              const part = Math.abs(valuesIn(one)[row] ?? 0);
              return reliefs.includes(one) ? sum - part : sum + part;
            }, 0),
        ),
    );
  // What the state leaves of the others may be as much as the premium for unemployment.
  const isUnemploymentAlone = (column: number, rest: readonly number[]) =>
    !is(column, TOTAL, TO_PAY) &&
    ofUnemployment.includes(column) &&
    !rest.some((one) => ofUnemployment.includes(one));
  const shares = premiums.reduceRight((left, column) => {
    const rest = left.filter((one) => one !== column);
    return isMadeOf(column, rest) && !isUnemploymentAlone(column, rest) ? rest : left;
  }, premiums);
  const whole = sumOf(shares);
  const isUnemployment = (column: number) =>
    valuesIn(column).every((value, row) => value <= (wages[row] ?? 0) * MOST_UNEMPLOYMENT);
  const base = amounts.find((column) => is(column, BASE_OF_PREMIUMS));
  const isApart = shares.length > 1;
  const premium = sumOf(shares.filter((column) => !isApart || !isUnemployment(column)));
  const within = reliefsWithin(
    payroll,
    base === undefined ? insured : valuesIn(base),
    premium,
    reliefs,
    isApart,
  );
  if (!within) return null;
  const relief = sumOf(within);
  return { columns: shares, values: whole.map((value, row) => value - (relief[row] ?? 0)), relief };
}

/** What the state pays of an employer's premiums. */
export const reliefsIn = ({ amounts, is, valuesIn }: Payroll): readonly number[] =>
  amounts.filter(
    (column) => is(column, LOWERS_PREMIUM) && !is(column, LOWERED, COST) && valuesIn(column).some(Boolean),
  );

/** The reliefs that an employer's premiums still have in them, as their rates prove; null where these don't. */
export function reliefsWithin(
  { valuesIn }: Payroll,
  wages: Kurus,
  premium: Kurus,
  reliefs: readonly number[],
  isApart: boolean,
): readonly number[] | null {
  if (!reliefs.length) return reliefs;
  const takenOff = (rates: readonly number[]) =>
    subsetsOf(reliefs).find((taken) =>
      premium.some((value, row) => {
        const whole = taken.reduce((sum, column) => sum + Math.abs(valuesIn(column)[row] ?? 0), value);
        return value && isPartOf(whole, wages[row] ?? 0, rates);
      }),
    );
  // One column may have the premium for unemployment in it.
  const either = (rates: readonly number[]) => {
    const [alone, together] = [0, UNEMPLOYMENT].map((more) =>
      more && isApart ? undefined : takenOff(rates.map((rate) => rate + more)),
    );
    return alone && together && alone.length !== together.length ? null : (alone ?? together);
  };
  // A new year may have brought another rate: all wages bear it, and it is near the one before.
  const [paid, insured] = [premium, wages].map((values) => values.reduce((sum, value) => sum + value, 0));
  const rate = (paid ?? 0) / (insured || 1);
  const apartFromLaw = (taken: readonly number[]) => {
    const off = taken.flatMap(valuesIn).reduce((sum, value) => sum + Math.abs(value), 0);
    return Math.abs(rate + off / (insured || 1) - LATEST_PREMIUM - (isApart ? 0 : UNEMPLOYMENT));
  };
  const nearest = () =>
    premium.every((value, row) => isPartOf(value, wages[row] ?? 0, [rate]))
      ? subsetsOf(reliefs)
          .filter((taken) => apartFromLaw(taken) <= LARGEST_STEP)
          .toSorted((a, b) => apartFromLaw(a) - apartFromLaw(b))[0]
      : undefined;
  const whole = either(WHOLE_PREMIUMS);
  const known = whole === undefined ? either(LOWERED_PREMIUMS) : whole;
  const taken = known === undefined ? nearest() : known;
  return taken ? reliefs.filter((column) => !taken.includes(column)) : null;
}

/** A pensioner's, and more than the law has ever asked of a worker. */
const OWN_SHARES = [PENSIONERS_OWN, 0.2] as const;

/** What was kept back of wages beside both taxes; null where the list doesn't tell all of these. */
function ownPremiumsKept({ amounts, is, valuesIn }: Payroll, wages: Kurus): Kurus | null {
  const net = amounts.find((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX));
  const taxes = [INCOME_TAX, OF_STAMP].map((name) =>
    amounts.filter((column) => is(column, name) && !is(column, NO_PART, EXEMPT)),
  );
  const areLowered = amounts.some((column) => is(column, EXEMPT) && valuesIn(column).some(Boolean));
  if (net === undefined || areLowered || taxes.some(({ length }) => length !== 1)) return null;
  const kept = wages.map((wage, row) =>
    taxes
      .flat()
      .reduce((rest, column) => rest - (valuesIn(column)[row] ?? 0), wage - (valuesIn(net)[row] ?? 0)),
  );
  const [least, most] = OWN_SHARES;
  const areOwn = kept.every(
    (minor, row) => minor >= (wages[row] ?? 0) * least - ROUNDED && minor <= (wages[row] ?? 0) * most,
  );
  return areOwn ? kept : null;
}

/**
 * The premiums that a worker and his employer pay together, and the employer's part of them: his own list has only what he
 * transfers. The worker's part is in his gross wage.
 */
export function premiumsOfBoth(payroll: Payroll, { column: gross, insured: wages }: GrossWage) {
  const { amounts, is, valuesIn } = payroll;
  const reliefs = reliefsIn(payroll);
  const all = amounts.filter(
    (one) =>
      is(one, PREMIUM) &&
      one !== gross &&
      !is(one, EMPLOYERS, COUNTED, /\bmatrah/) &&
      !reliefs.includes(one) &&
      valuesIn(one).some(Boolean),
  );
  const [least, most] = PREMIUMS_OF_BOTH;
  const ownColumns = ownPremiumsIn(payroll, wages);
  const own =
    (ownColumns.length ? sumsOf(payroll, ownColumns) : ownPremiumsKept(payroll, wages)) ??
    wages.map((wage) => partOf(wage, OWN_PREMIUMS));
  // The state may pay one worker's whole premium of his employer.
  const isPaid = (premium: number, row: number) =>
    premium >= (own[row] ?? 0) - ROUNDED && premium <= (wages[row] ?? 0) * most;
  // What is to be paid may stand beside the worker's part of it.
  const found = [all.filter((one) => !ownColumns.includes(one)), all]
    .map((columns) => ({ columns, premiums: sumsOf(payroll, columns) }))
    .find(
      ({ columns, premiums }) =>
        (premiums.some((premium, row) => premium && premium >= (wages[row] ?? 0) * least) ||
          (premiums.some(Boolean) && columns.every((column) => is(column, TO_PAY, TOTAL)))) &&
        premiums.some((premium, row) => premium > (own[row] ?? 0) + ROUNDED) &&
        premiums.every((premium, row) => !premium || isPaid(premium, row)),
    );
  if (!found) return null;
  const { columns, premiums } = found;
  const ofEmployer = premiums.map((premium, row) => (premium ? Math.max(0, premium - (own[row] ?? 0)) : 0));
  const within = reliefsWithin(payroll, wages, ofEmployer, reliefs, false);
  const lowered = within?.reduce(
    (rest, column) => rest.map((value, row) => value - Math.abs(valuesIn(column)[row] ?? 0)),
    ofEmployer,
  );
  return lowered ? { columns, ofEmployer: lowered } : null;
}
