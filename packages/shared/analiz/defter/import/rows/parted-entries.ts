// Entries as the book takes them: each with one kind and one rate of VAT, by what was paid of it, and with the tax that was
// withheld from it.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { SALES_KINDS } from '../../entries.ts';
import { withPlaces } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import { isOfHomesLoan } from '../judged/letting.ts';
import { cellIn } from '../list/amounts.ts';
import { type BookList, isVatWithin } from '../list/book-list.ts';
import { paidAndOwed } from '../owed/collection.ts';
import { assumptionOf, count, namesOfSome, type Remark, sumOfAll, warningOf } from '../remarks/remark.ts';
import { guestTaxReader } from '../vat/guest-tax.ts';
import { withTaxRows } from '../withheld/tax-rows.ts';
import { disallowedReader } from './disallowed-parts.ts';
import type { Skipped } from './read-rows.ts';
import { sumNamed } from './sorted-rows.ts';

/** What a row's columns come to has the VAT that was taken out of it. */
export const partsOf = (list: BookList, entry: ImportedEntry, whole = entry): ImportedEntry[] =>
  list.readParts(entry, whole.amountMinor + (isVatWithin(list, whole.kind) ? whole.vatMinor : 0));

/**
 * One row may stand in both entries and skipped, since its parts are sorted one by one.
 */
export interface PartedEntries {
  entries: ImportedEntry[];
  skipped: Skipped[];
  remarks: Remark[];
}

/**
 * A column whose kind is null matches none of the sales kinds and is left out.
 */
export const incomeColumns = ({ kinds }: BookList): BookList['kinds'] =>
  kinds.filter(({ kind }) => SALES_KINDS.some((one) => one === kind));

/** The fees of a self-employed person, a landlord's rents or an association's dues, by what was received of them. */
function byPayment({ list, entries, names }: CountedList): PartedEntries {
  const { livesOfDues, bookType, mapping, rows } = list;
  // Without dues or a column of what was collected, nothing splits an income by payment, so the
  // entries pass through unchanged.
  if (!livesOfDues && mapping.collected === undefined) return { entries, skipped: [], remarks: [] };
  const ofIncome = incomeColumns(list);
  // The length is checked because every() holds for an empty list, which would turn each income
  // without VAT into a rent.
  const earnsRents =
    ofIncome.length > 0 && ofIncome.every(({ heading }) => /\bkira/.test(normalizeImportText(heading)));
  // A rent that bears VAT is not counted by its payment here. The name from nameRent serves only
  // this test; the entry itself is renamed later, in partedEntries.
  const isRent = (entry: ImportedEntry) =>
    !entry.vatMinor && (earnsRents || /\bkira/.test(normalizeImportText(names.nameRent(entry).description)));
  const isOnPayment = (entry: ImportedEntry) =>
    entry.kind === 'gelir' && (livesOfDues || bookType === 'serbest_meslek' || isRent(entry));
  // Each entry keeps its own list of parts until the end, because a list longer than one is what
  // the warning below counts.
  const parts = entries.map((entry) =>
    isOnPayment(entry)
      ? paidAndOwed(entry, cellIn(rows[entry.rowNo - 1] ?? [], mapping, 'collected'))
      : [entry],
  );
  // Only dues leave out what is still owed. For fees and rents the part not collected stays as an
  // entry of its own, and the warning tells of it.
  const isOwed = ({ kind, collected }: ImportedEntry) =>
    livesOfDues === true && kind === 'gelir' && !collected;
  return {
    entries: parts.flat().filter((entry) => !isOwed(entry)),
    skipped: parts
      .flat()
      .filter(isOwed)
      .map((entry) => ({
        rowNo: entry.rowNo,
        reason: `${sumNamed(entry)}: tahsil edilmedi; ödendiğinde gelir yazılır.`,
      })),
    remarks: warningOf(
      livesOfDues ? [] : parts.filter(({ length }) => length > 1),
      (some) =>
        `${count(some)} gelirin bir kısmı tahsil edilmiş; her biri tahsil edilen ve edilmeyen kısmıyla iki kayıt olur.`,
    ),
  };
}

/**
 * Splits entries by payment first, then by the columns of kinds and rates, then by what is
 * disallowed and by guest tax. Naming rents, taking out rows of withheld tax and turning loan
 * interest into kkeg come after, so they see each final part rather than the whole row.
 */
export function partedEntries(counted: CountedList): PartedEntries {
  const { list, entries, names, letting } = counted;
  const { rows, headerRow, mapping, kinds, isByKinds, livesOfDues, bookType } = list;
  const paid = byPayment(counted);
  const allowedAndNot = disallowedReader(rows, headerRow, mapping, isByKinds ? kinds : []);
  const withGuestTax = guestTaxReader(rows, headerRow);
  // The first entry of a row and kind wins, as a Map keeps the last value set and the list is
  // reversed. The wholes come from before the split by payment: if 600 of 1,000 was collected, the
  // row's columns must still be compared with 1,000, not with 600.
  const wholes = new Map(
    entries.toReversed().map((entry) => [`${entry.rowNo} ${entry.kind}`, entry] as const),
  );
  const parted = paid.entries
    .flatMap((entry) => partsOf(list, entry, wholes.get(`${entry.rowNo} ${entry.kind}`)))
    .flatMap(allowedAndNot)
    .flatMap(withGuestTax)
    .map(names.nameRent);
  const ofTax = livesOfDues ? { entries: parted, rows: [] } : withTaxRows(parted, bookType);
  const isLoan = (entry: ImportedEntry) => isOfHomesLoan(letting, entry);
  // The category goes with the kind, as only a "gider" carries one.
  const allowed = ofTax.entries.map((entry) =>
    isLoan(entry) ? { ...entry, kind: 'kkeg' as const, expenseCategory: null } : entry,
  );
  // The remark picks loans from the entries as they were before their kind changed, the same ones
  // that were tested above, so it names exactly those that were turned.
  return {
    entries: withPlaces(names.withSigns(allowed)),
    skipped: [
      ...paid.skipped,
      ...ofTax.rows.map((entry) => ({
        rowNo: entry.rowNo,
        reason: `${sumNamed(entry)}: gelirden kesilen vergi (stopaj) olarak okundu; gider değildir, yıllık vergiden düşülür.`,
      })),
    ],
    remarks: [
      ...paid.remarks,
      ...assumptionOf(
        ofTax.entries.filter(isLoan),
        (some) =>
          `Kiraya verilen konutun kredi faizi kiradan indirilmez (GVK md. 74): ${namesOfSome(some)} (toplam ${sumOfAll(some)}) kanunen kabul edilmeyen gider sayıldı.`,
      ),
    ],
  };
}
