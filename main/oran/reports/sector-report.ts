/*
 * Compares the ratios of a company with the medians and quartiles of its sector and lays the
 * result out as a report. The data comes from a loader passed in by the caller; nothing is read
 * here. If the view carries a message, that message takes the place of the whole comparison.
 * Otherwise a note on the sector set is followed by the counts, the table of ratios and their
 * comments, with both tables built from the same rows.
 */
import type { SectorComparisonRow, SectorComparisonView } from '#shared/contracts/oran/sektor-kiyas.ts';
import { sektorKiyasOzeti } from '#shared/oran/sektor/executive-summary.ts';
import {
  deviationText,
  SECTOR_COUNT_LABELS,
  SECTOR_RERUN_NOTE,
  sectorValueText,
  usesAggregate,
  vdkFlagText,
} from '#shared/oran/sektor/rows.ts';
import { SEKTOR_KIYAS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type {
  ReportCellRecord,
  ReportColumn,
  ReportDocument,
  ReportSection,
} from '#shared/rapor/document.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { createRunReport, type ReportLoader } from '../../analiz/reports/run-report.ts';
import { textCell } from '../../analiz/reports/text-cell.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';

/**
 * Shared by the definition and the document, so the name in the report list and the heading of the
 * report stay equal.
 */
const TITLE = 'Sektör Kıyası raporu';

/**
 * The loader settles where the view comes from; document and summary both work on what it
 * delivers, so they need no access to the database.
 */
export const createSektorKiyasReport = (loader: ReportLoader<SectorComparisonView>): ReportDefinition =>
  createRunReport(
    {
      code: SEKTOR_KIYAS_REPORT_CODE,
      title: TITLE,
      description:
        'Şirketin oranları ile TCMB Sektör Bilançoları medyan ve çeyreklikleri: sapma, çeyrek konumu, sektör bandı ve VDK sektör sapması işareti.',
      document: sectorDocument,
      summary: sektorKiyasOzeti,
    },
    loader,
  );

/**
 * The unit is handed over apart from the figure because it belongs to the row: the firm's value,
 * the quartiles and the median of one ratio are all written in the same unit.
 */
export const sectorValueCell = (unit: string, figure: FigureDto): ReportCellRecord =>
  textCell(figure, (value) => sectorValueText(unit, value));

/**
 * A message means that there is a state to report instead of a comparison, so the rows aren't
 * looked at then. Scope and disclaimer stay in both cases, and a view without a set label says
 * "Yok".
 */
function sectorDocument(view: SectorComparisonView, companyLabel: string): ReportDocument {
  const { run, setLabel, message, disclaimer } = view;
  return {
    code: SEKTOR_KIYAS_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: companyLabel },
      { label: 'Dönem', value: `${run.periodLabel} · sürüm ${run.runNo}` },
      { label: 'Sektör seti', value: setLabel ?? 'Yok' },
    ],
    sections: message
      ? [{ type: 'warning', level: 'uyari', title: 'Sektör verisi durumu', messages: [message] }]
      : comparisonSections(view),
    disclaimer,
  };
}

/** A little wider than its text, so that no value is parted from its unit. */
const number = (key: string, label: string): ReportColumn => ({ key, label, align: 'right', weight: 1.25 });

/**
 * The sector aggregate gets its column as soon as one row uses it, and otherwise it is left out to
 * save width. The keys here must match those that cellsOf writes.
 */
const columnsOf = (rows: readonly SectorComparisonRow[]): ReportColumn[] => [
  { key: 'oran', label: 'Oran', weight: 0.9 },
  number('sirket', 'Şirket'),
  number('altCeyrek', 'Alt çeyrek'),
  number('medyan', 'Medyan'),
  number('ustCeyrek', 'Üst çeyrek'),
  ...(rows.some(usesAggregate) ? [number('genel', 'Sektör geneli')] : []),
  number('sapma', 'Sapma'),
  { key: 'konum', label: 'Çeyrek konumu', weight: 0.95 },
  { key: 'bant', label: 'Sektör bandı' },
  { key: 'degerlendirme', label: 'Değerlendirme' },
  { key: 'vdk', label: 'VDK işareti', weight: 0.7 },
];

/**
 * Spreading false adds nothing, so a row whose aggregate has no value simply lacks the cell, even
 * where the column is shown for other rows. The quartile label goes first, and the position label
 * steps in when it is null.
 */
const cellsOf = (row: SectorComparisonRow) => ({
  oran: row.name,
  sirket: sectorValueCell(row.unit, row.firm),
  altCeyrek: sectorValueCell(row.unit, row.lowerQuartile),
  medyan: sectorValueCell(row.unit, row.median),
  ustCeyrek: sectorValueCell(row.unit, row.upperQuartile),
  ...(row.aggregate.value !== null && { genel: sectorValueCell(row.unit, row.aggregate) }),
  sapma: deviationText(row),
  konum: row.quartileLabel ?? row.positionLabel,
  bant: row.sectorBandLabel ?? EMPTY_VALUE,
  degerlendirme: row.assessmentLabel,
  vdk: vdkFlagText(row) ?? EMPTY_VALUE,
});

/**
 * Notes that are null are filtered out, and the hint to run the analysis again joins them only if
 * the view suggests it. The counts are read from the summary by the keys of SECTOR_COUNT_LABELS,
 * so their order and wording are set there.
 */
const comparisonSections = ({
  matchNote,
  sourceNote,
  rerunSuggested,
  summary,
  rows,
}: SectorComparisonView): ReportSection[] => [
  {
    type: 'warning',
    level: 'bilgi',
    title: 'Sektör seti',
    messages: [matchNote, sourceNote, rerunSuggested ? SECTOR_RERUN_NOTE : null].filter(
      (note) => note !== null,
    ),
  },
  {
    type: 'keyValue',
    heading: 'Kıyas özeti',
    items: SECTOR_COUNT_LABELS.map(([key, label]) => ({ label, value: summary[key], type: 'tamsayi' })),
  },
  {
    type: 'table',
    heading: 'Oranlar ve sektör',
    columns: columnsOf(rows),
    rows: rows.map(cellsOf),
    landscape: true,
  },
  {
    type: 'table',
    tag: 'yorum',
    heading: 'Yorumlar',
    columns: [
      { key: 'oran', label: 'Oran' },
      { key: 'yorum', label: 'Yorum', weight: 2 },
    ],
    rows: rows.map(({ name, comment }) => ({ oran: name, yorum: comment })),
    landscape: true,
  },
];
