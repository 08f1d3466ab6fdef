// From the rows of a client's list to the entries of his book. Each step gives a value to the next one and changes none.
import type { Row } from '../../../sheets/sheet.ts';
import { uncountedEntry } from '../uncounted.ts';
import { movedPlace } from './accounts/own-cash.ts';
import { chargedTwice } from './book/charged-twice.ts';
import { leftOutOf, takenReader, withChargesBilled } from './book/left-out.ts';
import { taxedInvoices } from './book/told-already.ts';
import { placeOf } from './doubts.ts';
import type { ImportedEntry, ImportedRows, ImportRules } from './imported-rows.ts';
import { type CountedList, countedListOf } from './judged/counted-list.ts';
import { newSellersOf } from './judged/new-sellers.ts';
import { paidMoreIn, withPaidMore } from './judged/paid-more.ts';
import { judgedApart } from './judged/text-parts.ts';
import { unsureEntries } from './judged/unsure-entries.ts';
import { bookListOf } from './list/book-list.ts';
import { askedLater } from './outcome/asked-later.ts';
import { readAs } from './outcome/read-as.ts';
import { besidePayments } from './payroll/beside-payments.ts';
import { familysWages, ofFamilysWages } from './payroll/family-wages.ts';
import { vatsDutyNote } from './payroll/taxes-paid.ts';
import { allRemarks } from './remarks/all-remarks.ts';
import { partedRemarks } from './remarks/remark.ts';
import { partedEntries, partsOf } from './rows/parted-entries.ts';
import { readRows } from './rows/read-rows.ts';
import { sortedRows, sumNamed } from './rows/sorted-rows.ts';

/** The rows below the headings as entries; one with anything unreadable is left out and named. */
export function parseBookImportRows(sheetRows: readonly Row[], given: ImportRules): ImportedRows {
  // What its columns are, what each row says, and which rows are entries of their own.
  const list = bookListOf(sheetRows, given);
  const read = readRows(list);
  const sorted = sortedRows(list, read);
  // What of them the book has in another form, what may be no income or cost at all, and what its user leaves out.
  const counted = countedListOf(list, sorted, new Set(read.returned));
  const judged = judgedApart(counted);
  const unsure = unsureEntries(judged);
  // As the book takes them, as what their user sees them, and what is to be said of it all.
  const parted = partedEntries(counted);
  const leftOut = withChargesBilled(leftOutOf(counted, unsure), parted.entries, list);
  const paidMore = paidMoreIn(list, counted.entries);
  const shown = readAs(counted, parted.entries, leftOut, paidMore, read);
  const skipped = [...sorted.skipped, ...skippedPayments(counted), ...parted.skipped];
  const remarks = allRemarks(counted, {
    judged,
    sorted,
    parted,
    paidMore,
    leftOut: leftOut.again,
    ofParty: unsure,
    paying: counted.told.perhaps.filter(leftOut.isTaken),
    skipped,
    reading: shown.reading,
    isTaken: leftOut.isTaken,
  });
  const said = partedRemarks(remarks, leftOut.isTaken);
  const [taken, notTaken] = [true, false].map((isTaken) =>
    withPaidMore(parted.entries, paidMore).filter((entry) => leftOut.isTaken(entry) === isTaken),
  ) as [ImportedEntry[], ImportedEntry[]];
  const ofFamily = familysWages(
    list,
    unsure.family.filter((entry) => !leftOut.isTaken(entry)),
  );
  const isCounted = new Set(ofFamily.map(({ rowNo }) => rowNo));
  const { nameWhose } = counted.names;
  const beside = besidePayments(counted.told, leftOut.isTaken, list);
  const ofDuty = list.isDutyTold
    ? []
    : vatsDutyNote(
        sorted.uncounted,
        [...counted.entries, ...(list.listed ?? [])],
        list.duties ?? {},
        ofNoPayroll(counted, leftOut.isTaken),
      );
  return {
    ...said,
    ...shown,
    ...askedLater(counted, unsure, leftOut),
    ofRows: [...said.ofRows, ...chargedTwice(taken, list.charges ?? [], taxedInvoices(list))],
    assumptions: [...said.assumptions, ...ofFamilysWages(ofFamily), ...beside.assumptions, ...ofDuty],
    // Whom he leaves out now stays in sight, so that he can take him after all.
    newSellers: newSellersOf(unsure.ofStrangers.filter(takenReader(leftOut.again.map(placeOf)))),
    entries: [...taken, ...ofFamily, ...beside.entries].map(nameWhose),
    skipped: [
      ...skipped,
      ...notTaken
        .filter(({ rowNo }) => !isCounted.has(rowNo))
        .map((entry) => ({ rowNo: entry.rowNo, reason: `${sumNamed(entry)}: siz almadınız.` })),
    ],
    // As the book has them.
    cancelled: read.cancelled.flatMap((entry) => partsOf(list, entry)).map(nameWhose),
    paidSince: read.paidSince,
    isDutyTold: list.isDutyTold === true || ofDuty.length > 0,
    ofOtherPeriods: read.ofOtherPeriods,
    moved: sorted.uncounted.flatMap((entry) =>
      uncountedEntry(entry.description, { ...entry, bookType: list.bookType }) === 'aktarma'
        ? movedPlace(entry)
        : [],
    ),
  };
}

/** What else than a payroll's taxes is left out, where VAT may be among it. */
const ofNoPayroll = (
  { list, told }: CountedList,
  isTaken: (entry: ImportedEntry) => boolean,
): ImportedEntry[] =>
  list.livesOfDues || list.bookType === 'basit_usul'
    ? []
    : told.asBooked.filter((entry) => !isTaken(entry) && !told.ofLists.taxes.has(entry));

function skippedPayments({ told }: CountedList): ImportedRows['skipped'] {
  const paper = told.hasDues ? 'aidatı ya da faturası' : 'faturası';
  return Array.from(told.payments, (entry) => ({
    rowNo: entry.rowNo,
    reason: told.returned.has(entry)
      ? `${sumNamed(entry)}: geri gelen ödemeyle iadesi birbirini götürür; ne gider ne gelirdir.`
      : `${sumNamed(entry)}: ${paper} sayıldı; ödemesi ya da tahsilatı yeniden gider ya da gelir değildir.`,
  }));
}
