// The reports that a zone's manager company asks for. The program prepares them; the user hands them in.
import { addDays, daysBetween, isIsoDate } from '../../dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';

type Labels<Code extends string> = Readonly<Record<Code, string>>;

export const TGB_PERIODICITIES = ['aylik', 'uc_aylik', 'alti_aylik', 'yillik', 'bir_kez'] as const;
export type TgbPeriodicity = (typeof TGB_PERIODICITIES)[number];
export const TGB_PERIODICITY_LABELS: Labels<TgbPeriodicity> = {
  aylik: 'Aylık',
  uc_aylik: 'Üç aylık',
  alti_aylik: 'Altı aylık',
  yillik: 'Yıllık',
  bir_kez: 'Bir kez',
};

export const TGB_REPORT_STATUSES = [
  'hazirlaniyor',
  'taslak_uretildi',
  'gonderildi',
  'kabul_edildi',
  'reddedildi',
  'duzeltme_istendi',
] as const;
export type TgbReportStatus = (typeof TGB_REPORT_STATUSES)[number];
export const TGB_REPORT_STATUS_LABELS: Labels<TgbReportStatus> = {
  hazirlaniyor: 'Hazırlanıyor',
  taslak_uretildi: 'Taslak üretildi',
  gonderildi: 'Gönderildi',
  kabul_edildi: 'Kabul edildi',
  reddedildi: 'Reddedildi',
  duzeltme_istendi: 'Düzeltme istendi',
};

export const TGB_REPORT_EVENT_KINDS = [
  'gonderim',
  'duzeltme',
  'kabul',
  'ret',
  'duzeltme_talebi',
  'ek_belge',
] as const;
export type TgbReportEventKind = (typeof TGB_REPORT_EVENT_KINDS)[number];
export const TGB_REPORT_EVENT_LABELS: Labels<TgbReportEventKind> = {
  gonderim: 'Gönderim',
  duzeltme: 'Düzeltme gönderimi',
  kabul: 'Kabul',
  ret: 'Ret',
  duzeltme_talebi: 'Düzeltme talebi',
  ek_belge: 'Ek belge',
};

/**
 * Which statuses each kind of event may be recorded in. A rejected report leaves its status only
 * through duzeltme, and an accepted one takes nothing but further documents. The Record type
 * demands a row here for each new event kind.
 */
const ADMITTED: Readonly<Record<TgbReportEventKind, readonly TgbReportStatus[]>> = {
  gonderim: ['hazirlaniyor', 'taslak_uretildi'],
  duzeltme: ['gonderildi', 'reddedildi', 'duzeltme_istendi'],
  kabul: ['gonderildi'],
  ret: ['gonderildi'],
  duzeltme_talebi: ['gonderildi'],
  ek_belge: ['gonderildi', 'kabul_edildi', 'duzeltme_istendi'],
};

export interface TgbReportEventInput {
  kind: TgbReportEventKind;
  eventDate: string;
  portalRef: string | null;
  docRef: string | null;
  note: string | null;
}

type Outcome = { ok: false; message: string } | { ok: true; status: TgbReportStatus };

/**
 * Works out the status a report has after an event, or the message that refuses it; nothing is
 * stored and the event isn't changed. The checks run from the general to the particular: the date,
 * then the status the report is in, then the one field that this kind of event can't do without.
 */
export function applyReportEvent(status: TgbReportStatus, event: TgbReportEventInput): Outcome {
  const { kind } = event;
  const label = TGB_REPORT_EVENT_LABELS[kind];
  const refuse = (message: string): Outcome => ({ ok: false, message });
  if (!isIsoDate(event.eventDate)) return refuse(`${label} için geçerli bir tarih girilmelidir.`);
  if (!ADMITTED[kind].includes(status))
    return refuse(`"${label}" kaydı "${TGB_REPORT_STATUS_LABELS[status]}" durumundaki bir rapora eklenemez.`);
  switch (kind) {
    case 'gonderim':
    case 'duzeltme':
      // A reference of spaces alone counts as missing. A first submission and a corrected one end
      // in the same status, so only the event tells them apart.
      return event.portalRef?.trim()
        ? { ok: true, status: 'gonderildi' }
        : refuse(
            `${label} kaydı için portal referansı (başvuru, takip ya da evrak numarası) girilmelidir. Uygulamada dosya üretmek raporun gönderildiği anlamına gelmez.`,
          );
    case 'kabul':
      return { ok: true, status: 'kabul_edildi' };
    case 'ret':
      return event.note?.trim()
        ? { ok: true, status: 'reddedildi' }
        : refuse('Ret kaydı için gerekçe ya da yazı bilgisi yazılmalıdır.');
    case 'duzeltme_talebi':
      return event.note?.trim()
        ? { ok: true, status: 'duzeltme_istendi' }
        : refuse('Düzeltme talebi için istenen düzeltme yazılmalıdır.');
    case 'ek_belge':
      // A further document leaves the status as it was: an accepted report stays accepted.
      return event.docRef?.trim()
        ? { ok: true, status }
        : refuse('Ek belge için belge adı ya da numarası girilmelidir.');
  }
}

const LAST_DAY = 31;

/** The template's day of the month that follows the period, or that month's last. */
export function reportDueDate(periodTo: string, dueDay: number | null): string | null {
  if (dueDay === null || !isIsoDate(periodTo)) return null;
  // Only whole days from 1 to 31 get through, so the padded text below has exactly two digits.
  if (!Number.isInteger(dueDay) || dueDay < 1 || dueDay > LAST_DAY) return null;
  const month = addMonths(monthOf(periodTo), 1);
  // May name a day that the month lacks. For a period to 2025-01-31 and day 31 this is 2025-02-31;
  // the month's end, 2025-02-28, sorts before it and is returned instead.
  const wanted = `${month}-${String(dueDay).padStart(2, '0')}`;
  const last = monthEnd(month);
  // Comparing as text is enough: both share the year and month, and their days have two digits.
  return wanted < last ? wanted : last;
}

/**
 * The length of a period in months. Null marks what has no next period, for which
 * periodsWithoutReport returns an empty list.
 */
const MONTHS: Readonly<Record<TgbPeriodicity, number | null>> = {
  aylik: 1,
  uc_aylik: 3,
  alti_aylik: 6,
  yillik: 12,
  bir_kez: null,
};

interface ReportedPeriod {
  periodFrom: string;
  periodTo: string;
}

/** The periods since the first report that are over and have none, the earliest first. */
export function periodsWithoutReport(
  reports: readonly ReportedPeriod[],
  { periodicity, validTo }: { periodicity: TgbPeriodicity; validTo: string | null },
  today: string,
): ReportedPeriod[] {
  const months = MONTHS[periodicity];
  // Sorts a copy, as the caller's list is read-only. The earliest report alone fixes where the
  // series of periods begins; without one there is nothing to count from.
  const [first] = reports.toSorted((a, b) => a.periodFrom.localeCompare(b.periodFrom));
  if (!months || !first) return [];
  const missing: ReportedPeriod[] = [];
  let periodFrom = addDays(first.periodTo, 1);
  for (;;) {
    // Periods end with a calendar month. After a quarterly report to 2025-03-31 the next runs from
    // 2025-04-01 to 2025-06-30 (April plus two months). If the first report ended in mid-month,
    // the following period is shorter and the later ones start on the first of a month.
    const periodTo = monthEnd(addMonths(monthOf(periodFrom), months - 1));
    // The only way out of the loop. A period that ends today isn't over yet. One that starts on or
    // before validTo still counts, even if it ends later.
    if (periodTo >= today || (validTo && periodFrom > validTo)) return missing;
    // An overlap of a single day is enough for a period to count as reported, since both ends are
    // inclusive.
    if (!reports.some((report) => report.periodFrom <= periodTo && report.periodTo >= periodFrom))
      missing.push({ periodFrom, periodTo });
    periodFrom = addDays(periodTo, 1);
  }
}

export const TGB_DUE_STATES = ['zamaninda', 'yaklasiyor', 'gecti', 'bilinmiyor', 'tamam'] as const;
export type TgbDueState = (typeof TGB_DUE_STATES)[number];
export const TGB_DUE_STATE_LABELS: Labels<TgbDueState> = {
  zamaninda: 'Süresi var',
  yaklasiyor: 'Süre yaklaşıyor',
  gecti: 'Süresi geçti',
  bilinmiyor: 'Son teslim bilinmiyor',
  tamam: 'Gönderim kaydı var',
};

/** Enough to put a report together and upload it. */
const DAYS_OF_NOTICE = 10;

/**
 * A submission settles the matter before the date is looked at, so a report handed in late isn't
 * shown as overdue. A rejected one, or one sent back for correction, is measured by its date
 * again.
 */
export function dueStateOf(
  { reportStatus, dueDate }: { reportStatus: TgbReportStatus; dueDate: string | null },
  today: string,
): TgbDueState {
  if (reportStatus === 'gonderildi' || reportStatus === 'kabul_edildi') return 'tamam';
  const left = dueDate === null ? null : daysBetween(today, dueDate);
  if (left === null) return 'bilinmiyor';
  if (left < 0) return 'gecti';
  // Due today (0) and due in 10 days are both near; 11 days still counts as in time.
  return left <= DAYS_OF_NOTICE ? 'yaklasiyor' : 'zamaninda';
}

/**
 * Each row holds its cells under the keys of the section's columns. Those keys also decide what
 * draftToCsv writes and in which order.
 */
export interface TgbDraft {
  sections: {
    key: string;
    title: string;
    columns: { key: string; label: string }[];
    rows: Record<string, string>[];
  }[];
  warnings: string[];
}

/**
 * Sorts the cells of each row and then the rows, so that neither order counts as a change, while a
 * repeated row still does.
 */
const rowTexts = ({ rows }: TgbDraft['sections'][number]): string[] =>
  rows.map((row) => JSON.stringify(Object.entries(row).sort())).sort();

/** Whether a kept draft still says what the records do: the titles of the sections that differ. */
export const changedSections = (kept: TgbDraft, today: TgbDraft): string[] =>
  today.sections
    .filter((section) => {
      const then = kept.sections.find(({ key }) => key === section.key);
      return !then || rowTexts(then).join() !== rowTexts(section).join();
    })
    .map(({ title }) => title);

const NOTICE = 'Bu dosya bir taslaktır; yönetici şirketin portalına gönderildiği anlamına gelmez.';

/** A spreadsheet would calculate a name or a description that begins like a formula; an amount may be negative. */
const asText = (value: string) =>
  /^[=+\-@\t\r]/.test(value) && !/^-[\d.,]*$/.test(value) ? `'${value}` : value;

/**
 * The apostrophe has to come before the quoting, so that it lands inside the quotes: =a;b becomes
 * '=a;b and then "'=a;b".
 */
const csvLine = (values: readonly string[]) =>
  values
    .map(asText)
    .map((value) => (/[;"\n]/.test(value) ? `"${value.replaceAll('"', '""')}"` : value))
    .join(';');

/**
 * Writes the sections one below another, each as its title, its column labels, its rows and an
 * empty line. A cell that a row lacks is left empty, which keeps the later ones in their columns.
 */
export function draftToCsv({ sections }: Pick<TgbDraft, 'sections'>): string {
  const lines = sections.flatMap(({ title, columns, rows }) => [
    csvLine([title]),
    csvLine(columns.map(({ label }) => label)),
    ...rows.map((row) => csvLine(columns.map(({ key }) => row[key] ?? ''))),
    '',
  ]);
  return [NOTICE, '', ...lines].join('\r\n');
}
