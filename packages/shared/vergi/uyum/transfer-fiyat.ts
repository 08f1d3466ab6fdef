/*
 * Sums a year's transactions with related parties and tells which transfer-pricing documents they
 * call for. Each transaction is first joined to its party; the totals, the duties and both
 * breakdowns all work on that joined list. The form depends on there being a transaction, the
 * yearly report on who the taxpayer and the party are, and the general report on a foreign party
 * and two size figures. Nothing here judges a price: a missing method only brings a warning.
 */
import { D } from '../../money/decimal.ts';
import { BILGI_BEKLENIYOR } from '../../text/display.ts';
import { topla } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { paraHucre, tlMetni } from '../hesap/texts.ts';
import { TRANSFER_GENEL_RAPOR_KODU } from '../parameter-codes.ts';
import {
  ILISKI_TURU_ADLARI,
  ILISKILI_KAYNAK_ADLARI,
  TRANSFER_ISLEM_ADLARI,
  TRANSFER_YONTEMI_ADLARI,
  type TransferFiyatInput,
} from './inputs.ts';

interface Girdi extends InLira<TransferFiyatInput> {
  /** The day of its fiscal year's legal values. */
  degerGunu: string;
}
/**
 * A transaction with its party in place of the bare position. The party is the same object as in
 * the input list, which showTotals relies on.
 */
type Islem = Girdi['islemler'][number] & { kisi: Girdi['iliskiliKisiler'][number] };

const totalOf = (islemler: readonly Islem[]) => topla(islemler.map(({ tutar }) => tutar));
const due = (holds: boolean) => (holds ? 'Gerekli' : 'Gerekli değil');

export function hesaplaTransferFiyat(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const { yil, iliskiliKisiler, buyukMukellef, serbestBolgede } = girdi;
  const h = new VergiHesap('transferFiyat', set, girdi.degerGunu);
  // A position without a party drops its transaction. The input schema refuses such positions, so
  // checked input loses nothing here.
  const islemler = girdi.islemler.flatMap((islem) => {
    const kisi = iliskiliKisiler[islem.iliskili];
    return kisi ? { ...islem, kisi } : [];
  });
  const abroad = islemler.filter(({ kisi }) => kisi.yurtDisi);
  const domestic = islemler.filter(({ kisi }) => !kisi.yurtDisi);
  // A large taxpayer or one in a free zone reports everything, others only what they did with
  // parties abroad or in a free zone. With 100 at home, 50 with a domestic free-zone party and 30
  // abroad, an ordinary taxpayer reports 80 and a large one 180.
  const reported = islemler.filter(
    ({ kisi }) => buyukMukellef || kisi.yurtDisi || kisi.serbestBolge || serbestBolgede,
  );
  const withoutMethod = islemler.filter(({ yontem }) => !yontem);
  for (const { kisi, tur, tutar, yontem, gerekce } of islemler) {
    const name = `${kisi.ad}, ${TRANSFER_ISLEM_ADLARI[tur].toLocaleLowerCase('tr')} (${tlMetni(tutar)})`;
    if (!yontem) h.uyari(`${name}: fiyat belirleme yöntemi seçilmedi (KVK md. 13/4).`);
    else
      h.adim(
        `${name}: ${TRANSFER_YONTEMI_ADLARI[yontem]}${gerekce ? `; gerekçe: ${gerekce}` : '; gerekçe yazılmadı.'}`,
      );
  }
  // Home and abroad split the list without overlap, so the two terms add up to the total.
  // Free-zone parties count by their `yurtDisi` flag alone.
  h.adim(
    `Toplam = yurt içi ${tlMetni(totalOf(domestic))} + yurt dışı ${tlMetni(totalOf(abroad))} = ${tlMetni(totalOf(islemler))}.`,
  );

  // Gives a total with its transactions as sources. The number in the key is the place in the
  // whole list, counted from 1, so a transaction has the same key in each total. `indexOf` finds
  // it because the filtered lists hold the same objects.
  const amount = (key: string, label: string, of: readonly Islem[], vurgu = false) =>
    h.para(
      key,
      label,
      totalOf(of),
      of.map((islem) => h.girdi(`islem${islemler.indexOf(islem) + 1}`, islem.kisi.ad, islem.tutar)),
      { vurgu },
    );
  amount('toplamIslem', 'İlişkili kişilerle işlemler', islemler, true);
  amount('yurtIciIslem', 'Yurt içi işlemler', domestic);
  amount('yurtDisiIslem', 'Yurt dışı işlemler', abroad);
  amount('raporKapsami', 'Yıllık rapora giren işlemler', reported, true);
  h.adet('yontemsizIslem', 'Yöntemi seçilmemiş işlem', D(withoutMethod.length), [], { vurgu: true });
  // Uses the same two conditions as the duties table and the closing sentence below; change them
  // together.
  Object.assign(h.bilgiler, { formGerekli: islemler.length > 0, yillikRaporGerekli: reported.length > 0 });

  // The large taxpayer comes first, so one that is also in a free zone gets the wider explanation.
  const reportScope = buyukMukellef
    ? 'Büyük mükellefler yurt içi ve yurt dışı bütün ilişkili işlemleri için hazırlar.'
    : serbestBolgede
      ? 'Serbest bölgede faaliyet gösterenler yurt içindeki ilişkili işlemleri için de hazırlar.'
      : 'Yurt dışındaki ve serbest bölgedeki ilişkili kişilerle yapılan işlemler için hazırlanır.';
  h.tablo({
    key: 'yukumlulukler',
    title: 'Belgelendirme yükümlülükleri',
    columns: sutunlar({
      kalem: ['Belge', 'metin'],
      durum: ['Durum', 'metin'],
      aciklama: ['Açıklama', 'metin'],
    }),
    rows: [
      {
        kalem: 'Transfer fiyatlandırması formu',
        durum: due(islemler.length > 0),
        aciklama: 'İlişkili kişilerle işlem varsa kurumlar vergisi beyannamesine eklenir.',
      },
      {
        kalem: 'Yıllık transfer fiyatlandırması raporu',
        durum: due(reported.length > 0),
        aciklama: reportScope,
      },
      { kalem: 'Genel rapor', ...genelRapor(h, girdi) },
    ],
  });
  showTotals(h, girdi, islemler);
  // The yearly report is mentioned only together with the form, since reported transactions are a
  // part of all transactions. Without any, the sentence ends after the amount.
  const duties = islemler.length ? `; form${reported.length ? ' ve yıllık rapor' : ''} gerekli` : '';
  return h.bitir(
    `${yil} yılında ${iliskiliKisiler.length} ilişkili kişiyle ${tlMetni(totalOf(islemler))} işlem${duties}.`,
  );
}

/**
 * Answers from the cheapest question to the dearest: is there a foreign party, are both size
 * figures known, and only then what the legal limit is.
 */
function genelRapor(h: VergiHesap, { iliskiliKisiler, aktifToplami, netSatisHasilati }: Girdi) {
  // Looks at the listed parties, not at the transactions, so a foreign party without any is enough
  // to go on.
  if (!iliskiliKisiler.some(({ yurtDisi }) => yurtDisi))
    return {
      durum: due(false),
      aciklama: 'Yalnız çok uluslu gruplara bağlı kurumlar hazırlar; yurt dışında ilişkili kişi girilmedi.',
    };
  // Only a missing figure stops here. A zero is a Decimal object and goes on to the comparison.
  if (!aktifToplami || !netSatisHasilati)
    return { durum: BILGI_BEKLENIYOR, aciklama: 'Önceki dönemin aktif toplamını ve net satışlarını girin.' };
  const limit = h.p.sayi(TRANSFER_GENEL_RAPOR_KODU, 'Genel rapor için aktif ve net satış sınırı')?.value;
  // Both figures must reach the limit, and equality counts. With a limit of 500, assets of 600 and
  // sales of 400 don't require the report. Without a limit the answer stays open instead of
  // turning into a no.
  return {
    durum: limit ? due(aktifToplami.gte(limit) && netSatisHasilati.gte(limit)) : BILGI_BEKLENIYOR,
    aciklama: `Aktif toplamı (${tlMetni(aktifToplami)}) ve net satışlar (${tlMetni(netSatisHasilati)}) sınıra (${tlMetni(limit)}) ulaşırsa hazırlanır.`,
  };
}

/**
 * Breaks the same transactions down twice, by party and by kind, so both tables add up to the same
 * total.
 */
function showTotals(h: VergiHesap, { iliskiliKisiler }: Girdi, islemler: readonly Islem[]): void {
  h.tablo({
    key: 'kisiler',
    title: 'İlişkili kişilere göre',
    columns: sutunlar({
      kalem: ['İlişkili kişi', 'metin'],
      iliski: ['İlişki', 'metin'],
      ulke: ['Ülke', 'metin'],
      vkn: ['Vergi no', 'metin'],
      kaynak: ['Kaynak', 'metin'],
      tutar: ['İşlem toplamı', 'para'],
    }),
    rows: iliskiliKisiler.map((kisi) => ({
      kalem: kisi.ad,
      iliski: ILISKI_TURU_ADLARI[kisi.iliskiTuru],
      ulke: kisi.ulke + (kisi.serbestBolge ? ' (serbest bölge)' : ''),
      vkn: kisi.vkn,
      kaynak: ILISKILI_KAYNAK_ADLARI[kisi.kaynak],
      tutar: paraHucre(totalOf(islemler.filter((islem) => islem.kisi === kisi))),
    })),
  });
  h.tablo({
    key: 'turler',
    title: 'İşlem türlerine göre',
    columns: sutunlar({ kalem: ['İşlem türü', 'metin'], adet: ['İşlem', 'sayi'], tutar: ['Toplam', 'para'] }),
    rows: Array.from(
      Map.groupBy(islemler, ({ tur }) => tur),
      ([tur, ofKind]) => ({
        kalem: TRANSFER_ISLEM_ADLARI[tur],
        adet: String(ofKind.length),
        tutar: paraHucre(totalOf(ofKind)),
      }),
    ),
  });
}
