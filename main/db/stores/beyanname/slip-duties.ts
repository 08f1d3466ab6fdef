import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import {
  hasStatements,
  returnDutyCode,
  SLIP_DUTY_CODES,
  STATEMENT_DUTY_CODES,
  WAGE_DUTY_CODE,
} from '#shared/beyanname/records/stamp-duty.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { lateSpan } from '#shared/dates/span.ts';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { toMinor } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import { readOnce } from '../known-until-written.ts';
import { listLegalParameterVersions } from '../parametre/legal-parameters.ts';

export interface FiledTax {
  kind: DeclarationKind;
  otherTax: string | null;
  /** What the return leaves to pay, without stamp duties; null where it doesn't say. */
  taxMinor: number | null;
  /** The payments from which tax was withheld. */
  paymentsMinor: number;
}

const versionsOnce = readOnce((db, codes: readonly string[]) =>
  listLegalParameterVersions(db, { codes, statuses: ['onayli', 'dogrulanmali'] }),
);

function versionsOf(db: Db, codes: readonly string[]) {
  let versions: ReturnType<typeof versionsOnce> | undefined;
  return (code: string, day: string) => {
    versions ??= versionsOnce(db, codes);
    return versions.find((one) => one.code === code && one.validFrom <= day);
  };
}

/** A legal value on a day; of a year whose values aren't out yet the last known one. */
function valuesOf(db: Db, codes: readonly string[]) {
  const versionOn = versionsOf(db, codes);
  return (code: string, day: string) => D(versionOn(code, day)?.value ?? 0);
}

const REVALUATION_CODE = 'YENIDEN_DEGERLEME_ORANI';

/**
 * A fixed stamp duty on a day. Each new year raises it by the revaluation rate of the year before, without what is below 10
 * kuruş (DVK repeated art. 30): so it is known before its list is out.
 */
function fixedDutiesOf(db: Db) {
  const versionOn = versionsOf(db, [...SLIP_DUTY_CODES, REVALUATION_CODE]);
  return (code: string, day: string): number => {
    const version = versionOn(code, day);
    let duty = D(version?.value ?? 0);
    for (let last = version?.validTo; last && last < day; last = addMonthsClamped(last, 12)) {
      const raise = D(versionOn(REVALUATION_CODE, last)?.value ?? 0);
      duty = duty.times(raise.plus(1)).toDecimalPlaces(1, Decimal.ROUND_DOWN);
    }
    return Number(toMinor(duty));
  };
}

/** So much more or less than expected may a new year's stamp duties be: the raise is set by decision now and then. */
export const EXPECTED_DUTY_SPREAD = 0.15;

/** Whether the stamp duties of a day are merely expected, as the list of its year isn't in the ledger. */
export function expectedDuties(db: Db): (day: string) => boolean {
  const versionOn = versionsOf(db, SLIP_DUTY_CODES);
  return (day) =>
    SLIP_DUTY_CODES.some((code) => {
      const last = versionOn(code, day)?.validTo;
      return Boolean(last && last < day);
    });
}

/** What the slip of a return adds to its tax for the return itself, alone or with statements that came with it. */
export function fixedDutiesOnSlips(db: Db) {
  const dutyOn = fixedDutiesOf(db);
  return ({ kind, otherTax }: Pick<FiledTax, 'kind' | 'otherTax'>, day: string): number[] => {
    const own = returnDutyCode(kind, otherTax);
    let sums = own ? [dutyOn(own, day)] : [];
    for (const code of hasStatements(kind, otherTax) ? STATEMENT_DUTY_CODES : [])
      sums = [...sums, ...sums.map((sum) => sum + dutyOn(code, day))];
    return sums.filter(Boolean);
  };
}

/**
 * The most that stamp duties add to a return's tax on its accrual slip: its own, that of its statements and what was
 * withheld from wages.
 */
export function dutiesOnSlips(db: Db): (tax: FiledTax, day: string) => number {
  const valueOn = valuesOf(db, [WAGE_DUTY_CODE]);
  const dutyOn = fixedDutiesOf(db);
  const areExpected = expectedDuties(db);
  return ({ kind, otherTax, paymentsMinor }, day) => {
    const own = returnDutyCode(kind, otherTax);
    if (!own) return 0;
    const fixed = [own, ...(hasStatements(kind, otherTax) ? STATEMENT_DUTY_CODES : [])];
    const ofWages = kind === 'muhtasar' ? valueOn(WAGE_DUTY_CODE, day).times(paymentsMinor).ceil() : ZERO;
    const fixedMinor = fixed.reduce((sum, code) => sum + dutyOn(code, day), 0);
    const spreadMinor = areExpected(day) ? Math.ceil(fixedMinor * EXPECTED_DUTY_SPREAD) : 0;
    return fixedMinor + spreadMinor + ofWages.toNumber();
  };
}

const SURCHARGE_CODE = 'GECIKME_ZAMMI_AYLIK';

/** The surcharge on a tax that was paid late. */
export function surchargesOn(db: Db) {
  const valueOn = valuesOf(db, [SURCHARGE_CODE]);
  const rateOf = (share: number, day: string) => valueOn(SURCHARGE_CODE, day).times(share);
  const monthsAt = (dueDate: string, paidOn: string | null) => {
    const days = (paidOn && daysBetween(dueDate, paidOn)) || 0;
    if (!paidOn || days <= 0) return null;
    return {
      months: days / 30,
      rate: Decimal.max(valueOn(SURCHARGE_CODE, dueDate), valueOn(SURCHARGE_CODE, paidOn)),
    };
  };
  return {
    /** The most that it comes to: each month that has begun counts whole. */
    most(dueDate: string, taxMinor: number | null, paidOn: string | null): number {
      const late = monthsAt(dueDate, paidOn);
      return late && taxMinor ? late.rate.times(Math.ceil(late.months)).times(taxMinor).ceil().toNumber() : 0;
    },
    /** What is owed: whole months each at its own rate, the days of the last one in thirtieths (6183 md. 51). */
    owed(dueDate: string, taxMinor: number, paidOn: string): number {
      const { months, days } = lateSpan(dueDate, paidOn);
      return Array.from({ length: months }, (_, month) => rateOf(1, addMonthsClamped(dueDate, month)))
        .reduce((sum, rate) => sum.plus(rate), rateOf(days, addMonthsClamped(dueDate, months)).dividedBy(30))
        .times(taxMinor)
        .round()
        .toNumber();
    },
    /** What a payment of both holds of it, by the day. */
    within(dueDate: string, paidMinor: number, paidOn: string | null): number {
      const late = monthsAt(dueDate, paidOn);
      const share = late ? late.rate.times(late.months) : ZERO;
      return share.times(paidMinor).dividedBy(share.plus(1)).round().toNumber();
    },
  };
}
