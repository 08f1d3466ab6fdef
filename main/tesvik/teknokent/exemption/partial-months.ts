// Wages of the months in which a project comes to its technopark or leaves it: their day tells the wrong part of them.
import { isWorkingDay } from '#shared/dates/due-day.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { wholeFirstMonth } from '#shared/tesvik/arge/first-wages.ts';
import { wageMonth } from '#shared/tesvik/destek/staff-costs.ts';
import { TGB_TREATMENT_LABELS } from '#shared/tesvik/teknokent/records.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../../db/connection.ts';
import { listDestekProjects } from '../../../db/stores/tesvik/destek/projects.ts';
import { listTgbExpenses, type TgbExpenseLine } from '../../../db/stores/tesvik/teknokent/lines.ts';
import { listTgbRegistrations } from '../../../db/stores/tesvik/teknokent/records.ts';
import type { DateRange } from './file-days.ts';

const hasWorkBetween = (from: string, to: string): boolean =>
  from <= to && (isWorkingDay(from) || hasWorkBetween(addDays(from, 1), to));

/** Months until the last day in the zone whose wages are all dated after it. */
const lackingOnLeaving = (
  code: string,
  wages: readonly TgbExpenseLine[],
  last: string,
  hasCome: boolean,
): string[] =>
  [addMonths(monthOf(last), -1), monthOf(last)].flatMap((month) => {
    const isOwn = ({ expenseDate }: TgbExpenseLine) => wageMonth(expenseDate) === month;
    // Where wages always stand on their pay day, the month before fills the place: not of who has come since.
    const isBorne = wages.some(
      (wage) =>
        wage.expenseDate <= last && (isOwn(wage) || (!hasCome && monthOf(wage.expenseDate) === month)),
    );
    if (isBorne || !wages.some(isOwn) || !hasWorkBetween(`${month}-01`, last)) return [];
    const end = monthEnd(month);
    const name = `${code} projesinin ${formatMonth(month)} ücretleri`;
    return hasWorkBetween(addDays(last, 1), end)
      ? `${name}nden bölgede geçen günlere düşen kısım (ücret giderini bölüp bu kısmı ${formatDateTR(last)} tarihiyle yazın)`
      : `${name} (bölgede kazanıldı, ayrılıştan sonraki günle yazıldı: giderin tarihini ${formatDateTR(end < last ? end : last)} yapın)`;
  });

/** The first wages in the zone, where they are as much as those of a month that passed there as a whole. */
function tooMuchOnEntering(
  code: string,
  wages: readonly TgbExpenseLine[],
  since: string,
  days: DateRange,
): string[] {
  const first = wholeFirstMonth(
    wages.map((wage) => ({
      ...wage,
      projectSharePercent: wage.attribution?.keyNumerator ?? null,
      deductionReason: null,
    })),
    since,
  );
  return first &&
    wages.some(({ expenseDate }) => wageMonth(expenseDate) === first.month && holdsOn(days, expenseDate))
    ? [
        `${code} projesinin ${formatMonth(first.month)} ücretlerinden çıkarılacak, ${formatDateTR(since)} öncesine ait kısım (bütün ay kadar, ${formatMoneyMinor(first.minor)} ücret yazılı: gideri bölüp bu kısmı ${formatDateTR(addDays(since, -1))} tarihiyle yazın; tutar zaten yalnız bölgedeki günlerinse giderde “${TGB_TREATMENT_LABELS.ortak}” seçip pay ile paydaya 1 yazın)`,
      ]
    : [];
}

/** What is lacking of the wages of such months, or stands too much in them. */
export function wagesOfPartialMonths(db: Db, companyId: string, days: DateRange): string[] {
  const zones = listTgbRegistrations(db, { companyIds: [companyId] }).flatMap((zone) =>
    zone.acceptanceDate ? [{ projectId: zone.projectId, span: exemptSpan(zone) }] : [],
  );
  const isInZone = (day: string, ofProject?: string) =>
    zones.some(({ projectId, span }) => (ofProject ?? projectId) === projectId && holdsOn(span, day));
  const wagesOf = (projectId: string, around: string) =>
    listTgbExpenses(db, {
      companyIds: [companyId],
      projectId,
      from: `${addMonths(monthOf(around), -1)}-01`,
      to: monthEnd(addMonths(monthOf(around), 2)),
    }).filter(({ kind, attribution }) => kind === 'personel' && attribution?.treatment !== 'vergiye_tabi');
  const codeOf = (projectId: string) =>
    listDestekProjects(db, { companyIds: [companyId], projectIds: [projectId] })[0]?.code ?? '';
  return zones.flatMap(({ projectId, span: { from, to } }) => {
    // Whoever was in a zone before, with whatever project, has earned the whole month there.
    const since = from && !isInZone(addDays(from, -1)) ? from : null;
    return [
      ...(since && since <= days.to && addMonths(monthOf(since), 1) >= monthOf(days.from)
        ? tooMuchOnEntering(codeOf(projectId), wagesOf(projectId, since), since, days)
        : []),
      ...(to && holdsOn(days, to) && !isInZone(addDays(to, 1), projectId)
        ? lackingOnLeaving(
            codeOf(projectId),
            wagesOf(projectId, to),
            to,
            since !== null && since >= days.from,
          )
        : []),
    ];
  });
}
