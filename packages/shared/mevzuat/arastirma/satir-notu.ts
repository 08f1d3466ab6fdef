/** What a user makes of a source of a research, or of a ruling. */
export const MEVZUAT_SATIR_NOT_DURUM_ADLARI = {
  yok: 'İşaretsiz',
  not_alindi: 'Not alındı',
  ilgisiz: 'İlgisiz',
  gorev: 'Görev',
} as const;
export type SatirNotuDurumu = keyof typeof MEVZUAT_SATIR_NOT_DURUM_ADLARI;

export const MEVZUAT_SATIR_NOT_DURUMLARI = Object.keys(MEVZUAT_SATIR_NOT_DURUM_ADLARI) as SatirNotuDurumu[];

/** A ruling has one note, on itself. */
export const OZELGE_NOT_ANAHTARI = 'ozelge';
