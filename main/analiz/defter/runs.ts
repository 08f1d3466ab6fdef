/*
 * Computes the summary of a single-entry book and stores it as an analysis run. The work has two
 * halves: viewToSave builds the view across pauses, then saveRun takes that view and writes
 * without awaiting anything. Three records follow from it in order: an anchoring trial balance,
 * the run that points to it, and an audit record.
 */
import { setImmediate } from 'node:timers/promises';
import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import type { BookRunDto, BookView, defterCalistir } from '#shared/contracts/analiz/defter.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { analysisRuns, trialBalances } from '../../db/schema/index.ts';
import { nextRunNo } from '../../db/stores/analiz/analysis-runs.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireBookContext } from './book-context.ts';
import { toBookRunDto } from './run-list.ts';
import { bookViewInSteps } from './view.ts';

/** Rises when the same entries would give another summary. */
export const DEFTER_ENGINE_VERSION = 'defter-1.0.0';
export const BOOK_ANCHOR_SOURCE_TYPE = 'defter';

const NOTHING_TO_SAVE =
  'Bu dönem için defter kaydı veya dönem özeti yok. Önce kayıt girin veya bir listeyi içe aktarın.';

export function viewToSave(
  { companyId, periodId, span }: InputOf<typeof defterCalistir>,
  ctx: HandlerContext,
): Promise<BookView> {
  // Asked before the long computation, so that an unfit company or period is refused without doing
  // the work.
  requireBookContext(ctx, companyId, periodId);
  // setImmediate between the steps lets other pending work of the process have its turn.
  return withPauses(bookViewInSteps(ctx.db, companyId, periodId, span, todayOf(ctx)), setImmediate);
}

/** Keeps the summary of this moment. A run hangs on a trial balance, so the book gets one without lines. */
export function saveRun(
  { companyId, periodId }: InputOf<typeof defterCalistir>,
  ctx: HandlerContext,
  view: BookView,
): BookRunDto {
  // Asked again because other requests may have run during the pauses of viewToSave.
  const { company, period } = requireBookContext(ctx, companyId, periodId);
  const { summary, bookType } = view;
  // The summary is null for a company with balance-sheet books, and based on 'yok' when the period
  // has nothing to sum up. Thrown before the first write, so a refused run leaves no anchor
  // behind.
  if (!summary || summary.basedOn === 'yok') throw new ZvError('DOGRULAMA', NOTHING_TO_SAVE);
  const { entryCount, profit } = summary;
  const labels = [BOOK_TYPE_DEFS[bookType].shortLabel, summary.spanLabel];
  // Saved first because the run needs its id. The debit and credit totals are 0, and rowCount
  // holds the number of book entries, not of trial balance lines.
  const anchor = saveWithHistory(
    trialBalances,
    {
      companyId,
      periodId,
      sourceType: BOOK_ANCHOR_SOURCE_TYPE,
      detectedKind: 'DEFTER_OZETI',
      status: 'analiz_edildi',
      currency: company.defaultCurrency,
      scale: '1',
      rowCount: entryCount,
      totalDebitMinor: 0,
      totalCreditMinor: 0,
      sourceLabel: [...labels, `${entryCount} defter kaydı`].join(' · '),
    },
    ctx.repo,
    'Mizansız (defter özeti) analiz çalıştırması',
  );
  // The keys of resultJson must stay those that storedRunSchema in run-list.ts reads. A renamed
  // bookType or span would raise no error there; the list would quietly show 'isletme' or 'yil'
  // instead.
  const run = saveWithHistory(
    analysisRuns,
    {
      companyId,
      periodId,
      trialBalanceId: anchor.id,
      runNo: nextRunNo(ctx.db, companyId, periodId),
      periodLabel: period.label,
      engineVersion: DEFTER_ENGINE_VERSION,
      formulaPackVersion: DEFTER_ENGINE_VERSION,
      thresholdSetVersion: 'bant-yok',
      templateVersion: `defter/${bookType}/${view.span}`,
      warningsAccepted: false,
      resultJson: JSON.stringify({ kind: 'defter', bookType, span: view.span, summary }),
      startedBy: ctx.requireUser().id,
      startedAt: ctx.now,
      finishedAt: ctx.now,
      status: 'tamamlandi',
    },
    ctx.repo,
  );
  auditRecord(ctx, {
    table: 'analysis_runs',
    id: run.id,
    companyId,
    after: {
      kind: 'defter',
      bookType,
      span: view.span,
      runNo: run.runNo,
      entryCount,
      profit: profit.value,
    },
  });
  // Built from the stored record by the function the list uses, so the answer equals the row that
  // a later listing gives.
  return toBookRunDto({ run, period }, userNames(ctx.db));
}
