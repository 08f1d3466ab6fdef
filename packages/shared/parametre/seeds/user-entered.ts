/*
 * Describes by code the parameters whose values have to come from the user, with the name,
 * category and value type of each. The record joins hand-written entries with two generated
 * groups, one for the rows of the MTV (IV) tariff and one for the currency conversion parameters.
 * The generated groups are spread in last, so on an equal code they would replace a hand-written
 * entry.
 */
import type { ParameterCategory } from '../categories.ts';
import { DD_PARAMETRELER } from '../doviz/parametreler.ts';
import { MTV_IV_SATIRLARI, MTV_TARIFELERI, mtvSatirKodlari } from '../mtv-tariffs.ts';
import type { LegalValueType } from '../record-values.ts';

/**
 * The order of the elements matters, since name, category and type are told apart by position. In
 * the MTV group the code and its description are paired by index, so the code list and
 * MTV_IV_SATIRLARI must keep the same order; index 0 is shown as row 1. The pattern in brackets at
 * the end of that name shows how the text value is to be written.
 */
type Known = readonly [name: string, category: ParameterCategory, valueType: LegalValueType];

/** Codes that calculations read and for which the program carries no value, or none for every year. */
export const USER_ENTERED_PARAMETERS: Readonly<Record<string, Known>> = {
  TCMB_TICARI_KREDI_FAIZ: [
    'TCMB ticari kredi faiz oranı (nakdi sermaye artışı indirimi)',
    'kurumlar_vergisi',
    'oran',
  ],
  GV_BEYAN_SINIRI_TEVKIFATSIZ: [
    'Tevkifatsız menkul ve gayrimenkul sermaye iradında beyan sınırı',
    'gelir_vergisi',
    'tutar',
  ],
  SGK_TURIZM_DESTEGI_GUNLUK: ['Turizm işletmelerine ücret desteği (günlük)', 'bordro_sgk', 'tutar'],
  TECIL_48_LIKIDITE_TECIL_YOK_ESIK: ['Tecil yapılmayan likidite oranı', 'tecil', 'katsayi'],
  TECIL_48_SURE_BANTLARI: ['Likidite oranına göre tecil süreleri', 'tecil', 'metin'],
  TECIL_48A_LIKIDITE_DERECE: ['Çok zor durum — likidite dereceleri', 'tecil', 'metin'],
  TECIL_48A_KALDIRAC_DERECE: ['Çok zor durum — kaldıraç dereceleri', 'tecil', 'metin'],
  TECIL_48A_SURE_FAIZ_TABLOSU: ['Çok zor durum — süre ve faiz tablosu', 'tecil', 'metin'],
  KV_ORANI_GECICI_VERGI: ['Geçici vergide geçiş oranı', 'kurumlar_vergisi', 'oran'],
  KV_ORANI_FINANS_GECICI_VERGI: [
    'Geçici vergide geçiş oranı — banka ve finans kurumları',
    'kurumlar_vergisi',
    'oran',
  ],
  TRANSFER_GENEL_RAPOR_SINIRI: [
    'Transfer fiyatlandırması genel raporu için aktif ve net satış sınırı',
    'kurumlar_vergisi',
    'tutar',
  ],
  ARGE_TZE_YILLIK_SAAT: ['Tam zaman eşdeğerde yıllık tam zaman çalışma saati', 'arge', 'katsayi'],
  GIRISIM_ROZET_GECERLILIK_AY: ['Teknogirişim rozetinin geçerlilik süresi (ay)', 'arge', 'katsayi'],
  GIRISIM_ROZET_BILDIRIM_GUN: ['Teknogirişim rozetinde değişiklik bildirme süresi (gün)', 'arge', 'katsayi'],
  GIRISIM_ROZET_ORTAKLIK_ESIGI: [
    'Teknogirişim rozetinde bildirilecek ortaklık değişikliği eşiği (yüzde puan)',
    'arge',
    'katsayi',
  ],
  NITELIKLI_HIZMET_ASGARI_ULKE: ['Nitelikli hizmet merkezinde en az ülke sayısı', 'arge', 'katsayi'],
  NITELIKLI_HIZMET_YURTDISI_HASILAT_ORANI: [
    'Nitelikli hizmet merkezinde aranan yurt dışı ilişkili hasılat oranı',
    'arge',
    'oran',
  ],
  ...Object.fromEntries(
    mtvSatirKodlari(MTV_TARIFELERI.IV).map((code, index): [string, Known] => [
      code,
      [
        `MTV (IV) sayılı tarife satır ${index + 1}: ${MTV_IV_SATIRLARI[index]} (“-|tutar;tutar;tutar;tutar”)`,
        'mtv',
        'metin',
      ],
    ]),
  ),
  ...Object.fromEntries(
    DD_PARAMETRELER.map(({ code, ad, deger }): [string, Known] => [code, [ad, 'doviz_donusum', deger]]),
  ),
};
