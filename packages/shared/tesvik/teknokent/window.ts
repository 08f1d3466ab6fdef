import { addDays } from '../../dates/iso-date.ts';
import { holdsOn, NEVER, type Span } from '../../dates/span.ts';
import { formatDateTR } from '../../text/dates.ts';
import { normalizeForSearch } from '../../text/folding.ts';

export interface TgbDates {
  startDate: string | null;
  acceptanceDate: string | null;
  plannedEndDate: string | null;
  extendedEndDate: string | null;
  closeDate: string | null;
  exitDate: string | null;
  cancelDate: string | null;
}

export interface TgbWindow {
  from: string | null;
  to: string | null;
  exitDate: string | null;
}

export const plannedEndOf = ({
  extendedEndDate,
  plannedEndDate,
}: Pick<TgbDates, 'extendedEndDate' | 'plannedEndDate'>): string | null => extendedEndDate ?? plannedEndDate;

/** The days on which the project runs, both ends included. */
export function tgbWindow(dates: TgbDates): TgbWindow {
  const ends = [plannedEndOf(dates), dates.closeDate, dates.exitDate, dates.cancelDate];
  return {
    from: dates.startDate ?? dates.acceptanceDate,
    to: ends.filter((end) => end !== null).sort()[0] ?? null,
    exitDate: dates.exitDate,
  };
}

/** The events that end a project's work in the zone. */
const ENDINGS = [
  ['closeDate', 'bölgede kapandı'],
  ['exitDate', 'bölgeden ayrıldı'],
  ['cancelDate', 'bölgede iptal edildi'],
] as const;

/** The first of them; after a project has closed it may still leave the zone. */
const endingOf = (dates: TgbDates): { day: string; text: string } | undefined =>
  ENDINGS.flatMap(([field, text]) => {
    const day = dates[field];
    return day ? { day, text } : [];
  }).sort((a, b) => a.day.localeCompare(b.day))[0];

/** Before it begins in its zone, and once it has left or was cancelled there, nothing of a project is exempt. */
export const exemptSpan = ({ startDate, acceptanceDate, exitDate, cancelDate }: TgbDates): Span => ({
  from: [startDate, acceptanceDate]
    .filter((day) => day !== null)
    .sort()
    .at(-1),
  to: [exitDate, cancelDate].filter((end) => end !== null).sort()[0],
});

/** From its start to its real end there, however late that comes. */
export const zoneSpan = (dates: TgbDates): Span => ({
  from: dates.startDate ?? dates.acceptanceDate,
  to: endingOf(dates)?.day,
});

/** On which days tax and premium are waived for who works on the project: from its acceptance to its end there. */
export function wageSpan(dates: TgbDates): Span {
  const { acceptanceDate, startDate } = dates;
  if (!acceptanceDate) return NEVER;
  return {
    from: startDate && startDate > acceptanceDate ? startDate : acceptanceDate,
    to: endingOf(dates)?.day,
  };
}

/** None where the records leave it open: the acceptance isn't recorded, or a planned end has passed without a real one. */
export function waivesWageOn(dates: TgbDates, day: string): boolean | null {
  const ending = endingOf(dates);
  if (!dates.acceptanceDate) return ending ? false : null;
  if (!holdsOn(wageSpan(dates), day)) return false;
  const planned = plannedEndOf(dates);
  return planned && !ending && day > planned ? null : true;
}

type Zoned = TgbDates & { status: 'aktif' | 'arsiv'; zoneName: string };

export const isSameZone = (one: Pick<Zoned, 'zoneName'>, other: Pick<Zoned, 'zoneName'>): boolean =>
  normalizeForSearch(one.zoneName) === normalizeForSearch(other.zoneName);

/** Until when an archived registration tells of its project. Without an exit only the move to another zone proves that it ran there. */
function toldBy({ acceptanceDate, exitDate, zoneName }: Zoned, next: Zoned): Span {
  const begins = exemptSpan(next).from;
  if (!acceptanceDate || (!exitDate && isSameZone({ zoneName }, next))) return NEVER;
  return { from: acceptanceDate, to: exitDate ?? (begins ? addDays(begins, -1) : null) };
}

/**
 * Of a project's registrations the one that tells of a day. Who moves to another zone archives the old registration, which
 * goes on telling of the days before, unless the project had begun in the new zone by then.
 */
export function registrationOn<Row extends Zoned>(rows: readonly Row[], day: string): Row | undefined {
  const current = rows.find(({ status }) => status === 'aktif');
  if (!current || (current.acceptanceDate && day >= (exemptSpan(current).from ?? ''))) return current;
  return rows.find((row) => row.status === 'arsiv' && holdsOn(toldBy(row, current), day)) ?? current;
}

/** Why a day lies outside the span. */
export function outsideWageSpan(project: string, dates: TgbDates, day: string): string {
  const ending = endingOf(dates);
  if (ending && day > ending.day)
    return `${project} ${formatDateTR(ending.day)} tarihinde ${ending.text}; sonrası teşvik dışıdır.`;
  const { from } = wageSpan(dates);
  return dates.acceptanceDate && from
    ? `${project} bölgede ${formatDateTR(from)} tarihinde başladı; öncesi teşvik dışıdır.`
    : `${project} bölgede kabul edilmiş görünmüyor; kabulü kaydedilmeden teşvik doğmaz.`;
}

/** What the records of a project lack to tell whether they waive the wages of a day; none where they tell. */
export function openWageText(project: string, dates: TgbDates, day: string): string | null {
  if (waivesWageOn(dates, day) !== null) return null;
  const end = dates.acceptanceDate && plannedEndOf(dates);
  return end
    ? `${project} bölgedeki süresini ${formatDateTR(end)} tarihinde doldurdu; sonraki çalışma doğrulanamadı. Süre uzatma ya da kapanış olayını kaydedin.`
    : `${project} bölgede kabul edilmiş görünmüyor; çalışma doğrulanamadı. Kabul olayını kaydedin.`;
}

export const PERIOD_RELATIONS = [
  'proje_oncesi',
  'proje_icinde',
  'proje_sonrasi',
  'cikis_sonrasi',
  'bilinmiyor',
] as const;
export type PeriodRelation = (typeof PERIOD_RELATIONS)[number];
export const PERIOD_RELATION_LABELS: Readonly<Record<PeriodRelation, string>> = {
  proje_oncesi: 'Proje başlamadan önce',
  proje_icinde: 'Proje süresinde',
  proje_sonrasi: 'Proje bittikten sonra',
  cikis_sonrasi: 'Bölgeden çıktıktan sonra',
  bilinmiyor: 'Proje tarihleri eksik',
};

export function periodRelation(date: string, { from, to, exitDate }: TgbWindow): PeriodRelation {
  if (exitDate && date > exitDate) return 'cikis_sonrasi';
  if (!from) return 'bilinmiyor';
  if (date < from) return 'proje_oncesi';
  if (!to) return 'bilinmiyor';
  return date > to ? 'proje_sonrasi' : 'proje_icinde';
}
