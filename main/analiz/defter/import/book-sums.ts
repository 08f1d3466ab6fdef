// What a book has, by its sums and in the words of its documents.

import { keptOf, type RecordedDocument } from '#shared/analiz/defter/import/book/duplicates.ts';
import { type WrittenSums, writtenSum } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import { personOf } from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import { atOnce } from '#shared/data/steps.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Db } from '../../../db/connection.ts';
import { type BookEntryRow, entriesOfPeriodInSteps } from '../../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import { writtenBefore, writtenInSteps } from '../year.ts';

const NAMED_DOCUMENTS = 5;

/** What is paid now may have been bought before the turn of the year. */
export const MONTHS_OF_PAYMENT = 2;
/** A return of withheld taxes may be for a quarter (GVK md. 98). */
export const MONTHS_OF_RETURN = 3;

export function sumsOf(entries: readonly RecordedDocument[]): ReadonlySet<string> {
  // A wage and its premium are a row's money together.
  const ofRows = Map.groupBy(entries, ({ sourceRef, entryDate, counterparty, description }) =>
    [sourceRef, entryDate, counterparty ?? description.split(' · ')[0]].join(' '),
  );
  const together = [...ofRows.values()].flatMap((own) => {
    const [first, another] = own;
    const sum = Number(sumMinor(own.map(({ amountMinor }) => amountMinor)));
    return first?.sourceRef && another ? writtenSum(first.entryDate, sum) : [];
  });
  const sums = entries.flatMap((entry) => {
    const whole = entry.amountMinor + entry.vatMinor;
    return [entry.amountMinor, whole, whole - keptOf(entry)].map((minor) =>
      writtenSum(entry.entryDate, minor),
    );
  });
  return new Set([...sums, ...together]);
}

/** A list may have its people in the entries' texts alone: "Ece Su · Maaş". */
export const peopleIn = (entries: readonly RecordedDocument[]): ReadonlySet<string> =>
  new Set(
    entries.flatMap(({ entryDate, counterparty, description }) =>
      [counterparty, description.split(' · ')[0]].map((name) => personOf(entryDate, name)),
    ),
  );

export function writtenSums(db: Db, period: FiscalPeriodRow): WrittenSums {
  const { startDate, endDate } = period;
  const written = atOnce(writtenInSteps(db, period));
  const papers = [...writtenBefore(db, period), ...written];
  return { startDate, endDate, sums: sumsOf(written), people: peopleIn(written), papers };
}

export const cancelledOf = (db: Db, { companyId, id }: FiscalPeriodRow) =>
  atOnce(entriesOfPeriodInSteps(db, companyId, id)).filter(({ status }) => status === 'iptal');

export const documentKey = ({ entryDate, kind, documentNo, description }: ImportedEntry | BookEntryRow) =>
  [entryDate, kind, normalizeImportText(documentNo ?? description)].join(' ');

export const named = (texts: readonly string[]) =>
  `${texts.slice(0, NAMED_DOCUMENTS).join(', ')}${texts.length > NAMED_DOCUMENTS ? ', …' : ''}`;
