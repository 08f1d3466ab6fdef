/*
 * Works out the risk chain of one analysis run and shapes it into the view that callers show or
 * record. The run is loaded with its extended ratios, its trial balance, statements and tax return
 * are reconciled, and the company's stored rules are evaluated; riskChainOf then joins the results
 * into one chain. The stepped path is a generator, so its caller can pause at each yield. The
 * trace function returns what the result depends on beside the run itself.
 */
import type { RiskChainView } from '#shared/contracts/denetim/risk-zinciri.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { buildRiskChain } from '#shared/denetim/risk-zinciri/chain.ts';
import { type ReconSide, runDocumentReconciliation } from '#shared/denetim/risk-zinciri/reconciliation.ts';
import { evaluateUserRiskRules } from '#shared/denetim/risk-zinciri/user-rules.ts';
import { figure, missing } from '#shared/money/figure.ts';
import { minorToLira } from '#shared/money/minor.ts';
import { cashWarningsOf, untoldCashWarnings } from '#shared/oran/advanced/cash-quality.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { figuresToDto, toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { PeriodBooks } from '../../calistirma/derivation/node.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import {
  listChecks,
  listFindings,
  listStatementLines,
  listStatements,
} from '../../db/stores/analiz/run-results.ts';
import {
  linesOfSums,
  mainAccountLines,
  mainAccountSumsInSteps,
} from '../../db/stores/analiz/trial-balance-sums.ts';
import { MIZAN_TURLERI, trialBalancesOfDeclaration } from '../../db/stores/analiz/trial-balances.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { fxRatesTrace } from '../../db/stores/kur/fx-rates.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { AdvancedContext } from '../../oran/advanced/context.ts';
import { debtServiceTrace, type ExtendedRun, loadExtended } from '../../oran/advanced/debt-service.ts';
import type { HandlerContext } from '../../router/context.ts';
import { listStoredRules, RISK_RULES_KEY } from './rules.ts';

/** The statements attached to the period's corporate tax return, unless the run itself was made from them. */
function findDeclaration(db: Db, { run, summary }: AdvancedContext) {
  // The run's own trial balance is passed over because comparing a source with itself would agree
  // by construction, and a rejected one is passed over too. The first that remains in the store's
  // order is used.
  const declaration = kurumlarDeclarationOf(db, run.companyId, run.periodId, summary.periodYear);
  const attached =
    declaration &&
    trialBalancesOfDeclaration(db, declaration.id).find(
      ({ id, status }) => id !== run.trialBalanceId && status !== 'reddedildi',
    );
  const lines = attached && mainAccountLines(db, attached.id);
  // A return whose tables hold no main account lines counts as no return, so reconcile passes a
  // sentence with the reason instead of an empty list.
  return lines?.length
    ? { lines, label: attached?.sourceLabel ? `Beyanname (${attached.sourceLabel})` : 'Beyanname' }
    : null;
}

/**
 * Hands up to three sources to the comparison. One that can't be used is passed as null or, for
 * the tax return, as the sentence that tells the user why.
 */
function* reconcile(db: Db, context: AdvancedContext) {
  const { run } = context;
  // The corporate tax return covers a whole year, so a period that doesn't close the year isn't
  // looked up at all and gets its own explanation below.
  const interim = !companyYears(db, run.companyId).closesYear(periodOfStoredRun(db, run));
  const declaration = interim ? null : findDeclaration(db, context);
  const kind = findById({ db }, trialBalances, run.trialBalanceId)?.detectedKind;
  const statements = listStatements(db, run.id);
  const compared = statements.filter(({ type }) => type !== 'nakit_akim').map(({ id }) => id);
  // Main account sums are read only when the run's source was detected as a trial balance kind.
  // The yield* passes the pauses of that long read on to the caller.
  const lines =
    kind && MIZAN_TURLERI.includes(kind)
      ? linesOfSums(yield* mainAccountSumsInSteps(db, run.trialBalanceId))
      : null;
  yield;
  // Stored amounts are in minor units and are turned into lira first, since the comparison works
  // in lira.
  const reconciliation = runDocumentReconciliation({
    lines,
    statements: listStatementLines(db, compared).map(({ itemCode, label, amountMinor }) => ({
      itemCode,
      label,
      amount: minorToLira(amountMinor),
    })),
    derivedResult: statements.some(({ hasSyntheticPnl }) => hasSyntheticPnl),
    existingChecks: listChecks(db, { runId: run.id }),
    declaration:
      declaration?.lines ??
      (interim
        ? 'Ara dönem, yıllık kurumlar vergisi beyannamesiyle karşılaştırılmaz.'
        : 'Bu dönem için analizin kaynağından ayrı, mali tablo ekli bir kurumlar vergisi beyannamesi yüklenmemiş.'),
  });
  return { ...reconciliation, declarationLabel: declaration?.label ?? null };
}

/**
 * The default runs the whole reconciliation without pausing, for callers that aren't stepped.
 * riskChainInSteps passes its finished result, so the default isn't evaluated and nothing is
 * reconciled twice.
 */
export function riskChainOf(
  ctx: HandlerContext,
  { context, extended }: ExtendedRun,
  reconciliation = atOnce(reconcile(ctx.db, context)),
) {
  const { run } = context;
  const ratios = [...context.ratios, ...extended];
  const userRules = evaluateUserRiskRules(listStoredRules(ctx, run.companyId), ratios);
  const cash = { ...context, extended };
  // The actions are keyed by finding code; if two findings of the run share a code, the later one
  // wins.
  const chain = buildRiskChain({
    periodLabel: run.periodLabel,
    ratios,
    userRules,
    actions: new Map(listFindings(ctx.db, run.id).map(({ code, aksiyon }) => [code, aksiyon])),
    reconciliation: reconciliation.tests,
    cashWarnings: cashWarningsOf(cash),
    untoldCash: untoldCashWarnings(cash),
  });
  return { ...chain, reconciliation, userRules };
}

/**
 * A side without a value still becomes a money figure, one that carries its sources and a reason
 * naming the document.
 */
const sideDto = ({ label, value, sources }: ReconSide) => ({
  label,
  value: toFigureDto(
    value ? figure(value, sources, { unit: 'para' }) : missing(`${label} bulunamadı.`, sources, [], 'para'),
  ),
});

/** Of what the chain reads beside the run: the rules, the tables of the tax return and the debt service. */
export function riskChainTrace({ db, company, period }: PeriodBooks) {
  const { id: periodId, endDate, interimMonths, year } = period;
  const declaration = kurumlarDeclarationOf(db, company.id, periodId, year);
  // The rules enter through the version of their settings row, which is undefined while there is
  // no row. The trial balances enter as id and status because findDeclaration chooses by those
  // two.
  return [
    getSettingRow(db, RISK_RULES_KEY(company.id))?.version,
    companyYears(db, company.id).closesYear(period),
    declaration && trialBalancesOfDeclaration(db, declaration.id).map(({ id, status }) => [id, status]),
    debtServiceTrace(db, company.id, endDate, interimMonths),
    fxRatesTrace(db, endDate),
  ];
}

export function* riskChainInSteps(ctx: HandlerContext, runId: string): Steps<RiskChainView> {
  const loaded = loadExtended(ctx, runId);
  yield;
  const reconciliation = yield* reconcile(ctx.db, loaded.context);
  yield;
  const { findings, untold, summary, userRules } = riskChainOf(ctx, loaded, reconciliation);
  // A rule whose metric isn't among the run's ratios takes its name from the ratio library, or
  // shows the bare metric code if the library lacks it too.
  return {
    run: loaded.context.summary,
    summary,
    untold,
    findings: findings.map(({ figure: value, ...finding }) => ({
      ...finding,
      value: value && toCappedFigureDto(value),
    })),
    ruleEvaluations: userRules.map(({ rule, metric, triggered, reason }) => ({
      ruleId: rule.id,
      name: rule.name,
      triggered,
      reason,
      metricName: (metric?.def ?? findRatioDefinition(rule.metricCode))?.name ?? rule.metricCode,
      value: metric && toCappedFigureDto(metric.figure),
    })),
    reconciliation: {
      ...reconciliation,
      tests: reconciliation.tests.map(({ left, right, ...test }) => ({
        ...figuresToDto(test),
        left: sideDto(left),
        right: sideDto(right),
      })),
    },
    disclaimer: RATING_DISCLAIMER,
  };
}
