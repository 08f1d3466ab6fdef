// What a list tells otherwise than the book that got it before: an import changes no entry.
import { findGone, goneWarning, standsOnReader } from '#shared/analiz/defter/import/again/gone-entries.ts';
import { besideNote, typedBeside } from '#shared/analiz/defter/import/again/typed-beside.ts';
import { untoldOf } from '#shared/analiz/defter/import/again/typed-entries.ts';
import {
  areOneParty,
  calledOf,
  contentOf,
  findRepeatedOfList,
  numberOf,
  type RecordedDocument,
  type RepeatedDocument,
} from '#shared/analiz/defter/import/book/duplicates.ts';
import { isOfList } from '#shared/analiz/defter/import/book/other-lists.ts';
import { otherListsReader } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import { withAnswers } from '#shared/analiz/defter/import/owed/collection.ts';
import { whyUncounted } from '#shared/analiz/defter/uncounted.ts';
import { monthOf } from '#shared/dates/months.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { unreadSheets } from '#shared/sheets/best-sheet.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { BookEntryRow } from '../../../db/stores/analiz/books.ts';
import { lateFees, writtenBefore } from '../year.ts';
import type { answersOf } from './answers.ts';
import { type BesideBook, placeOf } from './beside-book.ts';
import { documentKey, named } from './book-sums.ts';

/** Fees of whose payment a newer list tells otherwise than the book: an import changes no entry. */
function changedCollections(
  written: readonly BookEntryRow[],
  repeated: readonly RepeatedDocument<ImportedEntry>[],
): string[] {
  const known = repeated.flatMap((document) => document.known).filter(({ kind }) => kind === 'gelir');
  if (!known.length) return [];
  // Two patients may have the same treatment on one day.
  const feeOf = (row: ImportedEntry | BookEntryRow) =>
    `${documentKey(row)} ${row.documentNo ? '' : partyKey(row.counterparty)}`;
  const inBook = Map.groupBy(written, feeOf);
  const ofDocument = Map.groupBy(written, documentKey);
  const namedAlike = new Set(known.map(feeOf));
  /** The list may name one of them otherwise than the book: he is none of those whom it names alike. */
  const feeInBook = (row: ImportedEntry) => {
    const isHis = (other: BookEntryRow) => !namedAlike.has(feeOf(other)) && areOneParty(row, other) !== false;
    const his = inBook.has(feeOf(row)) ? undefined : ofDocument.get(documentKey(row))?.find(isHis);
    return feeOf(his ?? row);
  };
  const receivedOf = (rows: readonly (ImportedEntry | BookEntryRow)[]) =>
    sumMinor(rows.flatMap(({ collected, amountMinor }) => (collected ? amountMinor : [])));
  const [paid, partly, owed, moved]: [string[], string[], string[], string[]] = [[], [], [], []];
  // A fee that was paid in part has an entry for what was received and one for the rest.
  for (const [key, rows] of Map.groupBy(known, feeInBook)) {
    const entries = inBook.get(key) ?? [];
    const [first] = rows;
    // What the user has said since is newer than the list.
    if (!first || !entries.length) continue;
    const fee = first.documentNo ?? calledOf(first);
    const [told, booked] = [receivedOf(rows), receivedOf(entries)];
    const isUntouched = entries.every(({ version }) => version === 1);
    const daysOf = (of: readonly (ImportedEntry | BookEntryRow)[]) =>
      of.flatMap((row) => (row.collected ? (row.collectedOn ?? '') : [])).join();
    const isOpen = rows.some(({ collected }) => !collected);
    if (entries.some(({ collected }) => !collected) && told > booked)
      if (isOpen) partly.push(`${fee}: KDV’siz ${formatMoneyMinor(told - booked)}`);
      else paid.push(fee);
    else if (isUntouched && isOpen && told < booked) owed.push(fee);
    else if (isUntouched && told === booked && daysOf(rows) !== daysOf(entries)) moved.push(fee);
  }
  const enter = 'Kayıtlar sekmesinde girin; içe aktarma defterdeki kaydı değiştirmez.';
  return [
    paid.length &&
      `${paid.length} gelir defterde tahsil edilmemiş, dosyada tahsil edilmiş görünüyor (${named(paid)}). Tahsil günlerini ${enter}`,
    partly.length &&
      `${partly.length} gelirin bir kısmı daha tahsil edilmiş görünüyor (${named(partly)}). Tahsil edilmemiş kaydına gün girmeyin, kalanı da tahsil edilmiş olur: onu Kayıtlar sekmesinde iptal edip yerine gelen kısım ve kalan için iki kayıt ekleyin; içe aktarma defterdeki kaydı değiştirmez.`,
    owed.length &&
      `${owed.length} gelir defterde tahsil edilmiş, dosyada tahsil edilmemiş görünüyor (${named(owed)}). Tahsil edilmediyse tahsil günlerini Kayıtlar sekmesinde silin; içe aktarma defterdeki kaydı değiştirmez.`,
    moved.length &&
      `${moved.length} gelirin tahsil günü dosyada defterdekinden farklı (${named(moved)}). Doğrusunu ${enter}`,
  ].filter((warning) => typeof warning === 'string');
}

type Repeated = readonly RepeatedDocument<ImportedEntry>[];

const TAXES: readonly { name: string; of: (row: RecordedDocument) => number }[] = [
  { name: 'stopajı', of: ({ withholdingMinor = 0 }) => withholdingMinor },
  { name: 'KDV’si', of: ({ vatMinor }) => vatMinor },
];

const ROUNDING_MINOR = 100;

/**
 * Documents that were corrected since the book got them: an import changes no entry. Where the book has parted the VAT or the
 * withheld tax from what a list tells as one amount, or has cancelled what the list tells, the book is the newer.
 */
function changedAmounts(
  repeated: Repeated,
  cancelled: ReadonlySet<string>,
  entries: readonly ImportedEntry[],
): string | null {
  const sumOf = (rows: readonly { amountMinor: number }[]) => sumMinor(rows.map((row) => row.amountMinor));
  const changed = repeated.flatMap(({ documentNo, known, stored }) => {
    const [now, then] = [sumOf(known), sumOf(stored)];
    const paid = then + sumMinor(stored.map((row) => row.vatMinor - (row.withholdingMinor ?? 0)));
    const isParted = now === paid && known.every((row) => !row.vatMinor && !row.withholdingMinor);
    const isReplaced = known.every((row) => cancelled.has(contentOf(row)));
    if (!stored.length || isParted || isReplaced) return [];
    const told = (name: string, before: bigint, since: bigint) =>
      `${documentNo}: ${name}defterde ${formatMoneyMinor(before)}, dosyada ${formatMoneyMinor(since)}`;
    if (now !== then) return told('', then, now);
    const isOfList = stored.every(({ sourceRef }) => sourceRef);
    // Its VAT belongs into another return.
    const [day, since] = [stored, known].map(
      (rows) => rows.map(({ entryDate }) => entryDate).sort()[0] ?? '',
    );
    if (isOfList && day && since && monthOf(day) !== monthOf(since))
      return `${documentNo}: defterde ${formatDateTR(day)}, dosyada ${formatDateTR(since)}`;
    // Who types an invoice may part its VAT otherwise than its list, or forget it.
    const taxes = isOfList || stored.every(({ vatMinor }) => !vatMinor) ? TAXES : TAXES.slice(0, 1);
    return taxes.flatMap(({ name, of }) => {
      const [before, since] = [sumMinor(stored.map(of)), sumMinor(known.map(of))];
      // A list without a column for it tells nothing of it.
      return (since || entries.some(of)) && Math.abs(Number(since - before)) > ROUNDING_MINOR
        ? told(`${name} `, before, since)
        : [];
    });
  });
  return changed.length
    ? `${changed.length} belgenin tutarı ya da tarihi defterdekinden farklı (${named(changed)}). İçe aktarma defterdeki kaydı değiştirmez: onu Kayıtlar sekmesinde iptal edin, sonra dosyayı yeniden yükleyin.`
    : null;
}

/**
 * What the user has cancelled in the book comes back with its list; an invoice that was corrected since is meant to. Who has
 * cancelled all of a list reads it anew.
 */
export function cancelledBefore({ added, cancelled, known }: BesideBook): ImportedEntry[] {
  if (!known.size) return [];
  const before = new Set(cancelled.map(contentOf));
  // Two sellers may use one number.
  const invoiceOf = (entry: ImportedEntry) =>
    numberOf(entry) && `${numberOf(entry)} ${partyKey(entry.counterparty) || entry.entryDate}`;
  const corrected = new Set(added.flatMap((entry) => (before.has(contentOf(entry)) ? [] : invoiceOf(entry))));
  return added.filter(
    (entry) => before.has(contentOf(entry)) && !(invoiceOf(entry) && corrected.has(invoiceOf(entry))),
  );
}

/** Documents that were cancelled, or whose goods came back, since the book got them. */
function stillCounted(
  cancelled: Repeated,
  entries: readonly ImportedEntry[],
  repeated: Repeated,
  whose = '',
): string | null {
  // Without a number another sale of the day may be the one that the book has.
  const live = new Set([...entries, ...repeated].map(({ documentNo }) => documentNo));
  const counted = cancelled.filter(({ documentNo, known }) => known.length && !live.has(documentNo));
  return counted.length
    ? `${counted.length} belge dosyada iptal ya da iade edilmiş, ${whose}${whose ? 'defterinde' : 'defterde'} duruyor (${named(counted.map(({ documentNo }) => documentNo))}). İptalse ${whose}Kayıtlar sekmesinde iptal edin; satıştan iadeyse belgesini geldiği ayda emtia alışı olarak ekleyin.`
    : null;
}

/** Whether and when fees were received, where the list tells it. */
function collectionsSince(beside: BesideBook): string[] {
  const { asked, inBook, repeated } = beside;
  const { sheet, rules } = asked;
  const { headerRow, mapping, bookType } = rules;
  if (bookType !== 'serbest_meslek') return [];
  const headings = sheet.rows[headerRow] ?? [];
  const { collected, collectedOn } = withAnswers(
    sheet.rows.slice(headerRow + 1),
    headings,
    mapping,
    bookType,
  );
  if (collected === undefined && collectedOn === undefined) return [];
  return [...changedCollections(inBook, repeated), ...paidSinceYearBefore(beside)];
}

/** Receipts of earlier years that their books have as unpaid, and the list as paid without telling when. */
function paidSinceYearBefore({ asked, db, rows }: BesideBook): string[] {
  const paid = rows.ofOtherPeriods.filter(({ kind, collected }) => kind === 'gelir' && collected);
  if (!paid.length) return [];
  const owed = new Set(
    lateFees(db, asked.period)
      .filter(({ collected }) => !collected)
      .map(documentKey),
  );
  const since = paid.filter((entry) => owed.has(documentKey(entry)));
  return since.length
    ? [
        `${since.length} gelir önceki yılın defterinde tahsil edilmemiş, dosyada tahsil edilmiş görünüyor (${named(since.map((entry) => entry.documentNo ?? calledOf(entry)))}). Parası bu yıl geldiyse bu yılın geliridir (GVK md. 67): tahsil günlerini önceki yılın Kayıtlar sekmesinde girin; içe aktarma defterdeki kaydı değiştirmez.`,
      ]
    : [];
}

/** What an earlier file of the list had and this one lacks. */
function goneSince(
  { asked, rows, inBook, repeated, corrections, added }: BesideBook,
  { own, otherLists, said }: ReturnType<typeof answersOf>,
): string | null {
  const { session, sheet, rules } = asked;
  const isOfOtherList = otherListsReader(session.fileName, own, otherLists);
  const readRows = new Set(rows.entries.map(({ rowNo }) => rowNo));
  const standsOnOther = standsOnReader(unreadSheets(session.sheets, asked.sheetIndex));
  return goneWarning(
    findGone(
      rows.entries,
      inBook.filter((entry) => !isOfOtherList(entry)),
      [...repeated, ...corrections].flatMap(({ stored }) => stored),
      (entry) => isOfList(said.months, entry),
      !added.length,
    ).filter((entry) => !standsOnOther(entry)),
    sheet.rows.filter((_, index) => index > rules.headerRow && !readRows.has(index + 1)),
  );
}

/** What was typed by hand and may be a part of what the list has. */
function typedApart({ asked, rows, inBook, cancelled, known, corrections, added, isOpen }: BesideBook) {
  const { bookType, livesOfDues } = asked.rules;
  const isAsked = new Set<RecordedDocument>(corrections.map(({ stored }) => stored));
  const typed = [...untoldOf(inBook, known, false)].filter(
    (entry) => isOpen(entry) && !isAsked.has(entry) && !whyUncounted(entry, bookType, livesOfDues),
  );
  // Of what may pay it its user is asked.
  const paying = new Set(rows.payments.map(placeOf));
  const others = added.filter((entry) => !paying.has(placeOf(entry)));
  return besideNote(typedBeside(typed, others, cancelled));
}

export function changedSince(beside: BesideBook, answers: ReturnType<typeof answersOf>): string[] {
  const { asked, db, rows, inBook, cancelled, repeated } = beside;
  const { period } = asked;
  const hasEarlier = rows.cancelled.some(({ entryDate }) => entryDate < period.startDate);
  const ofYearBefore = hasEarlier ? writtenBefore(db, period) : [];
  return [
    ...collectionsSince(beside),
    changedAmounts(repeated, new Set(cancelled.map(contentOf)), rows.entries),
    stillCounted(findRepeatedOfList(rows.cancelled, inBook), rows.entries, repeated),
    stillCounted(findRepeatedOfList(rows.cancelled, ofYearBefore), rows.entries, repeated, 'önceki yılın '),
    goneSince(beside, answers),
    ...typedApart(beside),
  ].filter((warning) => warning !== null);
}
