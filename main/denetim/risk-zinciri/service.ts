/*
 * Connects the risk chain to the router, the reports and the controls that go with a run. The
 * chain is computed first, in steps with pauses, and the finished view is then recorded as
 * findings in one synchronous pass. A direct request and a run control share both halves, so they
 * store the same findings.
 */
import { setImmediate } from 'node:timers/promises';
import { riskZinciriBulgulari } from '#engine/bulgu/of-risk.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  analizGelismisKuralDurum,
  analizGelismisKuralEkle,
  analizGelismisKuralGuncelle,
  analizGelismisKurallar,
  analizGelismisRiskZinciri,
  type RiskChainView,
} from '#shared/contracts/denetim/risk-zinciri.ts';
import { withPauses } from '#shared/data/steps.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { bankaAccess } from '../../oran/advanced/debt-service.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { riskChainInSteps, riskChainTrace } from './compute.ts';
import { riskRulesReport } from './report.ts';
import { createRule, listStoredRules, setRuleStatus, updateRule } from './rules.ts';

export function registerRiskChainService(router: Router): void {
  // The result of prepare arrives as the third argument of recordRiskChain, so the handler itself
  // only has to write.
  router.handle(analizGelismisRiskZinciri, recordRiskChain, {
    prepare: ({ runId }, ctx) => withPauses(riskChainInSteps(ctx, runId), setImmediate),
  });
  router.handle(analizGelismisKurallar, ({ companyId }, ctx) => listStoredRules(ctx, companyId));
  router.handle(analizGelismisKuralEkle, createRule);
  router.handle(analizGelismisKuralGuncelle, updateRule);
  router.handle(analizGelismisKuralDurum, setRuleStatus);
  offerReports(riskRulesReport());
  offerRunControl({
    ad: 'Risk kuralları ve nakit kalitesi',
    okunan: riskChainTrace,
    // Computes now but writes nothing yet: the findings are stored when the returned function is
    // called.
    async hazirla({ id: runId }, ctx) {
      const view = await withPauses(riskChainInSteps(ctx, runId), setImmediate);
      return () => recordRiskChain({ runId }, ctx, view);
    },
  });
}

/**
 * The input goes unused because the view already carries the run it was computed for.
 */
function recordRiskChain(
  _input: InputOf<typeof analizGelismisRiskZinciri>,
  ctx: HandlerContext,
  view: RiskChainView,
): RiskChainView {
  const { belgeMutabakati, riskKurali, nakitKalitesi } = riskZinciriBulgulari(view);
  // Who can't see the instalments can't tell that a rule on the debt service no longer holds.
  const resolveMissing = bankaAccess(ctx.requireUser()).allowed;
  // Document comparisons and cash checks each pass a scopeKey of their own; the rule findings are
  // written without one.
  writeViewFindings(ctx, view.run, {
    sourceType: 'karsilastirma',
    scopeKey: 'belge-mutabakati',
    ...belgeMutabakati,
  });
  writeViewFindings(ctx, view.run, { sourceType: 'risk_kurali', ...riskKurali, resolveMissing });
  writeViewFindings(ctx, view.run, {
    sourceType: 'nakit_kontrol',
    scopeKey: 'nakit-kalitesi',
    ...nakitKalitesi,
  });
  return view;
}
