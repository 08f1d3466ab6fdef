// Where money counts once it has come: which of it did.
import { type Cell, cellText } from '../../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../../text/display.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import { type CountedList, countsPaid } from '../../judged/counted-list.ts';
import type { PaidMore } from '../../judged/paid-more.ts';
import { cellIn } from '../../list/amounts.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { isPartlyCollected, isUntold, laterInstalments } from '../../owed/collection.ts';
import { unreadDebts, unreadPayments } from '../../owed/unread-payments.ts';
import { paidBeyond } from '../../rows/row-totals.ts';
import {
  ask,
  askWhether,
  assumption,
  count,
  doubt,
  minorOfAll,
  type Remark,
  rowOfFirst,
  sumAndNames,
  warningOf,
} from '../remark.ts';

/** Income that counts as received though the list, which has a place for it, marks none. */
function unmarkedIn({ rows, mapping }: BookList, entries: readonly ImportedEntry[]): ImportedEntry[] {
  // Either column may be missing from the mapping, so zero, one or two are left to look in.
  const columns = [mapping.collected, mapping.collectedOn].filter((column) => column !== undefined);
  // The length has to be checked because every() is true of an empty array: a list without such
  // columns would have all its received income called unmarked. With both columns, a day in one is
  // enough to count as marked even if the other is empty.
  return entries.filter(
    ({ rowNo, kind, collected }) =>
      columns.length > 0 &&
      kind === 'gelir' &&
      collected &&
      columns.every((column) => !cellText(rows[rowNo - 1]?.[column])),
  );
}

/**
 * The remarks of a fee book, where income counts once it is collected. The groups are filtered
 * independently from the same fees, by the answer in the list, by row number or by empty cells.
 */
function ofFees({ list, entries }: CountedList): Remark[] {
  const { rows, headerRow, mapping } = list;
  const answerOf = ({ rowNo }: ImportedEntry): Cell => cellIn(rows[rowNo - 1] ?? [], mapping, 'collected');
  const fees = entries.filter(({ kind }) => kind === 'gelir');
  // These are row numbers that count from 1, as rowNo does, not indexes into rows.
  const later = new Set(laterInstalments(rows, headerRow, mapping));
  // The first warning quotes only the first entry's answer as an example; the count covers all of
  // them. An answer that doesn't tell is warned about only if the income was left uncollected.
  return [
    ...warningOf(
      fees.filter((entry) => isUntold(answerOf(entry)) && !entry.collected),
      (some) =>
        `${count(some)} gelirin tahsil edildiği yazmıyor (“${some[0] ? cellText(answerOf(some[0])) : ''}”); tahsil edilmemiş sayılır.`,
    ),
    ...warningOf(
      fees.filter((entry) => isPartlyCollected(answerOf(entry))),
      (some) =>
        `${count(some)} gelirin bir kısmı tahsil edilmiş, ama ne kadarı dosyada yazmıyor; tamamı tahsil edilmemiş sayılır. Tahsil edilen tutarı gösteren sütunlu listeyi yükleyin ya da kaydı iki parça olarak girin.`,
    ),
    ...askWhether(
      fees.filter(({ rowNo }) => later.has(rowNo)),
      (some) =>
        `${count(some)} kayıtta (${rowOfFirst(some)}) ödenen ile kalan bedelden az: bir kısmı daha önce ödenmiş olabilir. Bedel daha önceki bir satırda ya da listede de yazılıysa geliri ve KDV’si yeniden sayılır; gelen taksiti Kayıtlar sekmesinde işleyin.`,
    ),
    ...warningOf(
      unmarkedIn(list, entries),
      (some) =>
        `Tahsil sütunu boş; ${count(some)} gelir tahsil edilmiş sayılır. Tahsil edilmeyenlerin tahsil gününü Kayıtlar sekmesinde silin.`,
    ),
  ];
}

/**
 * A rent without a payment day still counts as received, so this asks about the whole sum at once
 * instead of row by row.
 */
function ofRents({ list, entries }: CountedList): Remark[] {
  const { rows, mapping, tenant } = list;
  // Of the unmarked income only rows with something in the tenant column are taken as rents.
  const rents = unmarkedIn(list, entries).filter(({ rowNo }) => cellText(rows[rowNo - 1]?.[tenant]));
  // The column of days is named first, as the question speaks of it, and the other only without
  // it. The -1 is never reached with rents at hand, since unmarkedIn finds nothing when both are
  // missing.
  return rents.length
    ? ask(
        namedColumns(list, [mapping.collectedOn ?? mapping.collected ?? -1]),
        'Ödeme günü sütunu boş; kiralar alınmış sayıldı (toplam {toplam}).',
        'Kira alındığı yılın geliridir (GVK md. 72): henüz ödenmeyenleri ekledikten sonra Kayıtlar sekmesinde iptal edin.',
        minorOfAll(rents),
      )
    : [];
}

/**
 * The same finding is an assumption when the surplus was counted as income and a doubt when it was
 * left out, because only then may the user have something to add.
 */
function ofPaidMore({ rows, isCounted, heading }: PaidMore): Remark[] {
  if (!rows.length) return [];
  // Sums only what came beyond the amount asked for: surpluses of 5000 and 2500 minor units are
  // shown as one total of 7500.
  const more = formatMoneyMinor(rows.reduce((sum, { moreMinor }) => sum + moreMinor, 0));
  const told = `${count(rows)} satırda (${rowOfFirst(rows)}) istenenden fazla para gelmiş (“${heading}”)`;
  return isCounted
    ? assumption(`${told}; fazlası da (${more}) gelir sayıldı.`)
    : doubt(
        `${told}; fazlası (${more}) sayılmadı. Eski bir borcun ya da gelecek ayların parasıysa Kayıtlar sekmesinde gelir olarak ekleyin; borcu defterde duruyorsa tahsil gününü girin.`,
      );
}

/**
 * Takes the words in either order: "veresiye satis" and "faturali satis" by the first half,
 * "satislar vadeli" and "satis faturasi" by the second, where they have to follow each other
 * directly.
 */
const ON_CREDIT =
  /\b(?:veresiye|vadeli|acik hesap|fatura\w*)\b.*\bsatis|\bsatis\w* (?:veresiye|vadeli|fatura)/;
/**
 * The word has to end where the pattern does, so "tahsil", "tahsili" and "tahsilat" match but
 * "tahsildar" doesn't.
 */
const COLLECTED = /\btahsil(?:at\w*|i|edil\w*)?\b/;

/** Whoever writes down what is sold on credit has counted it before it is paid. */
function paidOnCredit({ entries, money }: CountedList): Remark[] {
  const { textOf, isReceived, unproven } = money;
  // One such entry anywhere in the list is enough to doubt its collections. Costs are left out,
  // since what was bought on credit says nothing about how sales are written down.
  const onCredit = entries.some((entry) => entry.kind !== 'gider' && ON_CREDIT.test(textOf(entry)));
  // Only money received, worded as a collection and still unproven is asked about; without sales
  // on credit the filter leaves nothing.
  return askWhether(
    unproven.filter((entry) => onCredit && isReceived(entry) && COLLECTED.test(textOf(entry))),
    (some) =>
      `Veresiye ya da faturalı satışlar yanında ${count(some)} tahsilat da gelir sayıldı ${sumAndNames(some)}. Satışı ayrıca yazılanların tahsilatı yeniden gelir olmaz.`,
  );
}

/** Columns that may tell what hasn't come yet. */
function maybeOwed({ list: { rows, headerRow, mapping }, entries }: CountedList): Remark[] {
  // Income already taken as uncollected can't be wrong in this way, so the search for unread
  // payment columns gets only what counted as received.
  const received = entries.filter(({ kind, collected }) => kind === 'gelir' && collected);
  const unheard = unreadPayments(rows, headerRow, mapping, received);
  // Gets all entries, unlike the search above, which is limited to received income.
  const owed = unreadDebts(rows, headerRow, mapping, entries);
  // Each search gives one column with its amount or nothing. Without a find the amount is
  // undefined, but the empty array beside it means there is no question to put it in.
  return [
    ...ask(
      unheard ? [unheard] : [],
      '“{sütunlar}” sütunu boş olan gelirler de tahsil edilmiş sayıldı (toplam {toplam}).',
      'Sütun paranın geldiğini gösteriyorsa başlığını “Tahsil tarihi” ya da “Tahsil edildi” yapıp dosyayı yeniden seçin.',
      unheard?.amountMinor,
    ),
    ...ask(
      owed ? [owed] : [],
      'Gelirlerin hepsi tahsil edilmiş sayıldı, ama “{sütunlar}” sütununda para var (toplam {toplam}).',
      'Henüz gelmeyen paraysa listeye her gelirin gelen kısmını gösteren “Tahsil edilen” sütunu ekleyip dosyayı yeniden seçin.',
      owed?.amountMinor,
    ),
  ];
}

/**
 * Brings together what is said about money that came, may not have come, or came in excess. Which
 * parts run depends on the type of book and on whether its income counts by payment.
 */
export function collectionRemarks(counted: CountedList, paidMore: PaidMore): Remark[] {
  const { list, entries, letting } = counted;
  const { bookType, naceCode, livesOfDues } = list;
  const areFees = bookType === 'serbest_meslek';
  // Rents are considered only in an "isletme" book without an activity code whose list doesn't
  // live of dues; with a code, empty payment cells aren't asked about as rents.
  const mayBeRents = bookType === 'isletme' && !naceCode && !livesOfDues;
  // The heading of a column that exceeds the amount read in every row, which may mean that the
  // wrong column was taken as the amount.
  const beyond = paidBeyond(list.rows, list.headerRow, entries);
  // Fees and sales on credit exclude each other, while the question about rents may come on top of
  // the latter. maybeOwed runs only where income counts by payment or the letting is of rents, as
  // elsewhere a sale counts before its money comes.
  return [
    ...(areFees ? ofFees(counted) : paidOnCredit(counted)),
    ...(mayBeRents ? ofRents(counted) : []),
    ...ask(
      beyond ? [{ heading: beyond }] : [],
      '“{sütunlar}” sütunu her satırda okunan tutardan fazla: işin bedeli başka bir sütunda olabilir.',
      'Öyleyse “Tutar” için onu seçin.',
    ),
    ...ofPaidMore(paidMore),
    ...(countsPaid(list) || letting.isOfRents ? maybeOwed(counted) : []),
  ];
}
