// Wages of the month in which a project leaves its technopark: they are dated when it is out, and part of them was earned there.
import { isWorkingDay } from '#shared/dates/due-day.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import type { Db } from '../../../db/connection.ts';
import { listDestekProjects } from '../../../db/stores/tesvik/destek/projects.ts';
import type { zoneReader } from '../../../db/stores/tesvik/teknokent/records.ts';

interface WageLine {
  projectId: string;
  expenseDate: string;
  /** The exemption counts it. */
  isBorne: boolean;
}

const hasWorkBetween = (from: string, to: string): boolean =>
  from <= to && (isWorkingDay(from) || hasWorkBetween(addDays(from, 1), to));

/** Of which projects the last month in the zone stands without wages, while a wage of that month is dated after it. */
export function wagesOfLeaving(
  db: Db,
  companyId: string,
  wages: readonly WageLine[],
  zoneOn: ReturnType<typeof zoneReader>,
): string[] {
  const monthKey = ({ projectId, expenseDate }: WageLine) => `${projectId} ${monthOf(expenseDate)}`;
  const borne = new Set(wages.filter(({ isBorne }) => isBorne).map(monthKey));
  const lastDays = new Map<string, string>();
  for (const wage of wages) {
    const month = monthOf(wage.expenseDate);
    const zone = zoneOn(wage.projectId, `${month}-01`);
    const to = zone?.acceptanceDate && exemptSpan(zone).to;
    if (!borne.has(monthKey(wage)) && to && monthOf(to) === month && hasWorkBetween(`${month}-01`, to))
      lastDays.set(wage.projectId, to);
  }
  if (!lastDays.size) return [];
  return listDestekProjects(db, { companyIds: [companyId], projectIds: [...lastDays.keys()] }).map(
    ({ id, code }) => {
      const day = lastDays.get(id) ?? '';
      return `${code} projesinin ${formatMonth(monthOf(day))} ücretlerinden bölgede geçen günlere düşen kısım (ücret giderini bölüp bu kısmı ${formatDateTR(day)} tarihiyle yazın)`;
    },
  );
}
