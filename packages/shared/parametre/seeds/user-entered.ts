import type { ParameterCategory } from '../categories.ts';
import type { LegalValueType } from '../record-values.ts';

type Known = readonly [name: string, category: ParameterCategory, valueType: LegalValueType];

/** Codes that calculations read and for which the program carries no value, or none for every year. */
export const USER_ENTERED_PARAMETERS: Readonly<Record<string, Known>> = {
  TCMB_TICARI_KREDI_FAIZ: [
    'TCMB ticari kredi faiz oranı (nakdi sermaye artışı indirimi)',
    'kurumlar_vergisi',
    'oran',
  ],
  TECIL_48_LIKIDITE_TECIL_YOK_ESIK: ['Tecil yapılmayan likidite oranı', 'tecil', 'katsayi'],
  TECIL_48_SURE_BANTLARI: ['Likidite oranına göre tecil süreleri', 'tecil', 'metin'],
  TECIL_48A_LIKIDITE_DERECE: ['Çok zor durum — likidite dereceleri', 'tecil', 'metin'],
  TECIL_48A_KALDIRAC_DERECE: ['Çok zor durum — kaldıraç dereceleri', 'tecil', 'metin'],
  TECIL_48A_SURE_FAIZ_TABLOSU: ['Çok zor durum — süre ve faiz tablosu', 'tecil', 'metin'],
};
