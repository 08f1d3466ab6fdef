/*
 * Words the verdict on a year's summary: its level, a one-sentence result, the points to watch and
 * some advice. A summary marked "eksik" leaves early, with a reason drawn from the reading plan;
 * otherwise the sentence is built from the year's figures. Amounts are only formatted here, not
 * calculated.
 */
import type { Verdict } from '../../belge/verdict.ts';
import type { Figure } from '../../money/figure.ts';
import type { BookType } from '../../sirket/companies/book-types.ts';
import { formatTRY } from '../../text/display.ts';
import type { GelirGiderOkumaPlani } from './plan.ts';
import type { GelirGiderOzeti } from './schema.ts';

/**
 * The verdict is made from the rest of the summary, so its own field isn't there yet.
 */
type Summary = Omit<GelirGiderOzeti, 'degerlendirme'>;

export function degerlendir(ozet: Summary, plan: GelirGiderOkumaPlani): Verdict {
  if (ozet.durum === 'eksik')
    return {
      duzey: 'eksik',
      yargi: `Bilgi bekleniyor: ${whyEmpty(ozet.yil, plan)}`,
      dikkat: [],
      yolGosterme: [
        'Veri dosyasının doğru firma ve yıla ait olduğunu programın kendisinden kontrol edin.',
        'Dosya bilanço esaslı bir firmaya aitse mizan Kaynaklar ekranından alınır.',
      ],
    };
  // A copy, so that the push below doesn't add to the summary's own warnings. The level is read
  // from those, so a missing trial balance alone leaves it at "iyi".
  const dikkat = [...ozet.uyarilar];
  if (!ozet.mizan.var)
    dikkat.push('Mizan yok: bilanço, gelir tablosu ve oran analizleri bu firma-yıl için üretilmez.');
  return {
    duzey: ozet.uyarilar.length ? 'dikkat' : 'iyi',
    yargi: resultOf(ozet),
    dikkat,
    yolGosterme: adviceFor(ozet.defter.kayitli),
  };
}

export const adviceFor = (kayitliDefter: BookType | null): string[] => [
  'Aylık tabloyu ve KDV oranı dağılımını inceleyin; olağan dışı ayları programdaki defterle karşılaştırın.',
  'Bu özet vergi hesabı değildir; stok, amortisman ve yıl sonu düzeltmeleri dahil değildir.',
  ...(!kayitliDefter || kayitliDefter === 'bilanco'
    ? ['Şirket kartındaki defter türünü işletme ya da serbest meslek olarak doğrulayıp düzeltin.']
    : []),
];

function whyEmpty(yil: number, { gelir, gider, eksikler }: GelirGiderOkumaPlani): string {
  // Tables that were found but couldn't be mapped come first: calling them empty would give the
  // wrong reason.
  if (eksikler.length) return eksikler.join(' ');
  return gelir || gider
    ? `${yil} yılı için gelir ya da gider tablosunda kayıt bulunamadı (tablolar boş).`
    : 'Bu kaynakta gelir ve gider defteri tabloları bulunamadı.';
}

/**
 * The value is a decimal object, so an amount of zero is truthy and is printed as an amount; only
 * a missing one reads "bilinmiyor".
 */
const amountText = ({ value }: Figure) => (value ? formatTRY(value) : 'bilinmiyor');

function resultOf({ yil, yillik: { gelirNet, giderNet, netSonuc } }: Summary): string {
  const sides = `gelir ${amountText(gelirNet)}, gider ${amountText(giderNet)}`;
  if (!netSonuc.value) return `${yil} yılı için yalnızca bir tablo okunabildi: ${sides}; fark hesaplanamadı.`;
  // An income of 100 against an expense of 130 gives -30, "gider fazlası"; a difference of exactly
  // zero falls under "gelir fazlası".
  const surplus = netSonuc.value.lessThan(0) ? 'gider fazlası' : 'gelir fazlası';
  return `${yil} yılında defter kayıtlarına göre KDV hariç ${sides}; fark ${amountText(netSonuc)} (${surplus}).`;
}
