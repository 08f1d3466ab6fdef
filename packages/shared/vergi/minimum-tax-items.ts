import { defined } from '../money/defined.ts';

/** Exemptions and deductions that lower the base of the minimum corporate tax. */
export const ASGARI_KV_KALEMLERI = defined(
  [
    { kod: 'KVK_5_1_A', ad: 'Yurt içi iştirak kazançları istisnası' },
    { kod: 'KVK_5_1_C', ad: 'Emisyon primi kazancı istisnası' },
    { kod: 'KVK_5_1_D', ad: 'Yatırım fonu ve ortaklıkları kazanç istisnası (taşınmaz kazancı hariç)' },
    { kod: 'KVK_5_1_I', ad: 'Kooperatif risturn istisnası' },
    { kod: 'KVK_5_1_J', ad: 'Sat-kirala-geri al işlemlerinde kazanç istisnası' },
    { kod: 'KVK_5_1_K', ad: 'Kira sertifikası ihracında kazanç istisnası' },
    { kod: 'KVK_10_1_G', ad: 'Girişim sermayesi fonu indirimi' },
    { kod: 'KVK_10_1_H', ad: 'Korumalı iş yeri indirimi' },
    { kod: 'SBK_3218', ad: 'Serbest bölge kazanç istisnası' },
    { kod: 'TUGS_4490', ad: 'Türk Uluslararası Gemi Sicili kazanç istisnası' },
    { kod: 'TGB_4691', ad: 'Teknoloji geliştirme bölgesi kazanç istisnası' },
    { kod: 'ARGE_5746', ad: 'Ar-Ge ve tasarım indirimi' },
  ],
  'KVK md. 32/C: asgari kurumlar vergisi matrahından düşülen istisna ve indirimler.',
  '2025-01-01',
);
