// What is said of money that may be in the book twice.
import { formatMoneyMinor } from '../../../../../text/display.ts';
import { keptOfCards } from '../../book/card-payouts.ts';
import { costsPaidLaterDoubt, feesPaidLaterDoubt } from '../../book/fees-paid-later.ts';
import { paymentsLeftOutAgain, wagesLeftOutAgain } from '../../book/left-out-before.ts';
import type { ListedEntry } from '../../book/listed-entries.ts';
import { keptOfMeals } from '../../book/meal-cards.ts';
import { namesOfAll } from '../../book/named-entries.ts';
import { asEntries, cardsIn } from '../../book/sold-by-cards.ts';
import {
  isOfDues,
  isRentOfYearBefore,
  ofOtherLists,
  placedTaxes,
  type ToldAlready,
  taxedInvoices,
  wasKeptBesideSales,
} from '../../book/told-already.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import type { BookList } from '../../list/book-list.ts';
import { pastedTwice, toldTwice } from '../../rows/same-amounts.ts';
import {
  askWhether,
  assumptionOf,
  count,
  doubt,
  doubtOf,
  type Remark,
  sumAndNames,
  sumOfAll,
  warning,
} from '../remark.ts';

/** Fees that were earned and costs that were paid later than their documents say, and last year's rents. */
function paidInOtherYears(list: BookList, { paid, asBooked }: ToldAlready, paying: readonly ImportedEntry[]) {
  // Dues are dropped for the comparison of fees only; the rents below are sought in paying,
  // whatever the kind of book.
  const ofTrade = asBooked.filter((entry) => !isOfDues(list, entry));
  // Both checks on late payment are for a serbest_meslek book; in others they yield an empty list,
  // from which flatMap makes no remark.
  const fees =
    list.bookType === 'serbest_meslek' ? feesPaidLaterDoubt(paid, [...taxedInvoices(list), ...ofTrade]) : [];
  return [
    ...fees.flatMap(doubt),
    ...(list.bookType === 'serbest_meslek' ? costsPaidLaterDoubt(paid, list.startDate) : []).flatMap(doubt),
    ...doubtOf(
      paying.filter((entry) => isRentOfYearBefore(list, entry)),
      (some) =>
        `${count(some)} kira önceki yılın defterinde de duruyor görünüyor, ama parası bu yıl gelmiş (toplam ${sumOfAll(some)}): ${namesOfAll(some)}. Kira alındığı yılın geliridir (GVK md. 72): önceki yılın Kayıtlar sekmesinde iptal edin, yoksa iki yılda da sayılır.`,
    ),
  ];
}

/** What of a card's sales the bank kept, and what its user has kept beside another list before. */
function keptIn(list: BookList, { asBooked, ofLists }: ToldAlready): Remark[] {
  // Falls back to the list's own rows only where whole is undefined.
  const { whole = list.rows, headerRow, ofCards } = list;
  const cards = cardsIn(whole, headerRow, asBooked);
  // Card sales read from the rows are put beside the booked entries as “Satış”, so that both are
  // compared in one form.
  const sold = [...asBooked, ...asEntries(cards, 'Satış')];
  const others = ofOtherLists(list);
  // The other side of the comparison: what other lists told, with the card sales and card payments
  // known from before. The labels “Satış” and “POS” tell the two apart once they are plain
  // entries, so they must not be swapped.
  const inBook = [
    ...others,
    ...asEntries(ofCards?.sold ?? [], 'Satış'),
    ...asEntries(ofCards?.paid ?? [], 'POS'),
  ];
  // An amount in minor units; 0 means that there is nothing to tell. If 9.800 came in for card
  // sales of 10.000, the text would name 200 as missing.
  const keptMinor = keptOfCards<ListedEntry>(sold, inBook);
  const text = `Kartla gelen para satışlarından ${formatMoneyMinor(keptMinor)} eksik: bankanın kestiği komisyon gibi görünüyor ve hiçbir kayıtta yok. Satışlar tam yazıldığı için bu tutarı Kayıtlar sekmesinde gider olarak ekleyin.`;
  // Meal cards are compared both ways, as either side may hold the payments: first this list's
  // entries against the other lists and the earlier card sales, then those lists and the late
  // payments against this list. Leaving out one call would miss whatever only that direction
  // finds.
  const mealsMinor =
    keptOfMeals(asBooked, others, ofCards?.sold ?? []) +
    keptOfMeals([...others, ...asEntries(ofCards?.late ?? [], 'Yemek kartı')], asBooked, cards);
  const ofMeals = `Yemek kartlarının ödemesi satışlardan ${formatMoneyMinor(mealsMinor)} eksik: kart firmasının kestiği hizmet bedeli gibi görünüyor ve hiçbir kayıtta yok. Satışlar tam yazıldığı için firmanın faturasını deftere gider olarak ekleyin.`;
  // Both texts are built beforehand even for a sum of 0, so these conditions are what keeps “0
  // eksik” from being shown.
  return [
    ...(keptMinor ? warning(text) : []),
    ...(mealsMinor ? warning(ofMeals) : []),
    ...assumptionOf(
      asBooked.filter((entry) => ofLists.kept.has(entry)),
      (some) =>
        `Tutarı başka bir listedekiyle aynı olan ${count(some)} kayıt yine ayrıca sayıldı; önceki aylarda ikisini de tuttunuz: ${namesOfAll(some)}.`,
    ),
  ];
}

/**
 * Gathers the remarks on double counting in a fixed order, which partedRemarks keeps within each
 * kind. What was already settled is an assumption, what has to be mended in the book is a doubt or
 * a warning, and what the user can still leave out of this list is asked with askWhether.
 */
export function toldTwiceRemarks(
  { list, told, names }: CountedList,
  maybeSums: readonly number[],
  /** What may pay something and is taken all the same. */
  paying: readonly ImportedEntry[],
): Remark[] {
  // These entries come from told, not from the counted list itself. The sets in ofLists are asked
  // with the entry objects, so a copied entry would no longer be found in them.
  const { entries, inGross, leftOutAgain, ofLists, untaxed } = told;
  // Payments left out again are split by ofPayroll, because the text on wages also needs the taxes
  // that were placed. Entries in begun are sought among list.listed, which already stand in the
  // book: leaving out a row here can't remove them, hence a doubt that sends the user to Kayıtlar.
  // Without list.replaced no gross entry is skipped. Rows in maybeSums are taken out of the last
  // comparison of sums. Sales without VAT are asked about all together or not at all.
  return [
    ...paidInOtherYears(list, told, paying),
    ...assumptionOf(
      leftOutAgain.filter((entry) => !ofLists.ofPayroll.has(entry)),
      paymentsLeftOutAgain,
    ),
    ...assumptionOf(
      leftOutAgain.filter((entry) => ofLists.ofPayroll.has(entry)),
      (some) => wagesLeftOutAgain(some, placedTaxes(told)),
    ),
    ...doubtOf(
      (list.listed ?? []).filter((entry) => ofLists.begun.has(entry)),
      (some) =>
        `Defterdeki bordronun ücretlerinden ${count(some)} ödeme bu listeden önce gelmiş, defterde duruyor (toplam ${sumOfAll(some)}): ${namesOfAll(some)}. Bordroyla iki kez sayılır: Kayıtlar sekmesinde iptal edin.`,
    ),
    ...keptIn(list, told),
    ...askWhether(
      [...inGross].filter((entry) => !list.replaced?.has(names.bookedAs(entry))),
      (some) =>
        `${count(some)} kayıt, brüt yazılmış bir kiranın ya da ücretin neti, avansı ya da stopajı olabilir ${sumAndNames(some)}. Brüt tutar bunları kapsar; içinde başka vergi de varsa onu Kayıtlar sekmesinde ayrıca ekleyin.`,
    ),
    ...askWhether(
      pastedTwice(list, entries),
      (some) =>
        `${count(some)} kayıt, aynı günün bir satırıyla her hücresinde aynı ${sumAndNames(some)}. Satır iki kez yapıştırılmış olabilir.`,
    ),
    ...askWhether(
      toldTwice(entries)
        .flat()
        .filter(({ rowNo }) => !maybeSums.includes(rowNo)),
      (some) =>
        `${count(some)} kayıt, aynı ayın ve aynı kişinin öbür kayıtlarının toplamına eşit ${sumAndNames(some)}. Fişlerin faturası ya da Z raporlarının dökümü gibi aynı para olabilir, iki kez sayılır.`,
    ),
    ...askWhether(
      untaxed && !wasKeptBesideSales(list, untaxed.sold, taxedInvoices(list)) ? untaxed.sold : [],
      (some) =>
        `Defterde aynı ayların KDV’li satışları var (KDV dahil ${formatMoneyMinor(untaxed?.bookedMinor ?? 0)}); bu listedeki ${count(some)} gelirde KDV yok (toplam ${sumOfAll(some)}). Başka satışlarsa KDV’sini gösteren listeyi yükleyin. POS, banka ya da kasa hareketleri o satışların tahsilatı olabilir, iki kez sayılır.`,
    ),
  ];
}
