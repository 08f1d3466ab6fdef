// Lists of something else than what was earned and spent: orders, instalments, goods, documents told line by line.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../../../../text/display.ts';
import { BOOK_ENTRY_KIND_DEFS } from '../../../entries.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { cellIn } from '../../list/amounts.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { openOrders, voucherSales } from '../../orders/not-yet-sold.ts';
import { begunPurchases } from '../../rows/instalments.ts';
import { instalmentsIn, rowsOfWholeDocuments } from '../../rows/same-amounts.ts';
import { otherListAt } from '../../sheets/own-tables.ts';
import {
  ask,
  askWhether,
  count,
  doubt,
  doubtOf,
  namesOfSome,
  type Remark,
  sumAndNames,
  sumOfAll,
} from '../remark.ts';

/** Goods come in and go out like money. */
const countsGoods = ({ headings, mapping, goods }: BookList): boolean =>
  goods >= 0 && /^(?:giris|giren)$/.test(normalizeImportText(cellIn(headings, mapping, 'amount')));

/** "03/25/2025": the month stands first, also where another day could be either. */
const MONTH_FIRST = /^(?:0?\d|1[0-2])[/.-](?:1[3-9]|2\d|3[01])[/.-]\d{4}$/;

/**
 * Three separate signs that the sheet is no plain list of money: its amount column is headed as
 * goods coming in, another table begins below, or dates put the month first. More than one can be
 * told at once. For the dates a single row is enough, as 03/25/2025 can be read one way only,
 * while 03/04/2025 proves nothing and does not match.
 */
function ofSheet(list: BookList): Remark[] {
  const { rows, headerRow, below, mapping } = list;
  // This is an index from zero, so it is compared with undefined and not tested for truth. The
  // message adds one: index 11 is told as row 12.
  const other = otherListAt(rows, headerRow, mapping);
  return [
    ...ask(
      countsGoods(list) ? namedColumns(list, [mapping.amount ?? -1, mapping.expenseAmount ?? -1]) : [],
      'Liste bir stok listesine benziyor: giriş ve çıkış mal miktarı olabilir.',
      'Para değilse içe aktarmayın; dönem sonu emtiası dönem özeti girişine yazılır.',
    ),
    ...(other === undefined
      ? []
      : doubt(
          `${formatInteger(other + 1)}. satırda sütunları farklı başka bir liste var; satırları okunmadı ya da yanlış okundu. Onu ayrı dosya ya da sayfa olarak yükleyin.`,
        )),
    ...(below.some((row) => MONTH_FIRST.test(cellText(cellIn(row, mapping, 'date'))))
      ? doubt(
          'Tarihler ay/gün/yıl sırasıyla yazılmış; gün ile ay karışabilir. Tarihleri gün.ay.yıl yapıp dosyayı yeniden seçin.',
        )
      : []),
  ];
}

/** What was bought is owed at once, whenever it is paid (GVK md. 39); who lives of fees deducts what he pays, but not for what lasts. */
function boughtInParts({ list, entries }: CountedList): Remark[] {
  const livesOfFees = list.bookType === 'serbest_meslek';
  // The limit matters only to those who live of fees. When it is unknown, infinity lets no
  // purchase exceed it, and they get no remark.
  const limit = list.directLimitMinor ?? Number.POSITIVE_INFINITY;
  // The whole price is measured against the limit, not the instalment: 12 × 2,000 is 24,000 and
  // exceeds a limit of 10,000, though each payment is far below it. Simple books get the remark at
  // any price, because there the whole purchase belongs to the year it was made in. Lists of those
  // who live of dues are passed over.
  const begun =
    (livesOfFees || list.bookType === 'isletme') && !list.livesOfDues
      ? begunPurchases(list, entries).filter(({ wholeMinor }) => !livesOfFees || wholeMinor > limit)
      : [];
  const names = begun.map(
    ({ entry, all, wholeMinor }) =>
      `“${entry.description}” ${all} × ${formatMoneyMinor(entry.amountMinor)} = ${formatMoneyMinor(wholeMinor)}`,
  );
  // Both texts must end without a full stop, since the message goes on after them with a
  // semicolon.
  const why = livesOfFees
    ? `Yıllarca kullanılan eşyanın taksitleri değil, amortismanı giderdir (GVK md. 68, VUK md. 313). Kayıtlar sekmesinde bir kez, tamamıyla “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle ekleyin`
    : 'Alışın tamamı, taksitleri ne zaman ödenirse ödensin alındığı yılındır (GVK md. 39); sınırı aşan demirbaş yıllara yayılır (VUK md. 313). Tamamı faturasıyla gelmediyse Kayıtlar sekmesinde bir kez ekleyin';
  return askWhether(
    begun.map(({ entry }) => entry),
    (some) =>
      `${count(some)} kayıt taksitli bir alışın ilk taksiti görünüyor: ${names.join(', ')}. ${why}; taksitleri ayrıca sayılmaz.`,
  );
}

/**
 * Joins the signs of the sheet as a whole with those of single entries. Each search starts from
 * all the entries and none removes what another has found, so one entry may stand in several
 * remarks.
 */
export function otherPaperRemarks(counted: CountedList): Remark[] {
  const { list, entries } = counted;
  // The raw rows go along with the entries because the searches compare what the sheet says with
  // what was counted from it.
  const { rows, headerRow } = list;
  // A number of documents, zero when there are none, and zero adds no remark. An invoice of three
  // lines that shows its total of 1,200 on each would be counted as 3,600.
  const repeated = rowsOfWholeDocuments(rows, entries);
  return [
    ...ofSheet(list),
    ...doubtOf(
      instalmentsIn(rows, headerRow, entries),
      (some) =>
        `${count(some)} kayıt taksitli alımların parçası (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Satırlarda bütün alımın tutarı yineleniyorsa ya da alımın faturası ayrıca yazıldıysa birden çok kez sayılır: öyleyse fazlasını ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    ),
    ...boughtInParts(counted),
    ...askWhether(
      openOrders(rows, headerRow, entries),
      (some) =>
        `${count(some)} sipariş daha teslim edilmemiş görünüyor, ama satış sayıldı ${sumAndNames(some)}. Faturası kesilmemiş olabilir.`,
    ),
    ...doubtOf(
      voucherSales(rows, headerRow, entries),
      (some) =>
        `${count(some)} satışta hediye çeki ya da kartı geçiyor (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Hem satıldığında hem kullanıldığında yazılan çek iki kez sayılır: öyleyse birini ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    ),
    ...(repeated
      ? doubt(
          `${formatInteger(repeated)} belgenin her satırında aynı tutar var: belgenin toplamı satırlarında yineleniyorsa birden çok kez sayılır. Satırın kendi tutarının sütununu seçin ya da her belgeden bir satır bırakın.`,
        )
      : []),
  ];
}
