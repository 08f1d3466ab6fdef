import type { AttentionItem, GuidanceStep } from './summary.ts';

// On the screen and on paper an evaluation is put in the same words.

export const YOL_KAPALI_NOTU = 'Program yorumları dahil edilmedi; yol gösterme yazılmadı.';

/** A user's own words must not pass for the program's finding. */
export const attentionText = ({
  metin,
  kullaniciAciklamasi,
}: Pick<AttentionItem, 'metin' | 'kullaniciAciklamasi'>): string =>
  kullaniciAciklamasi ? `Kullanıcı açıklaması: ${metin}` : metin;

/** "Bu hafta · Mali müşavir"; empty when neither is said. */
export const whenAndWho = ({ sure, sorumlu }: Pick<GuidanceStep, 'sure' | 'sorumlu'>): string =>
  [sure, sorumlu].filter(Boolean).join(' · ');
