/** The kinds of record whose status `giris.durumDegistir` changes. */
export const GIRIS_TARGETS = [
  'finansman',
  'rozet',
  'pay',
  'yukumluluk',
  'yatirim',
  'fikri-hak',
  'ip-gelir',
  'ip-gorev',
] as const;
/**
 * Derived from the tuple above, so a kind added there widens this union and there is no second
 * list to keep in step.
 */
export type GirisTarget = (typeof GIRIS_TARGETS)[number];

export const GIRIS_REPORT_CODE = 'tesvik.girisim';

export const GIRIS_PATHS = {
  girisimler: '/tesvik/girisim/teknogirisim',
  fikriHaklar: '/tesvik/girisim/fikri-haklar',
  yukumluluk: '/tesvik/girisim/sermaye-yukumlulugu',
} as const;
