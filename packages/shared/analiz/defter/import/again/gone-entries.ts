// A program's list tells the year so far anew each month: what was cancelled or deleted there since is no longer in it.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { partyKey } from '../../../../text/party-key.ts';
import { type BookEntrySource, SALES_KINDS } from '../../entries.ts';
import { contentOf, hasHalfOf, LONG_NUMBER, numberOf, type RecordedDocument } from '../book/duplicates.ts';
import { haveOnePayer } from '../owed/payer-of-dues.ts';
import { withoutEarlierPurchases } from '../rows/instalments.ts';
import { categoryOf } from './typed-entries.ts';

interface WrittenEntry extends RecordedDocument {
  createdAt: string;
  source: BookEntrySource;
}

/** Of a newer edition of a list at least so many entries are those of the older one for each that is gone. */
const KEPT_FOR_EACH_GONE = 3;
/** Where the headings prove that both are one list. */
const KEPT_OF_ONE_LIST = 1;
const MOST_NAMED = 5;

/** A list of invoices says nothing of wages, one of sales nothing of costs, one of e-invoices nothing of other receipts. */
function sortOf(row: RecordedDocument): string {
  const isSale = SALES_KINDS.includes(row.kind);
  const number = numberOf(row);
  return `${isSale} ${number !== ''} ${isSale ? number.replace(/\d.*/, '') : LONG_NUMBER.test(number)}`;
}

/** Whose numbers follow each other: the book's own sales or one seller's invoices. */
function seriesOf(row: RecordedDocument): string | null {
  const isSale = SALES_KINDS.includes(row.kind);
  const letters = /^[a-z]+/.exec(numberOf(row))?.[0];
  return letters ? `${isSale} ${letters} ${isSale ? '' : partyKey(row.counterparty ?? null)}` : null;
}

/** What the list's entries leave over of the book's: a number tells a document wherever it stands, else what both tell alike. */
function untoldOf(rows: readonly RecordedDocument[], inBook: readonly WrittenEntry[]): WrittenEntry[] {
  const numbers = new Set(rows.map(numberOf));
  const contents = Map.groupBy(rows, contentOf);
  return inBook.filter((entry) => {
    const number = numberOf(entry);
    if (number && numbers.has(number)) return false;
    const alike = contents.get(contentOf(entry)) ?? [];
    // Two branches pay the same wage to different people.
    const isOfOther = (row: RecordedDocument) =>
      categoryOf(entry) === 'personel' && haveOnePayer(row, entry) === false;
    const at = alike.findIndex(
      (row) => !isOfOther(row) && (!number || !numberOf(row) || hasHalfOf(numberOf(row), entry)),
    );
    return !alike.splice(at, at < 0 ? 0 : 1).length;
  });
}

/** Entries that came of an earlier edition of the list and that this one no longer has. */
export function findGone(
  rows: readonly RecordedDocument[],
  inBook: readonly WrittenEntry[],
  toldOtherwise: readonly RecordedDocument[],
  isOfOwnList: (entry: RecordedDocument) => boolean,
  /** The book has all of its rows: it is the older edition without what is gone, be it the month's first or last entry. */
  isSameList: boolean,
): WrittenEntry[] {
  const days = withoutEarlierPurchases(rows)
    .map(({ entryDate }) => entryDate)
    .sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const isWithin = ({ entryDate }: WrittenEntry) => entryDate >= first && entryDate <= last;
  const isBeyond = (entry: WrittenEntry) => {
    const { entryDate } = entry;
    if (!last || !isOfOwnList(entry)) return false;
    const isAfter = entryDate > last && entryDate <= monthEnd(monthOf(last));
    const isBefore = entryDate < first && monthOf(entryDate) === monthOf(first);
    // Of a month's receipts the last one may be gone.
    return isSameList ? isBefore || isAfter : isAfter && numberOf(entry) !== '';
  };
  const ofLists = inBook.filter(
    (entry) => entry.source === 'dbs_excel' && (isWithin(entry) || isBeyond(entry)),
  );
  const corrected = new Set(toldOtherwise);
  const untold = new Set(untoldOf(rows, ofLists).filter((entry) => !corrected.has(entry)));
  // A month may have had one invoice of its series: the next month's tells that the list has them.
  const series = new Set(rows.flatMap((row) => seriesOf(row) ?? []));
  // The rows of a list were written at one time.
  return [...Map.groupBy(ofLists, ({ createdAt }) => createdAt).values()].flatMap((edition) => {
    const told = edition.filter((entry) => !untold.has(entry));
    const sorts = new Set(told.map(sortOf));
    const gone = edition.filter(
      (entry) => untold.has(entry) && (sorts.has(sortOf(entry)) || series.has(seriesOf(entry) ?? '')),
    );
    // Of a list without numbers a part may have come again.
    const isOneList =
      edition.every(isOfOwnList) && gone.every((entry) => isWithin(entry) || numberOf(entry) !== '');
    const kept = isOneList ? KEPT_OF_ONE_LIST : KEPT_FOR_EACH_GONE;
    return told.length >= gone.length * kept ? gone : [];
  });
}

/** Whether another sheet of the file has what seems to be gone: its name beside its sum. */
export function standsOnReader(sheets: readonly SheetData[]): (entry: WrittenEntry) => boolean {
  const rows = sheets.flatMap((sheet) => sheet.rows);
  return ({ description, amountMinor }) => {
    const name = normalizeImportText(description.split(' · ')[0]);
    const isSum = (cell: Cell) => {
      const { value } = readNumber(cell);
      return value !== null && decimalToMinor(value.abs()) === amountMinor;
    };
    return rows.some((row) => row.some(isSum) && row.some((cell) => normalizeImportText(cell) === name));
  };
}

/** Names them, unless a row that is no entry this time still tells of them. */
export function goneWarning(gone: readonly WrittenEntry[], unread: readonly Row[]): string | null {
  const texts = gone.length ? unread.map((row) => normalizeImportText(row.map(cellText).join(' '))) : [];
  const numbers = new Set(unread.flat().map((cell) => numberOf({ documentNo: cellText(cell) })));
  const left = gone.filter((entry) => {
    const number = numberOf(entry);
    if (number && numbers.has(number)) return false;
    // A total has the digits of a short number, too.
    const name = number || normalizeImportText(entry.description);
    // A payroll's entries all say the same beside their worker's name, and so does its total row.
    const party = normalizeImportText(entry.counterparty);
    return /^\d+$/.test(name) || !texts.some((text) => text.includes(name) && text.includes(party));
  });
  const named = left
    .slice(0, MOST_NAMED)
    .map(({ entryDate, documentNo, description, amountMinor }) =>
      [formatDateTR(entryDate), documentNo, description, formatMoneyMinor(amountMinor)]
        .filter(Boolean)
        .join(' · '),
    );
  return left.length
    ? `Daha önce listeden alınan ${formatInteger(left.length)} kayıt bu dosyada artık yok, ama defterde sayılıyor (${named.join('; ')}${left.length > MOST_NAMED ? '; …' : ''}). Belgesi iptal edildiyse kaydı Kayıtlar sekmesinde iptal edin.`
    : null;
}
