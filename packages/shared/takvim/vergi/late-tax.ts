// The surcharge on a tax that was paid after its last day (6183 md. 51).
import { isNear } from '../../data/repeated.ts';
import { lateSpan } from '../../dates/span.ts';
import { formatDate } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';

interface DatedPayment {
  minor: number;
  on: string;
}

export interface AskedInTime {
  /** From this day on the surcharge runs. */
  dueDate: string;
  /** What was to be paid by then. */
  dueMinor: number;
  /** All that the payments were for, without stamp duties. */
  taxMinor: number;
  /** What the slip may have added as stamp duties, the most of it last. */
  dutiesMinor: readonly number[];
}

export interface LateTax {
  dueDate: string;
  /** The last payment of the tax. */
  paidOn: string;
  /** What of the surcharge the payments don't hold. */
  missingMinor: number;
  surchargeMinor: number;
  /** Unpaid provisional tax for which the annual return has asked since: that bears no surcharge for the time before. */
  isInAnnualTax?: boolean;
}

/** What the payments of a tax lack of its surcharge; null where they were made in time. */
export function lateTaxOf(
  { dueDate, dueMinor, taxMinor, dutiesMinor }: AskedInTime,
  payments: readonly DatedPayment[],
  surchargeOf: (dueDate: string, taxMinor: number, paidOn: string) => number,
): LateTax | null {
  let left = dueMinor;
  let surchargeMinor = 0;
  let paidOn = '';
  for (const { minor, on } of payments.toSorted((a, b) => a.on.localeCompare(b.on))) {
    const part = Math.min(left, minor);
    left -= part;
    // The bank may have booked it some days later.
    if (!part || on <= dueDate || isNear(dueDate, on)) continue;
    surchargeMinor += surchargeOf(dueDate, part, on);
    paidOn = on;
  }
  if (!surchargeMinor) return null;
  const beyondMinor = payments.reduce((sum, { minor }) => sum + minor, 0) - taxMinor;
  const isBare = beyondMinor <= 0 || dutiesMinor.includes(beyondMinor);
  const heldMinor = isBare
    ? 0
    : // That of each payment is rounded.
      beyondMinor >= surchargeMinor - payments.length
      ? surchargeMinor
      : Math.max(0, beyondMinor - (dutiesMinor.at(-1) ?? 0));
  return { dueDate, paidOn, surchargeMinor, missingMinor: surchargeMinor - heldMinor };
}

export function lateTaxText(
  title: string,
  { dueDate, paidOn, missingMinor, isInAnnualTax }: LateTax,
): string {
  if (isInAnnualTax)
    return `${title}: ödenmedi, vergisi yıllık beyannameyle istendi; ${formatDate(paidOn)} gününe kadarki gecikme zammı (yaklaşık ${formatMoneyMinor(missingMinor, 'TRY')}) ayrıca ödenir (GVK mükerrer md. 120, 6183 md. 51) ve ödenmemiş görünüyor. Borcu vergi dairesinden sorup kapatın; ödendiyse nakit planına “gecikme zammı” açıklamasıyla kaydedin.`;
  const { months, days } = lateSpan(dueDate, paidOn);
  const late = [months && `${months} ay`, days && `${days} gün`].filter(Boolean).join(' ');
  return `${title}: ${late} geç ödendi; gecikme zammı (yaklaşık ${formatMoneyMinor(missingMinor, 'TRY')}) ödenmemiş görünüyor. Vergi dairesi eksik ödemeyi vergiye ve zamma orantılı sayar (6183 md. 47): verginin kalan kısmına zam işlemeye devam eder. Borcu vergi dairesinden sorup kapatın; zam ödendiyse nakit planına “gecikme zammı” açıklamasıyla kaydedin, vergi gününde ödendiyse ödemenin gününü düzeltin.`;
}
