// Amounts that may be on the other side than they were counted: income among costs, what went out among what came in.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../../../../text/display.ts';
import { sameParty } from '../../../../../text/party-key.ts';
import { type BookEntryKind, SALES_KINDS } from '../../../entries.ts';
import { entriesOfOtherSide } from '../../accounts/both-sides.ts';
import { unsignedCosts } from '../../accounts/carried-rows.ts';
import { otherSigns } from '../../accounts/signs.ts';
import { partingColumn } from '../../headings/direction.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { LOWERING } from '../../judged/entry-money.ts';
import type { BookList } from '../../list/book-list.ts';
import { kindOfTitle } from '../../sheets/sections.ts';
import { receivedOf } from '../columns/unread-columns.ts';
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

/** Returns and discounts that were added like the others. */
function lowering({ list, entries, money, returned, names }: CountedList): Remark[] {
  const { textOf, plainOf } = money;
  // Ordinary trade only: returns and discounts are taken out, as they are what is being judged and
  // cannot show on which side a party stands. Invoices of the list help where its entries say too
  // little.
  const traded = [...entries, ...(list.invoices ?? [])].filter(
    ({ description }) => !LOWERING.test(normalizeImportText(description)),
  );
  // What went back to a supplier stands rightly among the income, and what a customer brought back among the costs.
  const isOfOtherSide = ({ kind, counterparty }: ImportedEntry) => {
    const own = traded.filter((other) => sameParty(other.counterparty, counterparty));
    const isSale = SALES_KINDS.includes(kind);
    // A supplier with three costs and one return among the income has trade on the cost side only,
    // so the return stands rightly and is not remarked on. The length must be tested first:
    // every() is true of an empty list, and a party with no other trade would silence the remark.
    return own.length > 0 && own.every((other) => SALES_KINDS.includes(other.kind) !== isSale);
  };
  // Each condition drops a return that needs no question: lists with a cost column of their own,
  // amounts that already lower the sum by their minus, rows known as returned, entries already
  // written, and returns that stand on the other side by right.
  return doubtOf(
    entries.filter(
      (entry) =>
        list.mapping.expenseAmount === undefined &&
        entry.amountMinor > 0 &&
        plainOf(entry).amountMinor > 0 &&
        !returned.has(entry.rowNo) &&
        LOWERING.test(textOf(entry)) &&
        !list.written?.has(names.bookedAs(entry)) &&
        !isOfOtherSide(entry),
    ),
    (some) =>
      `${count(some)} iade ya da indirim satırı diğerleri gibi toplandı (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Düşülecekse tutarının başına eksi koyup dosyayı yeniden seçin.`,
  );
}

/**
 * Only the words of income are captured, so the first group tells the side: "satis tutari" fills
 * it and means income, "tedarikci" matches with the group empty and means cost.
 */
const OF_SIDE = /^(?:(satis|musteri|alici)|alis|alim|indirilecek|satici|tedarikci)\b/;

/** "Alış tutarı", "İndirilecek KDV" and "Tedarikçi" tell what a list is of, as its title does. */
const sidesOfHeadings = (headings: Row): BookEntryKind[] => [
  ...new Set(
    headings.flatMap((heading) => {
      const told = OF_SIDE.exec(normalizeImportText(heading));
      return told ? [told[1] ? ('gelir' as const) : ('gider' as const)] : [];
    }),
  ),
];

/** The list's title against the kind that its user chose for all rows. */
function againstTitle(
  { rows, headerRow, headings, defaultKind }: BookList,
  entries: readonly ImportedEntry[],
) {
  // Only cells above the header row can be titles. Those that name no kind are dropped before they
  // are counted.
  const titles = rows
    .slice(0, headerRow)
    .flatMap((row) => row.filter((cell) => cellText(cell)))
    .map(kindOfTitle)
    .filter((kind) => kind !== null);
  // Headings are asked only where no title tells a kind. A second telling title, or headings of
  // both sides, leaves the list's side open and ends the check.
  const [title, another] = titles.length ? titles : sidesOfHeadings(headings);
  // Sides are compared, not kinds: two different kinds of cost agree. Without a kind chosen for
  // all rows there is nothing to contradict.
  const isOther = (kind: BookEntryKind) =>
    defaultKind !== null && SALES_KINDS.includes(kind) !== SALES_KINDS.includes(defaultKind);
  // A single entry already on the title's side shows that the rows were not all put on the chosen
  // one, and then nothing is said.
  return title && !another && isOther(title) && !entries.some(({ kind }) => isOther(kind))
    ? doubt(
        `Listenin başlığı ${SALES_KINDS.includes(title) ? 'gelir' : 'gider'} diyor, seçilen kayıt türü ise öteki taraftan. Kayıt türünü denetleyin.`,
      )
    : [];
}

/** Where one kind holds for all rows, or each tells its own by nothing but a sign. */
function ofOneKind({ list, entries }: CountedList): Remark[] {
  const { rows, headerRow, mapping, sections } = list;
  // Minus one stands for no category column; reading a row at it gives undefined instead of
  // failing.
  const category = mapping.expenseCategory ?? mapping.incomeCategory ?? -1;
  const parting = partingColumn(rows, headerRow, mapping);
  // "{sütunlar}" has no dollar sign and stays in the text for ask to fill, while the letters are
  // put in here. The entries searched are the positive ones whose section names no kind, since a
  // section has already settled the side. Row numbers start at one and rows at zero, so row 8 is
  // rows[7].
  return [
    ...ask(
      parting ? [parting] : [],
      `“{sütunlar}” sütunu satırları ikiye ayırıyor (${parting?.letters}), ama hepsi aynı türden sayıldı.`,
      'Bir bölümü öteki taraftansa hücrelerine “Gelir” ve “Gider” yazıp dosyayı yeniden seçin.',
    ),
    ...doubtOf(
      entriesOfOtherSide(
        entries.filter(({ rowNo, amountMinor }) => amountMinor > 0 && !sections.kindAt(rowNo - 1)),
        ({ rowNo }) => rows[rowNo - 1]?.[category],
        list.livesOfDues === true,
      ),
      (some) =>
        `Listede hem gelir hem gider var, ama hepsi aynı taraftan sayıldı. Öteki taraftan görünen ${count(some)} kayıt (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Listeye “Kayıt Türü” sütunu ekleyip “Gelir” ve “Gider” yazın, sonra dosyayı yeniden seçin.`,
    ),
    ...againstTitle(list, entries),
  ];
}

export function otherSideRemarks(counted: CountedList): Remark[] {
  const { list, entries } = counted;
  const { rows, headerRow, headings, mapping, sections } = list;
  // Counts rows where the balance falls by the amount though the amount has no minus, as when
  // 1,000 becomes 800 beside a plain 200.
  const unsigned = unsignedCosts(rows, headerRow, mapping);
  const received = receivedOf(counted);
  const receivedMinor = received.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  // The sum must be below zero as well, because every() would also accept an empty list or one of
  // zeros. Amounts of 0 and -500 pass; -500 and 200 do not.
  const isAllMinus = receivedMinor < 0 && received.every(({ amountMinor }) => amountMinor <= 0);
  // The search for a wrongly shared kind runs only where neither a kind column nor a cost column
  // parts the rows. Entries with the opposite sign are asked about in any list, except in sections
  // that name their kind.
  return [
    ...lowering(counted),
    ...(mapping.kind === undefined && mapping.expenseAmount === undefined ? ofOneKind(counted) : []),
    ...askWhether(
      otherSigns(entries, mapping, headings).filter(({ rowNo }) => !sections.kindAt(rowNo - 1)),
      (some) =>
        `${count(some)} kayıt öbürlerinin ters işaretini taşıyor ve giderden düşüldü ${sumAndNames(some)}. Artılar gelen, eksiler giden paraysa Geri’ye basıp kayıt türü için “Gelir” seçin: eksiler gider sayılır. Kart borcunun ödemesi gibi ne gelir ne gider de olabilir.`,
    ),
    ...(unsigned
      ? doubt(
          `${formatInteger(unsigned)} satırda bakiye tutar kadar azalıyor, ama tutarın eksi işareti yok: diğerleri gibi sayıldı. Para çıkışıysa başına eksi koyup dosyayı yeniden seçin.`,
        )
      : []),
    ...(isAllMinus
      ? doubt(
          `Gelirlerin hepsi eksi (toplam ${formatMoneyMinor(receivedMinor)}). Ödenen paraysa kayıt türü olarak gider seçin; iade değil de gelen paraysa dosyadaki eksi işaretlerini kaldırıp yeniden seçin.`,
        )
      : []),
  ];
}
