// Until when a refund must be asked for, with all its papers: afterwards the right to it is gone.
import { daysBetween } from '../../dates/iso-date.ts';
import { addMonths, monthEnd } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import { formatDateTR, formatMonthOrYear } from '../../text/dates.ts';
import type { KdvIadeInput } from './inputs.ts';
import { KDV_IADE_TURU_TANIMLARI } from './refund-kinds.ts';

/**
 * Compared with the year of the period, not of the claim: December 2018 has no deadline, January
 * 2019 has one.
 */
const ILK_SURELI_YIL = defined(
  2019,
  '7104 sayılı Kanun md. 10 ve 29: süre 2019 ve izleyen yılların dönemleri için aranır.',
  '2019-01-01',
);
/**
 * For a term ending on 31 December the warning starts on 2 October, exactly 90 days before.
 */
const YAKIN_GUN = 90;
const RAPOR_SURESI_AY = defined(
  6,
  'KDV Genel Uygulama Tebliği IV/A-8: YMM raporu, iadenin istenebildiği yılın sonundan itibaren altı ay içinde verilir.',
  '2019-01-01',
);

type Refund = Pick<KdvIadeInput, 'tur' | 'donem'>;

function iadeninSonGunu({ tur, donem }: Refund): { gun: string; madde: string } | null {
  const { sure } = KDV_IADE_TURU_TANIMLARI.value[tur];
  // The first four characters are the year both in a month such as 2024-05 and in a bare year such
  // as 2025.
  const year = Number(donem.slice(0, 'YYYY'.length));
  return sure && year >= ILK_SURELI_YIL.value ? { gun: `${year + sure.yil}-12-31`, madde: sure.madde } : null;
}

/**
 * Six months on from 2026-12-31 is June 2027, and its last day gives 2027-06-30.
 */
const raporunSonGunu = (gun: string) =>
  monthEnd(addMonths(gun.slice(0, 'YYYY-MM'.length), RAPOR_SURESI_AY.value));

/**
 * States the term whatever the date, unlike the warning below, and is null for a refund without
 * one.
 */
export function iadeSuresiMetni(refund: Refund): string | null {
  const last = iadeninSonGunu(refund);
  return (
    last &&
    `İade en geç ${formatDateTR(last.gun)} gününe kadar dilekçe ve belgeleriyle istenir (${last.madde}); YMM raporuyla istenirse rapor en geç ${formatDateTR(raporunSonGunu(last.gun))} gününe kadar verilir.`
  );
}

/** What to say of it on a day: nothing while there is time. */
export function iadeSuresiUyarisi(refund: Refund, today: string): string | null {
  const last = iadeninSonGunu(refund);
  const left = last && daysBetween(today, last.gun);
  if (!last || left === null || left > YAKIN_GUN) return null;
  const day = formatDateTR(last.gun);
  const report = raporunSonGunu(last.gun);
  // ISO dates compare correctly as text. On the report's last day the sentence still appears; it
  // is used only once the term for the claim itself has passed.
  const ofReport =
    today > report
      ? ''
      : ` YMM raporuyla istendiyse rapor en geç ${formatDateTR(report)} gününe kadar verilmelidir; yoksa talep incelemeye gönderilir.`;
  // On the last day `left` is 0, so the claim still counts as possible.
  return left < 0
    ? `${formatMonthOrYear(refund.donem)} döneminin iadesi en geç ${day} gününe kadar istenebilirdi (${last.madde}). O güne kadar dilekçe ve belgeleriyle istenmediyse artık iade edilmez.${ofReport}`
    : `${formatMonthOrYear(refund.donem)} döneminin iadesi en geç ${day} gününe kadar dilekçe ve belgeleriyle istenmelidir; sonra iade hakkı kalmaz (${last.madde}).`;
}
