/*
 * Puts together the file that a company takes to its bank. It settles on a run, assesses it if it
 * has statements, and adds the qualitative rating and the bank records, which are listed with or
 * without a run. If later books have overtaken the run, that notice is put before the other ratio
 * notes and also passed to the assessed figures.
 */
import { MODELS_VERSION } from '#shared/banka/gorusme/models.ts';
import { PREP_SCORE_VERSION } from '#shared/banka/gorusme/prep-score.ts';
import { BANK_FILE_DISCLAIMER, BANK_FILE_DISCLAIMER_DETAIL } from '#shared/banka/gorusme/texts.ts';
import type { BankFile, gorusmeDosyasiGetir } from '#shared/contracts/banka/gorusme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { scoreOf } from '#shared/kapanis/nitel/score.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import { ratioNotesOf } from '../../analiz/runs/ratio-notes.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { runForContext } from '../../db/stores/analiz/run-context.ts';
import { qualitativeRatingOf } from '../../kapanis/nitel/rating.ts';
import { statementsOfRun } from '../../oran/ratios/extended-ratios.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { assessRun, unavailable } from './assessment.ts';
import { recordTables } from './records.ts';

type Request = InputOf<typeof gorusmeDosyasiGetir>;

const NO_STATEMENTS = 'Bu çalıştırmada mali tablolar yok; hazırlık skoru için mizanı analiz edin.';

/**
 * The run must belong to the company asked for, because buildBankFile checks access by company id
 * and a run id alone could lead to another company's figures.
 */
export function requireCompanyRun(ctx: HandlerContext, companyId: string, runId: string): AnalysisRunRow {
  const run = requireRun(ctx, runId);
  if (run.companyId !== companyId) throw new ZvError('DOGRULAMA', 'Çalıştırma seçilen şirkete ait değil.');
  return run;
}

function bankFileRun(
  ctx: HandlerContext,
  { companyId, runId, periodId }: Request,
): { run: AnalysisRunRow | null; neden?: string } {
  // A run named by the caller takes precedence over the period, and a wrong id throws; a search
  // that finds nothing returns its reason instead.
  if (runId) return { run: requireCompanyRun(ctx, companyId, runId) };
  const found = runForContext(ctx.db, companyId, periodId);
  return found.status === 'tamam' ? found : { run: null, neden: found.neden };
}

function qualitativeSummary(
  { db }: HandlerContext,
  companyId: string,
  periodId: string | null,
): BankFile['qualitative'] {
  const rating = periodId && qualitativeRatingOf(db, companyId, periodId);
  return rating ? { ...scoreOf(rating.answers), score: rating.score } : null;
}

/** Never stored: it is put together anew for every request. */
export function buildBankFile(input: Request, ctx: HandlerContext): BankFile {
  const { companyId, requestAmountMinor: amountMinor, currency, note } = input;
  // Access is checked before any company data is read.
  ctx.assertCompanyAccess(companyId);
  const company = requireCompany(ctx.db, companyId);
  // The default reason serves the case in which a run was found but holds no statements; a failed
  // search brings its own.
  const { run, neden = NO_STATEMENTS } = bankFileRun(ctx, input);
  const outdated = run && outdatedByBooks(ctx.db, run);
  return {
    company,
    run,
    request: { amountMinor, currency, note },
    ratioNotes: [...(outdated ? [outdated] : []), ...(run ? ratioNotesOf(ctx.db, run) : [])],
    packVersions: { models: MODELS_VERSION, prepScore: PREP_SCORE_VERSION },
    ...(run && statementsOfRun(ctx.db, run)
      ? settledFigures(assessRun(ctx, run, company.companyType), outdated)
      : unavailable(neden)),
    qualitative: qualitativeSummary(ctx, companyId, run?.periodId ?? input.periodId),
    ...recordTables(ctx.db, companyId, todayOf(ctx)),
    disclaimers: [BANK_FILE_DISCLAIMER, BANK_FILE_DISCLAIMER_DETAIL],
  };
}
