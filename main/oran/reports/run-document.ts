// What the reports on the stored results of a run share.

import type { ScopeEntry } from '#shared/analiz/period-basis.ts';
import { TRIAL_BALANCE_SOURCE_LABELS } from '#shared/analiz/trial-balance.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { RunStanding } from '#shared/oran/health/ratio-gravity.ts';
import { surumMetni } from '#shared/rapor/degerlendirme/items.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type {
  KeyValueSection,
  ReportCell,
  ReportColumn,
  ReportDocument,
  ReportItem,
  ReportSection,
  TableSection,
} from '#shared/rapor/document.ts';
import type { RunChoice } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { RATING_DISCLAIMER, REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { EMPTY_VALUE, formatNumber } from '#shared/text/display.ts';
import { unitText } from '#shared/text/unit-text.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { createRunReport, reportRun } from '../../analiz/reports/run-report.ts';
import { periodBasisScopeEntry } from '../../analiz/runs/period-basis.ts';
import { ratioNoteSections } from '../../analiz/runs/ratio-notes.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { runScope, writtenCell } from '../../rapor/screens/screen-document.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { runStanding } from '../views/run-standing.ts';

/**
 * Headings kept in one place so that the reports and the shared sections use the same words: kunye
 * heads the cover, while the ratio tables take their headings for the overview, the comments and
 * the appendix from here.
 */
export const ANALIZ_REPORT_HEADINGS = {
  kunye: 'Künye',
  oranOzet: 'Oranların özeti',
  oranEkleri: 'Ek: oran bilgileri',
  beneish: 'Beneish M-skoru',
  beneishDegiskenler: 'Beneish değişkenleri',
  beneishNeden: 'Skoru belirleyen değişkenler',
  yorumlar: 'Yorumlar',
} as const;

/**
 * What is known of a run before a report reads its own data. It goes unchanged to the cover, the
 * sections and the summary, so these speak of the same run and period.
 */
export interface LoadedRun {
  company: CompanyRow;
  run: AnalysisRunRow;
  summary: AnalysisRunSummary;
  periodBasis: ScopeEntry;
  standing: RunStanding;
}

/**
 * The choice is resolved to a run first, because the summary, the period basis and the standing
 * are all derived from that row. Everything here is read synchronously, which lets definition use
 * the company before the report's own reading has finished.
 */
export function loadRun(companyId: string, choice: RunChoice, ctx: ReportBuildContext): LoadedRun {
  const { run } = reportRun(ctx, companyId, choice);
  return {
    company: requireCompany(ctx.db, companyId),
    run,
    summary: runSummary(ctx.db, run),
    periodBasis: periodBasisScopeEntry(ctx.db, run),
    standing: runStanding(ctx.db, run),
  };
}

/**
 * The type View is what read gives and what sections and summary receive. Those two get no build
 * context, so whatever needs the database must be fetched in read.
 */
interface RunDefinition<View> extends Pick<ReportDefinition, 'code' | 'title' | 'description'> {
  /** Runs once for the document and its evaluation. */
  read(ctx: ReportBuildContext, loaded: LoadedRun): View | Promise<View>;
  /** What stands between the cover and the disclaimer. */
  sections(view: View, loaded: LoadedRun): ReportSection[];
  /**
   * Gets the same view and run as the sections, so the evaluation can't differ from the document
   * in its data.
   */
  summary(view: View, loaded: LoadedRun): ExecutiveSummary;
}

/**
 * Wraps the three functions of a report into the form that createRunReport takes. Code, title and
 * description are what remains after the functions are taken out; they are passed on and also used
 * to head the document.
 */
export const definition = <View>({
  read,
  sections,
  summary,
  ...report
}: RunDefinition<View>): ReportDefinition =>
  createRunReport<{ view: View; loaded: LoadedRun; cover: ReportSection; notes: ReportSection[] }>(
    {
      ...report,
      // The frame of the reports built this way: cover, notes on the ratios, the report's own
      // sections and the disclaimer last. A report therefore shouldn't add a cover or this
      // disclaimer in its sections.
      document: ({ view, loaded, cover, notes }) =>
        documentOf(report.code, report.title, loaded, [
          cover,
          ...notes,
          ...sections(view, loaded),
          DISCLAIMER_SECTION,
        ]),
      summary: ({ view, loaded }) => summary(view, loaded),
    },
    (companyId, choice, ctx) => {
      // Loading the run comes before the promise is made, because the company label is returned
      // beside the view and not inside it. A run or company that can't be loaded thus fails in the
      // loader itself, while a failure in read rejects the view.
      const loaded = loadRun(companyId, choice, ctx);
      // The fields are filled in order, so the cover and the notes are made after read has
      // finished; if read fails, they aren't made at all.
      const readAll = async () => ({
        view: await read(ctx, loaded),
        loaded,
        cover: coverSection(loaded),
        notes: ratioNoteSections(ctx.db, loaded.run.id),
      });
      return { view: readAll(), companyLabel: companyLabel(loaded.company) };
    },
  );

/**
 * Looked up when a document is built and not when definition is called, so it can stand below its
 * user.
 */
const DISCLAIMER_SECTION: ReportSection = { type: 'warning', level: 'bilgi', messages: [RATING_DISCLAIMER] };

/**
 * With 5 sector ratios and the code 47.11 the middle part reads "5 oranda sektör eşiği (NACE
 * 47.11), diğerlerinde", followed by the general threshold. Without sector ratios that part is
 * empty and the code isn't named, even if the run has one.
 */
function thresholdText({ run, summary }: LoadedRun): string {
  // The default covers a result in which sectorRatios is undefined, so the length can be read
  // below.
  const { sectorRatios = [], naceCode } = resultOf(run);
  const sector = sectorRatios.length
    ? `${sectorRatios.length} oranda sektör eşiği${naceCode ? ` (NACE ${naceCode})` : ''}, diğerlerinde `
    : '';
  return `Eşik paketi ${summary.thresholdSetVersion}; ${sector}genel eşik — sektör verisi bulunmuyor (doğrulanmalı).`;
}

/**
 * Extra items go after the fixed ones, which lets a caller extend the cover without building it
 * anew. A missing comparison period is spelled out in words, and a run without its own source
 * label gets the general label of its source type.
 */
export function coverSection(loaded: LoadedRun, extra: readonly ReportItem[] = []): KeyValueSection {
  const { company, summary } = loaded;
  return {
    type: 'keyValue',
    heading: ANALIZ_REPORT_HEADINGS.kunye,
    items: [
      { label: 'Şirket', value: companyLabel(company) },
      { label: 'NACE kodu', value: company.naceCode ?? EMPTY_VALUE },
      { label: 'Dönem ve analiz çalıştırması', value: `${summary.periodLabel} · sürüm ${summary.runNo}` },
      { label: 'Analiz zamanı', value: formatDateTime(summary.finishedAt) },
      { label: 'Karşılaştırma dönemi', value: summary.prevRunLabel ?? 'Önceki dönem analizi yok' },
      {
        label: 'Veri kaynağı',
        value: summary.sourceLabel ?? TRIAL_BALANCE_SOURCE_LABELS[summary.sourceType],
      },
      { label: 'Eşik ve doğrulama durumu', value: thresholdText(loaded) },
      { label: 'Motor sürümü', value: summary.engineVersion },
      ...extra,
    ],
  };
}

/**
 * The footnote and the disclaimer are the same for each caller, and the scope comes from the
 * loaded run. The footnote promises that ratio values are read from the stored result, so sections
 * passed in here must not calculate those anew.
 */
export function documentOf(
  code: string,
  title: string,
  loaded: LoadedRun,
  sections: readonly ReportSection[],
): ReportDocument {
  const { periodLabel } = loaded.summary;
  return {
    code,
    title,
    subtitle: `${loaded.company.name} · ${periodLabel}`,
    scope: runScope(loaded),
    sections,
    footnotes: [
      'Oran değerleri analiz çalıştırmasının kayıtlı sonucundan okunur (yeniden hesap yoktur); "Bilgi bekleniyor" değerin mevcut veriden hesaplanamadığını gösterir ve sıfır yazılmaz.',
    ],
    disclaimer: REPORT_DISCLAIMER,
    orientation: 'otomatik',
  };
}

/** The scope of an evaluation. */
export const kapsamOf = ({ company, summary }: LoadedRun): string =>
  `${companyLabel(company)}; dönem ${summary.periodLabel}, sürüm ${summary.runNo}; ${surumMetni(summary)}.`;

/**
 * Numbers the texts from 1. An empty list still gives one row, with the given sentence and null as
 * its number, so the reader sees that nothing was found and not a table without rows.
 */
export const bulletTable = (
  heading: string,
  sheetName: string,
  items: readonly string[],
  emptyText: string,
): TableSection => ({
  type: 'table',
  tag: 'yorum',
  heading,
  sheetName,
  columns: [
    { key: 'no', label: '#', type: 'tamsayi', weight: 0.4 },
    { key: 'text', label: 'Açıklama', weight: 7 },
  ],
  rows: items.length
    ? items.map((text, index) => ({ no: index + 1, text }))
    : [{ no: null, text: emptyText }],
});

/** A figure with its own unit. */
export const valueCell = (value: FigureDto | null): ReportCell =>
  value && writtenCell(value, (known) => unitText(value.unit, known));

/**
 * For figures whose label already says what they are measured in: the unit is left out, and the
 * caller sets the decimals, as with 0 for the scores out of 100.
 */
export const plainNumberCell = (value: FigureDto, decimals: number): ReportCell =>
  writtenCell(value, (known) => formatNumber(known, decimals));

/**
 * Meant for cells that arrive as formatted text: it sets the alignment itself, since the column is
 * given no type.
 */
export const rightColumn = (key: string, label: string, weight: number): ReportColumn => ({
  key,
  label,
  weight,
  align: 'right',
});
