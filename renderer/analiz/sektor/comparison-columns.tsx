/*
 * Builds the columns that set a company's ratios beside its sector's statistics. The figure
 * columns share one factory, which writes each value in the unit of its row. The rest show the
 * deviation, the assessment, the VDK flag, the band and the quartile position. The list depends on
 * the rows: the column for the sector as a whole is there only if some row uses that aggregate, so
 * it has to be built again when the rows change.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { SectorComparisonRow as Row } from '#shared/contracts/oran/sektor-kiyas.ts';
import type { SectorAssessment, SectorQuartile } from '#shared/oran/sektor/positions.ts';
import {
  deviationText,
  isVdkFlagged,
  sectorValueText,
  usesAggregate,
  vdkFlagText,
} from '#shared/oran/sektor/rows.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { textExport } from '../frame/export-cells.ts';
import { PointedName } from '../frame/pointed-name.tsx';
import { OranAdi } from '../oran/oran-adi.tsx';

/**
 * Typed as a record over all assessments, so a new one doesn't compile until it has a tone.
 * Neutral and unknown look alike and are told apart by their label.
 */
const TONES: Readonly<Record<SectorAssessment, Tone>> = {
  olumlu: 'success',
  olumsuz: 'danger',
  notr: 'neutral',
  bilinmiyor: 'neutral',
};

/**
 * Short texts for the cell, because the full quartile label would be long for a column. The label
 * itself appears as the tooltip and in the export.
 */
const QUARTERS: Readonly<Record<SectorQuartile, string>> = {
  alt_ceyrek_alti: 'En alt %25',
  alt_ceyrek_medyan: '%25 – %50',
  medyan_ust_ceyrek: '%50 – %75',
  ust_ceyrek_ustu: 'En üst %25',
};

/**
 * Each key names a field of the row and also becomes the id of its column.
 */
type FigureKey = 'firm' | 'lowerQuartile' | 'median' | 'upperQuartile' | 'aggregate';

/** Each row has a unit of its own, so values are written here and their column can't be sorted. */
function figureColumn(key: FigureKey, header: string): DataColumn<Row> {
  // Turns the figure into a text figure. The unit of the row must be applied here, since the unit
  // metin no longer tells how to format the number.
  const written = (row: Row): FigureDto => {
    // A null value passes through unformatted, so a missing figure stays missing. The spread keeps
    // the other fields, such as status and note.
    const { value } = row[key];
    return { ...row[key], unit: 'metin', value: value && sectorValueText(row.unit, value) };
  };
  // Screen and export both use written, so they start from the same formatted value.
  return {
    id: key,
    header,
    // The list of sources shows amounts as money, which statistics are not.
    cell: (row) => <Figure value={written(row)} provenance={key === 'firm' && row.firm.sources.length > 0} />,
    meta: { align: 'right', exportValue: (row) => textExport(written(row)) },
  };
}

/**
 * A row that isn't flagged still shows its text, or the empty sign if there is none. Only flagged
 * rows get the warning badge.
 */
function VdkFlag({ row }: { row: Row }) {
  const text = vdkFlagText(row) ?? EMPTY_VALUE;
  return isVdkFlagged(row) ? (
    <StatusBadge tone="warning" label={text} description={row.vdk?.indicatorTitle} />
  ) : (
    text
  );
}

/** `pointed` is the code of the row to which a link has led. */
export const comparisonColumns = (
  run: AnalysisRunSummary,
  rows: readonly Row[],
  pointed: unknown,
): DataColumn<Row>[] => [
  {
    id: 'oran',
    header: 'Oran',
    accessorFn: ({ name }) => name,
    // The comparison is strict and pointed is of unknown type, so a value that isn't the code of
    // this row marks nothing.
    cell: ({ code, name }) => (
      <OranAdi code={code} runId={run.id} companyId={run.companyId}>
        <PointedName name={name} pointed={code === pointed} />
      </OranAdi>
    ),
    meta: { alwaysShown: true },
  },
  figureColumn('firm', 'Şirket'),
  figureColumn('lowerQuartile', 'Alt çeyrek'),
  figureColumn('median', 'Medyan'),
  figureColumn('upperQuartile', 'Üst çeyrek'),
  // The sector as a whole is shown where it stands in for a median.
  ...(rows.some(usesAggregate) ? [figureColumn('aggregate', 'Sektör geneli')] : []),
  {
    id: 'sapma',
    header: 'Sapma',
    // The export uses the same deviationText, but the note in the tooltip is not part of it.
    cell: (row) => <span title={row.deviation.note}>{deviationText(row)}</span>,
    meta: { align: 'right', exportValue: deviationText },
  },
  {
    id: 'degerlendirme',
    header: 'Değerlendirme',
    accessorFn: ({ assessmentLabel }) => assessmentLabel,
    cell: ({ assessment, assessmentLabel, comment }) => (
      <StatusBadge tone={TONES[assessment]} label={assessmentLabel} description={comment} />
    ),
  },
  { id: 'vdk', header: 'VDK işareti', accessorFn: vdkFlagText, cell: (row) => <VdkFlag row={row} /> },
  {
    id: 'bant',
    header: 'Sektör bandı',
    // A row without a sector band has an empty value here, while the badge shows the fallback
    // sign.
    accessorFn: ({ sectorBandLabel }) => sectorBandLabel,
    cell: ({ sectorBand, sectorBandLabel }) => (
      <BandBadge band={sectorBand} label={sectorBandLabel} fallback={EMPTY_VALUE} />
    ),
  },
  {
    id: 'konum',
    header: 'Çeyrek konumu',
    // Without a quartile the cell shows the position label, which explains the absence. The export
    // prefers the full quartile label to the short percentage range.
    cell: ({ quartile, quartileLabel, positionLabel }) =>
      quartile ? <span title={quartileLabel ?? undefined}>{QUARTERS[quartile]}</span> : positionLabel,
    meta: { exportValue: ({ quartileLabel, positionLabel }) => quartileLabel ?? positionLabel },
  },
];
