import type { BulguOnemi } from '#shared/bulgu/labels.ts';
import type { DecimalInput } from '#shared/money/decimal.ts';
import { type FigureUnit, figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';

export interface LabelledFigure {
  label: string;
  figure: FigureDto;
}

/** Something that a user should look at, as its source hands it in. */
export interface FindingItem {
  /** The same for the same matter each time it is found. */
  anahtar: string;
  severity: BulguOnemi;
  title: string;
  description: string;
  action: string;
  basis: string | null;
  figures?: readonly LabelledFigure[];
  /** Table and id of the record behind it, with a colon between. */
  sourceRef: string | null;
  /** Ids of further records that this one rests on, beside those of its source. */
  restsOn?: readonly string[];
  subType?: string;
}

/** What a source says: its findings, and the keys of those that it couldn't judge. */
export interface Judgement<Items = FindingItem[]> {
  items: Items;
  unjudged: string[];
}

/** The levels of a source that make a finding. */
export type SeverityMap = Readonly<Partial<Record<string, BulguOnemi>>>;

export const onemOf = (map: SeverityMap, level: string | null): BulguOnemi | null => map[level ?? ''] ?? null;

/** One item, or none for a level that the map doesn't rate. */
export function rated(
  map: SeverityMap,
  level: string | null,
  item: Omit<FindingItem, 'severity'>,
): FindingItem[] {
  const severity = onemOf(map, level);
  return severity ? [{ ...item, severity }] : [];
}

/** Each part on a line of its own. */
export const satirlar = (...parts: readonly (string | null | undefined | false)[]): string =>
  parts.filter(Boolean).join('\n');

/** A number that comes from one record. */
export function kaynakliSayi(
  label: string,
  value: DecimalInput | null | undefined,
  unit: FigureUnit,
  record: { table: string; id: string; label: string },
  missingNote = 'Bu sayı kaynakta bulunmadığı için hesaplanamadı.',
): LabelledFigure {
  const sources = [src('kayit', record.id, record.label, { table: record.table })];
  const absent = value === null || value === undefined || value === '';
  return {
    label,
    figure: toFigureDto(absent ? missing(missingNote, sources, [], unit) : figure(value, sources, { unit })),
  };
}

/** Amounts differ, or rows stand on one side only. */
export const ONEM_KARSILASTIRMA = { fark: 'orta', eslesmeyen: 'dusuk' } as const;

/** What an item says of an interim period whose entry may wait for the year's end. */
export const INTERIM_SENTENCE = 'Ara dönemde bu kayıt yıl sonuna bırakılmış olabilir.';
