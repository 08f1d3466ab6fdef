// One's own cash goes to the bank and back. What one list leaves out as moved is no income of the other, which may call it
// nothing but "ATM nakit yatırma".
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { ownerReader } from '../../owners-money.ts';
import type { RecordedDocument } from '../book/duplicates.ts';
import { namesOfAll } from '../book/named-entries.ts';

const PAID_IN = /\b(?:yat(?:an|ir\w*)|nakit giris\w*|kasadan)\b/;
const TAKEN_OUT = /\b(?:cek(?:il\w*|im\w*|me)|nakit cikis\w*)\b/;
/** Who sends money has an account, and who says what it was for has paid it. */
const OF_OTHERS =
  /\b(?:eft|fast|havale|pos|aidat|odenti|bagis|kira|satis|tahsil|fatura|maas|ucret|prim|vergi|taksit|kredi|faiz)/;

/** "Kasadan yatan", "Nakit yatırma kendi hesabıma" */
const OWN_CASH =
  /^(?=.*\b(?:kasa(?:dan|mizdan)|kendi)\b)(?=.*\b(?:yat|aktar))(?:(?:kasa(?:dan|mizdan)|kendi|hesa[bp]\w*|banka\w*|atm\w*|sube\w*|nakit|para|tutar|yat(?:an|ir\w*)|aktar\w*|\d+)(?: |$))+$/;

/** "NAKİT YATIRMA", "ATM PARA YATIRMA 0123": cash that somebody of the firm has paid in, and names nobody. */
const CASH_PAID_IN =
  /^(?=.*\b(?:nakit|para)\b)(?=.*\byat)(?:(?:nakit|para|tutar|hesa[bp]\w*|kendi|kasa\w*|banka\w*|atm\w*|btm|sube\w*|gise\w*|islem\w*|yat(?:an|ir\w*)|\d+)(?: |$))+$/;
export const isCashPaidIn = ({
  kind,
  description,
}: Pick<RecordedDocument, 'kind' | 'description'>): boolean =>
  SALES_KINDS.includes(kind) && CASH_PAID_IN.test(normalizeImportText(description));

/** How a bank calls money that went from one account to another. */
export const BY_TRANSFER = /\b(?:eft|fast|havale|virman|transfer)/;
const BESIDE_NAME =
  /\b(?:gelen|giden|gonder\w*|eft|fast|havale\w*|virman\w*|transfer\w*|para|hesa[bp]\w*|arasi|kendi|mobil|internet|sube\w*|\d+)\b/g;

/** "GELEN FAST ALİ YILMAZ" is what Ali Yılmaz has sent to his own business: a bank names nothing else beside him. */
export function ownTransferReader(
  ownedTitle: string,
): (entry: Pick<RecordedDocument, 'description'>) => boolean {
  const isOwner = ownerReader(ownedTitle);
  return ({ description }) => {
    const text = normalizeImportText(description);
    const name = text.replace(BESIDE_NAME, ' ').replace(/ +/g, ' ').trim();
    return BY_TRANSFER.test(text) && isOwner(name);
  };
}

type Moved = Pick<RecordedDocument, 'entryDate' | 'kind' | 'amountMinor'>;

const placeOf = ({ entryDate, amountMinor }: Moved, isReceived: boolean): string =>
  `${isReceived ? 'gelir' : 'gider'} ${entryDate} ${Math.abs(amountMinor)}`;

/** Money that a list leaves out as moved, by its side, day and sum. */
export const movedPlace = (entry: Moved): string => placeOf(entry, SALES_KINDS.includes(entry.kind));

/** With those of a list that came again; of one day and sum there may be several. */
export const withMoved = (before: readonly string[], now: readonly string[]): string[] => {
  const left = [...before];
  const further = now.filter((place) => {
    const at = left.indexOf(place);
    return at < 0 || !left.splice(at, 1).length;
  });
  return [...before, ...further];
};

/**
 * Whether an entry is the other side of money that was moved: of one sum, on one day, each only once. In months whose income
 * another list tells, its words are enough, and cash is that of sales that the book has with their VAT; elsewhere it may be all
 * that tells of the day's takings.
 */
export function ownCashReader(
  moved: readonly string[],
  earnedElsewhere: readonly string[] = [],
  /** The months whose sales the book has with their VAT. */
  taxedMonths: readonly string[] = [],
): (entry: RecordedDocument) => boolean {
  const left = [...moved];
  return (entry) => {
    const text = normalizeImportText(entry.description);
    const isReceived = SALES_KINDS.includes(entry.kind);
    if (entry.vatMinor || OF_OTHERS.test(text) || !(isReceived ? PAID_IN : TAKEN_OUT).test(text))
      return false;
    const at = left.indexOf(placeOf(entry, !isReceived));
    if (at >= 0) left.splice(at, 1);
    const month = monthOf(entry.entryDate);
    return (
      at >= 0 ||
      (isReceived && OWN_CASH.test(text) && earnedElsewhere.includes(month)) ||
      (isCashPaidIn(entry) && taxedMonths.includes(month))
    );
  };
}

/** What to ask where the book counts money that this list tells as moved. */
export function ownCashDoubt(inBook: readonly RecordedDocument[], moved: readonly string[]): string[] {
  const counted = inBook.filter(ownCashReader(moved));
  const sum = counted.reduce((all, { amountMinor }) => all + amountMinor, 0);
  return counted.length
    ? [
        `Defterde gelir ya da gider sayılan ${formatInteger(counted.length)} kayıt, bu listeye göre kasa ile banka arasında aktarılan kendi paranız (toplam ${formatMoneyMinor(sum)}): ${namesOfAll(counted)}. Öyleyse Kayıtlar sekmesinde iptal edin.`,
      ]
    : [];
}
