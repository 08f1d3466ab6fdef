/*
 * Checks how a payment's title is read: which taxes it pays, and whether it is a tax payment at
 * all. taxesPaidBy answers the first with a set, or with null when something else is paid.
 * isTaxPayment starts from that answer, then weighs the counterparty, the words that tell of no
 * tax and the payer's name.
 */
import { expect, test } from 'vitest';
import { isTaxPayment, taxesPaidBy } from './payment-title.ts';

// A surcharge cancels the taxes before it only if its own part of the title names a tax. “KDV ve
// gecikme zammı” keeps kdv, as the second part names none; in “KDV ve muhtasar gecikme zammı” it
// does, so both parts drop out and null is left.
test.each([
  ['Vergi dairesi ödemesi', ''],
  ['Vergi ve gecikme zammı', ''],
  ['VERGİ RESİM HARÇ TAHSİLATI', ''],
  ['Muhtasar + KDV', 'muhtasar,kdv'],
  ['KDV ve gecikme zammı', 'kdv'],
  ['K.D.V. Kasım', 'kdv'],
  ['9015 KDV', 'kdv2'],
  ['Otomatik KDV ödemesi', 'kdv'],
  ['Ak Oto KDV', 'kdv'],
  ['MPHB Kasım', 'muhtasar'],
  ['Geçici kurumlar vergisi', 'gecicivergi'],
  ['KDV, gecikme zammı dahil', 'kdv'],
  ['Faiz stopajı', 'muhtasar'],
  ['Personel gelir vergisi', 'muhtasar'],
  ['Personel vergileri', 'muhtasar'],
  ['KDV beyannamesi damga vergisi', 'kdv'],
  ['Gelir vergisi tevkifatı', 'muhtasar'],
  ['Katma değer vergisi tevkifatı', 'kdv2'],
  ['MUH-SGK Kasım', 'muhtasar'],
  ['Taşıt vergisi', 'mtv'],
  ['Araç vergisi', 'mtv'],
  ['Çevre temizlik vergisi', 'cevretemizlikvergisi'],
  ['KDV ve muhtasar gecikme zammı', undefined],
  ['Vergi ziyaı cezası', undefined],
  ['Özel usulsüzlük', undefined],
  ['KDV gec. zammı', undefined],
  ['Gecikme zammı (KDV 12/2025)', undefined],
  ['Gümrük KDV', undefined],
  ['Araç ÖTV', undefined],
  ['Karar ve ilam harcı', undefined],
])('a payment called "%s" pays "%s"', (title, taxes) => {
  const paid = taxesPaidBy(title);
  // Joining turns an empty set into '', which must stay distinct from null, shown as undefined. It
  // also makes the order of the taxes count.
  expect(paid ? [...paid].join() : undefined).toBe(taxes);
});

// Tax words alone aren't enough: “2. taksit” has no others, yet names neither a tax nor the
// office. Before “+ KDV” stands a price unless that part names a tax, which parts “Kalan tutar +
// KDV” from “Muhtasar + KDV”.
test.each([
  ['Şubat KDV ödemesi', null, true],
  ['2 No.lu KDV 02/2026', null, true],
  ['Muhtasar ve SGK', 'Kadıköy Vergi Dairesi', true],
  ['Kira stopajı', null, true],
  ['Kira ve personel stopajı', null, true],
  ['Geçici vergi 2025 4. dönem', null, true],
  ['Vergi dairesi', null, true],
  ['IV. Geçici vergi', null, true],
  ['Geçici V. 2025/3', null, true],
  ['Kurum vergisi', null, true],
  ['Çalışan gelir vergisi', null, true],
  ['Ödenecek KDV', null, true],
  ['K.D.V. Kasım', null, true],
  ['Yıllık gelir vergisi', null, true],
  ['3 aylık muhtasar', null, true],
  ['Bağ-Kur primi', null, true],
  ['MTV 2. taksit', null, true],
  ['Aralık KDV düzeltme farkı', null, true],
  ['Kalan KDV (gecikme zammı ile)', null, true],
  ['KDV (damga vergisi dahil)', null, true],
  ['Aralık KDV (tahmini)', null, true],
  ['Muhtasar + KDV', null, true],
  ['Kira geliri gelir vergisi', null, true],
  ['Kalan tutar + KDV', null, false],
  ['Kalan ödeme (KDV dahil)', null, false],
  ['KDV’li kalan tutar', null, false],
  ['Kasko sigorta primi', null, false],
  ['Vergi Danışmanlık A.Ş.', null, false],
  ['Güneş KDV', null, false],
  ['Yatırım KDV', null, false],
  ['Kira + KDV', null, false],
  ['Fatura (KDV dahil)', null, false],
  ['KDV', 'Kaya Yapı', false],
  ['2. taksit', null, false],
  ['KDV gecikme zammı', null, false],
  ['Hizmet farkı KDV', null, false],
  ['Kur farkı KDV', null, false],
  ['Temizlik hizmeti KDV', null, false],
  ['Ocak KDV, Bağ-Kur', null, true],
  ['Konaklama vergisi ve KDV', null, true],
  ['Muhtasar ve prim hizmet beyannamesi, KDV', null, true],
  ['KDV/Prim', null, true],
  ['KDV Bağ Kur', null, true],
])('the planned payment “%s” to %s is a tax payment: %s', (title, counterparty, is) => {
  expect(isTaxPayment({ title, counterparty })).toBe(is);
});

// The title must hold the payer's first word, so “Demir Çelik” fails without “Yıldız”. The other
// names need only begin a word of the payer's, as “San.” does “Sanayi”. A match also skips the
// test for VAT on a purchase, which “Turizm” before KDV would otherwise meet.
test.each([
  ['Yıldız Demir San. KDV', 'Yıldız Demir Çelik Sanayi A.Ş.', true],
  ['Demir Çelik KDV', 'Yıldız Demir Çelik Sanayi A.Ş.', false],
  ['Ege Turizm KDV', 'Ege Turizm Ltd. Şti.', true],
])('“%s” is a tax of “%s”: %s', (title, payer, is) => {
  expect(isTaxPayment({ title, counterparty: null, payer })).toBe(is);
});
