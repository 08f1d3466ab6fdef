import { isUntaxedRent, taxesOfNetRents } from '#shared/analiz/defter/import/payroll/taxes-beside.ts';
import type { DutiesByMonth } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import { addMonths, monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { PAYROLL_CODES } from '#shared/parametre/payroll-codes.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { warningLimit } from '#shared/parametre/warning-limit.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../db/connection.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/** The duty on the return of withheld taxes, and on that of VAT. */
const OF_WITHHELD = 'DAMGA_MUHSGK';
const RETURNS = [OF_WITHHELD, 'DAMGA_KDV_BEYANNAME'];

/** Whether a payment has nothing in it but the duty on a return of withheld taxes. */
export function returnsDutyReader(db: Db): (entry: { date: string; amount: Decimal }) => boolean {
  const { set } = legalParameterSet(db);
  return ({ date, amount }) => warningLimit(set, OF_WITHHELD, date)?.value.eq(amount) ?? false;
}

/** What was withheld from the rents that a year's book has net, by their entries; that year's first ones may be taxed as those before. */
export function netRentsTax(
  db: Db,
  rows: readonly BookEntryRow[],
  readYearBefore: () => readonly BookEntryRow[],
  day: string,
): ReadonlyMap<string, number> {
  if (!rows.some(isUntaxedRent)) return new Map();
  const duty = warningLimit(legalParameterSet(db).set, OF_WITHHELD, day);
  const taxes = taxesOfNetRents([...readYearBefore(), ...rows], duty ? decimalToMinor(duty.value) : 0);
  return new Map(Array.from(taxes, ([{ id }, minor]) => [id, minor]));
}

/** The least gross wage of a month in kuruş; 0 while it isn't known. */
export function leastWageOf(db: Db, day: string): number {
  const least = parameterDecimal(resolveParameter(legalParameterSet(db).set, PAYROLL_CODES.minimumWage, day));
  return least ? decimalToMinor(least) : 0;
}

/** A payroll's taxes may be paid a quarter later, and those of the last months after the year. */
const MONTHS_BEFORE = 4;

/** The duties that are paid for the wages around a period; a month without legal values has none. */
export function dutiesAround(db: Db, { startDate, endDate }: Days): DutiesByMonth {
  const { set } = legalParameterSet(db);
  const months = monthRange(addMonths(monthOf(startDate), -MONTHS_BEFORE), monthOf(endDate));
  return Object.fromEntries(
    months.flatMap((month) => {
      const [paidFor, handedIn] = [monthEnd(month), monthEnd(addMonths(month, 1))];
      const share = (code: string) => parameterDecimal(resolveParameter(set, code, paidFor))?.toNumber() ?? 0;
      const least = warningLimit(set, PAYROLL_CODES.minimumWage, paidFor);
      const [ofReturn, ofVat] = RETURNS.map((code) => warningLimit(set, code, handedIn));
      const employer = share(PAYROLL_CODES.sgkEmployerRate) + share(PAYROLL_CODES.unemploymentEmployerRate);
      if (!least || !ofReturn || !ofVat) return [];
      return [
        [
          month,
          {
            wageShare: share(PAYROLL_CODES.stampRate),
            leastWageMinor: decimalToMinor(least.value),
            isWageRaised: least.remark !== null,
            employerShares: [
              // Most have no premiums overdue and are relieved.
              share(PAYROLL_CODES.treasuryGeneral),
              0,
              share(PAYROLL_CODES.treasuryManufacturing),
            ].map((relief) => employer - relief),
            employeeShare:
              share(PAYROLL_CODES.sgkEmployeeRate) + share(PAYROLL_CODES.unemploymentEmployeeRate),
            dailySupportMinor: decimalToMinor(D(share('ASGARI_UCRET_DESTEGI_GUNLUK'))),
            daysOfMonth: share(PAYROLL_CODES.fullMonthDays),
            returnMinor: decimalToMinor(ofReturn.value),
            vatReturnMinor: decimalToMinor(ofVat.value),
            areReturnsRaised: ofReturn.remark !== null,
            monthlySurcharge:
              parameterDecimal(resolveParameter(set, 'GECIKME_ZAMMI_AYLIK', handedIn))?.toNumber() ?? 0,
          },
        ],
      ];
    }),
  );
}
