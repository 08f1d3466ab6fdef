import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween, isValidIsoDate } from '../../dates/iso-date.ts';
import { closableSpan, holdsOn, type Span } from '../../dates/span.ts';
import { monthsOfLabel, ofisTaxKey } from '../../parametre/tax-deadline.ts';
import { FOUNDING_DAY_PLACE } from '../../sirket/periods/company-months.ts';
import { formatDate } from '../../text/dates.ts';
import { compareText, normalizeForSearch } from '../../text/folding.ts';
import {
  type ClientApproval,
  type OfisIssue,
  type OfisPhase,
  ofisIssue,
  type WorkStage,
} from './vocabulary.ts';

interface CalendarRow {
  id: string;
  taxType: string;
  title: string;
  periodLabel: string | null;
  dueDate: string;
  basis: string | null;
}

interface Obligation {
  clientId: string;
  companyId: string;
  taxType: string;
}

export interface WorkSuggestion extends Obligation, Pick<CalendarRow, 'title' | 'periodLabel' | 'dueDate'> {
  calendarId: string;
  dueBasis: string | null;
}

/** The calendar's rows that concern a client and have no work item yet. */
export function suggestWorkItems(
  obligations: readonly Obligation[],
  calendar: readonly CalendarRow[],
  existing: readonly { clientId: string; calendarId: string | null }[],
  { from, to }: { from: string; to: string },
): WorkSuggestion[] {
  const taken = new Set(existing.map(({ clientId, calendarId }) => `${clientId} ${calendarId}`));
  const obliged = Map.groupBy(obligations, ({ taxType }) => ofisTaxKey(taxType));
  const suggestions: WorkSuggestion[] = [];
  for (const { id: calendarId, taxType, title, periodLabel, dueDate, basis } of calendar) {
    if (!isValidIsoDate(dueDate) || dueDate < from || dueDate > to) continue;
    for (const { clientId, companyId } of obliged.get(ofisTaxKey(taxType)) ?? []) {
      const pair = `${clientId} ${calendarId}`;
      if (taken.has(pair)) continue;
      taken.add(pair);
      suggestions.push({
        clientId,
        companyId,
        calendarId,
        taxType,
        title,
        periodLabel,
        dueDate,
        dueBasis: basis,
      });
    }
  }
  return suggestions.sort(
    (a, b) =>
      compareText(a.dueDate, b.dueDate) ||
      compareText(a.clientId, b.clientId) ||
      compareText(a.title, b.title),
  );
}

/** From when to when the office answers for a client: his own days, the closing of his company, and what he no longer owes. */
export interface Engagement {
  /** Of a client who came back the day of his return: what was due between was filed elsewhere. */
  startedOn: string | null;
  endedOn: string | null;
  company: Parameters<typeof closableSpan>[0];
  /** Until when he had to do with each tax whose obligation is archived, by `ofisTaxKey`. */
  formerTaxes: ReadonlyMap<string, Span> | undefined;
}

/**
 * The due dates for which the office answers. What is due on a client's last day still is when that day is on a weekend,
 * which puts the due date off.
 */
export const engagedFor = ({ startedOn, endedOn }: Pick<Engagement, 'startedOn' | 'endedOn'>): Span => ({
  from: startedOn,
  to: endedOn && payDayOf(endedOn),
});

/** Whoever has to do with a tax on the first day of a deadline's period owes it, though he no longer has on its last day. */
export const owesPeriod = (
  taxed: Span,
  { periodLabel, dueDate }: { periodLabel: string | null; dueDate: string },
): boolean => {
  const first = monthsOfLabel(periodLabel ?? '')?.first;
  return holdsOn(taxed, first ? `${first}-01` : dueDate);
};

/**
 * Why work isn't the office's; none while it is. A company that has closed, or has no more to do with a tax, still
 * owes what its last periods ask for, and what a return has declared since.
 */
export function endOfWork(
  {
    dueDate,
    taxType,
    periodLabel,
    stage,
    isOwed,
  }: {
    dueDate: string;
    taxType: string | null;
    periodLabel: string | null;
    stage: WorkStage;
    /** Its tax is declared and unpaid. */
    isOwed: boolean;
  },
  { startedOn, endedOn, company, formerTaxes }: Engagement,
): string | null {
  const isBegun = stage === 'kontrolde' || stage === 'tamamlandi';
  if (taxType && !isBegun && startedOn && dueDate < startedOn)
    return `mükellefin ofisle işi ${formatDate(startedOn)} gününde başladı`;
  const { to } = engagedFor({ startedOn, endedOn });
  if (to && dueDate > to) return `mükellefin ofisle işi ${formatDate(endedOn)} gününde bitti`;
  if (isOwed) return null;
  const deadline = { periodLabel, dueDate };
  if (!owesPeriod(closableSpan(company), deadline))
    return monthsOfLabel(periodLabel ?? '')
      ? 'şirket bu dönemden önce kapandı'
      : 'şirket bu son günden önce kapandı';
  const taxed = taxType && formerTaxes?.get(ofisTaxKey(taxType));
  return taxed && !owesPeriod(taxed, deadline) ? 'yükümlülük arşive alındı' : null;
}

/**
 * Whether work is late or nears its day. Neither is work that is done, sent and paid, or no longer the office's. Nor is a tax late
 * while nothing would show its payment.
 */
export function ofisDuePhase(
  {
    dueDate,
    stage,
    isSettled,
    endedBecause,
    paymentIs,
  }: Pick<AssessedWork, 'dueDate' | 'stage' | 'isSettled' | 'endedBecause' | 'paymentIs'>,
  today: string,
  windowDays: number,
): { phase: OfisPhase; daysLeft: number } | null {
  if (stage === 'tamamlandi' || isSettled || endedBecause) return null;
  const daysLeft = daysBetween(today, dueDate);
  if (daysLeft === null) return null;
  if (daysLeft < 0) return paymentIs ? null : { phase: 'gecikmis', daysLeft };
  return { phase: daysLeft <= windowDays ? 'yaklasiyor' : 'ileride', daysLeft };
}

/** Nothing is left to do, though nobody has marked it as done. */
export const isOverUnmarked = ({
  stage,
  isSettled,
  clientApproval,
}: Pick<AssessedWork, 'stage' | 'isSettled' | 'clientApproval'>): boolean =>
  isSettled &&
  stage !== 'kontrolde' &&
  stage !== 'tamamlandi' &&
  clientApproval !== 'bekliyor' &&
  clientApproval !== 'reddedildi';

export interface AssessedWork {
  title: string;
  dueDate: string;
  dueSource: 'vade-takvimi' | 'manuel';
  stage: WorkStage;
  /** Its return was sent and its tax paid; it may still wait for its check. */
  isSettled: boolean;
  /** The day on which its return was filed, as the company's records have it. */
  declaredOn?: string | null;
  /**
   * Only its payment is open: nothing that is loaded would show it yet, or it is asked about as in the alerts. None where it
   * seems unpaid.
   */
  paymentIs?: 'awaited' | 'asked' | null;
  /** What its day asks for, by the return as it was corrected last; none when only its filing tells. */
  dueMinor: number | null;
  /** The office alone has noted its payment, and the loaded statements of that day don't show it. */
  isUnseenInBank?: boolean;
  /** What the company's cash plan and the office have paid of its tax. */
  paidTaxMinor: number;
  /** Two equal payments count as one, though together they would make the tax. */
  isOneOfTwo: boolean;
  /** On another day than the office the cash plan has paid the whole tax in the same amount, which counts as one payment. */
  equalPaidOn?: string | null;
  /** What of the cash plan's payments counts as a part of the office's later one, though it may be another. */
  heldMinor: number;
  /** What was paid beyond the tax since a correction has lowered it. */
  overpaidMinor: number;
  /** What the cash plan has paid once more. */
  paidTwiceMinor?: number;
  /** What it has paid beyond all that the tax's slips may hold. */
  paidBeyondMinor?: number;
  /** At most so much was the surcharge on what its office paid late. */
  surchargeMinor?: number;
  /** What nobody has paid yet of what its day asks for; none while that isn't known. */
  unpaidMinor: number | null;
  assigneeUserId: string | null;
  reviewerUserId: string | null;
  checkedOn: string | null;
  clientApproval: ClientApproval;
  /** Its period ended before anything tells of the company; "belki" while nothing of it is recorded. */
  isOfNewCompany?: 'evet' | 'belki' | null;
  /** Of `endOfWork`. */
  endedBecause: string | null;
  /** What of the surcharge a tax that was paid late still lacks: as much of the tax stays open (6183 md. 47). */
  lateMinor?: number;
}

/** A motor-vehicle tax or a second instalment is paid without a return. */
export function isPaymentOnly(title: string): boolean {
  const text = normalizeForSearch(title);
  return /odeme|odenme|taksi[dt]/.test(text) && !/beyan|bildir/.test(text);
}

export function assessWork(
  work: AssessedWork,
  today: string,
  windowDays: number,
  hasProvenFiling: boolean,
): OfisIssue[] {
  const { title, stage, clientApproval, dueSource, endedBecause } = work;
  const open = stage !== 'tamamlandi';
  if (open && endedBecause)
    return [ofisIssue('ofis_disi', 'bilgi', `${title}: ${endedBecause}; iş arşive alınabilir.`)];
  const due = ofisDuePhase(work, today, windowDays);
  const issues: OfisIssue[] = [];
  const add = (code: string, severity: OfisIssue['severity'], text: string) =>
    issues.push(ofisIssue(code, severity, `${title}: ${text}`));

  if (due?.phase === 'gecikmis')
    add(
      'gecikmis_is',
      work.isOfNewCompany === 'evet' ? 'uyari' : 'kritik',
      `vadesi ${-due.daysLeft} gün önce geçti ve iş tamamlanmadı.${work.isOfNewCompany ? ` Şirket yeni mi kuruldu? Öyleyse kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.` : ''}`,
    );
  if (due?.phase === 'yaklasiyor')
    add('yaklasan_is', 'uyari', due.daysLeft ? `vadeye ${due.daysLeft} gün kaldı.` : 'son gün bugün.');
  if (open && !work.isSettled && work.paymentIs && work.dueDate < today)
    if (work.paymentIs === 'asked')
      add('odeme_soruluyor', 'uyari', 'vergisi ya da primi ödendi mi? Ödemesi kayıtlı değil.');
    else add('odeme_gorunmedi', 'bilgi', 'ödemesi henüz kayıtlı değil.');
  if (open && !isOverUnmarked(work) && !work.assigneeUserId)
    add('sorumlu_yok', 'uyari', 'sorumlu kişi atanmamış.');
  if (stage === 'kontrolde' && !work.reviewerUserId)
    add('kontrol_eden_yok', 'uyari', 'kontrol eden atanmadan iş kontrolde bekliyor.');
  if (!open && !(work.reviewerUserId && work.checkedOn))
    add('kontrolsuz_tamam', 'kritik', 'iş tamamlandı görünüyor ancak kontrol eden ya da kontrol tarihi yok.');
  if (clientApproval === 'bekliyor') add('onay_bekliyor', 'uyari', 'müşteri onayı bekleniyor.');
  if (clientApproval === 'reddedildi')
    add('onay_reddedildi', 'kritik', 'müşteri işi onaylamadı; yeniden ele alınmalı.');
  if (!open && dueSource === 'vade-takvimi' && !hasProvenFiling && !isPaymentOnly(title))
    add(
      'beyan_kaydi_yok',
      'uyari',
      'iş tamamlandı görünüyor ancak gönderim tarihi ve resmî kayıt numarasıyla bir beyan kaydı yok.',
    );
  if (dueSource === 'manuel')
    add(
      'manuel_vade',
      'bilgi',
      "vade Vade Takvimi'nden değil, elle girilen tarihtir; son günü resmî kaynaktan doğrulayın.",
    );
  return issues;
}
