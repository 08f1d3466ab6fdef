import { defined } from '../money/defined.ts';

/** Every item lowers the ordinary base; `dusulur` lowers that of the minimum corporate tax as well. */
export const ASGARI_KV_SINIFLARI = ['dusulur', 'dusulmez'] as const;
export type AsgariKvSinifi = (typeof ASGARI_KV_SINIFLARI)[number];

export const ASGARI_KV_KALEMLERI = defined(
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

export const asgariKvKalemiOf = (kod: string): { kod: string; ad: string; sinif: AsgariKvSinifi } | null =>
  ASGARI_KV_KALEMLERI.value.find((kalem) => kalem.kod === kod) ?? null;
