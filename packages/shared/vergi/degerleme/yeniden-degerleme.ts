/*
 * Raises the book values and accumulated depreciation of assets by one rate and works out the
 * growth in net value and the tax on it. The rate is settled first, typed or from the parameters;
 * each asset is then scaled, and totals, tax, table and sentence follow from those rows. Warnings
 * don't stop the calculation, so a result may come with a note that it shouldn't be applied.
 */
import { D, ONE, ZERO } from '../../money/decimal.ts';
import { carpim, fark, topla, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { YENIDEN_DEGERLEME_KODLARI } from '../parameter-codes.ts';
import type { YenidenDegerlemeInput } from './inputs.ts';

/** The article has had one rate since it came into force in 2022, before the ledger begins. */
function oneTimeTaxRate({ p }: VergiHesap, day: string) {
  const code = YENIDEN_DEGERLEME_KODLARI.gecici32Vergisi;
  return p.sayi(code, 'Geçici md. 32 değer artışı vergisi oranı', p.bilinenGun(code, day));
}

export function hesaplaYenidenDegerleme(
  girdi: InLira<YenidenDegerlemeInput> & { degerGunu: string },
  set: VergiParametreSeti,
): VergiSonuc {
  const { tur, yil, elleOran, kiymetler } = girdi;
  const h = new VergiHesap('yenidenDegerleme', set, girdi.degerGunu);
  // A typed rate takes precedence, and the parameter isn't read then.
  const oran = elleOran
    ? { value: D(elleOran), source: h.girdiOran('elleOran', 'Yeniden değerleme oranı (elle)', D(elleOran)) }
    : h.p.sayi(YENIDEN_DEGERLEME_KODLARI.oran, 'Yeniden değerleme oranı');
  if (girdi.enflasyonDuzeltmesiVar)
    h.uyari(
      'Enflasyon düzeltmesi yapılan dönemde yeniden değerleme yapılmaz (VUK mükerrer md. 298/Ç); sonuç yalnız bilgi içindir.',
    );
  // The yearly rate is still used in this case; the warning tells the user that the result rests
  // on it.
  if (tur === 'gecici32' && !elleOran)
    h.uyari(
      'Geçici md. 32’de oran, kıymetin son değerlendiği tarihten bu yana Yİ-ÜFE artışıdır; yıllık oran yerine bu oranı elle yazın.',
    );

  if (tur !== 'gecici32')
    h.uyari(
      'Yıl içinde aktife giren kıymetler o yıl yeniden değerlenmez (VUK mükerrer md. 298/Ç-9): listede varsa çıkarın.',
    );

  // Null, not 1, without a rate: a factor of 1 would pass off the old values as new ones.
  const factor = oran && ONE.plus(oran.value);
  const rows = kiymetler.map(({ ad, defterDegeri: eski, birikmisAmortisman, amortismanOrani }) => {
    // Both sides grow by the same factor, and so does the net: 1,000 and 400 at 0.25 become 1,250
    // and 500, and the net goes from 600 to 750.
    const [yeni, yeniBirikmis] = [carpim(eski, factor), carpim(birikmisAmortisman, factor)];
    h.adim(
      `${ad}: değer ${tlMetni(eski)} × (1 + ${yuzdeMetni(oran?.value)}) = ${tlMetni(yeni)}; birikmiş amortisman ${tlMetni(birikmisAmortisman)} aynı oranla ${tlMetni(yeniBirikmis)}.`,
    );
    // Taken on the growth of the gross value, not of the net: 250 at a depreciation rate of 0.2
    // adds 50 a year. Null where the row names no rate.
    const ekAmortisman = amortismanOrani ? carpim(fark(yeni, eski), D(amortismanOrani)) : null;
    return {
      ad,
      eski,
      yeni,
      eskiNet: eski.minus(birikmisAmortisman),
      yeniNet: fark(yeni, yeniBirikmis),
      ekAmortisman,
    };
  });
  // The old nets are known whatever the rate; the new ones may be null, hence the two summing
  // helpers.
  const [eskiNet, yeniNet] = [
    topla(rows.map((row) => row.eskiNet)),
    toplam(...rows.map((row) => row.yeniNet)),
  ];
  const artis = fark(yeniNet, eskiNet);
  h.adim(
    `Değer artışı = ${tlMetni(yeniNet)} − ${tlMetni(eskiNet)} = ${tlMetni(artis)}; pasifte özel fon hesabına alınır.`,
  );
  // The `surekli` kind has a known tax rate of zero and so no source to cite. For `gecici32` the
  // rate is looked up on a day of its own and may be missing.
  const vergiOrani = tur === 'gecici32' ? oneTimeTaxRate(h, girdi.degerGunu) : { value: ZERO, source: null };
  const vergi = carpim(artis, vergiOrani?.value);
  h.adim(
    tur === 'gecici32'
      ? `Vergi = ${tlMetni(artis)} × ${yuzdeMetni(vergiOrani?.value)} = ${tlMetni(vergi)}.`
      : 'Sürekli yeniden değerlemede vergi ödenmez.',
  );

  const inputs = rows.map(({ ad, eski }, index) => h.girdi(`kiymet${index + 1}`, ad, eski));
  const sources = [...inputs, oran?.source];
  h.oran('oran', 'Yeniden değerleme oranı', oran?.value ?? null, [oran?.source]);
  h.para('toplamEskiDeger', 'Toplam defter değeri', topla(rows.map((row) => row.eski)), inputs);
  h.para(
    'toplamYeniDeger',
    'Toplam yeniden değerlenmiş değer',
    toplam(...rows.map((row) => row.yeni)),
    sources,
  );
  h.para('toplamEskiNetDeger', 'Toplam net defter değeri', eskiNet, inputs);
  h.para('toplamYeniNetDeger', 'Toplam yeni net değer', yeniNet, sources, { vurgu: true });
  h.para('degerArtisi', 'Değer artış fonu', artis, sources, { vurgu: true });
  h.para('odenecekVergi', 'Ödenecek vergi', vergi, [...sources, vergiOrani?.source], {
    vurgu: tur === 'gecici32',
  });
  // One asset with a depreciation rate is enough to show the extra column; the rows carry
  // `ekAmortisman` either way.
  const withRates = kiymetler.some(({ amortismanOrani }) => amortismanOrani);
  h.tablo({
    key: 'kiymetler',
    title: 'Kıymetler',
    columns: sutunlar({
      kalem: ['Kıymet', 'metin'],
      eski: ['Defter değeri', 'para'],
      yeni: ['Yeni değer', 'para'],
      eskiNet: ['Net değer', 'para'],
      yeniNet: ['Yeni net değer', 'para'],
      ...(withRates && { ekAmortisman: ['Yıllık ek amortisman', 'para'] }),
    }),
    rows: rows.map(({ ad, ...amounts }) => ({
      kalem: ad,
      ...Object.fromEntries(Object.entries(amounts).map(([key, amount]) => [key, paraHucre(amount)])),
    })),
  });
  const sentence = `${yil} yılı için ${yuzdeMetni(oran?.value)} oranıyla net değer artışı ${tlMetni(artis)}.`;
  return h.bitir(ozetCumlesi(artis, 'değer artışı', sentence));
}
