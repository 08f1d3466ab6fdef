// Sections of the compliance view that are computed from the run's trial balance each time it is opened.

import { totalsOf } from '#engine/uyum/tests/test.ts';
import { adjustedBalanceInSteps } from '#shared/analiz/tablolar/balance/adjusted.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { AdjustedBalanceView, ClosingChecksView } from '#shared/contracts/uyum/tests.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, toRatio } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { checklistOfRun } from '../../kapanis/checklist/of-run.ts';

/**
 * The rows of the run's trial balance and those that opened the period, null when there are none.
 * The adjusted balance uses the first alone; the closing checks pass both on.
 */
export interface RunBalances {
  lines: readonly ParsedMizanLine[];
  openingLines: readonly ParsedMizanLine[] | null;
}

export const NO_LINES = 'Çalıştırmanın mizanında satır olmadığı için hesaplanamadı.';

export const money = (amount: Decimal): Figure => figure(amount, [], { unit: 'para' });
/**
 * A denominator of zero or less gives a missing figure with its reason. Debts of 90.000 over an
 * equity of -30.000 would otherwise read as -3, which looks lower than any healthy ratio.
 */
const ratio = (above: Decimal, below: Decimal): Figure =>
  below.greaterThan(0)
    ? figure(toRatio(above.div(below)), [], { unit: 'kat' })
    : missing('Payda pozitif olmadığı için oran tanımsız.', [], [], 'kat');

/**
 * Each measure takes totals and no rows, so the same function serves the reported and the adjusted
 * column and the two stay comparable.
 */
const METRICS: readonly (readonly [
  code: string,
  label: string,
  measure: (totals: ReturnType<typeof totalsOf>) => Figure,
])[] = [
  ['DONEN', 'Dönen varlıklar', ({ current }) => money(current)],
  ['KVYK', 'Kısa vadeli yabancı kaynaklar', ({ shortTerm }) => money(shortTerm)],
  ['AKTIF', 'Aktif toplamı', ({ assets }) => money(assets)],
  ['CARI_ORAN', 'Cari oran', ({ current, shortTerm }) => ratio(current, shortTerm)],
  ['BORC_OZKAYNAK', 'Yabancı kaynak / özkaynak', ({ liabilities, equity }) => ratio(liabilities, equity)],
];

export function* buildAdjustedBalanceView({ lines }: RunBalances): Steps<AdjustedBalanceView> {
  // Both cases leave before any adjusting starts. The reason tells them apart: no rows at all, or
  // rows of an income statement alone.
  if (!lines.length || lacksBalanceSheet(lines))
    return {
      available: false,
      reason: lines.length ? NO_BALANCE_SHEET : NO_LINES,
      changed: false,
      reclassifications: [],
      metrics: [],
      note: '',
    };
  // The work is done in steps that are passed on to whoever drives this generator; the view is its
  // return value, not one of the yielded steps.
  const { changed, note, reclassifications, reported, adjusted } = yield* adjustedBalanceInSteps(lines);
  return {
    available: true,
    reason: null,
    changed,
    note,
    reclassifications: reclassifications.map(
      ({ sourceCode, sourceName, rule, toItemCode, figure: amount }) => ({
        sourceCode,
        sourceName,
        ...rule,
        targetLabel: toItemCode,
        amount: toFigureDto(amount),
      }),
    ),
    metrics: METRICS.map(([code, label, measure]) => ({
      code,
      label,
      reported: toFigureDto(measure(totalsOf(reported))),
      adjusted: toFigureDto(measure(totalsOf(adjusted))),
    })),
  };
}

/**
 * Translates the checklist's statuses into those of the view. The values must match the keys of
 * the counts below, so a new status needs an entry in both places.
 */
const CLOSING_STATUS = {
  yapilmis: 'tamam',
  yapilmamis: 'eksik_gorunuyor',
  belirlenemedi: 'belirlenemedi',
  uygulanmaz: 'uygulanmaz',
} as const;

export function* buildClosingChecksView(
  db: Db,
  run: AnalysisRunRow,
  { lines, openingLines }: RunBalances,
): Steps<ClosingChecksView> {
  const period = periodOfStoredRun(db, run);
  const months = period.interimMonths;
  const counts = { tamam: 0, eksik_gorunuyor: 0, belirlenemedi: 0, uygulanmaz: 0 };
  const closesYear = companyYears(db, period.companyId).closesYear(period);
  // The frame keeps a reference to the counts and spreading copies only that reference, so what
  // the loop below adds still shows in the returned view.
  const frame = { months, counts, interim: !closesYear };
  // Without rows the checklist isn't run: the counts stay at zero, but months and interim are
  // still told.
  if (!lines.length) return { ...frame, available: false, reason: NO_LINES, items: [], note: '' };
  const checklist = yield* checklistOfRun(db, run, { lines, openingLines });
  const items = checklist.items.map(({ code, title, status, statusLabel, message, basis, evidence }) => ({
    code,
    title,
    statusLabel,
    message,
    basis,
    status: CLOSING_STATUS[status],
    figure: toCappedFigureDto(evidence),
  }));
  // Counts the translated status of each item, so the four counts add up to the number of items.
  for (const { status } of items) counts[status]++;
  return { ...frame, available: true, reason: null, items, note: checklist.note };
}
