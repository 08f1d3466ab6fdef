// A run beside the run of the period before.
import { NOT_APPLICABLE_BAND_CODE } from '#shared/analiz/bands.ts';
import { type AnalysisRow, buildHorizontalVertical } from '#shared/analiz/tablolar/horizontal-vertical.ts';
import { NET_PROFIT_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import type { RunComparison } from '#shared/contracts/analiz/analiz-gorunum.ts';
import {
  analizGelismisYatayDikey,
  type HorizontalVerticalRow,
} from '#shared/contracts/kapanis/yatay-dikey.ts';
import { D, type Decimal, decimalText } from '#shared/money/decimal.ts';
import { DONEM_KARSILASTIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatTRY } from '#shared/text/display.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { periodBasisOf } from '../../analiz/runs/period-basis.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { obstacleToBalances } from '../../analiz/views/compare-run.ts';
import { formalLines, storedLines } from '../../analiz/views/stored-lines.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { bulletTable, definition, kapsamOf } from '../../oran/reports/run-document.ts';
import { comparisonView } from '../../oran/views/comparison.ts';
import { bandLabelOf } from '../../oran/views/ratio-cards.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { detailTable, metricCell, metricText } from '../../rapor/screens/screen-document.ts';
import type { Router } from '../../router/router.ts';

/**
 * The screen's handler and the report both take their rows from horizontalVertical, so a change
 * there shows in both. The handler checks access through requireRun before anything is computed.
 */
export function registerDonemKarsilastirma(router: Router): void {
  router.handle(analizGelismisYatayDikey, ({ runId }, ctx) =>
    horizontalVertical(ctx.db, requireRun(ctx, runId)),
  );
  offerReports(comparisonReport());
}

/**
 * Null stays null and so remains distinct from zero: a Decimal is an object and therefore truthy
 * even at 0, which becomes the text '0'.
 */
const text = (value: Decimal | null) => value && decimalText(value);

/**
 * The seven decimals are taken out by name and sent as text, which keeps them exact; the other
 * fields pass as they are. A new decimal field in AnalysisRow has to be converted here too.
 */
const rowDto = ({
  previous,
  current,
  difference,
  changePct,
  sharePrev,
  shareCurr,
  sharePts,
  ...row
}: AnalysisRow): HorizontalVerticalRow => ({
  ...row,
  previous: text(previous),
  current: text(current),
  difference: text(difference),
  changePct: text(changePct),
  sharePrev: text(sharePrev),
  shareCurr: text(shareCurr),
  sharePts: text(sharePts),
});

/**
 * Builds both statements for the run and for the run stored as its predecessor, not for whatever
 * run of the earlier period is now the latest. That keeps a comparison stable after the earlier
 * period has been analysed again.
 */
function horizontalVertical(db: Db, run: AnalysisRunRow) {
  const summary = runSummary(db, run);
  // Without a run id this gives null, which tells the builder that there is no earlier period; an
  // empty list would mean a period without lines. The current run has an id, so its fallback to an
  // empty list merely satisfies the type.
  const linesOf = (runId: string | null, type: 'bilanco' | 'gelir_tablosu') =>
    runId ? formalLines(storedLines(db, runId, type)) : null;
  const { balance, income, ...rest } = buildHorizontalVertical({
    currentBalance: linesOf(run.id, 'bilanco') ?? [],
    currentIncome: linesOf(run.id, 'gelir_tablosu') ?? [],
    previousBalance: linesOf(run.prevRunId, 'bilanco'),
    previousIncome: linesOf(run.prevRunId, 'gelir_tablosu'),
    sameLength: periodBasisOf(db, run, resultOf(run)).comparable,
  });
  // A text here means that the two balance sheets can't be compared, for instance because the
  // books began without their opening entries.
  const obstacle = obstacleToBalances(db, run);
  // The obstacle takes difference, change and share points from the balance rows but leaves both
  // amounts and each year's own share, which hold without a comparison. Income rows aren't
  // touched. The obstacle goes first among the notes, so that the reason for the gaps is read
  // before the others.
  return {
    ...rest,
    notes: [...(obstacle ? [obstacle] : []), ...rest.notes],
    run: summary,
    previousLabel: summary.prevRunLabel,
    balance: balance
      .map((row) => (obstacle ? { ...row, difference: null, changePct: null, sharePts: null } : row))
      .map(rowDto),
    income: income.map(rowDto),
  };
}

/**
 * The change column holds the percentage, not the amount: 200 and 500 with shares of 0.2 and 0.25
 * print as 200,00 ₺, 500,00 ₺, %150,0, %20,0 and %25,0. The isTotal flag is passed on for the
 * table to mark its totals.
 */
const statementTable = (heading: string, rows: readonly HorizontalVerticalRow[]) =>
  detailTable(
    heading,
    heading,
    rows.map((row) => ({
      label: row.label,
      prev: row.previous,
      curr: row.current,
      change: row.changePct,
      shareBefore: row.sharePrev,
      shareAfter: row.shareCurr,
      isTotal: row.isTotal,
    })),
  );

type ComparedRatio = RunComparison['ratios'][number];

/** Nothing is awaited of a ratio whose base the business doesn't have. */
const comparedCell = (value: ComparedRatio['previous'], unit: string, band: ComparedRatio['band']) =>
  band === NOT_APPLICABLE_BAND_CODE ? bandLabelOf(band) : metricCell(value, unit);

/** Why the results of the two periods can't be weighed against each other. */
const obstacleTo = ({
  previous,
  periodBasis,
  totals,
  analysis,
}: Pick<RunComparison, 'previous' | 'periodBasis' | 'totals'> & {
  analysis: ReturnType<typeof horizontalVertical>;
}): string | null => {
  // The checks go from the broadest reason to the narrowest, and the first that holds is the one
  // told. Without an earlier run the later questions make no sense.
  if (!previous) return 'Önceki dönemin analizi yok.';
  if (!periodBasis.comparable)
    return 'Dönemlerin uzunluğu farklı olduğu için gelir tabloları karşılaştırılamadı.';
  // One income row with a difference is enough to weigh the results. If all are null, the income
  // statement is missing on at least one side.
  if (analysis.income.some(({ difference }) => difference !== null)) return null;
  // The result is added where it is known, so closed books still say how the period ended. The
  // filter drops a null sentence, which join would otherwise leave as a trailing space.
  return [
    'Kapanmış mizandan gelir tablosu üretilemediği için gelir ve giderler karşılaştırılamadı.',
    resultSentence({ totals, analysis }),
  ]
    .filter(Boolean)
    .join(' ');
};

/** The period's result first, then what moved most. */
function byWeight(texts: readonly string[], rows: readonly HorizontalVerticalRow[]): string[] {
  // A text is tied to its row by the label and the colon after it. The colon matters: without it,
  // a label that is the beginning of a longer one would match that one's text too. A text that
  // matches no row is kept, with no row.
  const found = texts.map((text) => ({ text, row: rows.find(({ label }) => text.startsWith(`${label}:`)) }));
  // Made a number so that the sort can subtract: the net result counts 1, all else 0.
  const isResult = ({ row }: (typeof found)[number]) => Number(row?.itemCode === NET_PROFIT_ITEM_CODE);
  // The absolute value lets a fall of 30 weigh as much as a rise of 30. A missing row or
  // difference counts as 0 and so sinks behind whatever moved.
  const moved = ({ row }: (typeof found)[number]) => D(row?.difference ?? 0).abs();
  // The result's flag decides first, and only when it is equal does the size of the move. The sort
  // is stable, so cost and gross profit that both moved by 30 keep the order of the recipe. It
  // works on the array made by map, which leaves the caller's recipe as it was.
  return found
    .sort((a, b) => isResult(b) - isResult(a) || moved(b).comparedTo(moved(a)))
    .map(({ text }) => text);
}

/** A better result weighs on nothing, and is told all the same. */
function resultSentence({
  analysis: { income },
  totals,
}: Pick<RunComparison, 'totals'> & { analysis: ReturnType<typeof horizontalVertical> }): string | null {
  const net = income.find(({ itemCode }) => itemCode === NET_PROFIT_ITEM_CODE);
  // Closed books still tell it.
  const total = totals.find(({ key }) => key === 'netProfit');
  // The sign becomes a word and the amount is printed without it: -70 gives "70,00 ₺ zarar". Zero
  // is not negative and so reads as kâr. A missing amount is passed through for the check below.
  const written = (amount: string | null | undefined) =>
    amount && `${formatTRY(D(amount).abs())} ${D(amount).isNegative() ? 'zarar' : 'kâr'}`;
  // The income statement comes first, and the totals step in when it has no row or no amount. Each
  // period falls back by itself, so one may come from the statement and the other from the totals.
  const now = written(net?.current ?? total?.current.value);
  const before = written(net?.previous ?? total?.previous.value);
  // Both periods must be known, since half a comparison would mislead; otherwise there is no
  // sentence.
  return now && before ? `Dönem net sonucu ${now}; önceki dönem ${before}.` : null;
}

const comparisonReport = () =>
  definition({
    code: DONEM_KARSILASTIRMA_REPORT_CODE,
    title: 'Dönem Karşılaştırma raporu',
    description:
      'Önceki dönemle ana kalemler, oran değişimleri, bilanço ve gelir tablosu yatay / dikey analizi, şelale nakit akışı; reçete, başarılar ve kalem neden cümleleri.',
    // The comparison and the statements are loaded together once, and both sections and summary
    // work from this object, so they can't show different figures.
    read: ({ db }, { run }) => ({ ...comparisonView(db, run), analysis: horizontalVertical(db, run) }),
    // The rest object must keep previous, periodBasis and totals, because obstacleTo needs them;
    // that is why totals is read through view and not taken out by name. Where an obstacle exists,
    // its text replaces the words that nothing harmful or no improvement is seen, which would be
    // untrue of results that weren't weighed. The main items have no total flag of their own here
    // and borrow it from the income row with the same label.
    sections: ({ items, ratios, cashSteps, recipe, successes, analysis, ...view }): ReportSection[] => [
      {
        type: 'table',
        heading: 'Ana tutarlar',
        columns: [
          { key: 'label', label: 'Tutar', weight: 3 },
          { key: 'previous', label: 'Önceki', type: 'para' },
          { key: 'current', label: 'Cari', type: 'para' },
          { key: 'difference', label: 'Fark', type: 'para' },
        ],
        rows: view.totals.map(({ label, previous, current, difference }) => ({
          label,
          previous: figureCell(previous),
          current: figureCell(current),
          difference: figureCell(difference),
        })),
      },
      detailTable(
        'Ana kalemler',
        'Ana kalemler',
        items.map((item) => ({
          ...item,
          isTotal: analysis.income.some(({ label, isTotal }) => isTotal && label === item.label),
        })),
      ),
      {
        type: 'table',
        heading: 'Oran değişimleri',
        columns: [
          { key: 'name', label: 'Oran', weight: 3 },
          { key: 'previous', label: 'Önceki', align: 'right' },
          { key: 'current', label: 'Cari', align: 'right' },
          { key: 'change', label: 'Değişim', align: 'right' },
        ],
        rows: ratios.map(({ name, unit, previous, current, change, band, previousBand }) => ({
          name,
          previous: comparedCell(previous, unit, previousBand),
          current: comparedCell(current, unit, band),
          change: change && metricText(change, unit),
        })),
      },
      statementTable('Bilanço yatay ve dikey analiz', analysis.balance),
      statementTable('Gelir tablosu yatay ve dikey analiz', analysis.income),
      {
        type: 'keyValue',
        heading: 'Şelale nakit akışı',
        items: cashSteps.map(({ label, figure }) => ({ label, type: 'para', value: figureCell(figure) })),
      },
      bulletTable(
        'Reçete',
        'Reçete',
        recipe,
        obstacleTo({ ...view, analysis }) ?? 'Sonucu bozan bir değişim görünmüyor.',
      ),
      bulletTable(
        'Başarılar',
        'Başarılar',
        successes,
        obstacleTo({ ...view, analysis }) ?? 'Öne çıkan bir iyileşme görünmüyor.',
      ),
      bulletTable(
        'Kalemler neden değişti',
        'Nedenler',
        items.map(({ label, comment }) => `${label}: ${comment}`),
        'Karşılaştırılacak kalem yok.',
      ),
      ...(analysis.notes.length
        ? [{ type: 'warning', level: 'bilgi', messages: analysis.notes } as const]
        : []),
    ],
    // An empty eksikNeden means that nothing stands in the way of a judgement. The findings all
    // have the same priority, so the order given by byWeight alone tells which matters most. The
    // result sentence is passed beside them because a better result appears in no finding, and it
    // is left empty when a period's result is unknown.
    summary: (view, loaded) =>
      buildExecutiveSummary({
        kod: DONEM_KARSILASTIRMA_REPORT_CODE,
        konu: 'Dönem karşılaştırması',
        dar: true,
        eksikNeden: obstacleTo(view) ?? '',
        yargiEk: resultSentence(view) ?? '',
        bulgular: byWeight(view.recipe, view.analysis.income).map((metin) => ({ oncelik: 'orta', metin })),
        dayanak: ['İki dönemin analiz çalıştırmaları'],
        kapsam: kapsamOf(loaded),
      }),
  });
