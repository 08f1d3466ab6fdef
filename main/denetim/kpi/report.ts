/*
 * Builds the report that shows a company's ratios over its periods beside its KPI thresholds. The
 * request's parameters give the company, ratioTrend gives its periods and series, and the
 * thresholds come from the function the definition is made with. Notes, ratio table and threshold
 * table then become the sections of one document. The notes, the table's columns and the call to
 * noteBooks go through the same cut to the latest periods, so they speak of the same runs.
 */
import type { RatioTrend } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { KpiThreshold } from '#shared/contracts/denetim/kpi-alarm.ts';
import { KPI_OPERATOR_LABELS, RULE_STATUS_TEXT } from '#shared/denetim/kpi.ts';
import { TREND_KPI_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { ratioNoteSections } from '../../analiz/runs/ratio-notes.ts';
import type { Db } from '../../db/connection.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { ratioTrend } from '../../oran/views/trend.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { reportSubject, textTable } from '../../rapor/definitions/report-parts.ts';
import { metricText, screenDocument } from '../../rapor/screens/screen-document.ts';

/**
 * Handed in by the service, which imports this module itself; importing its reader here would make
 * the two modules depend on each other.
 */
export type ThresholdsOf = (db: Db, companyId: string) => KpiThreshold[];

export const TITLE = 'Trend ve KPI Alarmları raporu';
/** As many as a page on its side holds. */
const PERIODS_SHOWN = 8;

/**
 * Relies on periods running from oldest to newest: of 10 periods the third to the tenth remain, of
 * 3 all of them.
 */
const shownPeriods = ({ periods }: RatioTrend) => periods.slice(-PERIODS_SHOWN);

/** What misleads in the ratios of the shown periods. */
export const trendNotes = (db: Db, trend: RatioTrend): ReportSection[] =>
  ratioNoteSections(db, ...shownPeriods(trend).map(({ runId }) => runId));

function trendTable(trend: RatioTrend): ReportSection {
  const { periods, series } = trend;
  const shown = shownPeriods(trend);
  // With no period the table would have only its name column, so a notice takes its place.
  if (!shown.length)
    return {
      type: 'warning',
      level: 'bilgi',
      messages: ['Şirketin tamamlanmış analizi yok; oran serisi çıkarılamadı.'],
    };
  // Cells find their column by run ID. The heading tells of the cut only when there was one: 10
  // periods give "son 8 dönem", while 8 or fewer give the plain heading.
  return {
    type: 'table',
    heading: periods.length > shown.length ? `Oran serileri (son ${shown.length} dönem)` : 'Oran serileri',
    columns: [
      { key: 'name', label: 'Oran', weight: 2 },
      ...shown.map(({ runId, periodLabel }) => ({ key: runId, label: periodLabel, align: 'right' as const })),
    ],
    rows: series.map(({ name, unit, points }) => ({
      name,
      ...Object.fromEntries(
        points.map(({ runId, value }) => [runId, value === null ? EMPTY_VALUE : metricText(value, unit)]),
      ),
    })),
    source: 'Her dönemin son analiz çalıştırması.',
  };
}

/**
 * Cells follow the order of the column names. The last value is text, so a measured "0" still gets
 * formatted, while null passes through unformatted.
 */
const thresholdTable = (thresholds: readonly KpiThreshold[]) =>
  textTable(
    'KPI eşikleri',
    { Oran: 2, Koşul: 1.5, Durum: 1, 'Son değer': 1, 'Son alarm': 1.3, Not: 2 },
    thresholds.map(({ ratioName, operator, threshold, unit, status, lastValue, lastTriggeredAt, note }) => [
      ratioName,
      `${KPI_OPERATOR_LABELS[operator]} ${metricText(threshold, unit)}`,
      RULE_STATUS_TEXT[status],
      lastValue && metricText(lastValue, unit),
      lastTriggeredAt && formatDateTime(lastTriggeredAt),
      note,
    ]),
  );

/**
 * Nothing is read while the definition is made; company, trend and thresholds are fetched at each
 * build, from the database of that call's context.
 */
export const trendKpiReport = (thresholdsOf: ThresholdsOf): ReportDefinition => ({
  code: TREND_KPI_REPORT_CODE,
  moduleId: 'analiz',
  title: TITLE,
  permission: 'export',
  description:
    'Oranların dönemler boyunca değerleri ile şirketin KPI eşikleri, son değerleri ve son alarmları.',
  params: [COMPANY_PARAM],
  build(params, ctx) {
    const company = reportSubject(TITLE, params, ctx);
    const trend = ratioTrend(ctx.db, company.id);
    noteBooks(...shownPeriods(trend).map(({ runId }) => runId));
    // Archived thresholds are left out, but paused ones stay and show their status.
    const thresholds = thresholdsOf(ctx.db, company.id).filter(({ status }) => status !== 'arsiv');
    return screenDocument({
      code: TREND_KPI_REPORT_CODE,
      title: TITLE,
      scope: [{ label: 'Şirket', value: companyLabel(company) }],
      sections: [...trendNotes(ctx.db, trend), trendTable(trend), thresholdTable(thresholds)],
    });
  },
});
