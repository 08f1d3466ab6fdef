// What lists tell: documents and money, on which days, and what of it comes once a month.
import { addDays } from '../../../../dates/iso-date.ts';
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../../sirket/companies/abroad.ts';
import { type BookDocumentType, SALES_KINDS } from '../../entries.ts';
import { namesDues } from '../../ordinary-words.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { areRowsNumbered, EARNED_UNTAXED, isGranted } from '../judged/unclear-entries.ts';
import { readOnce } from '../owed/payer-of-dues.ts';
import { HANDS } from '../payroll/words.ts';
import { numberOf, type RecordedDocument } from './duplicates.ts';
import { sumsOwed } from './sums-owed.ts';

/** An entry of a list, whether the book has it or not yet. */
export interface ListedEntry extends RecordedDocument {
  documentNo: string | null;
  counterparty: string | null;
  documentType: BookDocumentType;
  vatWithheldMinor: number;
  withholdingMinor: number;
  /** Of a fee that nobody has paid yet its payment counts. */
  collected?: boolean;
  /** When the book got it: the rows of one file were written at one time. */
  createdAt?: string;
}

const TELLS_MONEY: readonly BookDocumentType[] = ['banka_dekontu', 'diger'];

export const PAID_WITHIN_DAYS = 45;

const DAY_MS = 86_400_000;

export const RENT = /\bkira/;

export const isSales = ({ kind }: RecordedDocument): boolean => SALES_KINDS.includes(kind);

export const listOf = ({ sourceRef }: RecordedDocument): string => sourceRef?.split(', satır ')[0] ?? '';

const texts = new WeakMap<RecordedDocument, string>();

/** Each is compared with many others. */
export function textOf(entry: RecordedDocument): string {
  const known = texts.get(entry) ?? normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
  texts.set(entry, known);
  return known;
}

export const sumOf = (entries: Iterable<RecordedDocument>): number =>
  Array.from(entries).reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

interface Told<Entry> {
  /** What has VAT, a document's number or its name. */
  papers: Entry[];
  /** What has none of these. */
  money: Entry[];
}

/** Whether the numbers of a list are those of its own rows: one with VAT, or with nothing but "F1" and "F2", has invoices. */
const hasNumberedRows = (list: readonly ListedEntry[]): boolean =>
  areRowsNumbered(list) &&
  !list.some(({ vatMinor }) => vatMinor) &&
  (new Set(list.map(isSales)).size > 1 || !list.every(({ documentNo }) => /^\p{L}/u.test(documentNo ?? '')));

/** A list may come in several files, and each of them may begin with the same number. */
const filesOf = <Entry extends ListedEntry>(entries: readonly Entry[]): Entry[][] =>
  [...Map.groupBy(entries, listOf).values()].flatMap((list) =>
    hasNumberedRows(list) ? [list] : [...Map.groupBy(list, ({ createdAt }) => createdAt).values()],
  );

/** Parts the entries of lists into documents and money. Who lives of dues writes receipts for money that came: they wait for none. */
export function partedBy<Entry extends ListedEntry>(
  entries: readonly Entry[],
  livesOfDues: boolean,
): Told<Entry> {
  const told: Told<Entry> = { papers: [], money: [] };
  for (const list of filesOf(entries)) {
    const areNumbered = hasNumberedRows(list);
    for (const entry of list) {
      if (entry.amountMinor <= 0 || entry.kind === 'kkeg') continue;
      const isMoney =
        !entry.vatMinor &&
        !entry.withholdingMinor &&
        TELLS_MONEY.includes(entry.documentType) &&
        (entry.documentType === 'banka_dekontu' ||
          areNumbered ||
          !numberOf(entry) ||
          (livesOfDues && isSales(entry)));
      told[isMoney ? 'money' : 'papers'].push(entry);
    }
  }
  return told;
}

/** What a business that sells with VAT gets without any for something else. */
export const isOfElse = (entry: ListedEntry): boolean => {
  const text = textOf(entry);
  return (
    EARNED_UNTAXED.test(text) || isGranted(text) || RENT.test(text) || isPartyAbroad(entry.counterparty ?? '')
  );
};

interface Span {
  from: string;
  to: string;
}

export const isWithin = (day: string, { from, to }: Span): boolean => day >= from && day <= to;

type Dated = Pick<ListedEntry, 'entryDate'>;

const dayNumbers = new Map<string, number>();

function dayNumber({ entryDate }: Dated): number {
  const known = dayNumbers.get(entryDate) ?? Date.parse(entryDate) / DAY_MS;
  dayNumbers.set(entryDate, known);
  return known;
}

export const apart = (one: Dated, other: Dated): number => Math.abs(dayNumber(one) - dayNumber(other));

/** In each of the lists that have them. */
export const areOnceAMonth = (entries: readonly ListedEntry[]): boolean =>
  new Set(entries.map((entry) => `${monthOf(entry.entryDate)} ${listOf(entry)}`)).size === entries.length;

export interface Document<Entry> {
  entries: readonly [Entry, ...Entry[]];
  /**
   * When a paper may have been paid: an order or an advance stands in its own month, a payment may come later. None of what has
   * no more to tell than a payment.
   */
  span: Span | null;
  /** With its VAT, also without what the payer keeps for the tax office. */
  owedMinor: readonly number[];
  /** What was paid of it if it is the receipt of somebody who works for himself. */
  asFeeMinor: number | null;
}

/** An invoice has an entry for each of its rates. */
export const papersOf = <Entry extends ListedEntry>(entries: readonly Entry[]): Document<Entry>[] =>
  [
    ...Map.groupBy(entries, (paper) =>
      [paper.entryDate, isSales(paper), paper.counterparty, paper.documentNo ?? paper.description].join(' '),
    ).values(),
  ].flatMap(([first, ...rates]) => {
    if (!first) return [];
    const { wholeMinor, leftMinor, asFeeMinor } = sumsOwed([first, ...rates]);
    return {
      entries: [first, ...rates] as const,
      span: { from: `${monthOf(first.entryDate)}-01`, to: addDays(first.entryDate, PAID_WITHIN_DAYS) },
      owedMinor: [...new Set([wholeMinor, leftMinor])],
      asFeeMinor,
    };
  });

export const isRent = readOnce((entry) => RENT.test(textOf(entry)));

/** What a further list tells of the same money. */
export const alsoToldBy = <Entry extends ListedEntry>(entry: Entry): Document<Entry> => ({
  entries: [entry],
  span: null,
  owedMinor: [entry.amountMinor],
  asFeeMinor: null,
});

export const isOfDues = readOnce((entry) => isSales(entry) && namesDues(textOf(entry)));

/** What an owner calls the wages of his list: "Elemanlar", "Usta haftalığı". */
const OF_WORKERS = new RegExp(`${HANDS.source}|^(?:hafta|harc)li[kg]|^aylikla`);
const BESIDE_WORKERS = /^(?:ve|ile|dukkan|para|ode|ver|gider|masraf|avans|elden)/;

/** Whether a cost names nobody but whoever works there. */
function isOfWorkers({ vatMinor, description }: RecordedDocument): boolean {
  const words = vatMinor ? [] : normalizeImportText(description).split(' ');
  return (
    words.some((word) => OF_WORKERS.test(word)) &&
    words.every((word) => OF_WORKERS.test(word) || BESIDE_WORKERS.test(word))
  );
}

export const isWage = readOnce(
  (entry) => !isSales(entry) && (categoryOf(entry) === 'personel' || isOfWorkers(entry)),
);

/** Paid once a month by whoever pays it. */
export const isMonthly = (entry: ListedEntry): boolean => isRent(entry) || isOfDues(entry) || isWage(entry);

export interface ListDays extends Span {
  /** It tells months and no days: each entry stands on its month's last day. */
  isByMonth: boolean;
  /** So do a statement's few payments of a month's last day, but no more of them. */
  isSummary: boolean;
  /** Of a month; of more sales some come to any round sum by chance. */
  hasFewSales: boolean;
}

const FEW_SALES = 4;

/** Premiums and taxes may be paid together on the last day of a month. */
const PAID_AT_ONCE = 2;

/** Which days the list of each entry tells. */
export const listDays = <Entry extends ListedEntry>(entries: readonly Entry[]): [Entry, ListDays][] =>
  [...Map.groupBy(entries, listOf).values()].flatMap((list) => {
    const days = list.map(({ entryDate }) => entryDate).sort();
    const isByMonth = days.every((day) => day === monthEnd(monthOf(day)));
    const months = new Set(days.map(monthOf)).size;
    const hasFewSales = list.filter(isSales).length <= FEW_SALES * months;
    const isSummary = isByMonth && list.length > PAID_AT_ONCE * months;
    const told = { from: days[0] ?? '', to: days.at(-1) ?? '', isByMonth, isSummary, hasFewSales };
    return list.map((entry): [Entry, ListDays] => [entry, told]);
  });
