// A fee is earned on the day of its payment (GVK md. 67). Where a list of receipts tells none, it counts on the receipt's own
// day, until a bank statement shows the money later.
import { sumMinor } from '../../../money/minor.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import type { PaidInvoices } from './paid-invoices.ts';

const MONTHS_OF_QUARTER = 3;
const MOST_NAMED = 20;

/** Provisional tax is due for each quarter, income tax for the year. */
const quarterOf = (day: string): string =>
  `${day.slice(0, 4)} ${Math.ceil(Number(day.slice(5, 7)) / MONTHS_OF_QUARTER)}`;

/** Asks about receipts that count in an earlier quarter than that in which their money came. */
export function feesPaidLaterDoubt<Entry extends { entryDate: string }>({
  documents,
}: Pick<PaidInvoices<Entry>, 'documents'>): string[] {
  const late = [...documents].flatMap(([{ entryDate }, paid]) =>
    paid.flatMap((document) =>
      document.isSales &&
      !document.isOwed &&
      !document.isDayTold &&
      quarterOf(document.entryDate) !== quarterOf(entryDate)
        ? { ...document, paidOn: entryDate }
        : [],
    ),
  );
  if (!late.length) return [];
  const names = late.map(
    ({ calledBy, entryDate, amountMinor, paidOn }) =>
      `“${calledBy}” (${formatDateTR(entryDate)}, ${formatMoneyMinor(amountMinor)}; parası ${formatDateTR(paidOn)})`,
  );
  return [
    `${formatInteger(late.length)} makbuzun parası sonraki çeyrekte ya da yılda gelmiş, geliri ise makbuzun gününde sayılıyor (toplam ${formatMoneyMinor(sumMinor(late.map(({ amountMinor }) => amountMinor)))}): ${names.slice(0, MOST_NAMED).join(', ')}${names.length > MOST_NAMED ? ', …' : ''}. Serbest meslek geliri alındığı günündür (GVK md. 67): makbuzun döneminde, Kayıtlar sekmesinde tahsil gününü girin.`,
  ];
}
