// What is asked about entries once other lists have had their say: whether they are income or costs at all, and counted only once.
import { formatMoneyMinor } from '../../../../../text/display.ts';
import { interestWithin } from '../../../loan-instalments.ts';
import { ofTaxesBeside } from '../../book/left-out-before.ts';
import { namesOfAll, namesTogether } from '../../book/named-entries.ts';
import { FEE_PAID_BEFORE } from '../../book/two-lists.ts';
import { type Doubt, placeOf, plainDoubts, whetherToTake } from '../../doubts.ts';
import type { ImportedEntry, ImportedRows } from '../../imported-rows.ts';
import { count, sumAndNames, sumOfAll } from '../remark.ts';

/** One sentence that asks whether they count, if there are any. */
export const unsureDoubt = (unsure: readonly ImportedEntry[], lowersProfit = true): Doubt[] =>
  whetherToTake(
    unsure,
    (some) =>
      `${count(some)} kayıt gelir ya da gider olmayabilir ${sumAndNames(some)}.${lowersProfit ? interestWithin(some) : ''} Borç, kredi anaparası, kendi hesapları arasında aktarılan para, müşteri ya da müvekkil adına alınan para ve ödenen masraf, alınıp satılan fon ve menkul kıymet, mükellefin kendi vergisi ve kişisel harcaması sayılmaz.`,
  );

/**
 * Count, sum and names all come from the entries handed to the callback, so the sentence and its
 * figures stay in step.
 */
export const advancesDoubt = (advances: readonly ImportedEntry[]): Doubt[] =>
  whetherToTake(
    advances,
    (some) =>
      `${count(some)} avans ya da kapora gelir sayıldı ${sumAndNames(some)}. İşin bedeli ayrıca tam yazıldıysa ya da iş henüz bitmediyse gelir değildir.`,
  );

/**
 * Sorts the payments into those of the year before, those matched with another list, and fees of
 * the next year among the matched. The first doubt takes what these groups leave. Every comparison
 * goes by placeOf, not by the entry object.
 */
export function paymentsDoubt(
  payments: readonly ImportedEntry[],
  {
    ofPayments,
    ofShares,
    alike,
    unwritten,
    paidLater,
    paidEarlierMinor,
    taxes,
  }: Pick<
    ImportedRows,
    'ofPayments' | 'ofShares' | 'alike' | 'unwritten' | 'paidLater' | 'paidEarlierMinor' | 'taxes'
  >,
): Doubt[] {
  // Keyed by place so that both the match and what it is called can be looked up; if a place came
  // twice, the later one would stay.
  const ofOtherList = new Map(alike.map((one) => [one.place, one]));
  const isBySum = (entry: ImportedEntry) => ofOtherList.has(placeOf(entry));
  // A payment without a match gives undefined here, and the comparison turns that into false.
  const isFeeOfNextYear = (entry: ImportedEntry) => ofOtherList.get(placeOf(entry))?.isFeeOfNextYear === true;
  // Only for entries that have a match, as others would print "undefined" for the name in the
  // book. Both callers filter by isBySum or isFeeOfNextYear, which ensures it.
  const beside = (some: readonly ImportedEntry[]) =>
    some
      .map((entry) => `${namesOfAll([entry])}, defterde ${ofOtherList.get(placeOf(entry))?.called}`)
      .join('; ');
  const fees = payments.filter(isFeeOfNextYear);
  const ofYearBefore = payments.filter((entry) => paidLater.includes(placeOf(entry)));
  // Becomes part of the sentence about the year before, hence the leading space. An amount of zero
  // or none leaves it empty.
  const ofYearBefores = paidEarlierMinor
    ? ` Bordronun kalan tutarı (${formatMoneyMinor(paidEarlierMinor)}) önceki yılda ödendiyse, Aralık sonunda ödenen net ücret gibi, o yılın gideridir: iptalden sonra ödendiği günle o yılın defterine gider olarak ekleyin.`
    : '';
  // The first two groups go through whetherToTake with their entries, while the last two are plain
  // sentences that advise what to do in the other year's book.
  return [
    ...whetherToTake(
      payments.filter((entry) => !isBySum(entry) && !ofYearBefore.includes(entry)),
      (some) => {
        // Payments for which no unpaid paper or payroll was found in the book. Taking these out as
        // double would leave their cost uncounted, so the text asks to add the paper first.
        const open = some.filter((entry) => unwritten.includes(placeOf(entry)));
        // If 2 of 5 payments are open, those two are named; if all 5 are, the names already stand
        // in the main sentence and the short form is enough.
        const whose = open.length < some.length ? `${namesTogether(open)} için ödenmemiş` : 'Ödenmemiş';
        const toWrite = open.length
          ? ` ${whose} bir belge ya da o ayın bordrosu defterde yok: yazılmadıysa önce onu ekleyin.`
          : '';
        // The optional parts come last, each empty when it doesn't apply; toWrite brings its own
        // leading space.
        return `${count(some)} kayıt, faturası, Z raporu, kirası, aidatı ya da bordrosu ayrıca sayılmış bir alışın ya da satışın ödemesi olabilir (toplam ${sumOfAll(some)}): ${namesTogether(some)}. Aynı para iki kez sayılır.${ofTaxesBeside(some, taxes)}${toWrite}${ofShares}${ofPayments}`;
      },
    ),
    ...whetherToTake(
      payments.filter((entry) => isBySum(entry) && !isFeeOfNextYear(entry)),
      (some) =>
        `${count(some)} kaydın parası deftere başka bir listeyle de girmiş olabilir: tutarı aynı, günü yakın (toplam ${sumOfAll(some)}). ${beside(some)}. İkisi aynı paraysa iki kez sayılır.`,
    ),
    ...plainDoubts(
      ofYearBefore.length
        ? [
            `${count(ofYearBefore)} kayıt önceki yılın defterindeki bordronun bu yıl yapılan ödemesi görünüyor (toplam ${sumOfAll(ofYearBefore)}): ${namesTogether(ofYearBefore)}. Serbest meslekte gider ödendiği yılındır (GVK md. 68): bu kayıtları alın, o bordronun kayıtlarını önceki yılın Kayıtlar sekmesinde iptal edin; yoksa iki yılda da sayılır.${ofYearBefores}`,
          ]
        : [],
    ),
    ...plainDoubts(
      fees.length
        ? [
            `${count(fees)} kaydın makbuzu sonraki yılın defterinde duruyor olabilir (toplam ${sumOfAll(fees)}): ${beside(fees)}. ${FEE_PAID_BEFORE}`,
          ]
        : [],
    ),
  ];
}
