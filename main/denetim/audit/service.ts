/*
 * Wires the audit risk contracts to their handlers on the router, and adds this area's reports,
 * run controls and alert scanner to the shared services. Requests with heavier work are split in
 * two: a prepare step builds a value, and the handler receives it as its third argument. Overview
 * and inputs handlers just return that value, while the analysis and report handlers finish the
 * job with it. The remaining contracts go straight to a handler with no prepare step.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  denetimAksiyonDurum,
  denetimAksiyonKaydet,
  denetimAksiyonlar,
  denetimYanitKaydet,
  denetimYanitlar,
} from '#shared/contracts/denetim/audit-records.ts';
import {
  type AuditGuide,
  type AuditInputs,
  type AuditOverview,
  denetimAnaliz,
  denetimDondur,
  denetimGecmis,
  denetimGirdiler,
  denetimOzet,
  denetimRapor,
  denetimRehber,
} from '#shared/contracts/denetim/audit-risk.ts';
import { withPauses } from '#shared/data/steps.ts';
import { AUDIT_SCENARIOS } from '#shared/denetim/audit/catalogue/index.ts';
import { AUDIT_GUIDE_INTRO, AUDIT_GUIDE_TOPICS } from '#shared/denetim/audit/guide.ts';
import { AUDIT_DISCLAIMER } from '#shared/denetim/audit/labels.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { listAuditRiskRuns } from '../../db/stores/denetim/audit-risk-runs.ts';
import { requireReport } from '../../rapor/definitions/registry.ts';
import { chooseOutput, finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import { envOf } from '../../rapor/pipeline/environment.ts';
import { produceReport } from '../../rapor/pipeline/produce.ts';
import { requestOf } from '../../rapor/service.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { listActions, saveAction, setActionStatus } from './actions.ts';
import { letterAlertScanner } from './alerts.ts';
import { annualFindings } from './annual.ts';
import { listAnswers, saveAnswer } from './answers.ts';
import { namesOf } from './editing.ts';
import { inputView } from './inputs/view.ts';
import { buildOverview } from './overview.ts';
import { quarterFindings } from './quarters.ts';
import { registerAuditRiskReports } from './reports/register.ts';
import { computeLive, freezeRun, renewedFindings, runDto, saveRun } from './runs.ts';

export function registerDenetimRiskiService(router: Router, deps: ServiceDeps): void {
  registerAuditRiskReports();
  offerRunControl(renewedFindings);
  offerRunControl(quarterFindings);
  offerRunControl(annualFindings);
  deps.yonetim.alerts.registerScanner(letterAlertScanner);
  // The handler only passes on what prepare built. setImmediate here is the promise version from
  // node:timers/promises, so waiting on it lets the event loop serve other work between steps; the
  // global callback version would not return a promise.
  router.handle(denetimOzet, (_input, _ctx, overview: AuditOverview) => overview, {
    prepare: (input, ctx) => withPauses(buildOverview(input, ctx), setImmediate),
  });
  router.handle(denetimAnaliz, saveRun, {
    prepare: (input, ctx) => computeLive(ctx, input),
  });
  router.handle(denetimDondur, freezeRun);
  router.handle(denetimGecmis, listRuns);
  router.handle(denetimRehber, guide);
  router.handle(denetimAksiyonlar, listActions);
  router.handle(denetimAksiyonKaydet, saveAction);
  router.handle(denetimAksiyonDurum, setActionStatus);
  router.handle(denetimYanitKaydet, saveAnswer);
  router.handle(denetimYanitlar, listAnswers);
  router.handle(denetimGirdiler, (_input, _ctx, view: AuditInputs) => view, {
    prepare: (input, ctx) => withPauses(inputView(input, ctx), setImmediate),
  });
  // The router hands over only input and context, so both arrows close over deps. A null choice is
  // passed on to finishOutput as well, not filtered out here.
  router.handle(denetimRapor, (_input, ctx, choice: OutputChoice | null) => finishOutput(ctx, deps, choice), {
    prepare: (input, ctx) => prepareReport(input, ctx, deps),
  });
}

/**
 * The name lookup is made once per request and shared by all rows.
 */
function listRuns({ companyId }: InputOf<typeof denetimGecmis>, { db }: HandlerContext) {
  const nameOf = namesOf(db);
  return listAuditRiskRuns(db, companyId, { withFrozen: true }).map((row) => runDto(row, nameOf));
}

/**
 * Fields are picked by name, so a new catalogue field stays out of the reply until it is added
 * here. The spreads copy the lists, which keeps the shared constants apart from the returned
 * object.
 */
const guide = (): AuditGuide => ({
  intro: AUDIT_GUIDE_INTRO,
  topics: [...AUDIT_GUIDE_TOPICS],
  catalog: AUDIT_SCENARIOS.map(({ code, title, family, whatItChecks, weight, ...row }) => ({
    code,
    title,
    family,
    whatItChecks,
    weight,
    agencies: [...row.agency],
    inputs: [...row.inputs],
    thresholdCodes: [...row.thresholdCodes],
    sources: [...row.sources],
  })),
  disclaimer: AUDIT_DISCLAIMER,
});

async function prepareReport(
  { code, format, openAfter, ...chosen }: InputOf<typeof denetimRapor>,
  ctx: HandlerContext,
  deps: ServiceDeps,
) {
  // These keys must match the reports' own param keys exactly: the filter below silently drops a
  // mismatch.
  const given = {
    sirket: chosen.companyId,
    calistirma: chosen.analysisRunId,
    donem: chosen.periodId,
    kayit: chosen.kayitId,
    yazi: chosen.yaziId,
  };
  // A report refuses parameters that it doesn't name.
  const named = requireReport(code).params?.map(({ key }) => key) ?? [];
  // If a report names only sirket and donem, the other three keys are dropped; with no params
  // list, the result is an empty object. Only keys are tested, so a named key stays even when its
  // value is undefined.
  const params = Object.fromEntries(Object.entries(given).filter(([key]) => named.includes(key)));
  // format comes after the spread, so it wins over any format in the built request.
  const produced = await produceReport({
    ...requestOf({ code, params, templateId: null }, ctx, envOf(ctx, deps)),
    format,
  });
  return chooseOutput(deps, produced, openAfter);
}
