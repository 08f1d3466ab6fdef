import type { Decimal } from '../../money/decimal.ts';
import {
  SECTOR_SCALE_LABELS,
  SECTOR_SCALES,
  type SectorScale,
} from '../../sirket/companies/company-types.ts';

/** A section of NACE Rev. 2, named by a letter, or one of its divisions, named by two digits. */
export const NACE_LEVELS = ['kisim', 'bolum'] as const;
export type NaceLevel = (typeof NACE_LEVELS)[number];

/** How the firms of a sector do in one metric; none where the source is silent. */
export interface SectorStats {
  median: Decimal | null;
  lowerQuartile: Decimal | null;
  upperQuartile: Decimal | null;
  /** The metric of all the firms' accounts summed up. */
  aggregate: Decimal | null;
}

/** The statistics of one sector for one year and one size of firm. */
export interface SectorDataset {
  id: string;
  naceCode: string;
  naceLevel: NaceLevel;
  naceName: string;
  year: number;
  scale: SectorScale;
  firmCount: number | null;
  /** By the metric's code. */
  readonly metrics: Readonly<Record<string, SectorStats>>;
  source: {
    name: string;
    file: string;
    publishedAt: string | null;
    accessedAt: string;
    sha256: string | null;
  };
}

/** What a run keeps of the set from which it took bands. */
export interface SectorSetRef {
  id: string;
  label: string;
  note: string;
}

const scaleText = (scale: SectorScale) => SECTOR_SCALE_LABELS[scale].toLocaleLowerCase('tr');

/** "TCMB Sektör Bilançoları 2024, NACE 46, tüm ölçekler". Runs store it as the source of their bands. */
export const sectorSetLabel = ({ source, year, naceCode, scale }: SectorDataset): string =>
  `${source.name.replace(/\s+/g, ' ')} ${year}, NACE ${naceCode}, ${scaleText(scale)}`;

const SET_LABEL_END = new RegExp(` \\d{4}, NACE \\w{1,2}, (${SECTOR_SCALES.map(scaleText).join('|')})$`);

/** Whether a ratio's bands were derived from a set, rather than being general or stored thresholds. */
export const isSectorBandSource = (thresholdSource: string): boolean => SET_LABEL_END.test(thresholdSource);
