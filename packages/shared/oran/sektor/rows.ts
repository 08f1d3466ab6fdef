// What the screen, the summary and the report share in reading the rows of a comparison.
import type { SectorComparisonRow, SectorComparisonView } from '../../contracts/oran/sektor-kiyas.ts';
import type { DecimalInput } from '../../money/decimal.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE } from '../../text/display.ts';
import { formatRatioChange, formatRatioValue } from '../../text/ratio-value.ts';
import type { FigureDto } from '../../wire/figure-dto.ts';
import { SECTOR_ASSESSMENT_LABELS, type SectorAssessment } from './positions.ts';

export const sectorValueText = (unit: string, value: DecimalInput | null): string =>
  value === null ? BILGI_BEKLENIYOR : formatRatioValue(unit, value);

/** Bare text: the values beside it tell what is missing or estimated, and one more mark would hide its sign. */
export const deviationText = ({ unit, deviation: { value } }: SectorComparisonRow): string =>
  value === null ? EMPTY_VALUE : formatRatioChange(unit, value);

/** The judgement of a row that can't be set against the sector; the figure says why. */
export const notCompared = (deviation: FigureDto) =>
  ({
    deviation,
    position: 'bilinmiyor',
    positionLabel: SECTOR_ASSESSMENT_LABELS.bilinmiyor,
    quartile: null,
    quartileLabel: null,
    sectorBand: null,
    sectorBandLabel: null,
    assessment: 'bilinmiyor',
    assessmentLabel: SECTOR_ASSESSMENT_LABELS.bilinmiyor,
  }) satisfies Partial<SectorComparisonRow>;

export const isVdkFlagged = ({ vdk }: SectorComparisonRow): boolean => vdk?.adverseDeviation === true;

/** The row was measured against the sector as a whole, for want of a median. */
export const usesAggregate = ({ median, aggregate }: SectorComparisonRow): boolean =>
  median.value === null && aggregate.value !== null;

/** None for a ratio that serves no indicator. */
export function vdkFlagText({ vdk }: SectorComparisonRow): string | null {
  if (!vdk) return null;
  if (vdk.adverseDeviation === null) return 'Belirsiz';
  return vdk.adverseDeviation ? 'Var' : 'Yok';
}

export function countSectorRows(rows: readonly SectorComparisonRow[]): SectorComparisonView['summary'] {
  const assessed = (wanted: SectorAssessment) =>
    rows.filter(({ assessment }) => assessment === wanted).length;
  return {
    compared: rows.filter(({ position }) => position !== 'bilinmiyor').length,
    olumlu: assessed('olumlu'),
    olumsuz: assessed('olumsuz'),
    notr: assessed('notr'),
    bilinmiyor: assessed('bilinmiyor'),
    vdkAdverse: rows.filter(isVdkFlagged).length,
  };
}

/** The counts that head a comparison, in their order. */
export const SECTOR_COUNT_LABELS = [
  ['compared', 'Kıyaslanan oran'],
  ['olumlu', 'Olumlu'],
  ['notr', 'Nötr'],
  ['olumsuz', 'Olumsuz'],
  ['vdkAdverse', 'VDK sektör sapması işareti'],
] as const;

export const SECTOR_RERUN_NOTE =
  'Sektör verisi ya da şirketin sektörü bu analizden sonra değişti. Oran bantlarının ve sağlık puanının da buna uyması için analizi yeniden çalıştırın.';
