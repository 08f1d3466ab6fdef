/*
 * Sets a run beside its previous one in totals, statement rows, ratios and cash steps.
 * comparisonView reads the stored results of both runs, and most of the work is deciding where a
 * difference may be shown: balances share one obstacle, while flows are judged one by one in
 * obstacleTo. An obstacle takes away the difference and gives the reason in its place; the amounts
 * themselves stay. Without a previous run the view is still built, with the earlier side empty.
 */
import type { ComparisonDetailRow } from '#engine/analiz/comparison.ts';
import { storedBandCodeOf } from '#shared/analiz/bands.ts';
import type { BaseKey } from '#shared/analiz/snapshot/amounts.ts';
import { lacksCostOfSales, profitObstacle } from '#shared/analiz/snapshot/ratio-snapshot.ts';
import type { RunComparison } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { type Decimal, decimalText, toMoney, toRatio } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { capitalized } from '#shared/text/folding.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { periodBasisOf } from '../../analiz/runs/period-basis.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { obstacleToBalances, previousRunOf } from '../../analiz/views/compare-run.ts';
import {
  amountLabel,
  difference,
  type StoredSnapshot,
  snapshotValue,
} from '../../analiz/views/snapshot-figures.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults, type RatioResultRow } from '../../db/stores/analiz/run-results.ts';
import { detailOf, ratioFigure } from '../ratios/stored-ratio.ts';

/**
 * Balances are states on a single day, so unequal period lengths don't distort their change; what
 * can stop them comes from obstacleToBalances, once for the whole list.
 */
const COMPARED_BALANCES = ['aktif', 'donen', 'stoklar', 'ticariAlacak', 'kvyk', 'uvyk', 'ozkaynak'] as const;
/** Amounts that grow with the length of the period. */
const COMPARED_FLOWS = ['netSales', 'smm', 'operatingProfit', 'financeExpense', 'netProfit'] as const;

type RunResult = ReturnType<typeof resultOf>;

/** A run beside the one before it. */
export function comparisonView(db: Db, run: AnalysisRunRow): RunComparison {
  const result = resultOf(run);
  const previous = previousRunOf(db, run);
  const before = previous && resultOf(previous);
  // The order matters: obstacleTo takes the first entry as the present run and the second as the
  // earlier one.
  const runs = before ? [result, before] : [result];
  const periodBasis = periodBasisOf(db, run, result);
  const detail = result.comparison?.detail;
  const balanceObstacle = obstacleToBalances(db, run);
  const itemsOf = (
    statement: 'bilanco' | 'gelir',
    rows: readonly ComparisonDetailRow[] = [],
    base: BaseKey,
  ) =>
    rows.map((row) => ({
      statement,
      ...itemOf(row, before?.snapshot?.[base] ?? null, result.snapshot?.[base] ?? null),
    }));
  // A balance obstacle blanks the change both in the balance totals and in the balance rows, where
  // it also replaces the row's comment. The amounts and shares of those rows are still sent.
  return {
    run: runSummary(db, run),
    previous: previous && runSummary(db, previous),
    totals: [
      ...COMPARED_BALANCES.map((key) =>
        comparedTotal(key, result.snapshot, before?.snapshot, balanceObstacle),
      ),
      ...COMPARED_FLOWS.map((key) =>
        comparedTotal(key, result.snapshot, before?.snapshot, obstacleTo(key, periodBasis.comparable, runs)),
      ),
    ],
    items: [
      ...itemsOf('bilanco', detail?.balance, 'aktif').map((item) =>
        balanceObstacle ? { ...item, change: null, comment: balanceObstacle } : item,
      ),
      ...itemsOf('gelir', detail?.income, 'netSales'),
    ],
    recipe: detail?.recipe ?? [],
    successes: detail?.successes ?? [],
    ratios: comparedRatios(db, run, previous),
    cashSteps: cashSteps(result),
    disclaimer: RATING_DISCLAIMER,
    periodBasis,
  };
}

const NOT_COMPARABLE = 'Dönemlerin uzunluğu farklı olduğu için fark hesaplanmadı.';

const WITHOUT_COSTS = 'Dönemlerden birinde satışların maliyeti kaydedilmediği için fark hesaplanmadı.';
/**
 * Net sales and finance expense don't contain the cost of sales, so a missing cost leaves their
 * change standing.
 */
const RESTING_ON_COSTS: readonly BaseKey[] = ['smm', 'operatingProfit', 'netProfit'];

/** Why the change of an amount would say nothing. */
function obstacleTo(key: BaseKey, comparable: boolean, runs: readonly RunResult[]): string | null {
  // Unequal lengths are checked first because they spoil the change of a flow whatever its key.
  if (!comparable) return NOT_COMPARABLE;
  // A result that doesn't mention netProfitReliable counts as reliable. An explicit false, or a
  // snapshot without cost of sales, in either run is enough to block the amounts that rest on
  // costs.
  const withoutCosts = runs.some(
    ({ netProfitReliable = true, snapshot }) => !netProfitReliable || lacksCostOfSales(snapshot ?? {}),
  );
  if (withoutCosts && RESTING_ON_COSTS.includes(key)) return WITHOUT_COSTS;
  // With a single run the second entry is undefined, so profitObstacle isn't asked and the answer
  // is null.
  const [now, before] = runs.map(({ snapshot }) => snapshot ?? {});
  const obstacle = key === 'netProfit' && now && before && profitObstacle(now, before);
  return obstacle ? `${capitalized(obstacle)}.` : null;
}

function comparedTotal(
  key: BaseKey,
  now: StoredSnapshot,
  before: StoredSnapshot,
  obstacle: string | null = null,
) {
  const label = amountLabel(key);
  const current = snapshotValue(now, key);
  const previous = snapshotValue(before, key);
  // Assets of 1300 after 700 give a difference of 600. With an obstacle the difference becomes a
  // missing figure that carries the reason, while both amounts are still returned.
  const change = obstacle
    ? missing(obstacle, [], [], 'para')
    : difference(current, previous, `${label} farkı`);
  return {
    key,
    label,
    current: toFigureDto(current),
    previous: toFigureDto(previous),
    difference: toFigureDto(change),
  };
}

/**
 * A part of zero gives a fraction of zero, because a Decimal is an object and truthy even at zero.
 * A null on either side, or a whole of zero, gives null instead of a division by zero.
 */
const fractionOf = (part: Decimal | null, whole: Decimal | null): string | null =>
  part && whole && !whole.isZero() ? decimalText(toRatio(part.dividedBy(whole))) : null;

function itemOf(
  { label, current, previous, change, comment }: ComparisonDetailRow,
  wholeBefore: Decimal | null,
  wholeNow: Decimal | null,
) {
  // Dividing by the absolute earlier amount keeps the sign of the change: +50 on an earlier -200
  // gives 50 / 200 = 0.25, where the signed amount would give -0.25 and show a rise as a fall.
  return {
    label,
    prev: decimalText(previous),
    curr: decimalText(current),
    change: fractionOf(change, previous?.abs() ?? null),
    shareBefore: fractionOf(previous, wholeBefore),
    shareAfter: fractionOf(current, wholeNow),
    comment: comment ?? '',
  };
}

/** By ratio code, what a comparison needs of a run's ratios. */
export const ratioMap = (rows: readonly RatioResultRow[]) =>
  new Map(
    rows.map((row) => [
      row.ratioCode,
      {
        name: row.ratioName,
        value: row.value,
        band: storedBandCodeOf(row.band),
        figure: ratioFigure(row, detailOf(row)),
        formulaText: row.formulaText,
      },
    ]),
  );

function comparedRatios(
  db: Db,
  run: AnalysisRunRow,
  previous: AnalysisRunRow | null,
): RunComparison['ratios'] {
  const before = ratioMap(previous ? listRatioResults(db, previous.id) : []);
  // The present run's rows lead. A ratio found only in the earlier run doesn't appear; one found
  // only in the present run gets null for its earlier figure and band. The change is the one
  // stored in the row's detail, not a subtraction made here.
  return listRatioResults(db, run.id).map((row) => {
    const detail = detailOf(row);
    const earlier = before.get(row.ratioCode);
    return {
      code: row.ratioCode,
      name: row.ratioName,
      unit: row.unit,
      current: ratioFigure(row, detail),
      previous: earlier?.figure ?? null,
      change: detail.change ?? null,
      band: storedBandCodeOf(row.band),
      previousBand: earlier?.band ?? null,
      periodValue: detail.periodValue ?? null,
    };
  });
}

/** How the cash of the opening balance sheet became that of the closing one. */
function cashSteps({ snapshot, cashflow }: RunResult): RunComparison['cashSteps'] {
  // A cash change of zero passes this check, since a Decimal object is truthy; an absent one ends
  // here with no steps.
  if (!cashflow?.available || !cashflow.bilancoNakitDegisimi) return [];
  const closing = snapshotValue(snapshot, 'hazirDegerler');
  const money = (value: Decimal): Figure => figure(toMoney(value), [], { unit: 'para' });
  // The opening balance is worked back from the closing one: closing cash of 800 less a change of
  // 500 gives 300.
  const opening = difference(closing, money(cashflow.bilancoNakitDegisimi), 'Dönem başı nakit');
  const { faaliyet, yatirim, finansman } = cashflow.figures;
  const step = (label: string, value: Figure, kind: 'bakiye' | 'akis' = 'akis') => ({
    label,
    kind,
    figure: toFigureDto(value) satisfies FigureDto,
  });
  // The exchange effect and the unexplained gap are listed only when they are known and not zero.
  // Comparing with false matters: for an absent value the optional call yields undefined, which
  // must not add a step.
  return [
    step('Dönem başı nakit', opening, 'bakiye'),
    step('İşletme faaliyetleri', faaliyet),
    step('Yatırım faaliyetleri', yatirim),
    step('Finansman faaliyetleri', finansman),
    ...(cashflow.kurEtkisi?.isZero() === false
      ? [step('Kur değişiminin nakde etkisi', money(cashflow.kurEtkisi))]
      : []),
    ...(cashflow.fark?.isZero() === false ? [step('Açıklanamayan fark', money(cashflow.fark))] : []),
    step('Dönem sonu nakit', closing, 'bakiye'),
  ];
}
