// What a list's user is asked about invoices of which it tells nothing but the other party.
import { namesPartyAlone } from '../../../dear-purchases.ts';
import { BOOK_ENTRY_KIND_DEFS } from '../../../entries.ts';
import { OPERATES_CARS } from '../../../larger-vehicles.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import { mayBeOwners, type ToldByParty } from '../../judged/told-by-party.ts';
import { sumsByName } from '../../judged/unclear-entries.ts';
import { askWhether, count, doubtOf, type Remark, sumOfAll } from '../remark.ts';

/**
 * Words the four groups of judged entries as Turkish remarks that give the rule of tax law and
 * what to do. The groups arrive sorted; ofPartyRemarks only splits assets and soldAssets once
 * more, then picks a question or a plain doubt for each part. Every text is built by a callback
 * from the entries handed to it, so its counts and sums fit those entries. A group without entries
 * adds nothing.
 */
const partiesOf = (some: readonly ImportedEntry[]): string =>
  sumsByName(some, ({ counterparty, description }) => counterparty ?? description);

/**
 * Shared by the doubt and the question about sold assets; ifSo opens the sentence about the gain,
 * so it has to read on into “kazanç”. The sale stays income in full and the remaining value is
 * added as a cost: sold for 300.000 with 200.000 left, the gain is 100.000. An empty counterparty
 * falls back to the description here, whereas partiesOf falls back only on null or undefined.
 */
const soldAssetOf = (some: readonly ImportedEntry[], ifSo: string): string =>
  `${count(some)} satış, kullanılmış bir aracın ya da demirbaşın satışı olabilir: ${sumsByName(some, (entry) => (namesPartyAlone(entry) && entry.counterparty) || entry.description)}. ${ifSo} kazanç bedelin tamamı değil, amortismanlar düşüldükten sonra kalan değerle farkıdır (VUK md. 328): kalan değeri “kalan değer” açıklamasıyla gider olarak ekleyin.`;

/**
 * The NACE code is tested by its digits alone, so “49.32” is matched as “4932”. Without a code the
 * sentence on cars names the exempt trades itself, as nobody knows whether this user is in one.
 */
export function ofPartyRemarks(
  { assets, soldAssets, household, family }: ToldByParty,
  naceCode: string | null = null,
): Remark[] {
  // Who runs them deducts it.
  const ofCars = OPERATES_CARS.test(naceCode?.replace(/\D/g, '') ?? '')
    ? ''
    : ` Binek otomobilin KDV’si${naceCode ? '' : ' (taksi, kiralama ve sürücü kursu dışında)'} indirilmez (KDVK md. 30/b).`;
  // Both splits use a test and its negation, so no asset or sale is told twice or lost between the
  // two texts.
  return [
    ...askWhether(
      assets.filter((entry) => !namesPartyAlone(entry)),
      (some) =>
        `${count(some)} alış bu yılın gideri olmayabilir (toplam ${sumOfAll(some)}): ${sumsByName(some, ({ description }) => description)}. Yıllarca kullanılacak araç, makine, web sitesi ve taşınmazın bedeli, kiralanan yerin tadilatı, ömrü uzatan yenileme ve işyerinin devir bedeli (hava parası) yıllara yayılır (VUK md. 272, 313, 326 ve 327); Kayıtlar sekmesinde “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle eklenir.${ofCars} Mükellefin kendisi ya da ailesi içinse hiç gider yazılmaz (GVK md. 41 ve 68).`,
    ),
    ...askWhether(
      assets.filter(namesPartyAlone),
      (some) =>
        `${count(some)} alışın ne olduğu listede yazmıyor; tutarına ve satıcısına göre demirbaş olabilir (toplam ${sumOfAll(some)}): ${partiesOf(some)}. Yıllarca kullanılacak araç, makine, cihaz ve mobilya gider yazılmaz; Kayıtlar sekmesinde “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle eklenir (VUK md. 313).${ofCars} Mükellefin kendisi ya da ailesi içinse hiç gider yazılmaz (GVK md. 41 ve 68).`,
    ),
    ...askWhether(
      household,
      (some) =>
        `${count(some)} alış mükellefin kendisi ya da ailesi için olabilir (toplam ${sumOfAll(some)}): ${partiesOf(some)}. T.C. kimlik numarasına kesilen kişisel faturalar da bu listede durur; gider yazılmaz (GVK md. 41 ve 68), KDV’si indirilmez (KDVK md. 30/d).`,
    ),
    ...askWhether(
      family,
      (some) =>
        `${count(some)} ödeme mükellefin kendisine ya da eşine olabilir (toplam ${sumOfAll(some)}): ${partiesOf(some)}. Mükellefin kendisine, eşine ve küçük çocuklarına ödediği ücret ile kendisine ödediği kira gider yazılmaz (GVK md. 41); bordrodaki SGK işveren payı yine sayılır. Soyadı aynı olan başka bir çalışanın ücreti giderdir: yalnız mükellefin ailesininkini çıkarın.`,
    ),
    ...doubtOf(
      soldAssets.filter((entry) => !mayBeOwners(entry)),
      (some) => soldAssetOf(some, 'Öyleyse'),
    ),
    ...askWhether(
      soldAssets.filter(mayBeOwners),
      (some) =>
        `${soldAssetOf(some, 'İşletmeye kayıtlıysa')} Kayıtlı değilse, mükellefin kendi otomobili gibi, bedeli gelir değildir.`,
    ),
  ];
}
