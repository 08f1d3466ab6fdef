/*
 * Works out what the sale of a passenger car brings and how it is booked. The cost less all
 * depreciation set aside in the plan gives the net book value, and the price less that value gives
 * the profit or loss. These amounts then feed the explained step, the notes, the result items and
 * the journal entry, so the four agree with each other.
 */
import type { Decimal } from '../../money/decimal.ts';
import { carpim, sifirAlti, toplam } from '../hesap/arithmetic.ts';
import type { VergiKalemi } from '../hesap/result.ts';
import { tlMetni } from '../hesap/texts.ts';
import { kdvOrani, SIFIR_ORAN } from '../kdv/rates.ts';
import { alacak, borc } from '../yevmiye/build.ts';
import { type AracBaglami, binekMaddesi, tutar } from './expense.ts';
import type { BinekPlani } from './plan.ts';

type Item = (key: string, label: string, value: Decimal | null) => VergiKalemi;

export function satisSonucu(
  { h, arac: { satis }, prefix }: AracBaglami,
  maliyet: Decimal,
  plan: BinekPlani,
  item: Item,
) {
  // A car that wasn't sold has no result at all: the caller gets null.
  if (!satis) return null;
  const { tarih, bedel, kdvTuru, yenilemeFonu } = satis;
  const net = maliyet.minus(plan.toplamAyrilan);
  // Below zero it is a loss: a cost of 1,000 with 400 depreciated leaves 600, so a price of 500
  // gives −100.
  const kar = bedel.minus(net);
  // Without a chosen kind of VAT the zero rate applies; a note then says so and the VAT item is
  // left out.
  const kdv = carpim(bedel, (kdvTuru ? kdvOrani(h, kdvTuru, tarih) : SIFIR_ORAN).value);
  h.adim(
    `${prefix} satış kârı = ${tlMetni(bedel)} − (${tlMetni(maliyet)} − birikmiş amortisman ${tlMetni(plan.toplamAyrilan)}) = ${tlMetni(kar)}.`,
  );
  const notlar = [
    'Satış kârı, ayrılan amortismanın tamamı düşülerek bulunan net defter değerine göre hesaplandı (VUK md. 328).',
    plan.toplamKkeg.greaterThan(0) &&
      `Ayrılan amortismanın ${tlMetni(plan.toplamKkeg)} tutarı KKEG olmuştu; bunun satış kazancına etkisini 311 Seri No.lu GVGT’ye göre değerlendirin.`,
    !kdvTuru && 'Satışın KDV oranı seçilmedi; KDV hesaplanmadı.',
    yenilemeFonu &&
      (kar.greaterThan(0)
        ? 'Kâr yenileme fonuna (549) alındı; süresinde yeni kıymet alınmazsa matraha eklenir (VUK md. 328).'
        : 'Satış kârı doğmadığı için yenileme fonu ayrılmadı.'),
  ].filter((note) => note !== false);
  // The entry has to balance: for that loss, 500 + 400 + 100 are debited against 1,000, and VAT
  // stands on both sides.
  return {
    notlar,
    kalemler: [
      item('satisBedeli', 'Satış bedeli (KDV hariç)', bedel),
      item('netDefterDegeri', 'Net defter değeri', net),
      item('satisKari', 'Satış kârı (zarar eksi)', kar),
      ...(kdvTuru ? [item('satisKdv', 'Hesaplanan KDV', kdv)] : []),
    ],
    madde: binekMaddesi(
      'satis',
      'Aracın satılması',
      'Araç ve birikmiş amortismanı kayıtlardan çıkarıldı.',
      tarih,
      [
        borc('102', tutar(toplam(bedel, kdv), 'KDV dahil satış bedeli')),
        borc('257', tutar(plan.toplamAyrilan, 'Birikmiş amortisman')),
        borc('689', tutar(sifirAlti(kar.negated()), 'Satış zararı'), 'Satış zararı'),
        alacak('254', tutar(maliyet, 'Maliyet')),
        alacak('391', tutar(kdv, 'Hesaplanan KDV')),
        alacak(yenilemeFonu ? '549' : '679', tutar(sifirAlti(kar), 'Satış kârı'), 'Satış kârı'),
      ],
    ),
  };
}
