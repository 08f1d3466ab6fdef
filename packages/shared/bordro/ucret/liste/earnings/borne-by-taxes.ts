// Whether what a list takes for taxes and premiums was taken of a gross pay.
import { columnsOfExtras } from '../columns/extras.ts';
import type { Amount, StaffTable } from '../columns/table.ts';
import { monthBaseColumns } from '../columns/tax-base.ts';
import { deductionsOf, premiumsOf } from '../columns/withheld.ts';
import type { ListedPay, Way } from './listed-pay.ts';

export interface Borne {
  /** Of so many it holds. */
  people: number;
  others: number;
}

/** Of somebody above the ceiling a wrong column tells nothing, the right one may. */
export const bySurety = (one: Borne, other: Borne): number =>
  one.others - other.others || other.people - one.people;

/** Of whom it holds that total gross − premiums − disability discount = the month's tax base. */
export function borneByTaxes(pay: ListedPay, way: Way): Borne {
  const { table } = pay;
  const gross = pay.amountOf(way);
  const bonuses = columnsOfExtras(pay.extras);
  const byBase = monthBaseColumns(table.headings).flatMap((column) =>
    deductionsOf(table, gross, bonuses).map((deducted) =>
      borneByBase(table, gross, deducted, table.amounts(column)),
    ),
  );
  // Without a tax base the premiums tell of what they were taken.
  const found =
    way.kind && !byBase.length
      ? premiumsOf(table, bonuses).map(({ amount, rate }) => borneByPremium(table, gross, amount, rate))
      : byBase;
  const [best = { people: 0, others: table.staff.length }] = found
    .filter(({ people }) => people > 0)
    .sort(bySurety);
  return best;
}

function borneByBase({ places }: StaffTable, gross: Amount, deducted: Amount, base: Amount): Borne {
  const taken: Amount = (place) => gross(place) - base(place);
  const most = Math.max(...places.map((place) => taken(place) || 0));
  // Above the ceiling everybody's premiums are the same.
  const isCapped = (place: number) => taken(place) === most && deducted(place) > most + 2;
  const told = places.filter((place) => !isCapped(place));
  const gap: Amount = (place) => Math.abs(Math.max(gross(place) - deducted(place), 0) - base(place));
  return {
    people: told.filter((place) => gap(place) <= 2 && deducted(place) > 0).length,
    others: told.filter((place) => gap(place) > 2).length,
  };
}

function borneByPremium({ places }: StaffTable, gross: Amount, premium: Amount, rate: Amount): Borne {
  const largest = Math.max(...places.map((place) => premium(place) || 0));
  const due: Amount = (place) => Math.round(gross(place) * rate(place));
  const isCapped = (place: number) => premium(place) === largest && due(place) > largest + 1;
  const told = places.filter((place) => !isCapped(place));
  const people = told.filter(
    (place) => premium(place) > 0 && Math.abs(due(place) - premium(place)) <= 1,
  ).length;
  return { people, others: told.length - people };
}
