/*
 * Judges the record of a tax return in two ways. validateFiling tells, field by field, what an
 * entered record lacks for its state, while assessFiling takes any record as it is, lowers its
 * state to what the fields prove, and derives the days late, the amount left and the issues to
 * show. The helpers at the end call assessFiling without a due date or label and read only the
 * state and the open amount. Amounts are whole minor units, days are ISO strings, and nothing is
 * kept between calls.
 */
import { daysBetween, isValidIsoDate } from '../../dates/iso-date.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { type FilingState, type OfisIssue, ofisIssue } from './vocabulary.ts';

export interface FilingInput {
  state: FilingState;
  sentOn: string | null;
  /** The number that the official system gave. */
  officialRef: string | null;
  accrualMinor: number | null;
  paidOn: string | null;
  paidMinor: number | null;
  /** The payment's receipt. */
  evidenceRef: string | null;
}

const filled = (text: string | null) => Boolean(text?.trim());
/**
 * ISO days sort as text, so the comparisons with < and > below mean earlier and later only for
 * values that have passed this guard.
 */
const isDate = (text: string | null): text is string => text !== null && isValidIsoDate(text);

/** What the record lacks for its state, by field. */
export function validateFiling(
  filing: FilingInput,
  today: string,
): Partial<Record<keyof FilingInput, string>> {
  const { state, sentOn, officialRef, accrualMinor, paidOn, paidMinor, evidenceRef } = filing;
  const errors: Partial<Record<keyof FilingInput, string>> = {};
  // Either half of a payment counts, even a paid amount of 0, because only null means that nothing
  // was entered. The message goes to paidOn in both cases.
  const namesPayment = paidOn !== null || paidMinor !== null;
  if (accrualMinor !== null && accrualMinor < 0)
    errors.accrualMinor = 'Tahakkuk tutarı sıfırdan küçük olamaz.';
  if (state === 'hazirlandi') {
    if (sentOn || filled(officialRef))
      errors.state =
        'Gönderim tarihi ve resmî kayıt numarası yalnız "Gönderildi" durumunda yazılır; gönderilmemiş beyan için bu alanlar boş kalmalıdır.';
    if (namesPayment) errors.paidOn = 'Ödeme bilgisi yalnız "Ödendi" durumunda yazılır.';
    return errors;
  }

  if (!isDate(sentOn))
    errors.sentOn = '"Gönderildi" için gönderim tarihi yazılmalıdır; tarihsiz kayıt gönderilmiş sayılmaz.';
  else if (sentOn > today) errors.sentOn = 'Gönderim tarihi bugünden ileri olamaz.';
  if (!filled(officialRef))
    errors.officialRef =
      '"Gönderildi" için resmî sistemin verdiği kayıt, tahakkuk ya da beyanname numarası yazılmalıdır; numarasız kayıt gönderilmiş sayılmaz.';
  if (state === 'gonderildi') {
    if (namesPayment) errors.paidOn = 'Ödeme bilgisi yazıldıysa durum "Ödendi" olmalıdır.';
    return errors;
  }

  // The order against sentOn is checked only when sentOn raised no error itself. Sent on 21 March,
  // paid on 12 March and checked on 20 March, a record is refused once, at sentOn.
  if (!isDate(paidOn)) errors.paidOn = '"Ödendi" için ödeme tarihi yazılmalıdır.';
  else if (paidOn > today) errors.paidOn = 'Ödeme tarihi bugünden ileri olamaz.';
  else if (sentOn && !errors.sentOn && paidOn < sentOn)
    errors.paidOn = 'Ödeme tarihi gönderim tarihinden önce olamaz.';
  if ((paidMinor ?? 0) <= 0) errors.paidMinor = '"Ödendi" için ödenen tutar sıfırdan büyük olmalıdır.';
  if (!filled(evidenceRef))
    errors.evidenceRef = '"Ödendi" için dayanak belge (dekont, tahsilat makbuzu vb.) belirtilmelidir.';
  return errors;
}

export interface FilingAssessment {
  /** The state that the record proves. */
  effectiveState: FilingState;
  lateDays: number | null;
  /** Accrued less paid: negative when overpaid, none without an accrual. */
  openMinor: number | null;
  issues: OfisIssue[];
}

/**
 * The state only goes down. Without proof of sending it falls straight to hazirlandi, and the
 * payment check that follows no longer applies, so one record never gets both issues.
 */
export function assessFiling(
  filing: FilingInput,
  dueDate: string | null,
  label: string,
  paidTaxMinor = 0,
  surchargeMinor = 0,
): FilingAssessment {
  const { sentOn, accrualMinor, paidMinor } = filing;
  const issues: OfisIssue[] = [];
  const add = (code: string, severity: OfisIssue['severity'], text: string) =>
    issues.push(ofisIssue(code, severity, `${label}: ${text}`));
  const sent = isDate(sentOn) && filled(filing.officialRef);

  let effectiveState = filing.state;
  if (effectiveState !== 'hazirlandi' && !sent) {
    effectiveState = 'hazirlandi';
    add(
      'gonderildi_kanitsiz',
      'kritik',
      'gönderim tarihi ya da resmî kayıt numarası olmadığı için beyan gönderilmiş sayılmıyor.',
    );
  }
  if (effectiveState === 'odendi' && !(filing.paidOn && paidMinor !== null && filled(filing.evidenceRef))) {
    effectiveState = 'gonderildi';
    add(
      'odeme_kanitsiz',
      'kritik',
      'ödeme tarihi, tutarı ya da dayanak belgesi eksik olduğu için ödenmiş sayılmıyor.',
    );
  }

  // Whatever isn't above 0 ends as a lateDays of null: sent in time or early, no due date, or no
  // proof of sending.
  const daysAfter = (sent && dueDate && daysBetween(dueDate, sentOn)) || 0;
  if (daysAfter > 0)
    add('gec_gonderim', 'uyari', `beyan vadeden ${daysAfter} gün sonra gönderilmiş görünüyor.`);

  const paidHere = effectiveState === 'odendi' ? (paidMinor ?? 0) : 0;
  // The payment on the record and paidTaxMinor are not added up; the larger one counts.
  // paidTaxMinor is capped at the accrual, so a larger one leaves 0 and no overpayment. With 91050
  // accrued and 100000 paid on the record the rest is -8950, which a surcharge of 3370 then raises
  // to -5580.
  const leftMinor =
    accrualMinor === null ? null : accrualMinor - Math.max(paidHere, Math.min(paidTaxMinor, accrualMinor));
  // What was paid late holds its surcharge (6183 md. 51).
  const openMinor = leftMinor !== null && leftMinor < 0 ? Math.min(0, leftMinor + surchargeMinor) : leftMinor;
  if (openMinor === null) {
    if (effectiveState === 'gonderildi')
      add('tahakkuk_bilinmiyor', 'bilgi', 'tahakkuk tutarı yazılmadığı için ödenecek tutar hesaplanamıyor.');
  } else if (openMinor < 0)
    add(
      'fazla_odeme',
      'uyari',
      `ödenen tutar tahakkuk eden tutarı ${formatMoneyMinor(-openMinor, 'TRY')} aşıyor.`,
    );
  else if (openMinor > 0 && effectiveState !== 'hazirlandi')
    add('odeme_bekliyor', 'bilgi', 'tahakkuk eden tutarın ödemesi henüz kayıtlı değil.');
  return { effectiveState, lateDays: daysAfter > 0 ? daysAfter : null, openMinor, issues };
}

/** Whether the record proves that the return was sent. */
export const isProvenSent = (filing: FilingInput): boolean =>
  assessFiling(filing, null, '').effectiveState !== 'hazirlandi';

/** What a return that was sent leaves to pay; none while that isn't known. */
export function unpaidOfSent(filing: FilingInput): number | null {
  const { effectiveState, openMinor } = assessFiling(filing, null, '');
  return effectiveState === 'hazirlandi' ? null : openMinor;
}

/** Whether the record proves that the return was sent and nothing is left to pay. */
export function isFilingSettled(filing: FilingInput): boolean {
  const { effectiveState, openMinor } = assessFiling(filing, null, '');
  // A paid return without an accrual counts as settled, since null is read as 0 here. A sent one
  // needs an open amount of exactly 0, so an unknown accrual keeps it unsettled.
  return effectiveState === 'odendi'
    ? (openMinor ?? 0) <= 0
    : effectiveState === 'gonderildi' && openMinor === 0;
}
