// A list that came each month and then didn't: what it would have brought is in no total, and nobody else tells.
import { type BookEntryKind, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import {
  cameWithoutEntries,
  type FormerList,
  fileOf,
  isOfList,
  monthsOfFile,
} from '#shared/analiz/defter/import/book/other-lists.ts';
import { payrollIn } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import { monthOfFile } from '#shared/analiz/defter/import/days/month-of-sheet.ts';
import { monthTold } from '#shared/analiz/defter/import/days/month-told.ts';
import { wordsOfFile } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { type PremiumPaid, premiumIn } from '#shared/analiz/defter/import/payroll/late-premiums.ts';
import { addMonths, monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';

/** So many months in a row make a habit, of coming and of staying away: shops close, workers leave, seasons end. */
const HABIT = 3;
/** Less of a list's money than this doesn't take its place. */
const A_PART = 0.2;
const NEARLY_TWO = 1.9;
/** Of what workers cost they get less: more is a payroll, whatever its list calls it. */
const MOST_NET = 0.75;
const YEAR = 12;

type What = 'satış' | 'gider' | 'bordro' | 'demirbaş';

function whatOf(entry: BookEntryRow): What {
  if (SALES_KINDS.includes(entry.kind)) return 'satış';
  if (entry.kind === 'demirbas') return 'demirbaş';
  return entry.expenseCategory === 'personel' ? 'bordro' : 'gider';
}

const sumOf = (entries: readonly BookEntryRow[]): number =>
  entries.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

/** A file as it was loaded at once. */
interface LoadedFile {
  name: string;
  words: string;
  /** The lists that have its headings. */
  columns: readonly string[];
  /** Of what it has entries, most of its money first. */
  holds: readonly What[];
  months: readonly string[];
  entries: readonly BookEntryRow[];
}

/** Wages of December may be paid, and count, in January: their payroll came all the same. */
function monthsOf(name: string, entries: readonly BookEntryRow[]): string[] {
  const months = monthsOfFile(entries.map(({ entryDate }) => entryDate));
  const [first = ''] = months;
  const named = monthTold({ entryDate: `${first}-01`, description: monthOfFile(name) ?? '' });
  return named && named < first ? [named, ...months] : months;
}

function filesOf(rows: readonly BookEntryRow[], lists: readonly FormerList[]): LoadedFile[] {
  const listed = rows.filter(({ source }) => source === 'dbs_excel');
  return [...Map.groupBy(listed, (row) => `${row.createdAt} ${fileOf(row)}`).values()].flatMap((entries) => {
    const [first] = entries;
    if (!first) return [];
    const holds = [...Map.groupBy(entries, whatOf)].sort(([, one], [, other]) => sumOf(other) - sumOf(one));
    return {
      name: fileOf(first),
      // Without “.xlsx”: “Aralık 2026.xlsx” has no name.
      words: wordsOfFile(fileOf(first).replace(/\.\w+$/, '')),
      columns: lists.flatMap(({ id, months }) => (isOfList(months, first) ? id : [])),
      holds: holds.map(([what]) => what),
      months: monthsOf(fileOf(first), entries),
      entries,
    };
  });
}

const haveOneColumns = (one: LoadedFile, other: LoadedFile): boolean =>
  one.columns.some((id) => other.columns.includes(id));

/** Sales and purchases may have the same columns; two shops' sales differ by their files' names alone. */
const goesOnWith =
  (file: LoadedFile, isNamed: boolean) =>
  (other: LoadedFile): boolean =>
    haveOneColumns(file, other) &&
    other.holds.some((what) => file.holds.includes(what)) &&
    (!isNamed || other.words === file.words);

interface MissingList {
  months: readonly string[];
  /** The file that came last. */
  last: LoadedFile;
}

/** What a bank shows as paid to workers, and for them: in the month of their wages or the next one. */
function staffPaidReader(
  entriesIn: ReadonlyMap<string, readonly BookEntryRow[]>,
  premiums: readonly PremiumPaid[],
) {
  const payroll = payrollIn([...entriesIn.values()].flat());
  const isPayment = (entry: BookEntryRow) =>
    entry.source !== 'elle' && whatOf(entry) === 'bordro' && !payroll.has(entry);
  const isPremium = (entry: BookEntryRow) => !payroll.has(entry) && premiumIn(entry) !== null;
  const isTax = ({ kind, description }: BookEntryRow) =>
    kind === 'gider' && taxesNamedIn(description).has('muhtasar');
  const paidIn = (month: string) => entriesIn.get(month) ?? [];
  return {
    isPayment,
    /** Net wages are as much as a payroll only with the premiums and the tax that were withheld from them (GVK md. 40/1, 94). */
    isWholePaid: (month: string, least: number, isTaxed: boolean) => {
      const paid = paidIn(month);
      return sumOf(paid.filter(isPayment)) > least && paid.some(isPremium) && (!isTaxed || paid.some(isTax));
    },
    isPaidAfter: (month: string, least: number) =>
      [...entriesIn.keys()].some(
        (one) =>
          one > month &&
          (sumOf(paidIn(one).filter(isPayment)) > least || sumOf(paidIn(one).filter(isPremium)) > least),
      ) || premiums.some(({ paidOn, paidMinor }) => monthOf(paidOn) > month && paidMinor > least),
  };
}

/** Tells which lists are missing in some days of a book; `rows` has the months around them, too. */
export function missingListsReader(
  rows: readonly BookEntryRow[],
  cancelled: readonly BookEntryRow[],
  lists: readonly FormerList[],
  /** Premiums that a bank shows as paid and that its user has left out. */
  premiums: readonly PremiumPaid[] = [],
) {
  const files = filesOf(rows, lists);
  const filesIn = (month: string) => files.filter(({ months }) => months.includes(month));
  const fileOfEntry = new Map(files.flatMap((file) => file.entries.map((entry) => [entry, file] as const)));
  const entriesIn = Map.groupBy(rows, ({ entryDate }) => monthOf(entryDate));
  const sumIn = (month: string, isIt: (entry: BookEntryRow) => boolean) =>
    sumOf((entriesIn.get(month) ?? []).filter(isIt));
  // Who takes back what came knows of it.
  const takenBack = filesOf(cancelled, lists);
  const staff = staffPaidReader(entriesIn, premiums);
  const lastMonth = files.reduce((last, { months }) => [last, ...months].sort().at(-1) ?? last, '');

  /** Whether a month has what the list would have brought from a new one, or typed by hand. */
  function otherwiseReader(
    file: LoadedFile,
    isOfIt: (other: LoadedFile) => boolean,
    before: readonly string[],
    first: string,
  ) {
    const [what] = file.holds;
    const usual = before.flatMap(filesIn).filter((one) => !isOfIt(one));
    const isUsual = (other: LoadedFile) =>
      usual.some(
        (one) =>
          (one.words && one.words === other.words) ||
          (haveOneColumns(one, other) && !haveOneColumns(file, other)),
      );
    const isOwn = (entry: BookEntryRow) => {
      const own = fileOfEntry.get(entry);
      return own !== undefined && isOfIt(own);
    };
    const isOther = (entry: BookEntryRow) => {
      const own = fileOfEntry.get(entry);
      if (isOwn(entry)) return false;
      // Wages are wages, whichever list has them. Who types them may call them anything, but writes no VAT.
      if (what === 'bordro')
        return (
          (whatOf(entry) === what && !staff.isPayment(entry)) ||
          (!own && !entry.vatMinor && whatOf(entry) === 'gider')
        );
      // A till that sold more doesn't make up for the invoices.
      return whatOf(entry) === what && !(own && isUsual(own));
    };
    const least = Math.min(...before.map((month) => sumIn(month, isOwn)));
    const usually = Math.max(...before.map((month) => sumIn(month, isOther)));
    /** A payroll may be that of two months. */
    const isOfTwo = (month: string) =>
      (entriesIn.get(month) ?? []).filter(isOwn).every(({ entryDate }) => entryDate === monthEnd(month)) &&
      sumIn(month, isOwn) >= least * NEARLY_TWO;
    const isTaxed = before
      .flatMap((month) => entriesIn.get(month) ?? [])
      .some((entry) => isOwn(entry) && entry.withholdingMinor > 0);
    const isWhole = (month: string) => staff.isWholePaid(month, least * A_PART, isTaxed);
    // Where the first month's own payments were those of the payroll before it, each month is paid in the next one; December's
    // wages are a cost of their own year.
    const isPaidWhole = (month: string) =>
      isWhole(first) ? isWhole(month) : isWhole(addMonths(month, 1)) && !month.endsWith('-12');
    return (month: string) =>
      sumIn(month, isOther) - usually > least * A_PART ||
      (what === 'bordro' &&
        (sumIn(month, (entry) => !isOwn(entry) && staff.isPayment(entry)) > least * MOST_NET ||
          isPaidWhole(month))) ||
      isOfTwo(addMonths(month, -1)) ||
      isOfTwo(addMonths(month, 1));
  }

  /** The months from `first` on in which a list is missing that came in each of those before it. */
  function missingFrom(
    first: string,
    file: LoadedFile,
    isNamed: boolean,
    isAwaited: (month: string) => boolean,
  ) {
    const isOfIt = goesOnWith(file, isNamed);
    const came = (month: string) => filesIn(month).some(isOfIt);
    const isGone = (month: string) =>
      isAwaited(month) &&
      !came(month) &&
      !lists
        .filter(({ id }) => file.columns.includes(id))
        .every(({ months }) => cameWithoutEntries(months, month)) &&
      !takenBack.some((one) => one.months.includes(month) && isOfIt(one));
    const before = monthRange(addMonths(first, -HABIT), addMonths(first, -1));
    const since = monthRange(first, addMonths(first, HABIT - 1));
    // Where nothing with its columns came, that was judged already.
    const isOneOfSome = !isNamed || filesIn(first).some(goesOnWith(file, false));
    const endedLastYear = came(addMonths(first, -YEAR - 1)) && !came(addMonths(first, -YEAR));
    if (!isOneOfSome || !isGone(first) || !before.every(came) || endedLastYear) return [];
    const least = Math.min(
      ...before.map((month) =>
        sumOf(
          filesIn(month)
            .filter(isOfIt)
            .flatMap(({ entries }) => entries),
        ),
      ),
    );
    // Whose workers are still paid has forgotten their payroll, however long ago.
    const isForgotten = file.holds[0] === 'bordro' && staff.isPaidAfter(first, least * A_PART);
    if (since.every(isGone) && !isForgotten) return [];
    const cameOtherwise = otherwiseReader(file, isOfIt, before, first);
    const months = isForgotten ? monthRange(first, lastMonth) : since;
    const end = months.findIndex((month) => !isGone(month) || (!isForgotten && cameOtherwise(month)));
    return (end < 0 ? months : months.slice(0, end)).filter((month) => !cameOtherwise(month));
  }

  return ({ startDate, endDate }: Days, today: string, isOfCompany: (month: string) => boolean) => {
    // Without other lists of a month or a later one nobody has begun with it.
    const isOver = (month: string) =>
      today ? month <= lastMonth && monthEnd(month) < today : month < lastMonth;
    const isAwaited = (month: string) => isOver(month) && isOfCompany(month);
    const months = monthRange(monthOf(startDate), monthOf(endDate));
    return monthRange(addMonths(monthOf(startDate), 2 - HABIT), monthOf(endDate)).flatMap((first) => {
      const missing: (MissingList & { isNamed: boolean })[] = [];
      for (const isNamed of [false, true])
        for (const last of filesIn(addMonths(first, -1))) {
          const isTold = missing.some((one) => goesOnWith(one.last, one.isNamed)(last));
          const gone = isTold ? [] : missingFrom(first, last, isNamed, isAwaited);
          if (gone.length) missing.push({ months: gone, last, isNamed });
        }
      return missing.flatMap(({ last, months: gone }): MissingList[] => {
        const own = gone.filter((month) => months.includes(month));
        return own.length ? [{ months: own, last }] : [];
      });
    });
  };
}

function nameOf({ holds, name, entries }: LoadedFile): string {
  const isOf = (kind: BookEntryKind) => entries.every((entry) => entry.kind === kind);
  const told = () => {
    if (holds[0] === 'bordro') return 'bordro';
    if (holds.includes('satış') && holds.length > 1) return 'gelir ve gider listesi';
    if (isOf('emtia_satis')) return 'satış listesi';
    if (isOf('emtia_alis')) return 'alış listesi';
    return `${holds[0] === 'satış' ? 'gelir' : 'gider'} listesi`;
  };
  return `${told()} (“${name}” gibi)`;
}

/** Months without any sales may be told already. */
export function missingListNotes(missing: readonly MissingList[], withoutSales: readonly string[]): string[] {
  const isTold = ({ months, last }: MissingList) =>
    last.holds[0] === 'satış' && months.every((month) => withoutSales.includes(month));
  const untold = missing.filter((one) => !isTold(one));
  return [...Map.groupBy(untold, ({ months }) => months.map(formatMonth).join(', '))].map(
    ([months, lists]) =>
      `${months}: ${lists.map(({ last }) => nameOf(last)).join(', ')} gelmedi; önceki üç ayda gelmişti. Eksikse deftere ekleyin, o ay yoksa bir şey yapmayın.`,
  );
}
