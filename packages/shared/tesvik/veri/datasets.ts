/*
 * Gathers the separate data sets of the decision behind one object of accessors. Each call of
 * incentiveDatasets first checks the metadata of all sets and throws at the first bad one, so a
 * caller never holds a partly checked collection.
 */
import { checkMeta, type IncentiveDatasetMeta } from './dataset.ts';
import { earthquake } from './earthquake.ts';
import { ek5, ek5DistrictsOf } from './ek5-districts.ts';
import { priorityTopics } from './priority-topics.ts';
import { provinceRegion } from './provinces.ts';
import { supportedSectors } from './supported-sectors.ts';
import { technology, technologyOf } from './technology-classes.ts';

/**
 * The keys become the names in checkMeta's error messages and the properties of `raw`.
 */
const DATASETS = { provinceRegion, ek5, earthquake, priorityTopics, supportedSectors, technology };

const LINKS = [
  { title: 'Resmî Gazete', url: 'https://www.resmigazete.gov.tr' },
  { title: 'Mevzuat Bilgi Sistemi', url: 'https://www.mevzuat.gov.tr' },
  { title: 'Sanayi ve Teknoloji Bakanlığı', url: 'https://www.sanayi.gov.tr' },
] as const;

/**
 * Drops the content, so that sources and validity can be listed without handing out the tables.
 */
const metaOf = ({ data, ...meta }: IncentiveDatasetMeta & { data: unknown }): IncentiveDatasetMeta => meta;

/** What ships with the program on decision 9903. */
export function incentiveDatasets() {
  for (const [name, dataset] of Object.entries(DATASETS)) checkMeta(name, dataset);
  return {
    provinces: () => provinceRegion.data.provinces,
    ek5Districts: ek5DistrictsOf,
    priorityTopics: () => priorityTopics.data.topics,
    earthquake: () => earthquake.data,
    technologyOf,
    metas: () => Object.values(DATASETS).map(metaOf),
    links: () => LINKS,
    raw: DATASETS,
  };
}
export type IncentiveDatasets = ReturnType<typeof incentiveDatasets>;
