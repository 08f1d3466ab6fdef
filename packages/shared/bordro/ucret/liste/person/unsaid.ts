// Who draws a pension, is disabled or has a higher wage elsewhere may show by what is left of his wage alone.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import type { PayrollResult } from '../../results.ts';
import { heldAgainstList, TOLERATED_MINOR } from '../columns/own-sums.ts';
import { minorIn } from '../columns/table.ts';
import { baseOfPremium, namesPremium, namesPremiumBase, namesUnemployment } from '../columns/withheld.ts';
import type { Employer } from './exemptions.ts';

const DEGREES = [1, 2, 3].map((disabilityDegree) => ({ disabilityDegree }));

/** What a list may leave unsaid of somebody; both at once only where neither alone explains his pay. */
const UNSAID: readonly (readonly Partial<StaffRow>[])[] = [
  // Of several employers only the one who pays most exempts the minimum wage (GVK md. 23/18).
  [{ sgdp: true }, ...DEGREES, { applyMinimumWageExemption: false }],
  DEGREES.map((degree) => ({ ...degree, sgdp: true })),
];

/**
 * What an earlier month's premium ceiling left of a bonus is in the premium base without being paid again (5510 md.
 * 80/1). The same amount may as well have been paid on top: then the list's other sums have to tell.
 */
function carriedOf(
  headings: readonly string[],
  person: StaffRow,
  rows: readonly Row[],
  payroll: PayrollResult | null | undefined,
): Partial<StaffRow>[] {
  if (person.carriedExtrasMinor) return [];
  const paid = (person.grossMinor ?? 0) + (person.extraPaymentsMinor ?? 0);
  const bases = headings.flatMap((heading, column) => {
    const amount = rows.reduce((sum, row) => sum + (minorIn(row[column]) || 0), 0);
    if (namesPremiumBase(heading)) return amount;
    return namesPremium(heading) && !namesUnemployment(heading) ? baseOfPremium(amount) : [];
  });
  // Of a list without premiums the net pay tells who was insured for the highest base.
  if (payroll?.pekCeiling.value) bases.push(decimalToMinor(payroll.pekCeiling.value));
  const [more] = bases.map((base) => base - paid).filter((rest) => rest > TOLERATED_MINOR);
  return more
    ? [{ carriedExtrasMinor: more }, { extraPaymentsMinor: (person.extraPaymentsMinor ?? 0) + more }]
    : [];
}

/**
 * The one of them with which somebody's payroll comes to all that the list has of him. While his tax rests on an unknown
 * base any lower net pay would do, so that only the very same tells. `baseThrough` is his cumulative base where it holds
 * this month's own, which is another with each of them.
 */
export function unsaidOf(
  list: {
    titles: readonly Cell[];
    headings: readonly string[];
    bonuses: readonly number[];
    employer: Employer;
  },
  person: StaffRow,
  rows: readonly Row[],
  payrollsOf: (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[],
  baseThrough: number | null,
): Partial<StaffRow> | null {
  const withBase = (ways: readonly Partial<StaffRow>[]) => {
    if (baseThrough === null) return ways;
    const payrolls = payrollsOf(ways.map((unsaid) => ({ ...person, ...unsaid })));
    return ways.map((unsaid, at) => {
      const own = payrolls[at]?.taxBase.value;
      return own
        ? { ...unsaid, cumulativeBaseMinor: Math.max(baseThrough - decimalToMinor(own), 0) }
        : unsaid;
    });
  };
  const hasPremium = list.headings.some(
    (heading, column) =>
      namesPremium(heading) && !namesUnemployment(heading) && rows.some((row) => minorIn(row[column]) > 0),
  );
  const heldAgainst = (payroll: PayrollResult | null | undefined) =>
    payroll?.ok
      ? heldAgainstList(list.titles, list.headings, list.bonuses, [{ name: person.name, rows, payroll }])
      : null;
  const [payroll] = payrollsOf([person]);
  const carried = carriedOf(list.headings, person, rows, payroll);
  // A list that taxes a company's doorman says that he isn't one of flats.
  const taxed = person.exemptWork === 'yok' ? [] : [{ exemptWork: 'yok' } as const];
  // Nor may a household's list say what its servant does, of whose wage no tax is taken.
  const ofHousehold = { exemptWork: list.employer === 'flats' ? 'konut' : 'ev' } as const;
  const untaxed = list.employer === 'business' || taxed.length ? [] : [ofHousehold];
  for (const some of [taxed, untaxed, carried, ...(person.disabilityDegree ? [] : UNSAID)]) {
    const ways = withBase(some);
    const payrolls = payrollsOf(ways.map((unsaid) => ({ ...person, ...unsaid })));
    const sums = payrolls.map(heldAgainst);
    const fitting = ways.filter((_, at) => sums[at]?.doubts === 0 && !sums[at].unexplained);
    // Premiums don't rest on the tax base: those of a pensioner, or with an earlier bonus, tell without it.
    const byPremiums = ways.filter(
      (way, at) => hasPremium && !way.disabilityDegree && sums[at]?.doubts === 0,
    );
    const [only, another] = fitting.length ? fitting : byPremiums;
    if (only) return another || only.extraPaymentsMinor ? null : only;
  }
  // Beside the net pay, of which more may be held back than the list tells, all the rest has to fit. The net pay alone
  // proves nothing: whatever lowers taxes would leave enough of it for a meal allowance that was paid along.
  const asRead = heldAgainst(payroll);
  if (person.disabilityDegree || !asRead?.besideNet) return null;
  const ways = withBase(UNSAID.flat());
  const payrolls = payrollsOf(ways.map((unsaid) => ({ ...person, ...unsaid })));
  const [only, another] = ways.filter((_, at) => {
    const held = heldAgainst(payrolls[at]);
    return held && held.doubts === held.short && !held.unexplained;
  });
  return only && !another ? only : null;
}

const MOST_UNEXPLAINED = 20;

/** In lira: among them lies one in each bracket of the tariff, with room above it for a month. */
const BASES = [0, 50, 100, 200, 300, 500, 1000, 2000, 4000, 8000, 16_000].map((thousand) => thousand * 1000);

/**
 * Without his tax base before the month somebody's tax may be that of any bracket, but of no other amount: where none of
 * them comes to what the list has of him, one of the same things may.
 */
export function unsaidInAnyBracket(
  list: { titles: readonly Cell[]; headings: readonly string[]; bonuses: readonly number[] },
  people: readonly { person: StaffRow; rows: readonly Row[] }[],
  payrollsOf: (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[],
): ReadonlyMap<readonly Row[], Partial<StaffRow>> {
  const [first] = people;
  if (!first) return new Map();
  const withBase = (person: StaffRow, lira: number) => ({ ...person, cumulativeBaseMinor: lira * 100 });
  const rates = payrollsOf(BASES.map((lira) => withBase({ ...first.person, grossMinor: 1 }, lira)));
  const brackets = BASES.filter((_, at) => {
    const [rate, before] = [rates[at]?.marginalRate.value, rates[at - 1]?.marginalRate.value];
    return rate && !(before && rate.eq(before));
  });
  /** What the same wage has come to since January: this month may reach from one bracket into the next. */
  const goingOn = (person: StaffRow): StaffRow => {
    const [month] = payrollsOf([{ ...person, extraPaymentsMinor: null }]);
    const before = Number(month?.period.slice(5)) - 1;
    const base = month?.taxBase.value?.times(before);
    return { ...person, cumulativeBaseMinor: base ? decimalToMinor(base) : null };
  };
  const fits = (unsaid: Partial<StaffRow>, { person, rows }: (typeof people)[number]) =>
    payrollsOf([
      ...brackets.map((lira) => withBase({ ...person, ...unsaid }, lira)),
      goingOn({ ...person, ...unsaid }),
    ]).some((payroll) => {
      const read = [{ name: person.name, rows, payroll }];
      return payroll?.ok && !heldAgainstList(list.titles, list.headings, list.bonuses, read).doubts;
    });
  const found = new Map<readonly Row[], Partial<StaffRow>>();
  let unexplained = 0;
  for (const one of people) {
    if (fits({}, one)) continue;
    const [only, another] = [{ sgdp: true }, ...DEGREES].filter((unsaid) => fits(unsaid, one));
    if (only && !another) found.set(one.rows, only);
    else unexplained += 1;
    // What the list has is worked out in another way.
    if (unexplained >= MOST_UNEXPLAINED) break;
  }
  return found;
}
