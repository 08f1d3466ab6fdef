// A month of which the book has too few sales: more came by cards than was sold, or there are costs alone. Its till's reports or its
// list of sales never came, and nobody else tells.
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { type DaysProceeds, proceedsByDay } from '#shared/analiz/defter/import/book/left-out-proceeds.ts';
import { type CountedInvoice, proceedsIn } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { addMonths, monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';

/** Of last month's sales a bank pays those of its last days in this one. */
const DAYS_SHARE = 0.1;
/** As many months with sales stand against one without: a hotel is closed in winter. */
const USUAL = 4;

function sumsByMonth<One>(some: readonly One[], dayOf: (one: One) => string, minorOf: (one: One) => number) {
  const sums = new Map<string, number>();
  for (const one of some) {
    const month = monthOf(dayOf(one));
    sums.set(month, (sums.get(month) ?? 0) + minorOf(one));
  }
  return (month: string) => sums.get(month) ?? 0;
}

/** Two lists may be one bank's in two forms: the same sum of one day came once. */
function cameOnce(lists: readonly (readonly DaysProceeds[])[]): DaysProceeds[] {
  const came = new Map(
    lists.flat().map((one) => [[one.day, one.isLate, one.amountMinor].join(' '), one] as const),
  );
  return [...came.values()];
}

/** The months in which more came of sales than there are. */
function shortMonths(
  months: readonly string[],
  proceeds: readonly DaysProceeds[],
  soldIn: (month: string) => number,
): string[] {
  const sumOf = (isLate: boolean) =>
    sumsByMonth(
      proceeds.filter((one) => one.isLate === isLate),
      ({ day }) => day,
      ({ amountMinor }) => amountMinor,
    );
  const [soon, late] = [sumOf(false), sumOf(true)];
  // The days before a book begins had sales, too.
  const soldBefore = (month: string) => soldIn(month === months[0] ? month : addMonths(month, -1));
  const beyond = months.filter((month) => soon(month) > soldIn(month) + soldBefore(month) * DAYS_SHARE);
  // Some banks keep all that came by cards for a month.
  const isKept = beyond.length > 1 && months.slice(1).every((month) => soon(month) <= soldBefore(month));
  return months.filter(
    (month, at) =>
      (!isKept && beyond.includes(month)) ||
      // What came first is of sales before the book.
      (at > 0 &&
        (late(month) > Math.max(soldIn(month), soldBefore(month)) ||
          soon(month) + late(month) > soldIn(month) + soldBefore(month))),
  );
}

interface MissingSales {
  months: readonly string[];
  notes: readonly string[];
}

export function missingSales(
  /** Those of the year and of the one before it. */
  rows: readonly CountedInvoice[],
  cancelled: readonly CountedInvoice[],
  leftOut: readonly (readonly DaysProceeds[])[],
  { startDate, endDate }: Days,
  today: string,
): MissingSales {
  const untaxed = new Set(proceedsIn(rows, rows));
  const sales = rows.filter((row) => SALES_KINDS.includes(row.kind) && !untaxed.has(row));
  const soldIn = sumsByMonth(
    sales,
    ({ entryDate }) => entryDate,
    ({ amountMinor, vatMinor }) => amountMinor + vatMinor,
  );
  const monthsOf = (some: readonly CountedInvoice[]) => [
    ...new Set(some.map(({ entryDate }) => monthOf(entryDate))),
  ];
  const proceeds = cameOnce([...leftOut, proceedsByDay(proceedsIn(cancelled, rows))]);
  const known = [...new Set([...monthsOf(rows), ...proceeds.map(({ day }) => monthOf(day))])].sort();
  // Whoever doesn't know the day knows the months before the book's last one to be over.
  const isOver = (month: string) => (today ? monthEnd(month) < today : month < (known.at(-1) ?? ''));
  const isOfPart = (month: string) =>
    month >= monthOf(startDate) && month <= monthOf(endDate) && isOver(month);
  const short = shortMonths(known, proceeds, soldIn).filter(isOfPart);
  const cameIn = sumsByMonth(
    proceeds,
    ({ day }) => day,
    ({ amountMinor }) => amountMinor,
  );
  const sold = monthsOf(rows.filter(({ kind }) => SALES_KINDS.includes(kind)));
  const [first] = sold.toSorted();
  const idle = first
    ? monthRange(first, known.at(-1) ?? first).filter((month) => isOver(month) && !sold.includes(month))
    : [];
  const isUsual = sold.length > 1 && idle.length <= Math.max(1, sold.length / USUAL);
  const empty = isUsual
    ? idle.filter((month) => known.includes(month) && isOfPart(month) && !short.includes(month))
    : [];
  const notes = [
    ...(short.length
      ? [
          `Kartla ya da pazaryerinden gelen para, satışların tahsilatı olarak alınmadı, ama defterdeki satışlardan çok: ${short.map((month) => `${formatMonth(month)} (gelen ${formatMoneyMinor(cameIn(month))}, KDV’siyle satış ${formatMoneyMinor(soldIn(month))})`).join(', ')}. Z raporu ya da satış listesi eksikse deftere ekleyin; para önceki ayın satışlarınınsa bir şey yapmayın.`,
        ]
      : []),
    ...(empty.length
      ? [
          `${empty.map(formatMonth).join(', ')} için defterde gider var, satış yok; öbür aylarda var. Satış listesi ya da Z raporu eksikse deftere ekleyin, o ay satış olmadıysa bir şey yapmayın.`,
        ]
      : []),
  ];
  return { months: [...short, ...empty], notes };
}
