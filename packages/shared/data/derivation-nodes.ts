/** What is derived from the data of a fiscal period. */
export const TURETME_DUGUMLERI = [
  'analiz',
  'beyanname_kdv',
  'beyanname_gecici',
  'beyanname_muhtasar',
  'beyanname_babs',
  'karsilastirma',
] as const;
export type TuretmeDugumu = (typeof TURETME_DUGUMLERI)[number];

/** What asked for a derivation: changed data, the user, the program's start or work without a user. */
export type TuretmeTetikleyeni = 'veri' | 'elle' | 'acilis' | 'zamanlayici';
