/*
 * Provides the executive summary that goes with the trend and KPI report. For the latest period it
 * collects breached thresholds and ratios in a weak band, adds the notes on the shown periods, and
 * puts the largest moves since the period before into one sentence. Without a finished analysis
 * the period-based parts come out empty and the summary states the reason. Company, trend, title
 * and notes are obtained as in the report, so both speak of the same figures.
 */
import type { RatioTrend } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { KPI_OPERATOR_LABELS } from '#shared/denetim/kpi.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { owesTradeAlone } from '#shared/oran/evaluation/result.ts';
import { bandSeverity } from '#shared/oran/health/judged-band.ts';
import { ratioGravity } from '#shared/oran/health/ratio-gravity.ts';
import { TREND_KPI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { quotedText } from '#shared/text/display.ts';
import { formatRatioValue, ratioAndThreshold } from '#shared/text/ratio-value.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { ratioCards } from '../../oran/views/ratio-cards.ts';
import { runStanding } from '../../oran/views/run-standing.ts';
import { ratioTrend } from '../../oran/views/trend.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import { reportSubject } from '../../rapor/definitions/report-parts.ts';
import { type ThresholdsOf, TITLE, trendNotes } from './report.ts';

/**
 * Both values are present and differ; largestMoves drops a series before it gets here otherwise.
 */
type Move = Pick<RatioTrend['series'][number], 'name' | 'unit'> & { before: Decimal; after: Decimal };

/** The largest move from the last period but one to the last, one for each unit: they don't compare. */
function largestMoves({ periods, series }: RatioTrend): string | undefined {
  // With a single period the slice has one element, so the later one is undefined and there is
  // nothing to compare.
  const [earlier, later] = periods.slice(-2);
  if (!earlier || !later) return undefined;
  // Yields null both for a missing point and for one without a value. Values are text, so "0" is
  // truthy and counts as measured.
  const valueIn = (points: RatioTrend['series'][number]['points'], runId: string) => {
    const value = points.find((point) => point.runId === runId)?.value;
    return value ? D(value) : null;
  };
  const moves = series.flatMap(({ name, unit, points }): Move[] => {
    const [before, after] = [valueIn(points, earlier.runId), valueIn(points, later.runId)];
    // Decimals are objects and truthy even at zero, so a move from or to zero is kept; only
    // missing and unchanged values fall out.
    return before && after && !before.eq(after) ? [{ name, unit, before, after }] : [];
  });
  const sizeOf = ({ before, after }: Move) => after.minus(before).abs();
  // Grouping by unit keeps a move of 15 days from outweighing one of 0,13 in the current ratio.
  // The sort is stable, so of two equal moves the one that comes first in the series wins.
  const largest = [...Map.groupBy(moves, ({ unit }) => unit).values()].flatMap((ofUnit) =>
    ofUnit.toSorted((a, b) => sizeOf(b).comparedTo(sizeOf(a))).slice(0, 1),
  );
  if (!largest.length) return undefined;
  const texts = largest.map(
    ({ name, unit, before, after }) =>
      `${name} ${formatRatioValue(unit, before)} iken ${formatRatioValue(unit, after)}`,
  );
  return `${earlier.periodLabel} döneminden ${later.periodLabel} dönemine en büyük değişimler: ${texts.join('; ')}.`;
}

const SCREEN = '/analiz/trend-ve-kpi';

export const trendKpiOzeti =
  (thresholdsOf: ThresholdsOf): SummaryProvider =>
  ({ params, ctx }) => {
    const company = reportSubject(TITLE, params, ctx);
    const trend = ratioTrend(ctx.db, company.id);
    const latest = trend.periods.at(-1);
    // Judges the value that the trend has for the latest period, not the stored last value, which
    // may belong to another run.
    const breached = thresholdsOf(ctx.db, company.id).flatMap(
      ({ status, ratioCode, ratioName, operator, threshold, unit, lastRunId, lastValue }) => {
        // Books that began without their balances: the alarm doesn't measure them either.
        if (lastRunId === latest?.runId && lastValue === null) return [];
        const points = trend.series.find(({ code }) => code === ratioCode)?.points;
        const value = points?.find(({ runId }) => runId === latest?.runId)?.value;
        // The operator is the name of a decimal method: for "lt", D("1.19").lt("1.2") is true and
        // D("1.20").lt("1.2") is false. Paused and archived thresholds and ratios without a value
        // drop out here as well.
        if (status !== 'aktif' || !value || !D(value)[operator](threshold)) return [];
        // Both numbers are formatted together, since rounding each by itself could show 1,199 as
        // 1,20, which would not look like a breach of 1,2.
        const [measured, limit] = ratioAndThreshold(unit, value, threshold);
        const condition = `${KPI_OPERATOR_LABELS[operator].toLocaleLowerCase('tr')} ${limit}`;
        return maddeOlustur('orta', `${ratioName} KPI eşiği aşıldı: ${measured} (koşul: ${condition}).`, {
          hedef: hedef(SCREEN, { referans: 'KPI eşikleri' }),
          zorunlu: true,
        });
      },
    );
    // Stays undefined without a period, and the standing, the cards and the weak ratios derived
    // from it then stay empty too.
    const run = latest && getAnalysisRun(ctx.db, latest.runId);
    const standing = run && runStanding(ctx.db, run);
    const cards = run ? ratioCards(ctx.db, run.id) : [];
    const values = cards.map(({ code, value }) => ({ code, value: value.value }));
    const weak = cards.flatMap((card) => {
      if (owesTradeAlone(card.code, values)) return [];
      const { name, unit } = card;
      const { value } = card.value;
      // Needs the run's standing and a value; a ratio for which no gravity results is not
      // mentioned.
      const gravity = standing && value && ratioGravity({ ...card, value }, standing);
      if (!gravity) return [];
      // Only a critical band gets its own word; whatever else has gravity is called weak.
      const band = bandSeverity(card) === 'kritik' ? 'kritik' : 'zayıf';
      return maddeOlustur(
        gravity.oncelik,
        `${name} ${band} bantta: ${quotedText(card.value, formatRatioValue(unit, value))}.`,
        {
          agirlik: gravity.agirlik,
          hedef: hedef(SCREEN, { referans: 'Oran serileri' }),
        },
      );
    });
    const moves = largestMoves(trend);
    // Of the note sections only warnings can be turned into items, one for each message; sections
    // of another type are left to the report.
    const notes = trendNotes(ctx.db, trend).flatMap((section) =>
      section.type === 'warning'
        ? section.messages.map((text) =>
            maddeOlustur('orta', text, {
              hedef: hedef(SCREEN, { referans: 'Oran serileri' }),
              zorunlu: true,
            }),
          )
        : [],
    );
    // The reason for missing data is given only without a period, the step to the ratio screen
    // only when a threshold is breached, and the sentence on moves only when something moved.
    return buildExecutiveSummary({
      kod: TREND_KPI_REPORT_CODE,
      konu: 'Oranların seyri',
      ...(!latest && { eksikNeden: 'Şirketin tamamlanmış analizi yok.' }),
      bulgular: [...notes, ...breached, ...weak],
      yol: breached.length
        ? [
            adimOlustur('Eşiği aşan oranların nedenini Oranlar ve Yorumlar ekranında inceleyin.', {
              hedef: hedef('/analiz/oranlar'),
            }),
          ]
        : [],
      ...(moves && { yargiEk: moves }),
      dayanak: ['Her dönemin son analiz çalıştırması', 'Şirketin KPI eşikleri'],
      kapsam: companyLabel(company),
    });
  };
