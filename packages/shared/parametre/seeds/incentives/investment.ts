/*
 * Lists the rates, minimum investments, ceilings and support periods of the investment incentives
 * as one category. Values of decree 9903 come first, then those of the older decree 2012/3305,
 * whose codes start with TESVIK_2012 so that both sets can be held side by side. Small helpers
 * supply the citations, the shared spans and the rows that differ just by region. The list is
 * built when the module loads, so these helpers must stand above it.
 */
import {
  category,
  confirmed,
  factor,
  lira,
  rate,
  type Series,
  type Span,
  unconfirmed,
  years,
} from '../series.ts';

/**
 * Builds the legal basis of a row from an article number: decree('20/1') ends in "md. 20/1". The
 * text is shared by the rows of the current decree, so a change of wording here reaches their
 * citations together.
 */
const decree = (article: string) => `9903 sayılı Cumhurbaşkanı Kararı md. ${article}`;
/**
 * Counterpart for the older decree. The regional rows pass it the article alone, while the two
 * manufacturing rows at the end cite the corporate tax law directly, although their codes also
 * start with TESVIK_2012.
 */
const oldDecree = (article: string) => `2012/3305 sayılı Karar md. ${article}`;

/**
 * Start day of the current decree's values, given alone where no end is stated and as the first
 * day of FIRST_YEAR for lira amounts. Rules from another act keep their own start: the limit of 10
 * periods begins on 2025-07-24, with the law that set it, and must not be moved to this day.
 */
const IN_FORCE = '2025-05-30';
/** The decree's lira amounts are revalued each January. */
const FIRST_YEAR: Span = [IN_FORCE, '2025-12-31'];
/**
 * Closed at both ends, since the extra contribution and the full tax reduction are tied to outlays
 * of these years. An outlay of 2023 lies outside the span, and no later version follows it in
 * either series.
 */
const MANUFACTURING_OUTLAYS: Span = ['2017-01-01', '2022-12-31'];

/**
 * Turns a list of values into one series per region, where the place in the list is the region:
 * index 0 becomes region 1. The callback receives that number and puts it in both code and label,
 * so '8' in fifth place becomes TESVIK_SGK_SURESI_B5. Each list below has six values; leaving one
 * out would give the later regions the wrong values, so a region without support needs an explicit
 * '0', as region 1 has there.
 */
const byRegion = (values: readonly string[], series: (value: string, region: number) => Series) =>
  values.map((value, index) => series(value, index + 1));

/**
 * Lira amounts use FIRST_YEAR, which ends with 2025, so a 2026 amount needs a version of its own.
 * It is entered, not calculated: 12,000,000 raised by the 2025 revaluation rate of 0.2549 is
 * 15,058,800, and the row holds 15100000. Interest support has four values per programme that work
 * as a set: a share of the repo rate, a cap in points, a cap relative to the investment and a cap
 * in lira. For the technology programme, a repo rate of 0.60 gives 0.24 at a share of 0.40, above
 * the cap of 0.20.
 */
export const INVESTMENT_SEEDS = category('yatirim_tesvik', [
  rate(
    'TESVIK_YKO_TEKNOLOJI',
    'Yatırıma katkı oranı — Teknoloji Hamlesi',
    decree('20/1'),
    confirmed('0.50', IN_FORCE),
  ),
  rate(
    'TESVIK_YKO_YEREL',
    'Yatırıma katkı oranı — Yerel Kalkınma Hamlesi',
    decree('20/1'),
    confirmed('0.50', IN_FORCE),
  ),
  rate(
    'TESVIK_YKO_STRATEJIK',
    'Yatırıma katkı oranı — Stratejik Hamle',
    decree('20/1'),
    confirmed('0.40', IN_FORCE),
  ),
  rate(
    'TESVIK_YKO_ONCELIKLI',
    'Yatırıma katkı oranı — öncelikli yatırım',
    decree('20/1'),
    confirmed('0.30', IN_FORCE),
  ),
  rate(
    'TESVIK_YKO_HEDEF',
    'Yatırıma katkı oranı — hedef yatırım',
    decree('20/1'),
    confirmed('0.20', IN_FORCE),
  ),
  rate('TESVIK_VERGI_INDIRIM_ORANI', 'Vergi indirim oranı', decree('20/1'), confirmed('0.60', IN_FORCE)),
  rate(
    'TESVIK_DIGER_KAZANC_SINIRI',
    'Katkının diğer kazançlarda kullanılabilecek payı',
    decree('20/2'),
    confirmed('0.50', IN_FORCE),
  ),
  factor(
    'TESVIK_DIGER_KAZANC_DONEM',
    'Katkının diğer kazançlarda kullanılabileceği dönem sayısı',
    decree('20/2'),
    confirmed('4', IN_FORCE),
  ),
  factor(
    'TESVIK_SURE_SINIRI_DONEM',
    'İndirimli oranın uygulanabileceği en çok dönem sayısı',
    'KVK md. 32/A-1',
    confirmed('10', '2025-07-24', '7555 sayılı Kanun md. 18 (RG 24.07.2025)'),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_B12',
    'Asgari yatırım tutarı — 1. ve 2. bölge',
    decree('5/2'),
    confirmed('12000000', FIRST_YEAR),
    unconfirmed('15100000', 2026),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_DIGER',
    'Asgari yatırım tutarı — diğer bölgeler',
    decree('5/2'),
    confirmed('6000000', FIRST_YEAR),
    unconfirmed('7500000', 2026),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_KIRALAMA',
    'Her finansal kiralama şirketi için asgari tutar',
    decree('5/3'),
    confirmed('3000000', FIRST_YEAR),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_STRATEJIK_YUKSEK',
    'Asgari stratejik yatırım — yüksek teknoloji',
    decree('8/2'),
    confirmed('100000000', FIRST_YEAR),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_STRATEJIK',
    'Asgari stratejik yatırım — diğer',
    decree('8/2'),
    confirmed('200000000', FIRST_YEAR),
  ),
  lira(
    'TESVIK_ASGARI_TUTAR_STRATEJIK_DONUSUM',
    'Asgari stratejik yatırım — yeşil veya dijital dönüşüm',
    decree('8/8'),
    confirmed('50000000', FIRST_YEAR),
  ),
  rate(
    'TESVIK_GAYRIMADDI_SINIRI',
    'Maddi olmayan varlıkların yatırımdaki en çok payı',
    decree('5/8'),
    confirmed('0.25', IN_FORCE),
  ),
  rate(
    'TESVIK_EKOSISTEM_ORANI',
    'Ekosistem geliştirme planının yatırımdaki en az payı',
    decree('5/9'),
    confirmed('0.02', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_PAYI_TEKNOLOJI_YEREL',
    'Faiz desteğinin repo oranına payı — Teknoloji ve Yerel Kalkınma Hamlesi',
    decree('15/1'),
    confirmed('0.40', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_PUAN_SINIRI_TEKNOLOJI_YEREL',
    'Faiz desteğinde en çok puan — Teknoloji ve Yerel Kalkınma Hamlesi',
    decree('15/1'),
    confirmed('0.20', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_TAVAN_ORANI_TEKNOLOJI_YEREL',
    'Faiz desteğinin yatırıma oranı üst sınırı — Teknoloji ve Yerel Kalkınma Hamlesi',
    decree('15/3'),
    confirmed('0.20', IN_FORCE),
  ),
  lira(
    'TESVIK_FAIZ_TAVANI_TEKNOLOJI_YEREL',
    'Faiz desteği üst sınırı — Teknoloji ve Yerel Kalkınma Hamlesi',
    decree('15/3'),
    confirmed('240000000', FIRST_YEAR),
  ),
  rate(
    'TESVIK_FAIZ_PAYI_STRATEJIK',
    'Faiz desteğinin repo oranına payı — Stratejik Hamle',
    decree('15/1'),
    confirmed('0.30', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_PUAN_SINIRI_STRATEJIK',
    'Faiz desteğinde en çok puan — Stratejik Hamle',
    decree('15/1'),
    confirmed('0.15', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_TAVAN_ORANI_STRATEJIK',
    'Faiz desteğinin yatırıma oranı üst sınırı — Stratejik Hamle',
    decree('15/3'),
    confirmed('0.15', IN_FORCE),
  ),
  lira(
    'TESVIK_FAIZ_TAVANI_STRATEJIK',
    'Faiz desteği üst sınırı — Stratejik Hamle',
    decree('15/3'),
    confirmed('180000000', FIRST_YEAR),
    unconfirmed('226000000', 2026),
  ),
  rate(
    'TESVIK_FAIZ_PAYI_ONCELIKLI',
    'Faiz desteğinin repo oranına payı — öncelikli yatırım',
    decree('15/1'),
    confirmed('0.25', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_PUAN_SINIRI_ONCELIKLI',
    'Faiz desteğinde en çok puan — öncelikli yatırım',
    decree('15/1'),
    confirmed('0.125', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_TAVAN_ORANI_ONCELIKLI',
    'Faiz desteğinin yatırıma oranı üst sınırı — öncelikli yatırım',
    decree('15/3'),
    confirmed('0.10', IN_FORCE),
  ),
  lira(
    'TESVIK_FAIZ_TAVANI_ONCELIKLI',
    'Faiz desteği üst sınırı — öncelikli yatırım',
    decree('15/3'),
    confirmed('24000000', FIRST_YEAR),
    unconfirmed('30100000', 2026),
  ),
  rate(
    'TESVIK_FAIZ_PAYI_HEDEF',
    'Faiz desteğinin repo oranına payı — hedef yatırım (4.-6. bölge)',
    decree('15/1'),
    confirmed('0.25', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_PUAN_SINIRI_HEDEF',
    'Faiz desteğinde en çok puan — hedef yatırım (4.-6. bölge)',
    decree('15/1'),
    confirmed('0.125', IN_FORCE),
  ),
  rate(
    'TESVIK_FAIZ_TAVAN_ORANI_HEDEF',
    'Faiz desteğinin yatırıma oranı üst sınırı — hedef yatırım (4.-6. bölge)',
    decree('15/3'),
    confirmed('0.10', IN_FORCE),
  ),
  lira(
    'TESVIK_FAIZ_TAVANI_HEDEF',
    'Faiz desteği üst sınırı — hedef yatırım (4.-6. bölge)',
    decree('15/3'),
    confirmed('12000000', FIRST_YEAR),
    unconfirmed('15100000', 2026),
  ),
  rate(
    'TESVIK_FAIZ_KREDI_PAYI',
    'Faiz desteğine konu kredinin yatırımdaki payı',
    decree('15/1'),
    confirmed('0.70', IN_FORCE),
  ),
  years('TESVIK_FAIZ_SURESI', 'Faiz desteği süresi', decree('15/1'), confirmed('5', IN_FORCE)),
  rate('TESVIK_MAKINE_DESTEK_ORANI', 'Makine desteği oranı', decree('16/1'), confirmed('0.25', IN_FORCE)),
  lira(
    'TESVIK_MAKINE_BIRIM_FIYAT',
    'Makine desteğinde en az birim fiyat',
    decree('16/1'),
    confirmed('2000000', FIRST_YEAR),
  ),
  rate(
    'TESVIK_MAKINE_TAVAN_ORANI',
    'Makine desteğinin yatırıma oranı üst sınırı',
    decree('16/2'),
    confirmed('0.15', IN_FORCE),
  ),
  lira(
    'TESVIK_MAKINE_TAVANI_TEKNOLOJI_YEREL',
    'Makine desteği üst sınırı — Teknoloji ve Yerel Kalkınma Hamlesi',
    decree('16/2'),
    confirmed('240000000', FIRST_YEAR),
  ),
  lira(
    'TESVIK_MAKINE_TAVANI_STRATEJIK',
    'Makine desteği üst sınırı — Stratejik Hamle',
    decree('16/2'),
    confirmed('180000000', FIRST_YEAR),
  ),
  rate(
    'TESVIK_SGK_ISVEREN_PAYI',
    'Asgari ücret üzerinden karşılanan işveren primi payı — 1.-5. bölge',
    decree('18/1'),
    confirmed('0.50', IN_FORCE),
  ),
  rate(
    'TESVIK_SGK_ISVEREN_PAYI_B6',
    'Asgari ücret üzerinden karşılanan işveren primi payı — 6. bölge',
    decree('18/1'),
    confirmed('1', IN_FORCE),
  ),
  ...byRegion(['0', '1', '2', '4', '8', '12'], (value, region) =>
    years(
      `TESVIK_SGK_SURESI_B${region}`,
      `İşveren primi desteği süresi — ${region}. bölge`,
      decree('18/2'),
      confirmed(value, IN_FORCE),
    ),
  ),
  years(
    'TESVIK_SGK_SURESI_HAMLE',
    'Hamle programlarında işveren primi desteği süresi — 1.-5. bölge',
    decree('18/3'),
    confirmed('8', IN_FORCE),
  ),
  years(
    'TESVIK_SGK_SURESI_HAMLE_B6',
    'Hamle programlarında işveren primi desteği süresi — 6. bölge',
    decree('18/3'),
    confirmed('12', IN_FORCE),
  ),
  years(
    'TESVIK_SGK_EK_SURE_B6',
    '6. bölgede sanayi bölgesi veya ek-5 ilçesi için ek prim desteği süresi',
    decree('22'),
    confirmed('2', IN_FORCE),
  ),
  years(
    'TESVIK_SGK_ISCI_SURESI_B6',
    '6. bölgede işçi primi desteği süresi',
    decree('19'),
    confirmed('10', IN_FORCE),
  ),
  // Certificates from before decree 9903.
  ...byRegion(['0.15', '0.20', '0.25', '0.30', '0.40', '0.50'], (value, region) =>
    rate(
      `TESVIK_2012_YKO_B${region}`,
      `2012/3305 yatırıma katkı oranı — ${region}. bölge`,
      oldDecree('15'),
      confirmed(value),
    ),
  ),
  ...byRegion(['0.50', '0.55', '0.60', '0.70', '0.80', '0.90'], (value, region) =>
    rate(
      `TESVIK_2012_INDIRIM_B${region}`,
      `2012/3305 vergi indirim oranı — ${region}. bölge`,
      oldDecree('15'),
      unconfirmed(value),
    ),
  ),
  ...byRegion(['0.20', '0.25', '0.30', '0.40', '0.50', '0.55'], (value, region) =>
    rate(
      `TESVIK_2012_YKO_OSB_B${region}`,
      `2012/3305 sanayi bölgesinde yatırıma katkı oranı — ${region}. bölge`,
      oldDecree('18'),
      unconfirmed(value),
    ),
  ),
  ...byRegion(['2', '3', '5', '6', '7', '10'], (value, region) =>
    years(
      `TESVIK_2012_SGK_SURESI_B${region}`,
      `2012/3305 işveren primi desteği süresi — ${region}. bölge`,
      oldDecree('12'),
      unconfirmed(value),
    ),
  ),
  ...byRegion(['3', '5', '6', '7', '10', '12'], (value, region) =>
    years(
      `TESVIK_2012_SGK_SURESI_OSB_B${region}`,
      `2012/3305 sanayi bölgesinde işveren primi desteği süresi — ${region}. bölge`,
      oldDecree('12'),
      unconfirmed(value),
    ),
  ),
  rate(
    'TESVIK_2012_YKO_STRATEJIK',
    '2012/3305 yatırıma katkı oranı — stratejik yatırım',
    oldDecree('15'),
    unconfirmed('0.50'),
  ),
  rate(
    'TESVIK_2012_INDIRIM_STRATEJIK',
    '2012/3305 vergi indirim oranı — stratejik yatırım',
    oldDecree('15'),
    unconfirmed('0.90'),
  ),
  rate(
    'TESVIK_2012_IMALAT_EK_KATKI',
    'İmalat sanayii harcamalarında ek yatırıma katkı (puan)',
    'KVK geçici md. 9',
    confirmed('0.15', MANUFACTURING_OUTLAYS),
  ),
  rate(
    'TESVIK_2012_IMALAT_INDIRIM',
    'İmalat sanayii harcamalarında vergi indirim oranı',
    'KVK geçici md. 9',
    confirmed('1', MANUFACTURING_OUTLAYS),
  ),
]);
