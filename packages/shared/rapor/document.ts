import type { FigureStatus } from '../money/figure.ts';
import type { SummaryTarget } from './degerlendirme/summary.ts';

/** What a cell of a report holds. Money is whole kuruş. */
export type ReportValue = string | number | bigint | boolean | null;

export interface ReportCellRecord {
  value: ReportValue;
  status?: FigureStatus;
  /** Explains a value that isn't exact, or why there can't be one. */
  note?: string;
  /** There is no value, and nothing that anybody could bring would give one. */
  notCalculable?: true;
  currency?: string;
  bold?: boolean;
  /** In steps. */
  indent?: number;
  /** A negative amount stands in parentheses. */
  parens?: boolean;
}

export type ReportCell = ReportValue | undefined | ReportCellRecord;

export const REPORT_COLUMN_TYPES = [
  'para',
  'sayi',
  'tamsayi',
  'yuzde',
  'oran',
  'gun',
  'tarih',
  'tarihsaat',
  'ay',
  'metin',
] as const;
/** "metin" where nothing is said. */
export type ReportColumnType = (typeof REPORT_COLUMN_TYPES)[number];

export interface ValueFormat {
  type?: ReportColumnType;
  currency?: string;
  decimals?: number;
}

export interface ReportColumn extends ValueFormat {
  key: string;
  label: string;
  /** Relative width. */
  weight?: number;
  align?: 'left' | 'right' | 'center';
}

export interface ReportItem extends ValueFormat {
  label: string;
  value: ReportCell;
}

interface Tagged {
  /** "yorum" marks comments that the reader may leave out. */
  tag?: string;
}

export interface TableSection extends Tagged {
  type: 'table';
  heading?: string;
  sheetName?: string;
  columns: readonly ReportColumn[];
  rows: readonly Readonly<Record<string, ReportCell>>[];
  totals?: Readonly<Record<string, ReportCell>>;
  totalsLabel?: string;
  source?: string;
  landscape?: boolean;
}

export interface KeyValueSection extends Tagged {
  type: 'keyValue';
  heading?: string;
  items: readonly ReportItem[];
}

export interface WarningSection extends Tagged {
  type: 'warning';
  level: 'bilgi' | 'uyari' | 'kritik';
  title?: string;
  messages: readonly string[];
}

export interface ParagraphSection extends Tagged {
  type: 'paragraph';
  heading?: string;
  text: string;
}

export interface ImageSection extends Tagged {
  type: 'image';
  heading?: string;
  data: Uint8Array;
  imageFormat: 'png' | 'jpeg';
  alt: string;
  widthMm: number;
  caption?: string;
}

export type ReportSection = TableSection | KeyValueSection | WarningSection | ParagraphSection | ImageSection;

/** A report as its module builds it and every format writes it; it is never changed, only copied with additions. */
export interface ReportDocument {
  code: string;
  title: string;
  subtitle?: string;
  /** What the report is about, line by line below the title. */
  scope: readonly { label: string; value: string }[];
  sections: readonly ReportSection[];
  /** Where the window deals with a warning or a step, by its text. One report may speak of several screens. */
  places?: Readonly<Record<string, SummaryTarget>>;
  footnotes?: readonly string[];
  disclaimer?: string;
  orientation?: 'otomatik' | 'dikey' | 'yatay';
  /** Speaks for the company to its reader; what the program tells of itself and its data stays out. */
  isLetter?: boolean;
  /** What its file's name says of it, where company and period don't tell it apart. */
  fileLabel?: string;
  /** The day whose figures it shows, where that isn't the last one of the chosen period. */
  dataDate?: string;
  kunye?: { taxId: string | null; dataDate: string | null; dataDateLabel?: string };
}
