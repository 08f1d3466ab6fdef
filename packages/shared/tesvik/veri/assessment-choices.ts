import { NACE_EDITIONS, type NaceEdition } from '../../sirket/companies/nace.ts';

/** The editions in which the activity code of an investment may be written. */
export const NACE_CLASSIFICATIONS = NACE_EDITIONS;
export const NACE_CLASSIFICATION_LABELS: Readonly<Record<NaceEdition, string>> = {
  nace_rev2_1: 'NACE Rev.2.1 (9903 sayılı Karar tanımları)',
  nace_rev2: 'NACE Rev.2 (eski sürüm)',
  us97: 'US-97 (Uluslararası Sektör Sınıflaması)',
};
/** The edition of the decision's technology classes. */
export const NACE_MAPPING_CLASSIFICATION: NaceEdition = 'nace_rev2_1';

export const ENTERPRISE_SCALES = ['mikro', 'kucuk', 'orta', 'buyuk'] as const;
export type EnterpriseScale = (typeof ENTERPRISE_SCALES)[number];
export const ENTERPRISE_SCALE_LABELS: Readonly<Record<EnterpriseScale, string>> = {
  mikro: 'Mikro işletme',
  kucuk: 'Küçük işletme',
  orta: 'Orta büyüklükte işletme',
  buyuk: 'Büyük işletme',
};
