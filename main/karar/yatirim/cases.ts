// Saved cases, and the trials of the earlier investment check as feasibility cases.
import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  CaseSummary,
  InvestmentCase,
  yatirimAyrinti,
  yatirimListe,
} from '#shared/contracts/karar/yatirim.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { investmentInputSchema } from '#shared/karar/deneme/inputs.ts';
import { evaluateAnalysis, projectHeadline, type SavedDcf } from '#shared/karar/yatirim/analysis/compute.ts';
import { type Analysis, yatirimAnalysisSchema } from '#shared/karar/yatirim/analysis/inputs.ts';
import {
  cardItemSchema,
  dcfResultSchema,
  scenarioComparisonSchema,
  sensitivityResultSchema,
  type YatirimResult,
  yatirimResultSchema,
} from '#shared/karar/yatirim/analysis/results.ts';
import { D, Decimal } from '#shared/money/decimal.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { decisionTrials, investmentCases } from '../../db/schema/index.ts';
import { type DecisionTrialRow, listDecisionTrials } from '../../db/stores/karar/decision-trials.ts';
import { type InvestmentCaseRow, listInvestmentCases } from '../../db/stores/karar/investment-cases.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { companyNames, stored } from '../kayitli/stored.ts';
import { onProject } from './project.ts';
import { outdatedCase } from './settled.ts';

type Clocked = Pick<HandlerContext, 'db' | 'nowDate'>;

/**
 * A case may belong to no company, and then there is no company access to check.
 */
export function requireCase(ctx: HandlerContext, id: string): InvestmentCaseRow {
  const row = findById(ctx, investmentCases, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Yatırım dosyası'));
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * A missing trial and a trial of another tool give the same not-found error; `subject` is the name
 * used in that message.
 */
export function requireLegacyTrial(ctx: HandlerContext, id: string, subject: string): DecisionTrialRow {
  const trial = findById(ctx, decisionTrials, id);
  if (trial?.tool !== 'yatirim') throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  ctx.assertCompanyAccess(trial.companyId);
  return trial;
}

/** As it was saved: the case isn't computed again. */
function dcfSummaryOf(ctx: HandlerContext, id: string): SavedDcf {
  const row = findById(ctx, investmentCases, id);
  if (row?.companyId) ctx.assertCompanyAccess(row.companyId);
  // A field error, unlike the one in requireCase, so the message lands on the form's DCF choice.
  // It covers a missing case and a case of another kind.
  if (row?.kind !== 'dcf') throw fieldError('dcfCaseId', 'Seçilen DCF dosyası bulunamadı.');
  const result = stored(dcfResultSchema, row.resultJson);
  // Without an equity value there is nothing to compare with, and the analysis is evaluated as if
  // no DCF had been chosen.
  if (!result?.equityValue.value) return null;
  // Cells of the sensitivity matrix can be null and are dropped. Cells of 80, null and 120 give a
  // low of 80 and a high of 120. With no cells left both ends are null, since Decimal.min and
  // Decimal.max need at least one argument.
  const cells = (result.matrix?.cells ?? []).flat().filter((cell) => cell !== null);
  return {
    label: row.title,
    currency: row.currency,
    outdated: outdatedCase(ctx, row),
    equityValue: D(result.equityValue.value),
    low: cells.length ? Decimal.min(...cells) : null,
    high: cells.length ? Decimal.max(...cells) : null,
  };
}

/**
 * Feasibility goes through onProject, which may use a worker thread for long projects, hence the
 * promise. The other kinds are evaluated here.
 */
export async function computeAnalysis(ctx: HandlerContext, analysis: Analysis): Promise<YatirimResult> {
  if (analysis.kind === 'fizibilite') return onProject('hesapla', analysis);
  // Only a multiples analysis can refer to a saved DCF, whose summary must be loaded first because
  // the evaluation itself gets no database.
  const dcfCaseId = analysis.kind === 'carpan' && analysis.input.dcfCaseId;
  return evaluateAnalysis(analysis, dcfCaseId ? dcfSummaryOf(ctx, dcfCaseId) : null);
}

export const namesOf = (
  db: Db,
  { companyId, createdBy }: Pick<InvestmentCaseRow, 'companyId' | 'createdBy'>,
) => ({
  companyName: (companyId && getCompany(db, companyId)?.name) ?? null,
  createdByName: (createdBy && userNames(db).get(createdBy)) ?? null,
});

/**
 * The stored result isn't recomputed. If it is outdated, the reason goes to the top of the notes,
 * and the Set keeps it from appearing twice.
 */
function resultOf(ctx: Clocked, row: InvestmentCaseRow): YatirimResult | null {
  const result = stored(yatirimResultSchema, row.resultJson);
  const outdated = outdatedCase(ctx, row);
  return result && outdated
    ? { ...settledFigures(result, outdated), notes: [...new Set([outdated, ...result.notes])] }
    : result;
}

/**
 * The stored input is validated again on reading. One that no longer fits the schema gives a null
 * analysis, and the rest of the case can still be shown.
 */
export const toCaseDto = (ctx: Clocked, row: InvestmentCaseRow): InvestmentCase => ({
  ...row,
  ...namesOf(ctx.db, row),
  source: 'dosya',
  analysis: yatirimAnalysisSchema.safeParse({ kind: row.kind, input: parseJson(row.inputJson) }).data ?? null,
  result: resultOf(ctx, row),
  scenario: stored(scenarioComparisonSchema, row.scenarioJson),
  sensitivity: stored(sensitivityResultSchema, row.sensitivityJson),
});

/**
 * Turns an old trial into a yearly project with net flows. The first flow is the starting point
 * and not a period, so three flows such as −1000, 400 and 700 make a periodCount of 2. Unreadable
 * or unfitting inputs give null.
 */
function legacyAnalysis({ inputsJson }: DecisionTrialRow): Analysis | null {
  const inputs = stored(investmentInputSchema, inputsJson);
  if (!inputs) return null;
  const { flowsMinor: netFlowsMinor, ...rest } = inputs;
  const input = {
    ...rest,
    periodUnit: 'yil',
    periodCount: netFlowsMinor.length - 1,
    mode: 'net',
    netFlowsMinor,
  };
  return yatirimAnalysisSchema.safeParse({ kind: 'fizibilite', input }).data ?? null;
}

/**
 * Gives a trial the fields of a case, so lists and details can treat both alike. The currency
 * falls back to TRY when the analysis can't be read.
 */
function legacyView(trial: DecisionTrialRow) {
  const analysis = legacyAnalysis(trial);
  return {
    ...trial,
    ...({ source: 'eski', kind: 'fizibilite' } as const),
    analysis,
    scenario: null,
    sensitivity: null,
    currency: analysis?.input.currency ?? 'TRY',
    sourceTrialId: trial.id,
  };
}

export function loadCase(
  ctx: HandlerContext,
  { id, source }: InputOf<typeof yatirimAyrinti>,
): InvestmentCase {
  if (source === 'dosya') return toCaseDto(ctx, requireCase(ctx, id));
  const trial = requireLegacyTrial(ctx, id, 'Yatırım Değerlendirme kaydı');
  const view = legacyView(trial);
  // An old trial is evaluated anew on each load, whereas a saved case shows its stored result.
  const result = view.analysis && evaluateAnalysis(view.analysis);
  return { ...view, result, ...namesOf(ctx.db, trial) };
}

/**
 * Names just the headline, so a list reads one figure per case without validating the whole stored
 * result.
 */
const headlineSchema = z.object({ card: z.object({ headline: cardItemSchema }) });

export const headlineOf = (ctx: Clocked, row: InvestmentCaseRow) =>
  settledFigures(stored(headlineSchema, row.resultJson)?.card.headline ?? null, outdatedCase(ctx, row));

export function listCases(
  { companyId, kind, includeArchived }: InputOf<typeof yatirimListe>,
  ctx: HandlerContext,
): CaseSummary[] {
  const { db, scope } = ctx;
  const filter = {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    statuses: includeArchived ? [] : (['aktif'] as const),
  };
  // Fetched once for the listed companies and used for cases and trials alike.
  const names = companyNames(db, filter.companyIds);
  const cases = listInvestmentCases(db, { ...filter, kind }).map((row) => ({
    ...row,
    source: 'dosya' as const,
    headline: headlineOf(ctx, row),
  }));
  // Old trials count as feasibility cases, so a filter on another kind leaves them out without a
  // query.
  const trials = !kind || kind === 'fizibilite' ? listDecisionTrials(db, { ...filter, tool: 'yatirim' }) : [];
  // The headline is calculated from the inputs here; a trial whose analysis is null gets none.
  const legacy = trials.map(legacyView).map((view) => ({
    ...view,
    headline: view.analysis?.kind === 'fizibilite' ? projectHeadline(view.analysis.input) : null,
  }));
  // Sorted after joining, so cases and old trials mix by last update, newest first.
  return [...cases, ...legacy]
    .map((one) => ({ ...one, companyName: (one.companyId && names.get(one.companyId)) ?? null }))
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
}
