/** The kinds of data whose change is announced to the window and to what is derived from them. */
export const VERI_TURLERI = [
  'mizan',
  'muavin',
  'yevmiye',
  'ekstre',
  'belge',
  'beyanname',
  'analiz',
  'bulgu',
] as const;

export type VeriTuru = (typeof VERI_TURLERI)[number];
