/*
 * Lists the exemptions and deductions of corporate tax and tells, for a code and a day, whether an
 * item also lowers the base of the minimum tax. The list holds the class an item has once its
 * start day is reached; `asgariKvKalemiOf` turns that into the class on the day asked. Callers
 * that read `sinif` straight from the list would miss the start day.
 */
import { defined } from '../money/defined.ts';

/** Every item lowers the ordinary base; `dusulur` lowers that of the minimum corporate tax as well. */
export const ASGARI_KV_SINIFLARI = ['dusulur', 'dusulmez'] as const;
/**
 * Derived from the array, so that a class added there widens the type as well.
 */
export type AsgariKvSinifi = (typeof ASGARI_KV_SINIFLARI)[number];

interface AsgariKvKalemi {
  /**
   * Compared exactly, including case, as the lower-case `tgb` needs.
   */
  kod: string;
  ad: string;
  /**
   * Holds from `dusulurBaslangici` on, where there is one; before that day the item counts as
   * `dusulmez`.
   */
  sinif: AsgariKvSinifi;
  /** The first day from which it lowers the minimum tax's base as well; none for the items of the first text. */
  dusulurBaslangici?: string;
}

/**
 * Codes must stay unique, because the lookup takes the first match and a second entry would never
 * be found.
 */
export const ASGARI_KV_KALEMLERI = defined<readonly AsgariKvKalemi[]>(
  [
    { kod: 'KVK_5_1_A', ad: 'Yurt içi iştirak kazançları istisnası', sinif: 'dusulur' },
    { kod: 'KVK_5_1_C', ad: 'Emisyon primi kazancı istisnası', sinif: 'dusulur' },
    {
      kod: 'KVK_5_1_D',
      ad: 'Yatırım fonu ve ortaklıkları kazanç istisnası (taşınmaz kazancı hariç)',
      sinif: 'dusulur',
    },
    { kod: 'KVK_5_1_I', ad: 'Kooperatif risturn istisnası', sinif: 'dusulur' },
    { kod: 'KVK_5_1_J', ad: 'Sat-kirala-geri al işlemlerinde kazanç istisnası', sinif: 'dusulur' },
    { kod: 'KVK_5_1_K', ad: 'Kira sertifikası ihracında kazanç istisnası', sinif: 'dusulur' },
    { kod: 'KVK_10_1_G', ad: 'Girişim sermayesi fonu indirimi', sinif: 'dusulur' },
    { kod: 'KVK_10_1_H', ad: 'Korumalı iş yeri indirimi', sinif: 'dusulur' },
    {
      kod: 'KVK_10_1_I',
      ad: 'Yurt dışında alınıp satılan mallarda kazanç indirimi',
      sinif: 'dusulur',
      dusulurBaslangici: '2026-01-01',
    },
    {
      kod: 'KVK_10_1_J',
      ad: 'Nitelikli hizmet merkezi kazanç indirimi',
      sinif: 'dusulur',
      dusulurBaslangici: '2026-01-01',
    },
    {
      kod: 'IFM_7412',
      ad: 'İstanbul Finans Merkezi finansal hizmet ihracatı kazanç indirimi',
      sinif: 'dusulur',
      dusulurBaslangici: '2026-01-01',
    },
    { kod: 'SBK_3218', ad: 'Serbest bölge kazanç istisnası', sinif: 'dusulur' },
    { kod: 'TUGS_4490', ad: 'Türk Uluslararası Gemi Sicili kazanç istisnası', sinif: 'dusulur' },
    { kod: 'tgb', ad: 'Teknoloji geliştirme bölgesi kazanç istisnası', sinif: 'dusulur' },
    { kod: 'ARGE_5746', ad: 'Ar-Ge ve tasarım indirimi', sinif: 'dusulur' },
    { kod: 'KVK_5_1_B', ad: 'Yurt dışı iştirak kazançları istisnası', sinif: 'dusulmez' },
    { kod: 'KVK_5_1_E', ad: 'Taşınmaz ve iştirak hissesi satış kazancı istisnası', sinif: 'dusulmez' },
    {
      kod: 'KVK_5_1_H',
      ad: 'Yurt dışı inşaat, onarım, montaj ve teknik hizmet istisnası',
      sinif: 'dusulmez',
    },
    { kod: 'KVK_5_B', ad: 'Sınai mülkiyet haklarında (patent) istisna', sinif: 'dusulmez' },
    { kod: 'HIZMET_IHRACATI', ad: 'Yurt dışına verilen hizmetlerde kazanç indirimi', sinif: 'dusulmez' },
    { kod: 'NAKDI_SERMAYE', ad: 'Nakdi sermaye artışı faiz indirimi', sinif: 'dusulmez' },
    {
      kod: 'TEKNOGIRISIM_SERMAYE',
      ad: 'Teknogirişim ve teknokent sermaye desteği indirimi',
      sinif: 'dusulmez',
    },
    { kod: 'BAGIS_YARDIM', ad: 'Bağış, yardım ve sponsorluk indirimi', sinif: 'dusulmez' },
  ],
  'KVK md. 32/C: asgari kurumlar vergisi matrahından yalnız maddede sayılan istisna ve indirimler düşülür.',
  '2025-01-01',
);

/** The item as it stands on a day. */
export function asgariKvKalemiOf(
  kod: string,
  date: string,
): Omit<AsgariKvKalemi, 'dusulurBaslangici'> | null {
  const kalem = ASGARI_KV_KALEMLERI.value.find((item) => item.kod === kod);
  // Null leaves it to the caller how to treat an unknown code.
  if (!kalem) return null;
  // Without a start day the asked day stands in, so the comparison below is false and the class
  // stays. Days are compared as text, which works only for the YYYY-MM-DD form.
  const { dusulurBaslangici = date, ...item } = kalem;
  // KVK_10_1_I asked for 2025-12-31 is `dusulmez`, and for 2026-01-01 `dusulur`, since the start
  // day itself counts. The change goes into a copy, so the shared list keeps its class.
  return dusulurBaslangici > date ? { ...item, sinif: 'dusulmez' } : item;
}
