// The records with which a company uses an incentive or a support.
import { DOVIZ_DONUSUM_ROUTE } from './doviz/yerler.ts';
import { GIRIS_PATHS } from './girisim/targets.ts';
import { GUMRUK_PATH } from './istisna/catalogue.ts';
import { TEKNOKENT_PATHS } from './teknokent/records.ts';

/**
 * Gives each kind of record its label and the page where it is found. A path doesn't identify a
 * kind: belge and diib share one. `satisfies` checks the shape of the entries, while `as const`
 * keeps their keys and texts as literal types.
 */
export const INCENTIVE_RECORDS = {
  belge: { label: 'Teşvik belgesi', path: '/tesvik/belgeler' },
  diib: { label: 'Dahilde işleme izni', path: '/tesvik/belgeler' },
  proje: { label: 'Destek projesi', path: '/tesvik/destek/projeler' },
  merkez: { label: 'Ar-Ge / tasarım merkezi', path: '/tesvik/destek/arge-merkezi' },
  teknokent: { label: 'Teknokent projesi', path: TEKNOKENT_PATHS.projeler },
  tubitak: { label: 'TÜBİTAK dosyası', path: '/tesvik/destek/tubitak' },
  kosgeb: { label: 'KOSGEB dosyası', path: '/tesvik/destek/kosgeb' },
  gumruk: { label: 'Gümrük muafiyeti', path: GUMRUK_PATH },
  fon: { label: 'Girişim sermayesi yükümlülüğü', path: GIRIS_PATHS.yukumluluk },
  doviz: { label: 'Döviz dönüşüm dosyası', path: DOVIZ_DONUSUM_ROUTE },
} as const satisfies Record<string, { label: string; path: string }>;

/**
 * Follows the keys above, so a new entry there widens this type by itself.
 */
export type IncentiveRecord = keyof typeof INCENTIVE_RECORDS;
