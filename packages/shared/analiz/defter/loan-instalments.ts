// What a bank takes for a loan is principal and interest in one sum. Its payment alone is no cost, but its interest and taxes are
// (GVK md. 40/1 ve 68/1), and only the bank's payment plan has them.
import { monthOf } from '../../dates/months.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { formatMonth } from '../../text/dates.ts';
import type { BookEntryKind } from './entries.ts';

interface Spent {
  kind: BookEntryKind;
  description: string;
}

const OF_LOAN =
  /\b(?:kredi(?!\w* kart)\w*|krd)\b|\b(?:\w*bank\w*|kefalet|tasit|arac|araba)\b.*\btaksi[td]|^(?:(?:otomatik|odeme\w*|tahsil\w*|no|nolu|\d+) )*taksi[td]\w*(?: (?:odeme\w*|tahsil\w*|no|\d+))*$/;
/** Fees and insurance stand by themselves; the loan of a home is its owner's own. */
const OF_ITSELF =
  /\b(?:komisyon\w*|masraf\w*|ucret\w*|dosya|(?:hayat )?sigorta\w*|kasko\w*|police\w*|mtv|vergi\w*|bsmv|kkdf|kart\w*|konut|ev|mortgage)\b/;

/** Whether a payment has a loan's interest in it, together with its principal. */
export function hasLoansInterest({ kind, description }: Spent): boolean {
  const folded = normalizeImportText(description);
  const isParted = /\banapara/.test(folded) !== /\bfaiz/.test(folded);
  return kind === 'gider' && OF_LOAN.test(folded) && !OF_ITSELF.test(folded) && !isParted;
}

const ADD_INTEREST =
  'İşletme kredisinin taksidindeki faiz ve vergiler giderdir (GVK md. 40/1 ve 68/1): taksit alınmayınca onları bankanın ödeme planından ayrıca ekleyin; aynı yıl alınan taşıt ya da demirbaşın kredisinde faizi maliyetine ekleyin (VUK md. 262).';

/** What to do about payments that don't count, where one of them is a loan's. */
export const interestWithin = (payments: readonly Spent[]): string =>
  payments.some(hasLoansInterest) ? ` ${ADD_INTEREST}` : '';

/** A loan's payment that was left out, by its month. */
export interface LeftOutInstalment {
  description: string;
  month: string;
}

interface Written extends Spent {
  date: string;
  source: string;
}

/** What a book's summary says of them, until their interest is typed or they count whole. */
export function instalmentsNote(
  leftOut: readonly LeftOutInstalment[],
  entries: readonly Written[],
): string[] {
  const isInterest = ({ kind, source, description }: Written) =>
    ['gider', 'demirbas'].includes(kind) &&
    source === 'elle' &&
    /^(?!.*\b(?:gecikme|kart\w*|kmh)\b).*\bfaiz/.test(normalizeImportText(description));
  const interestTo = entries.reduce(
    (last, entry) => (isInterest(entry) && monthOf(entry.date) > last ? monthOf(entry.date) : last),
    '',
  );
  const whole = new Set(entries.filter(hasLoansInterest).map(({ date }) => monthOf(date)));
  const open = leftOut.filter(({ month }) => month > interestTo && !whole.has(month));
  const months = [...new Set(open.map(({ month }) => month))].sort();
  const names = [...new Set(open.map(({ description }) => `“${description}”`))];
  return open.length
    ? [
        `Kredi taksitleri gider alınmadı: ${names.slice(0, 3).join(', ')}${names.length > 3 ? ' …' : ''} (${months.map(formatMonth).join(', ')}). ${ADD_INTEREST} Kredi işletmenin değilse ya da faizi ayrıca yazıldıysa bir şey yapmayın.`,
      ]
    : [];
}
