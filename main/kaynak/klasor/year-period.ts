import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { daysFrom } from '#shared/sirket/periods/year-days.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { findPeriodOfDays } from '../../db/stores/sirket/periods.ts';

export interface FolderYear {
  yil: number;
  /** Of the file's first and last voucher, where it was read. */
  ilkTarih?: string | null;
  sonTarih?: string | null;
}

const holds = ({ startDate, endDate }: Days, first: string, last: string) =>
  startDate <= first && last <= endDate;

/** A folder that was copied for the new year may still hold the old one's vouchers: they are no news of that. */
const touches = ({ startDate, endDate }: Days, yil: number) =>
  Number(startDate.slice(0, 4)) <= yil && Number(endDate.slice(0, 4)) >= yil;

/** The days of a data file's fiscal year: the one of the company's years in which its vouchers lie. */
export function folderYearDays(db: Db, companyId: string, { yil, ilkTarih, sonTarih }: FolderYear): Days {
  const years = companyYears(db, companyId);
  if (ilkTarih && sonTarih) {
    const { startDate, endDate } = years.fiscalYearAt(sonTarih);
    const year = { startDate, endDate };
    if (holds(year, ilkTarih, sonTarih) && touches(year, yil)) return year;
    // Books that open on the first of a month and go on into the next calendar year have a fiscal year of their own.
    const own = daysFrom(ilkTarih, FULL_YEAR_MONTHS);
    if (ilkTarih.endsWith('-01') && holds(own, ilkTarih, sonTarih) && touches(own, yil)) return own;
  }
  return years.daysOf({ year: yil, interimMonths: FULL_YEAR_MONTHS });
}

export const folderYearPeriod = (db: Db, companyId: string, year: FolderYear) =>
  findPeriodOfDays(db, companyId, folderYearDays(db, companyId, year));
