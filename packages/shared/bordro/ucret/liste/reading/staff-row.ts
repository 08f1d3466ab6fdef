// What the payroll is told of one row of a staff list, or why it can't be.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import {
  degreeOfShare,
  disabilityOf,
  moneyOf,
  remarkedDegree,
  saysNo,
  treasuryOf,
  UnreadableCell,
} from '../columns/cells.ts';
import { paidWithoutWage, payOfExtra } from '../columns/extras.ts';
import { namesForeignMoney } from '../columns/headings.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { lessThisMonth } from '../columns/tax-base.ts';
import { mayBeNetOf } from '../columns/withheld.ts';
import type { Person } from '../person/person.ts';
import { daysOf } from './days.ts';
import type { Reading } from './readings.ts';
import { nameOf } from './sum-rows.ts';

/** Under it may stand what somebody is paid otherwise than in a month's gross. */
const NAMES_WAGE = /^(net|ucret|maas|net (ucret|maas)|(net|gun|gunluk|saat|saatlik) ucret|yevmiye)$/;

/** Why the amounts of somebody who isn't paid by the month, in gross lira, don't tell his gross pay of the month. */
function hiddenGross(
  row: Row,
  person: Person,
  { layout: { titles, headings }, earnings }: Reading,
): string | null {
  const { column, kind, proof } = earnings;
  const own = minorIn(row[column]);
  /** What he is paid stands in a column of its own. */
  const isGross =
    /\bbrut\b/.test(headings[column] ?? '') &&
    headings.some(
      (heading, at) =>
        at !== column &&
        ((NAMES_WAGE.test(heading) && minorIn(row[at]) > 0 && minorIn(row[at]) !== own) ||
          (/\bnet\b/.test(heading) && mayBeNetOf(minorIn(row[at]), own))),
    );
  if (person.foreign || namesForeignMoney(cellIn(row, column)))
    return currencyOfHeading(cellText(titles[column])) === 'TRY'
      ? null
      : `ücreti lira değil (${person.foreign ?? cellText(row[column])})`;
  if (person.net) return proof === 'tax' || isGross ? null : `ücreti net yazılmış, brütü yok (${person.net})`;
  if (person.byTime)
    return proof || kind !== 'wage' || isGross
      ? null
      : `ücreti aylık değil, ayın brütü yazılı değil (${person.byTime})`;
  return null;
}

/** Throws an `UnreadableCell` where the row is no month's payroll of anybody. */
export function staffRowOf(row: Row, reading: Reading): StaffRow {
  const { layout, people, persons, earnings, base, month } = reading;
  const { columns } = layout;
  const person = persons.get(row) ?? people.read(row, null);
  const reason = person.excluded ?? hiddenGross(row, person, reading);
  if (reason) throw new UnreadableCell(reason);
  const paid = moneyOf(cellIn(row, earnings.column), 'brüt ücret');
  if (!paid) throw new UnreadableCell(`brüt ücret yazılı değil${paidWithoutWage(layout, row)}`);
  const days = daysOf(row, layout, month.length, person.daysThere, reading.missingOf);
  const total = earnings.byDays ? earnings.payOfDays(row, paid, days.ofWage) : paid;
  const extras = extrasOf(row, reading, days.ofWage);
  const isWithin = earnings.holdsExtras && extras !== null;
  return {
    name: nameOf(row, columns).slice(0, 200),
    grossMinor: isWithin && extras < total ? total - extras : total,
    // Those of the month before are paid already.
    extraPaymentsMinor: base?.isMonthEnd || (isWithin && extras >= total) ? null : extras,
    carriedExtrasMinor: moneyOf(cellIn(row, columns.carried), 'devreden ek ödeme'),
    cumulativeBaseMinor: baseOf(row, person, reading),
    days: days.ofPremium,
    // Under "00000" the premium declaration has no incentive at all.
    treasuryDiscount: saysNo(cellIn(row, columns.law)) ? 'yok' : treasuryOf(cellIn(row, columns.treasury)),
    disabilityDegree:
      disabilityOf(cellIn(row, columns.disability)) ||
      degreeOfShare(cellIn(row, columns.disabledShare)) ||
      reading.degreeByDiscount(row) ||
      remarkedDegree(row),
    sgdp: person.pensioner,
    applyMinimumWageExemption: !person.isExemptElsewhere,
    exemptWork: person.exemptWork,
  };
}

function extrasOf(row: Row, { earnings }: Reading, days: number | null): number | null {
  const monthlyWage = earnings.monthlyWage(row, days);
  const onTop = earnings.extras.flatMap((extra) => {
    const amount = moneyOf(cellIn(row, extra.column), 'ek ödeme');
    return amount === null ? [] : payOfExtra(extra, amount, monthlyWage);
  });
  return onTop.length ? Number(sumMinor(onTop)) : null;
}

/** Somebody's tax base before the month. */
function baseOf(row: Row, { isNew }: Person, { base, month }: Reading): number | null {
  const before = base && moneyOf(cellIn(row, base.column), 'kümülatif matrah');
  // Each year begins without one, whatever the list still carries.
  if (month.period.endsWith('-01')) return before && 0;
  if (before === null) return isNew ? 0 : null;
  return lessThisMonth(before, row, base?.less ?? null);
}
