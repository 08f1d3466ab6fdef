// Which of the list's rows are entries of their own, as the rows around them tell.

import { monthOf } from '../../../../dates/months.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isVatAlone, taxedApart, UNCOUNTED_REASONS } from '../../uncounted.ts';
import { ownCashReader, ownTransferReader } from '../accounts/own-cash.ts';
import { cardPayments } from '../accounts/signs.ts';
import { isLeftOut } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import {
  askWhether,
  count,
  doubtOf,
  namesOfSome,
  type Remark,
  rowOfFirst,
  sumAndNames,
  sumOfAll,
} from '../remarks/remark.ts';
import { withVatRows } from '../vat/vat-rows.ts';
import type { ReadRows, Skipped } from './read-rows.ts';
import { returnsTold } from './returns-told.ts';
import { monthsBesideDays, subtotalsIn } from './subtotals.ts';

/**
 * What one step hands to the next. An entry that isn't counted moves from entries to uncounted and
 * has its reason in skipped, while a proven subtotal is in skipped alone. Rows in maybeSums are
 * still among the entries.
 */
export interface SortedRows {
  entries: ImportedEntry[];
  uncounted: ImportedEntry[];
  skipped: Skipped[];
  remarks: Remark[];
  /** The numbers of rows that may add up those above them. */
  maybeSums: readonly number[];
}

/**
 * A step gives back the whole state, so what it doesn't change has to be spread through or it is
 * lost to the steps after it.
 */
type Step = (list: BookList, rows: SortedRows) => SortedRows;

export const sumNamed = ({ description, amountMinor }: ImportedEntry): string =>
  `${description} (${formatMoneyMinor(amountMinor)})`;

/** What its owner taxes elsewhere, his own cash and the payment of a card. */
const withoutMovedMoney: Step = (list, rows) => {
  // Without invoices this and taxedMonths stay undefined, which differs from an empty list:
  // invoices of which no sale has VAT.
  const sales = list.invoices?.filter(({ kind, vatMinor }) => vatMinor > 0 && SALES_KINDS.includes(kind));
  const taxedMonths = sales?.map(({ entryDate }) => monthOf(entryDate));
  const isOwnCash = ownCashReader(list.moved ?? [], list.earnedElsewhere, taxedMonths);
  const isOwnTransfer = ownTransferReader(list.ownedTitle ?? '');
  const ofCard = new Set(cardPayments(rows.entries, list.mapping, list.headings));
  // Keyed by the entry itself and not by its row, so one of a row's two entries can go while the
  // other stays.
  const reasons = new Map(
    rows.entries.flatMap((entry) => {
      const ofOwner = list.livesOfDues ? null : taxedApart(entry, list.bookType);
      const isMoved = isOwnCash(entry) || ofCard.has(entry);
      // The first reason found wins: what is taxed apart, then the owner's transfer, then moved
      // cash or a card's payment.
      const apart = ofOwner ?? (isOwnTransfer(entry) ? 'borc' : isMoved ? 'aktarma' : null);
      return apart ? [[entry, `${sumNamed(entry)}: ${UNCOUNTED_REASONS[apart]}.`] as const] : [];
    }),
  );
  // They have to stay in uncounted, as both later steps look there: for what a printed total may
  // include, and for VAT rows.
  return {
    ...rows,
    entries: rows.entries.filter((entry) => !reasons.has(entry)),
    uncounted: [...rows.uncounted, ...reasons.keys()],
    skipped: [...rows.skipped, ...Array.from(reasons, ([{ rowNo }, reason]) => ({ rowNo, reason }))],
  };
};

const withoutSubtotals: Step = (list, { entries, ...rows }) => {
  // Uncounted rows go along since a printed total may include them: after entries of 100 and 200
  // and an uncounted 50, both 300 and 350 can be recognized as the sum.
  const { totals, unnamed } = subtotalsIn(list.rows, entries, rows.uncounted);
  // Months are compared with their days only after proven totals are gone, or a total would be
  // added to the days' sum.
  const own = entries.filter(({ rowNo }) => !totals.has(rowNo));
  return {
    ...rows,
    entries: own,
    maybeSums: unnamed,
    skipped: [
      ...rows.skipped,
      ...Array.from(totals, ([rowNo, name]) => ({
        rowNo,
        reason: `${name}: üstündeki satırların toplamıdır.`,
      })),
    ],
    remarks: [
      ...rows.remarks,
      ...askWhether(
        entries.filter(({ rowNo }) => unnamed.includes(rowNo)),
        (some) =>
          `${count(some)} kayıt (${rowOfFirst(some)}) üstündeki satırların toplamına eşit. Ara toplam olabilir.`,
      ),
      ...askWhether(
        monthsBesideDays(own),
        (some) =>
          `${count(some)} kayıt, ayın günleri de yazılıyken ayın toplamı görünüyor ${sumAndNames(some)}. Aynı para iki kez sayılır.`,
      ),
    ],
  };
};

/** VAT that has a row of its own belongs to the entry that it is of. */
const withVatTaken: Step = (list, rows) => {
  const alone = rows.uncounted.filter(({ description }) => isVatAlone(description));
  const ofVat = withVatRows(rows.entries, alone);
  // By row number, so that a row's earlier reason for being skipped gives way to the new one
  // instead of standing beside it.
  const isOfVat = new Set(ofVat.rows.map(({ rowNo }) => rowNo));
  const leftOut = new Set(list.leftOut);
  return {
    ...rows,
    entries: ofVat.entries,
    uncounted: rows.uncounted.filter((entry) => !ofVat.rows.includes(entry)),
    skipped: [
      ...rows.skipped.filter(({ rowNo }) => !isOfVat.has(rowNo)),
      ...ofVat.rows.map((entry) => ({
        rowNo: entry.rowNo,
        reason: `${sumNamed(entry)}: ait olduğu kaydın KDV’si olarak okundu.`,
      })),
    ],
    remarks: [
      ...rows.remarks,
      ...doubtOf(
        ofVat.perhaps.filter((entry) => !isLeftOut(entry, leftOut)),
        (some) =>
          `${count(some)} kayıt, aynı günkü kayıtların KDV’si olabilir, ama gelir ya da gider sayıldı (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Öyleyse satırlarını dosyadan silin, KDV’yi kayıtların yanına bir “KDV” sütununa yazıp dosyayı yeniden seçin.`,
      ),
    ],
  };
};

/**
 * The order matters. Moved money has to be in uncounted before totals are compared, and VAT rows
 * are taken out of it last, since a printed total may have them in it, too.
 */
const STEPS: readonly Step[] = [withoutMovedMoney, withoutSubtotals, withVatTaken];

export function sortedRows(list: BookList, read: ReadRows): SortedRows {
  const { uncounted, skipped, openReturns } = read;
  const [firstOpen] = openReturns;
  const returns = returnsTold(list, read);
  const open = doubtOf(
    openReturns,
    (some) =>
      `${count(some)} iade satırı (${rowOfFirst([{ rowNo: firstOpen ?? 0 }])}) sayılmadı: müşterinin iadesi mi, satıcıya iade mi, listeden anlaşılmıyor. Türünü “Satıştan iade” ya da “Alıştan iade” yapıp dosyayı yeniden seçin.`,
  );
  // Starts from the entries that returnsTold gives, not from those in read. Remarks on returns
  // come first, then those of each step in turn.
  return STEPS.reduce<SortedRows>((rows, step) => step(list, rows), {
    entries: returns.entries,
    uncounted,
    skipped,
    remarks: [...open, ...returns.remarks],
    maybeSums: [],
  });
}
