/** Where a figure of the application form was taken from. */
export const DD_ALAN_KAYNAKLARI = ['belge', 'mizan', 'elle', 'kur', 'banka_teyidi'] as const;
export type DdAlanKaynagi = (typeof DD_ALAN_KAYNAKLARI)[number];

export const DD_ALAN_KAYNAGI_ADLARI: Readonly<Record<DdAlanKaynagi, string>> = {
  belge: 'Belge ya da beyanname',
  mizan: 'Mizan',
  elle: 'Elle girildi',
  kur: 'Kur tablosu',
  banka_teyidi: 'Banka teyidi',
};
