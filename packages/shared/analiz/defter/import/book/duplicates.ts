import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR, MONTH_NAMES } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { mayBeOneFirm, partyKey } from '../../../../text/party-key.ts';
import {
  type BookDocumentType,
  type BookEntryKind,
  type BookEntrySource,
  SALES_KINDS,
} from '../../entries.ts';
import { namesIn } from '../../ordinary-words.ts';
import { areRowsNumbered } from '../judged/unclear-entries.ts';

/** What tells two records of one document from two documents. */
export interface RecordedDocument {
  entryDate: string;
  documentNo?: string | null;
  kind: BookEntryKind;
  counterparty?: string | null;
  description: string;
  /** What a line of an invoice is for, where its list has a column of goods. */
  goods?: string;
  amountMinor: number;
  vatMinor: number;
  vatRate: string;
  withholdingMinor?: number;
  vatWithheldMinor?: number;
  /** Of a file's row; a partly paid fee makes two entries of it. */
  rowNo?: number;
  part?: string;
  sourceRef?: string | null;
  /** Of an entry that the book has. */
  source?: BookEntrySource;
  documentType?: BookDocumentType;
}

export interface RepeatedDocument<Row> {
  /** As the first row writes it; where it has no number, what it records. */
  documentNo: string;
  rows: Row[];
  /** The book has it already. */
  existing: boolean;
  /** The rows that it has; the others merely share their number with another seller’s document. */
  known: Row[];
  /** What the book has of those. */
  stored: RecordedDocument[];
}

/** The tax and the VAT that a customer or tenant withheld. */
export const keptOf = ({
  withholdingMinor = 0,
  vatWithheldMinor = 0,
}: Pick<RecordedDocument, 'withholdingMinor' | 'vatWithheldMinor'>): number =>
  withholdingMinor + vatWithheldMinor;

/** A series, the year and a place of nine digits. */
export const LONG_NUMBER = /^[a-z0-9]{3}20\d{11}$/;

const SHORT_NUMBER = /^\d{1,5}$/;

/** A word such as "Dekont" in its place tells no document from another; "ABC 2026 000000041" is typed for "ABC2026000000041". */
export function numberOf({ documentNo }: Pick<RecordedDocument, 'documentNo'>): string {
  const number = normalizeImportText(documentNo);
  const joined = number.replaceAll(' ', '');
  if (LONG_NUMBER.test(joined)) return joined;
  return /\d/.test(number) && !/^0+$/.test(number) ? number : '';
}

const isReceived = ({ kind }: Pick<RecordedDocument, 'kind'>): boolean => SALES_KINDS.includes(kind);
/** A chart's "Daire 3 · Ocak" and "Daire 3 · Ocak kirası" are one. */
const textOf = ({ description }: Pick<RecordedDocument, 'description'>) =>
  normalizeImportText(description).replace(/ kirasi$/, '');
/** "5 numara", "5. daire" and "D:5" are "Daire 5". */
const FLAT = /^(?:(?:d|daire|no|nolu|numara) ?)*0*(\d{1,4})(?: ?(?:no|nolu|numara|daire))*$/;
const OF_MONTH = new RegExp(`(?<=.) · (${MONTH_NAMES.join('|')})(?: (20\\d\\d))?$`);
/** A table of one month has "Nalan Gür" where it has "Nalan Gür · Ekim 2026" once another month stands beside it. */
function calledThen({ entryDate, description }: Pick<RecordedDocument, 'entryDate' | 'description'>): string {
  const [told = '', month, year = entryDate.slice(0, 4)] = OF_MONTH.exec(description) ?? [];
  const isOwn = month === MONTH_NAMES[Number(entryDate.slice(5, 7)) - 1] && entryDate.startsWith(year);
  const text = textOf({ description: isOwn ? description.slice(0, -told.length) : description });
  // One month's table of flats says "Gelir · Daire 1".
  return FLAT.exec(text.replace(/^gelir (?=daire )/, ''))?.[1] ?? text;
}
export const contentOf = (
  row: Pick<RecordedDocument, 'entryDate' | 'kind' | 'description' | 'amountMinor'>,
): string => [row.entryDate, isReceived(row), calledThen(row), row.amountMinor].join(' ');

/**
 * Two sellers may use one number, and a till begins anew every day; without the sellers’ names the day tells, or a long number
 * with its amount. Who types an invoice shortens the name or has another: "Otel Mavi" for "Otel Mavi Turizm A.Ş.".
 */
function isSameDocument(a: RecordedDocument, b: RecordedDocument): boolean {
  const [one, other] = [a.counterparty ?? '', b.counterparty ?? ''];
  const isSameDay = a.entryDate === b.entryDate;
  if (!normalizeImportText(one) || !normalizeImportText(other))
    return isSameDay || (a.amountMinor === b.amountMinor && LONG_NUMBER.test(numberOf(a)));
  const isSameAmount = a.amountMinor === b.amountMinor;
  if (isSameDay && isSameAmount) return LONG_NUMBER.test(numberOf(a)) || mayBeOneFirm(one, other);
  return (isSameDay || isSameAmount) && partyKey(one) === partyKey(other);
}

/** "3/2025", "Mart 2025" */
const MONTH_AS_NUMBER = /^(?:\d\d?|[a-z]+) 20\d\d$|^20\d\d \d\d?$/;

/** Where a list has no column for who paid, what it says of a month's income tells: "Daire 10 aidat". */
const payersOf = (rows: readonly RecordedDocument[]): string[] => {
  const named = rows.flatMap(({ counterparty }) => partyKey(counterparty ?? null) || []);
  return named.length || rows.some((row) => row.kind !== 'gelir' || !MONTH_AS_NUMBER.test(numberOf(row)))
    ? named
    : rows.map(({ description }) => normalizeImportText(description));
};

function isNamedAlike(a: RecordedDocument, b: RecordedDocument): boolean {
  const [one, other] = payersOf([a, b]);
  return !one || !other || one === other;
}

/** "3/2025" may be the month for which all flats pay alike: no document has several payers. */
const isOfMany = (rows: readonly RecordedDocument[]): boolean =>
  [...Map.groupBy(rows, ({ entryDate, amountMinor }) => `${entryDate} ${amountMinor}`).values()].some(
    (paid) => new Set(payersOf(paid)).size > 1,
  );

/** Entries of earlier imports have only the series or only the place of a number that their list parted in two. */
export function hasHalfOf(whole: string, { documentNo }: RecordedDocument): boolean {
  const [, ...halves] = /^(.*[a-z]) ?(\d+)$/.exec(whole) ?? [];
  return halves.includes(normalizeImportText(documentNo));
}

const invoiceOf = (row: RecordedDocument) => [row.entryDate, isReceived(row), numberOf(row)].join(' ');
const sumOf = (rows: readonly RecordedDocument[]) =>
  rows.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/**
 * What the book has under a number: a machine that came as a cost may stand there as a fixed asset since, and a part of a
 * car's fuel as not deductible. Together they are the invoice's amount.
 */
function storedOf(
  alike: readonly RecordedDocument[],
  sameKind: readonly RecordedDocument[],
  otherKinds: ReadonlyMap<string, readonly RecordedDocument[]>,
): readonly RecordedDocument[] {
  const others = [...new Set(alike.map(invoiceOf))].flatMap((invoice) => otherKinds.get(invoice) ?? []);
  const parts = [...sameKind.filter((other) => alike.some((row) => isSameDocument(row, other))), ...others];
  return others.length && sumOf(parts) === sumOf(alike) ? parts : sameKind;
}

/**
 * An invoice has a row for each of its VAT rates, or of its goods: who enters it twice repeats its amount or its words, or has
 * its sum beside them.
 */
function isOneDocument(rows: readonly RecordedDocument[]): boolean {
  const invoices = rows.map(
    ({ entryDate, counterparty }) => `${entryDate} ${normalizeImportText(counterparty)}`,
  );
  const parts = [
    ...new Map(rows.map((row, at) => [`${row.rowNo ?? at} ${Number(row.vatRate)}`, row])).values(),
  ];
  const areDistinct = (told: (row: RecordedDocument) => string | number) =>
    new Set(parts.map((row) => `${Number(row.vatRate)} ${told(row)}`)).size === parts.length;
  const sum = sumOf(parts);
  const hasSum = parts.some(({ amountMinor }) => amountMinor * 2 === sum);
  // Two goods may cost as much.
  const areLines =
    parts.every(({ goods }) => goods) &&
    areDistinct(({ goods, amountMinor }) => `${normalizeImportText(goods)} ${amountMinor}`) &&
    (parts.length === 2 || !hasSum);
  const areGoods =
    areLines || (areDistinct(textOf) && areDistinct(({ amountMinor }) => amountMinor) && !hasSum);
  return new Set(invoices).size === 1 && (areGoods || areDistinct(() => ''));
}

const totalOf = (row: RecordedDocument) => [row.entryDate, row.kind, calledThen(row)].join(' ');

/** Whether a list has one amount for each kind and month: a newer one has the month anew, not further amounts. */
const areMonthTotals = (rows: readonly RecordedDocument[]): boolean =>
  rows.every((row) => !numberOf(row) && row.entryDate === monthEnd(monthOf(row.entryDate))) &&
  new Set(rows.map((row) => `${totalOf(row)} ${row.vatRate}`)).size === rows.length;

interface SoldPaper<Row> {
  first: Row;
  rows: readonly Row[];
}

/** Sales by day, amount and VAT: a report has a row for each of its rates, or one for all. */
function soldPapers<Row extends RecordedDocument>(rows: readonly Row[]): Map<string, SoldPaper<Row>[]> {
  const taxed = rows.filter((row) => row.vatMinor > 0 && isReceived(row));
  const papers = Map.groupBy(taxed, (row) =>
    numberOf(row) ? `${invoiceOf(row)} ${partyKey(row.counterparty ?? null)}` : row,
  );
  const vatOf = (own: readonly Row[]) => own.reduce((sum, { vatMinor }) => sum + vatMinor, 0);
  return Map.groupBy(
    [...papers.values()].flatMap((own) => (own[0] ? { first: own[0], rows: own } : [])),
    ({ first, rows: own }) => [first.entryDate, sumOf(own), vatOf(own)].join(' '),
  );
}

/** "301", "Z-301" and "0301" */
const isOneNumber = (one: RecordedDocument, other: RecordedDocument): boolean => {
  const [own, theirs] = [one, other].map((row) => /(\d+)$/.exec(numberOf(row))?.[1]);
  return own !== undefined && theirs !== undefined && Number(own) === Number(theirs);
};

const MOST_ALIKE = 2 / 3;
const FEWEST_ALIKE = 3;

/**
 * Sales to nobody by name that another list has with another number, or without one: a till's reports and what was declared of
 * them agree in their day, amount and VAT. Where no number tells it, most of the list has to.
 */
function findNumberedOtherwise<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
): RepeatedDocument<Row>[] {
  const inBook = soldPapers(stored);
  const papers = [...soldPapers(rows)];
  const pairs = papers.flatMap(([key, own]) => {
    const left = [...(inBook.get(key) ?? [])];
    return own.flatMap((paper) => {
      const isSame = ({ first }: SoldPaper<RecordedDocument>) =>
        areOneParty(paper.first, first) === null &&
        ![paper.first, first].every((row) => LONG_NUMBER.test(numberOf(row)));
      const at = left.findIndex(isSame);
      const [other] = at < 0 ? [] : left.splice(at, 1);
      if (!other) return [];
      return { ...paper, isTold: isOneNumber(paper.first, other.first) };
    });
  });
  // The book may have one month of a year's list.
  const days = new Set([...inBook.values()].flat().map(({ first }) => first.entryDate));
  const count = papers.flatMap(([, own]) => own.filter(({ first }) => days.has(first.entryDate))).length;
  const areMost = pairs.length >= FEWEST_ALIKE && pairs.length >= count * MOST_ALIKE;
  return pairs
    .filter(({ isTold }) => isTold || areMost)
    .map(({ first, rows: own }) => ({
      documentNo: first.documentNo ?? `${formatDateTR(first.entryDate)} · ${first.description}`,
      rows: [...own],
      existing: true,
      known: [...own],
      stored: [],
    }));
}

/**
 * Whether a list numbers its rows and begins anew each month: then a number tells no document of an earlier one, though the same
 * tenant pays the same rent beside it.
 */
function areNumberedAnew(rows: readonly RecordedDocument[], stored: readonly RecordedDocument[]): boolean {
  if (areRowsNumbered(rows)) return true;
  const keyOf = (row: RecordedDocument) => `${isReceived(row)} ${numberOf(row)}`;
  const inBook = Map.groupBy(stored, keyOf);
  const numbered = rows.filter((row) => numberOf(row));
  const again = numbered.filter((row) => inBook.has(keyOf(row)));
  const isOfOtherMonth = (row: RecordedDocument) =>
    inBook.get(keyOf(row))?.every((other) => monthOf(other.entryDate) !== monthOf(row.entryDate));
  return (
    again.length * 2 > numbered.length &&
    numbered.every((row) => SHORT_NUMBER.test(numberOf(row))) &&
    again.every(isOfOtherMonth) &&
    // A single invoice may come again with its day corrected.
    (again.length > 1 || again.some((row) => Number(numberOf(row)) === 1))
  );
}

/** `findRepeated` for a list; the totals of months that it corrects are those of the book, whatever they come to. */
export function findRepeatedOfList<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
): RepeatedDocument<Row>[] {
  if (!areMonthTotals(rows)) {
    const repeated = findRepeated(rows, stored, areNumberedAnew(rows, stored));
    const known = new Set(repeated.flatMap((document) => document.rows));
    return [
      ...repeated,
      ...findNumberedOtherwise(
        rows.filter((row) => !known.has(row)),
        stored.filter(({ source }) => source !== 'elle'),
      ),
    ];
  }
  const inBook = Map.groupBy(
    stored.filter((row) => !numberOf(row)),
    totalOf,
  );
  return [...Map.groupBy(rows, totalOf)].flatMap(([key, own]) => {
    const [first] = own;
    const same = inBook.get(key)?.filter((other) => own.some((row) => areOneParty(row, other) !== false));
    return first && same?.length
      ? [
          {
            documentNo: `${formatDateTR(first.entryDate)} · ${first.description}`,
            rows: own,
            existing: true,
            known: own,
            stored: same,
          },
        ]
      : [];
  });
}

const ROLE = /^(?:mali|smmm|ymm|nihai|tuketici|calisan|alici|satici|uye)/;
/** "Sibel Hanım" is "Sibel Kurt". */
const POLITE = / (?:han[ıIi]m|bey|hoca)$/iu;
const LANDLORD = /\bsahibi$|^kira(?:ya veren|layan)/;
/** "Muhtelif müşteriler", "Personel" or "Mali müşavir" name nobody, nor does a tax number; that of a flat does. */
function nameIn(counterparty: string | null): string {
  const folded = normalizeImportText(counterparty);
  const isTold = /\b\d{1,9}\b/.test(folded) || namesIn(folded).some((word) => !ROLE.test(word));
  return counterparty && partyKey(counterparty) && isTold ? counterparty.trim().replace(POLITE, '') : '';
}

const names = new WeakMap<RecordedDocument, string>();
/** Whom an entry names; each is compared with many others. */
export function nameOf(entry: RecordedDocument): string {
  const name = names.get(entry) ?? nameIn(entry.counterparty ?? null);
  names.set(entry, name);
  return name;
}

const flatOf = (name: string): string | undefined => FLAT.exec(normalizeImportText(name))?.[1];

/** Whether both name one; null where one of them names nobody, or only a "Mülk sahibi". */
export function areOneParty(a: RecordedDocument, b: RecordedDocument): boolean | null {
  const [one, other] = [nameOf(a), nameOf(b)];
  if (!one || !other) return null;
  if (mayBeOneFirm(one, other) || (flatOf(one) && flatOf(one) === flatOf(other))) return true;
  return [one, other].some((name) => LANDLORD.test(normalizeImportText(name))) ? null : false;
}

/** What it is called, and whose it is: "Ücret (Onur Taş)", which his colleague's may be like. */
export function calledOf({ description, counterparty }: RecordedDocument): string {
  const isTold = partyKey(description).includes(partyKey(counterparty ?? null));
  return isTold ? description : `${description} (${counterparty})`;
}

/** Of rows that tell the same those that the book has, and its entries of them: two employees may earn the same, and two flats owe it. */
function asNamed<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
): Pick<RepeatedDocument<Row>, 'known' | 'stored'> {
  const left = [...stored];
  const known = new Map<Row, RecordedDocument>();
  const isNamedSo = (row: Row, other: RecordedDocument) => partyKey(nameOf(row)) === partyKey(nameOf(other));
  const mayBeOne = (row: Row, other: RecordedDocument) => areOneParty(row, other) !== false;
  const isTaxedSo = (row: Row, other: RecordedDocument) =>
    row.vatMinor === other.vatMinor && keptOf(row) === keptOf(other);
  for (const isSame of [isNamedSo, mayBeOne])
    for (const isAlike of [isTaxedSo, () => true])
      for (const row of rows) {
        const at = known.has(row) ? -1 : left.findIndex((other) => isSame(row, other) && isAlike(row, other));
        const [other] = at < 0 ? [] : left.splice(at, 1);
        if (other) known.set(row, other);
      }
  return { known: [...known.keys()], stored: [...known.values()] };
}

/**
 * Rows that may record what is recorded already: by their number, among themselves and in the book; without one only in
 * the book, since two flats pay the same on one day.
 */
export function findRepeated<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
  /** Its numbers are those of its rows, and tell something only on their day. */
  areOfRows = false,
): RepeatedDocument<Row>[] {
  const numbered = Map.groupBy(rows.filter(numberOf), (row) => `${row.kind} ${numberOf(row)}`);
  const storedNumbers = Map.groupBy(stored.filter(numberOf), (row) => `${row.kind} ${numberOf(row)}`);
  // A rent may stand there with its tax since, and come again as it was paid.
  const asPaid = stored.flatMap(({ withholdingMinor, ...row }) =>
    withholdingMinor ? { ...row, amountMinor: row.amountMinor - withholdingMinor } : [],
  );
  const storedContents = Map.groupBy([...stored, ...asPaid], contentOf);
  // An invoice may also have a row of each kind.
  const otherKinds = Map.groupBy(
    stored.filter((row) => numberOf(row) && !numbered.has(`${row.kind} ${numberOf(row)}`)),
    invoiceOf,
  );
  const byNumber = [...numbered].flatMap(([key, alike]) => {
    const namesakes = storedOf(alike, storedNumbers.get(key) ?? [], otherKinds);
    // There only the whole name tells "Daire 1" from "Daire 10".
    const needsName = isOfMany(alike) || isOfMany(namesakes);
    const isSame = (row: Row, other: RecordedDocument) =>
      isSameDocument(row, other) &&
      (!needsName || isNamedAlike(row, other)) &&
      (!areOfRows || row.entryDate === other.entryDate);
    const known = alike.filter(
      (row) =>
        namesakes.some((other) => isSame(row, other)) ||
        storedContents.get(contentOf(row))?.some((other) => hasHalfOf(numberOf(row), other)),
    );
    const stored = namesakes.filter((other) => known.some((row) => isSame(row, other)));
    const existing = (namesakes.length > 0 && !areOfRows) || known.length > 0;
    return existing || !isOneDocument(alike)
      ? [{ documentNo: alike[0]?.documentNo ?? '', rows: alike, existing, known, stored }]
      : [];
  });
  const others = Map.groupBy(
    rows.filter((row) => !numberOf(row)),
    contentOf,
  );
  const byContent = [...others].flatMap(([key, alike]) => {
    const [first] = alike;
    const { known, stored: same } = asNamed(alike, storedContents.get(key) ?? []);
    if (!first || !known.length) return [];
    const documentNo = [
      formatDateTR(first.entryDate),
      first.description,
      formatMoneyMinor(first.amountMinor),
    ];
    return [{ documentNo: documentNo.join(' · '), rows: known, existing: true, known, stored: same }];
  });
  return [...byNumber, ...byContent];
}

/** Fees without a number of which more was received since: what is paid and what is owed still come to the fee that the book has. */
export function findPaidFurther<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
): RepeatedDocument<Row>[] {
  const feeOf = (row: RecordedDocument) => `${totalOf(row)} ${partyKey(row.counterparty ?? null)}`;
  const inBook = Map.groupBy(
    stored.filter((row) => row.kind === 'gelir' && !numberOf(row)),
    feeOf,
  );
  return [
    ...Map.groupBy(
      rows.filter((row) => !numberOf(row)),
      feeOf,
    ),
  ].flatMap(([fee, own]) => {
    const parts = inBook.get(fee) ?? [];
    const [first] = own;
    const before = new Set(parts.map(contentOf));
    const isFurther = sumOf(parts) === sumOf(own) && own.some((row) => !before.has(contentOf(row)));
    return first && isFurther
      ? [
          {
            documentNo: `${formatDateTR(first.entryDate)} · ${calledOf(first)}`,
            rows: own,
            existing: true,
            known: own,
            stored: parts,
          },
        ]
      : [];
  });
}
