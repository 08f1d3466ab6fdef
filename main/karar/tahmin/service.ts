/*
 * Computes forecasts from a base year and keeps them as scenarios. A request gets its base from
 * typed values or an analysis run, then the corporate tax rate, and both go into the projection.
 * Saving runs the same computation on the server and stores the assumptions, the result and the
 * figures taken from the run. When a scenario is read back, its stored figures and tax rate are
 * compared with today's, so the outdated reason is worked out on reading and isn't part of the
 * row.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type ForecastOptions,
  forecastScenariosList,
  forecastScenariosSave,
  forecastScenariosSetStatus,
  kararForecastOptions,
  kararForecastRun,
} from '#shared/contracts/karar/forecast.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { checkBase, type ForecastInput, forecastScenarioInputSchema } from '#shared/karar/tahmin/input.ts';
import { FORECAST_PACK_VERSION, projectForecast } from '#shared/karar/tahmin/project.ts';
import {
  type ForecastResult,
  forecastResultSchema,
  type KvInformation,
} from '#shared/karar/tahmin/result.ts';
import { type Basis, basisJson, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney, formatPercent, readDecimal } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { forecastScenarios } from '../../db/schema/index.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { type ForecastScenarioRow, listForecastScenarios } from '../../db/stores/karar/forecast-scenarios.ts';
import { auditStatus } from '../../nakit/records/record-writes.ts';
import { calistirmaCoz } from '../../rapor/definitions/run-choice.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { outdatedRun } from '../../vergi/girdiler/analysis.ts';
import { closedAnalyses } from '../access.ts';
import { stored } from '../kayitli/stored.ts';
import { basisOfValues, listForecastRuns, periodBase, resolveAnalysisBase } from './analysis-base.ts';
import { resolveKv } from './tax-rate.ts';

const TABLE = 'forecast_scenarios';

type Clocked = Pick<HandlerContext, 'db' | 'nowDate'>;

export function registerForecast(router: Router): void {
  router.handle(kararForecastOptions, forecastOptions);
  // Computes without saving; the input carries the company's id along with the assumptions.
  router.handle(kararForecastRun, (input, ctx) => computeForecast(ctx, input.companyId, input));
  router.handle(forecastScenariosList, listScenarios);
  router.handle(forecastScenariosSave, saveScenario);
  router.handle(forecastScenariosSetStatus, setStatus);
}

/**
 * Offers the bases and runs to choose from. When analyses are closed or no run can be listed, the
 * reason disables the 'analiz' base, and typing the values stays available.
 */
function forecastOptions(
  { companyId, periodId }: InputOf<typeof kararForecastOptions>,
  ctx: HandlerContext,
): ForecastOptions {
  const { db, nowDate } = ctx;
  const company = requireCompany(db, companyId);
  const closed = closedAnalyses(ctx);
  const { runs, reason } = closed ? { runs: [], reason: closed } : listForecastRuns(db, companyId);
  // Returns just one of the two varsayilan fields; the other keeps the null set before the spread
  // below. The period's resolved run may lack an income statement and so be missing from the list,
  // in which case the user gets a reason instead of a preselection.
  const preselection = () => {
    const found = calistirmaCoz(db, companyId, { periodId });
    if (!found.ok) return { varsayilanNedeni: found.yok.neden };
    if (runs.some(({ run }) => run.id === found.run.id)) return { varsayilanRunId: found.run.id };
    return {
      varsayilanNedeni: `${found.run.periodLabel} dönemi analizinde gelir tablosu yok (kesin mizan). Listeden gelir tablosu üretilmiş bir çalıştırma seçin.`,
    };
  };
  // The runs come newest first. Reversed, the newest of a period is written last and wins in the
  // Map, so a period maps to the trial balance of its latest listed run. A run with another trial
  // balance gets the "changed later" label.
  const latestBooks = new Map(runs.toReversed().map(({ run }) => [run.periodId, run.trialBalanceId]));
  return {
    bases: [
      { kind: 'elle', available: true, reason: null },
      { kind: 'analiz', available: !reason, reason },
    ],
    runs: runs.map(
      ({ run: { id, runNo, periodId: ofPeriod, trialBalanceId, periodLabel, finishedAt }, period }) => ({
        runId: id,
        runNo,
        periodLabel,
        finishedAt,
        periodYear: period.year,
        interimMonths: period.interimMonths,
        label: [
          periodLabel,
          `sürüm ${runNo}`,
          ...(finishedAt ? [formatDate(finishedAt)] : []),
          ...(latestBooks.get(ofPeriod) === trialBalanceId ? [] : ['mizanı sonradan değişti']),
        ].join(' · '),
      }),
    ),
    varsayilanRunId: null,
    varsayilanNedeni: null,
    ...(!reason && preselection()),
    kv: resolveKv(db, company, localDateIso(nowDate), null),
  };
}

/**
 * Shared by the trial run and by saving. An unusable base throws a field error, but a base without
 * net sales returns a result marked unavailable with its reason, so callers must look at
 * `available`.
 */
function computeForecast(ctx: HandlerContext, companyId: string, input: ForecastInput): ForecastResult {
  const { db, nowDate } = ctx;
  const company = requireCompany(db, companyId);
  const { base, manual, runId, startYear, yearCount } = input;
  // Tested before a run is resolved, so a closed analysis is reported with the advice to type the
  // values.
  const closed = base === 'analiz' && closedAnalyses(ctx);
  if (closed) throw fieldError('base', `${closed} Temel değerleri elle girin.`);
  const start =
    base === 'elle' && manual
      ? { values: manual, notes: [], warnings: [] }
      : resolveAnalysisBase(db, companyId, runId ?? '', startYear);
  const baseCheck = checkBase(start.values);
  const kv = resolveKv(db, company, localDateIso(nowDate), startYear);
  // Both outcomes carry these fields, so the tax rate and the balance check are present even when
  // nothing could be projected.
  const head = { companyId, base, startYear, yearCount, engineVersion: ENGINE_VERSION, kv, baseCheck };
  if (start.values.netSales <= 0)
    return {
      ...head,
      available: false,
      packVersion: '',
      years: [],
      assumptionRows: [],
      warnings: [],
      notes: [],
      reason: 'Baz yılın net satışları sıfırdan büyük olmadığı için projeksiyon yapılamaz.',
    };

  // The rate is null for a company that bears no corporate tax; its projection then has a null
  // tax, and net profit equals profit before tax.
  const projection = projectForecast(start.values, input, readDecimal(kv.rate));
  const unbalanced = `Baz bilanço dengede değil (aktif − pasif = ${formatMoney(baseCheck.difference)}); fark ilk yılın nakdine yansır.`;
  // The order of the spreads matters: the joined warnings and notes must follow `projection`, or
  // its own lists would replace them and the base's messages would be lost.
  return {
    ...head,
    ...projection,
    available: true,
    reason: null,
    packVersion: FORECAST_PACK_VERSION,
    warnings: [...start.warnings, ...(baseCheck.balanced ? [] : [unbalanced]), ...projection.warnings],
    notes: [...start.notes, ...projection.notes],
  };
}

/** Why the base year that a scenario took from an analysis no longer stands. */
function outdatedBase(db: Db, row: ForecastScenarioRow, what: string, baseRunId: string): string | null {
  const { companyId } = row;
  const basis = storedBasis(row);
  const run = completedRunRef(db, baseRunId);
  // Without stored figures or a completed run there is nothing to compare, so the check falls back
  // to the run itself.
  if (!basis || !run) return outdatedRun(db, { companyId, kind: 'tahmin' }, what, baseRunId);
  const today = periodBase(db, companyId, run.periodId);
  if (!today) return null;
  // Figures are compared only if the period has a different run today. Sales of 90 at saving and
  // 95 now give a reason; equal figures give null, and `??` then asks whether the books behind
  // today's run have changed.
  return (
    (today.run.id === run.id
      ? null
      : outdatedBy(what, basis, today.basis, 'Senaryoyu güncel analizle yeniden kaydedin.')) ??
    outdatedByBooks(db, today.run)
  );
}

const TAX_RATE = 'Kurumlar vergisi oranı';
/**
 * The label is the key on both sides of the comparison. Rates are compared as displayed text, and
 * a missing rate becomes 'yok', so gaining or losing an exemption counts as a change too.
 */
const rateBasis = ({ rate }: KvInformation): Basis => ({ [TAX_RATE]: rate ? formatPercent(rate, 2) : 'yok' });

/** Why the tax in a scenario isn't what the company would pay today. */
function outdatedTax(
  { db, nowDate }: Clocked,
  { companyId }: ForecastScenarioRow,
  what: string,
  result: ForecastResult,
): string | null {
  // Resolved with the scenario's own start year, so the comparison is for the same forecast year
  // and not simply for today's rate.
  const today = resolveKv(db, requireCompany(db, companyId), localDateIso(nowDate), result.startYear);
  return outdatedBy(
    what,
    rateBasis(result.kv),
    rateBasis(today),
    'Senaryoyu bugünkü oranla yeniden kaydedin.',
  );
}

/**
 * Reports one reason at most: the base is checked first, and the tax only if the base still
 * stands. A scenario with typed values has no run and goes straight to the tax check.
 */
function toScenarioDto(ctx: Clocked, row: ForecastScenarioRow) {
  const { baseRunId } = row;
  const what = `"${row.name}" senaryosu`;
  const result = stored(forecastResultSchema, row.resultJson);
  return {
    ...row,
    input: stored(forecastScenarioInputSchema, row.assumptionsJson),
    result,
    outdated:
      (baseRunId && outdatedBase(ctx.db, row, what, baseRunId)) ||
      (result && outdatedTax(ctx, row, what, result)),
  };
}

/**
 * An empty status list means no status filter, so archived scenarios are included.
 */
const listScenarios = (
  { companyId, includeArchived }: InputOf<typeof forecastScenariosList>,
  { db, scope, nowDate }: HandlerContext,
) =>
  listForecastScenarios(db, {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    statuses: includeArchived ? [] : ['aktif'],
  }).map((row) => toScenarioDto({ db, nowDate }, row));

/**
 * The result is computed here and not accepted from the caller, so the stored figures belong to
 * the stored assumptions.
 */
function saveScenario(
  { companyId, name, note, ...input }: InputOf<typeof forecastScenariosSave>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  const result = computeForecast(ctx, companyId, input);
  if (!result.available) throw new ZvError('DOGRULAMA', `Senaryo kaydedilemedi. ${result.reason}`);
  const baseRunId = input.base === 'analiz' ? input.runId : null;
  // The result doesn't contain the base values, so the run is resolved again to record the figures
  // that outdatedBase later compares. A typed base stores an empty basis.
  const taken = baseRunId && resolveAnalysisBase(ctx.db, companyId, baseRunId, input.startYear);
  const row = saveWithHistory(
    forecastScenarios,
    {
      companyId,
      name,
      note,
      baseRunId,
      assumptionsJson: canonicalJson(input),
      resultJson: canonicalJson(result),
      basisJson: basisJson(taken ? basisOfValues(taken.values) : {}),
    },
    ctx.repo,
    'Tahmin senaryosu kaydedildi',
  );
  // Comes after the save because the audit record needs the new row's id.
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after: { name, input } });
  return toScenarioDto(ctx, row);
}

/**
 * The row before the change is kept because the audit entry takes both states.
 */
function setStatus(input: InputOf<typeof forecastScenariosSetStatus>, ctx: HandlerContext) {
  const before = requireOwned(ctx, forecastScenarios, input, 'Tahmin senaryosu');
  const after = changeStatus(ctx, forecastScenarios, before, input, ['aktif']);
  auditStatus(ctx, TABLE, before, after, input.reason);
  return toScenarioDto(ctx, after);
}
