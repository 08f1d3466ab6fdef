// A fee is earned on the day of its payment (GVK md. 67). Where a list of receipts tells none, it counts on the receipt's own
// day, until a bank statement shows the money later.
import { addDays } from '../../../../dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { partyKey } from '../../../../text/party-key.ts';
import type { CountedInvoice, PaidInvoices } from './paid-invoices.ts';

const MONTHS_OF_QUARTER = 3;
const MOST_NAMED = 20;

/** Provisional tax is due for each quarter, income tax for the year. */
const quarterOf = (day: string): string =>
  `${day.slice(0, 4)} ${Math.ceil(Number(day.slice(5, 7)) / MONTHS_OF_QUARTER)}`;

/** Who pays each month on the same day may be a weekend late or early. */
const DAYS_ABOUT = 3;

/** How many receipts of somebody who gets one each month are due by a day and not yet there: their list may come after the bank's. */
function receiptsToCome(days: readonly string[], by: string): number {
  const sorted = [...new Set(days)].sort();
  const last = sorted.at(-1) ?? '';
  const isMonthly = sorted.some((day) => monthOf(day) === addMonths(monthOf(last), -1));
  let months = 0;
  while (isMonthly && addMonthsClamped(last, months + 1) <= addDays(by, DAYS_ABOUT)) months += 1;
  return months;
}

/** Asks about receipts that count in an earlier quarter than that in which their money came. */
export function feesPaidLaterDoubt<Entry extends { entryDate: string }>(
  { documents }: Pick<PaidInvoices<Entry>, 'documents'>,
  invoices: readonly CountedInvoice[],
): string[] {
  const paid = [...documents].flatMap(([{ entryDate: paidOn }, settled]) =>
    settled.flatMap((document) => (document.isSales ? { ...document, paidOn } : [])),
  );
  const feeOf = ({ counterparty, amountMinor }: Pick<CountedInvoice, 'counterparty' | 'amountMinor'>) =>
    `${partyKey(counterparty)} ${amountMinor}`;
  const receipts = Map.groupBy(invoices, feeOf);
  const ofEarlier = [
    ...Map.groupBy(paid, ({ entries }) => (entries[0] ? feeOf(entries[0]) : '')).entries(),
  ].flatMap(([fee, own]) => {
    const days = (receipts.get(fee) ?? []).map(({ entryDate }) => entryDate);
    const lastPaid =
      own
        .map(({ paidOn }) => paidOn)
        .sort()
        .at(-1) ?? '';
    return own
      .sort((one, other) => one.entryDate.localeCompare(other.entryDate))
      .slice(receiptsToCome(days, lastPaid));
  });
  const late = ofEarlier.filter(
    ({ isOwed, isDayTold, entryDate, paidOn }) =>
      !isOwed && !isDayTold && quarterOf(entryDate) !== quarterOf(paidOn),
  );
  if (!late.length) return [];
  const names = late.map(
    ({ calledBy, entryDate, amountMinor, paidOn }) =>
      `“${calledBy}” (${formatDateTR(entryDate)}, ${formatMoneyMinor(amountMinor)}; parası ${formatDateTR(paidOn)})`,
  );
  return [
    `${formatInteger(late.length)} makbuzun parası sonraki çeyrekte ya da yılda gelmiş görünüyor, geliri ise makbuzun gününde sayılıyor (toplam ${formatMoneyMinor(sumMinor(late.map(({ amountMinor }) => amountMinor)))}): ${names.slice(0, MOST_NAMED).join(', ')}${names.length > MOST_NAMED ? ', …' : ''}. Serbest meslek geliri alındığı günündür (GVK md. 67): makbuzun döneminde, Kayıtlar sekmesinde tahsil gününü girin. Para, henüz yüklemediğiniz yeni bir makbuzunsa bir şey değiştirmeyin.`,
  ];
}

/** Invoices of the year before whose money went out in this one: who lives of fees deducts what he has paid (GVK md. 68). */
export function costsPaidLaterDoubt<Entry extends { entryDate: string }>(
  { documents }: Pick<PaidInvoices<Entry>, 'documents'>,
  startDate: string,
): string[] {
  const late = [...documents].flatMap(([{ entryDate: paidOn }, settled]) =>
    settled.flatMap((document) =>
      !document.isSales && document.entryDate < startDate && paidOn >= startDate
        ? { ...document, paidOn }
        : [],
    ),
  );
  if (!late.length) return [];
  const names = late.map(
    ({ calledBy, entryDate, amountMinor, paidOn }) =>
      `“${calledBy}” (${formatDateTR(entryDate)}, ${formatMoneyMinor(amountMinor)}; ödemesi ${formatDateTR(paidOn)})`,
  );
  return [
    `${formatInteger(late.length)} alış faturası önceki yılın defterinde gider sayılmış, parası ise bu yıl ödenmiş görünüyor (KDV hariç ${formatMoneyMinor(sumMinor(late.map(({ amountMinor }) => amountMinor)))}): ${names.slice(0, MOST_NAMED).join(', ')}${names.length > MOST_NAMED ? ', …' : ''}. Serbest meslekte gider ödendiği yılındır (GVK md. 68), KDV faturanın ayında kalır: önceki yılın kaydını iptal edip tutarı 0, KDV’si aynı olarak yeniden ekleyin; tutarı bu yılın defterine KDV’siz gider olarak ekleyin.`,
  ];
}
