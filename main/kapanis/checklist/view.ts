/*
 * Builds the view of the closing checklist for a given run or for the latest run of a period.
 * After the access check it loads the run's lines and opening, has checklistOfRun judge them, and
 * turns the figures into their wire form. Where there is no run or no line it returns an empty
 * view of the same shape with a message, so callers needn't handle a missing result.
 */
import { countsOf } from '#engine/kapanis/checklist.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { analizKapanisKontrol, KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { type Access, periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { openingForRunInSteps, runLinesInSteps } from '../../analiz/context/related-lines.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { ofItsBooks } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, latestRunForPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { checklistOfRun } from './of-run.ts';

const NO_RUN =
  'Bu dönem için analiz çalıştırması yok; kapanış kontrol listesi mizandan çıkarılır. Veri > Belgeler > Belge yükle ekranından mizan yükleyip analizi çalıştırın.';
const NO_LINES = 'Çalıştırmanın mizanında satır yok; kapanış kontrolleri yapılamadı.';

/** The checklist of a run, or of the latest run of a period. */
export function* kapanisInSteps(
  ctx: Access,
  { runId, periodId }: InputOf<typeof analizKapanisKontrol>,
): Steps<KapanisView> {
  // A run id wins when both ids are given. requireRun receives the context, whereas viewOfRun gets
  // only the database and relies on the access check done before it.
  if (runId) return yield* viewOfRun(ctx.db, requireRun(ctx, runId));
  if (!periodId) throw new ZvError('DOGRULAMA', 'Analiz çalıştırması veya dönem seçin.');
  const period = getFiscalPeriod(ctx.db, periodId);
  if (!period) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Dönem'));
  // The company is known only from the period, so the period is loaded first; access is then
  // checked before any run of that company is looked up.
  ctx.assertCompanyAccess(period.companyId);
  const run = latestRunForPeriod(ctx.db, period.companyId, period.id);
  if (run) return yield* viewOfRun(ctx.db, run);
  // With no run to tell the length, the period is shown as a full year that closes, so interim
  // comes out false.
  return {
    ...emptyView('calistirma_yok', NO_RUN, FULL_YEAR_MONTHS, true),
    run: null,
    periodLabel: formatPeriod(period),
  };
}

function* viewOfRun(db: Db, run: AnalysisRunRow): Steps<KapanisView> {
  const period = periodOfStoredRun(db, run);
  const { interimMonths: months } = period;
  const closesYear = companyYears(db, period.companyId).closesYear(period);
  const subject = { run: runSummary(db, run), periodLabel: formatPeriod(period) };
  const lines = yield* runLinesInSteps(db, run);
  if (!lines.length) return { ...emptyView('satir_yok', NO_LINES, months, closesYear), ...subject };

  // Null, not an empty list, must stand for an opening that wasn't found: checklistOfRun then
  // turns to the ledger's own opening, which an empty list would stop.
  const opening = yield* openingForRunInSteps(db, run);
  const { items, ...checklist } = yield* checklistOfRun(db, run, {
    lines,
    openingLines: opening?.lines ?? null,
  });
  // State, message and items are set after the spread of the checklist, so they prevail over
  // fields of the same name. An impact that is null stays null instead of becoming an empty
  // figure.
  return ofItsBooks(run, {
    ...subject,
    ...checklist,
    state: 'var',
    message: null,
    openingLabel: opening?.label ?? null,
    items: items.map(({ evidence, impact, ...item }) => ({
      ...item,
      evidence: toCappedFigureDto(evidence),
      impact: impact && toCappedFigureDto(impact),
    })),
  });
}

/**
 * The message also serves as the headline of the quality, and the counts come from countsOf on an
 * empty list, so they have the same keys as those of a full checklist. The type leaves out run and
 * periodLabel, which the caller must add.
 */
const emptyView = (
  state: KapanisView['state'],
  message: string,
  months: number,
  closesYear: boolean,
): Omit<KapanisView, 'run' | 'periodLabel'> => ({
  state,
  message,
  months,
  interim: !closesYear,
  openingLabel: null,
  items: [],
  counts: countsOf([]),
  quality: { level: 'belirsiz', headline: message, openItems: [] },
  note: '',
});
