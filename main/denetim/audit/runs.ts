/*
 * Computes a company's audit from its records, saves it as a run, freezes saved runs and keeps the
 * findings drawn from them up to date. computeLive gathers the input and judges it; saveRun stores
 * that result as JSON and passes the same result on to writeFindings. renewedFindings computes
 * again for a period that has a saved audit and rewrites its findings without touching the saved
 * row. Without a saved audit it falls back to comparing the books with the filed annual return.
 * savedRun reads a stored result back and refuses one that no longer fits the schema.
 */
import { setImmediate } from 'node:timers/promises';
import type { FindingItem } from '#engine/bulgu/item.ts';
import { applyAuditApplicability } from '#engine/denetim/audit/applicability.ts';
import { auditRiskInSteps } from '#engine/denetim/audit/compute.ts';
import {
  bekleyenDenetimler,
  declaredProfitFinding,
  denetimBulgulari,
} from '#engine/denetim/findings/of-audit.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  AuditInputField,
  AuditRun,
  denetimAnaliz,
  denetimDondur,
} from '#shared/contracts/denetim/audit-risk.ts';
import { withPauses } from '#shared/data/steps.ts';
import { type AuditRiskResult, applies, auditResultSchema } from '#shared/denetim/audit/result.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { basisJson } from '#shared/money/settled.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { speaksForPeriod, writeViewFindings } from '../../bulgu/of-run.ts';
import type { RunControl } from '../../bulgu/run-controls.ts';
import { bulgulariYazCtx } from '../../bulgu/write.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { auditRiskRuns, fiscalPeriods } from '../../db/schema/index.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { listAuditRiskAnswers } from '../../db/stores/denetim/audit-risk-answers.ts';
import { type AuditRiskRunHead, auditOfPeriod } from '../../db/stores/denetim/audit-risk-runs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type NameOf, namesOf } from './editing.ts';
import { inputChanges } from './freshness.ts';
import { type AuditReader, type AuditScope, buildAuditInput } from './inputs/build.ts';

const SAVED_RUN = 'Kayıtlı denetim riski analizi';

/**
 * Written as a generator so that a caller can pause between steps. Applicability is settled after
 * the computation, since it needs the finished findings and the book type of the period that the
 * input was built for.
 */
export function* computeLiveInSteps(ctx: AuditReader, scope: AuditScope) {
  const { input, company, ...bundle } = yield* buildAuditInput(ctx, scope);
  // The day comes from the input, so gathering and judging use the same date.
  const result = yield* auditRiskInSteps(input, legalParameterSet(ctx.db).set, input.today);
  return {
    ...bundle,
    year: input.period.year,
    result: applyAuditApplicability(result, bookTypeOfPeriod(ctx.db, company.id, bundle.periodId)),
  };
}

export const computeLive = (ctx: AuditReader, scope: AuditScope) =>
  withPauses(computeLiveInSteps(ctx, scope), setImmediate);
export type LiveAudit = Awaited<ReturnType<typeof computeLive>>;

/**
 * Gives undefined when the stored result does not fit the present schema, and leaves it to the
 * caller whether that is an error.
 */
export const readResult = (resultJson: string): AuditRiskResult | undefined =>
  auditResultSchema.safeParse(parseJson(resultJson)).data;

/**
 * The row must belong to the given company before its content is read. An unreadable result is
 * reported to the user instead of being passed on half parsed.
 */
export function savedRun(ctx: AuditReader, companyId: string, id: string) {
  const row = requireOwned(ctx, auditRiskRuns, { id, companyId }, SAVED_RUN);
  const result = readResult(row.resultJson);
  if (!result)
    throw new ZvError(
      'DOGRULAMA',
      'Kayıtlı denetim riski analizinin biçimi okunamadı; analizi yeniden kaydedin.',
    );
  return { row, result };
}

export const runDto = (row: AuditRiskRunHead, nameOf: NameOf): AuditRun => ({
  ...row,
  frozenByName: nameOf(row.frozenBy),
  createdByName: nameOf(row.createdBy),
});

/**
 * Fields without a difference are dropped by the empty array. The key is made of year, kind and
 * field, as in "girdi_farki:2025:banka_pos.nakitSatisMinor", and not of the amounts, so it stays
 * the same when the typed value changes.
 */
const differenceItems = (fields: readonly AuditInputField[], year: number): FindingItem[] =>
  fields.flatMap(({ kind, field, label, difference }) =>
    difference
      ? {
          anahtar: `girdi_farki:${year}:${kind}.${field}`,
          severity: 'dusuk',
          title: `${label}: elle girilen değer sistemdekinden farklı`,
          description: difference,
          action:
            'Elle girdiğiniz değeri gözden geçirin. Sistemdeki değer doğruysa Denetim riski ekranında, ilgili sekmenin Veri girişi bölümünde elle girilen alanı boş bırakın; sistemdeki kayıt yanlışsa kaynağı (beyanname, muavin, ekstre) düzeltin.',
          basis: 'Zevra kuralı: denetim riski girdisinde sistemdeki kayıt, elle girilen değerden önce gelir.',
          subType: 'girdi_farki',
          sourceRef: `audit_risk_answers:${kind}.${field}`,
        }
      : [],
  );

/**
 * Writes three groups under one origin, all resting on the audit and, if there is one, on its
 * analysis. The input differences get a scopeKey with the year, which sets those of one year apart
 * from another's under the same source type.
 */
function writeFindings(
  ctx: HandlerContext,
  { id, companyId }: Pick<AuditRiskRunHead, 'id' | 'companyId'>,
  { result, analysisRunId, periodId, fields, year }: LiveAudit,
): void {
  const restsOn = analysisRunId ? [id, analysisRunId] : [id];
  const origin = { companyId, periodId, runId: id, restsOn };
  const { vdk, gib } = denetimBulgulari(result);
  const unjudged = bekleyenDenetimler(result);
  bulgulariYazCtx(ctx, { ...origin, sourceType: 'denetim_vdk', items: vdk, unjudged });
  bulgulariYazCtx(ctx, { ...origin, sourceType: 'denetim_gib', items: gib, unjudged });
  bulgulariYazCtx(ctx, {
    ...origin,
    sourceType: 'veri_kalitesi',
    scopeKey: `denetim-girdi:${year}`,
    items: differenceItems(fields, year),
    unjudged: [],
  });
}

/** The annual return with a profit that a period's books can be held against. */
function declaredProfitOf(db: Db, companyId: string, period: FiscalPeriodRow | undefined) {
  // An annual return speaks for a whole year, so a period that does not close its year has nothing
  // to be compared with.
  if (!period || !companyYears(db, companyId).closesYear(period)) return null;
  const filed = kurumlarDeclarationOf(db, companyId, period.id, period.year);
  // Tested against undefined because a declared profit of 0 is a declared figure too.
  return filed?.status === 'verildi' && storedTotals(filed).ticariKarMinor !== undefined ? filed : null;
}

/** What a saved audit found is judged anew by the period's books of today; the audit itself stays as it was saved. */
export const renewedFindings: RunControl = {
  ad: 'Denetim riski bulguları',
  // Names what the findings are derived from. A saved audit takes precedence; the annual return is
  // looked up only without one, and then its id and version stand for it. With neither, the empty
  // lookup result itself is returned.
  okunan({ db, company, period }) {
    const saved = auditOfPeriod(db, company.id, period.id);
    const declared = saved ? null : declaredProfitOf(db, company.id, period);
    if (declared) return [declared.id, declared.version];
    // A new trial balance comes with its own analysis.
    return (
      saved && [
        saved.id,
        inputChanges(db, company.id, period.endDate).filter(({ kaynak }) => kaynak !== 'Mizan'),
        // An answered letter leaves the saved audit's figures as they are, but no longer waits.
        listAuditRiskAnswers(db, { companyId: company.id, kind: 'yazi' }).map(({ id, version }) => [
          id,
          version,
        ]),
      ]
    );
  },
  // Does the slow computation first and returns a function that does the writing, so nothing is
  // stored while steps are still being awaited. The conditions match those in okunan and have to
  // change together with them.
  async hazirla(run, ctx) {
    const { id: analysisRunId, companyId, periodId } = run;
    const saved = auditOfPeriod(ctx.db, companyId, periodId);
    const period = findById(ctx, fiscalPeriods, periodId);
    const declared = saved ? null : declaredProfitOf(ctx.db, companyId, period);
    // With neither a saved audit nor a usable return there is nothing to judge, and the long
    // computation is skipped.
    if (!saved && !declared) return () => {};
    const live = await computeLive(ctx, { companyId, analysisRunId, periodId });
    if (saved) return () => writeFindings(ctx, saved, live);
    const { items, unjudged } = declaredProfitFinding(live.result);
    // The returns above leave declared set at this point; the check is there for the type, and the
    // finding rests on that return.
    const restsOn = declared ? [declared.id] : [];
    return () =>
      writeViewFindings(ctx, run, {
        sourceType: 'denetim_vdk',
        items: items.map((item) => ({ ...item, restsOn })),
        unjudged,
      });
  },
};

/**
 * Expects a live result computed beforehand, so the figures stored are the ones handed in. Saving,
 * writing findings and the audit record follow in this order because the later steps need the new
 * row's id.
 */
export function saveRun(
  { note, companyId }: InputOf<typeof denetimAnaliz>,
  ctx: HandlerContext,
  live: LiveAudit,
): AuditRun {
  requireActiveCompany(ctx, companyId, 'analiz');
  const { result, analysisRunId, analysisLabel, periodId } = live;
  const { asOf, packVersion, scores, parameters, findings } = result;
  // Findings that do not apply are left out: of five with level 'yuksek', one of them not
  // applicable, highCount is 4.
  const countOf = (wanted: string) =>
    findings.filter((finding) => finding.level === wanted && applies(finding)).length;
  // Kept apart because the same values go both into the row and into the audit record, which
  // therefore agree.
  const told = {
    analysisRunId,
    vdkScore: scores.VDK.score.value,
    gibScore: scores.GIB.score.value,
    complianceScore: scores.UYUM.score.value,
    highCount: countOf('yuksek'),
  };
  // Scores and counts stand in their own columns beside resultJson, which holds the full result
  // that readResult takes apart again.
  const row = saveWithHistory(
    auditRiskRuns,
    {
      ...told,
      companyId,
      analysisLabel,
      asOf,
      packVersion,
      note,
      mediumCount: countOf('orta'),
      missingCount: countOf('eksik'),
      parameterUnverified: parameters.unverified,
      parameterMissingJson: JSON.stringify(parameters.missing),
      resultJson: JSON.stringify(result),
      basisJson: basisJson({}),
    },
    ctx.repo,
    'Denetim riski analizi kaydedildi',
  );
  // One that looks back at books that were replaced since is kept as evidence, but finds nothing in today's.
  if (!analysisRunId || !periodId || speaksForPeriod(ctx, { id: analysisRunId, companyId, periodId }))
    writeFindings(ctx, row, live);
  auditRecord(ctx, { table: 'audit_risk_runs', id: row.id, companyId, after: told });
  return runDto(row, namesOf(ctx.db));
}

export function freezeRun(
  { id, version, reason }: InputOf<typeof denetimDondur>,
  ctx: HandlerContext,
): AuditRun {
  // The request names just the run, so the row is loaded first and access is checked against the
  // company stored in it.
  const run = findById(ctx, auditRiskRuns, id);
  if (!run) throw new ZvError('BULUNAMADI', bulunamadiIletisi(SAVED_RUN));
  ctx.assertCompanyAccess(run.companyId);
  // Freezing is a one-way step here: a second request is refused before the version is looked at,
  // and the first reason and time stay.
  if (run.frozen)
    throw new ZvError('DOGRULAMA', 'Bu analiz zaten dondurulmuş; dondurulan kayıt değiştirilemez.');
  // The row and the audit record share this object, so both tell the same moment.
  const after = { frozen: true, frozenAt: ctx.now };
  const row = saveWithHistory(
    auditRiskRuns,
    { ...after, id, version, frozenBy: ctx.requireUser().id, frozenReason: reason },
    ctx.repo,
    reason,
    { action: 'status' },
  );
  auditRecord(ctx, {
    table: 'audit_risk_runs',
    id,
    companyId: run.companyId,
    before: { frozen: false },
    after,
    reason,
  });
  return runDto(row, namesOf(ctx.db));
}
