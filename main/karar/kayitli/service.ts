/*
 * Saves, lists and changes the status of decision trials. A save calculates the result again from
 * the inputs, stores inputs, result and basis as JSON text, and writes an audit record. Each of
 * the three handlers answers through toTrialDto, which reads the stored result back and lets
 * trialResultOf mark an early settlement that no longer holds today. So a result is fixed at
 * saving, while the remarks on it depend on the day of reading.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  decisionTrialsList,
  decisionTrialsSave,
  decisionTrialsSetStatus,
} from '#shared/contracts/karar/trials.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { computeInvestment } from '#shared/karar/deneme/investment.ts';
import { computeSaleFinancing } from '#shared/karar/deneme/sale-financing.ts';
import { basisJson } from '#shared/money/settled.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { decisionTrials } from '../../db/schema/index.ts';
import { type DecisionTrialRow, listDecisionTrials } from '../../db/stores/karar/decision-trials.ts';
import { auditStatus } from '../../nakit/records/record-writes.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { computeCreditTrial } from '../deneme/credit-trial.ts';
import { computeEarlySettlement, owedBasis } from '../deneme/early-settlement.ts';
import { trialResultOf } from './settled.ts';
import { faultless } from './stored.ts';

const TABLE = 'decision_trials';

export function registerSavedTrials(router: Router): void {
  router.handle(decisionTrialsList, listTrials);
  router.handle(decisionTrialsSave, saveTrial);
  router.handle(decisionTrialsSetStatus, setStatus);
}

/**
 * The spread keeps the row's own columns, JSON texts included, and adds the parsed inputs and the
 * result as it stands on the local date of the request.
 */
const toTrialDto = ({ db, nowDate }: HandlerContext, row: DecisionTrialRow) => ({
  ...row,
  inputs: parseJson(row.inputsJson),
  result: trialResultOf(db, row, localDateIso(nowDate)),
});

const listTrials = (
  { companyId, tool, includeArchived }: InputOf<typeof decisionTrialsList>,
  ctx: HandlerContext,
) =>
  listDecisionTrials(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId),
    tool,
    statuses: includeArchived ? [] : ['aktif'],
  }).map((row) => toTrialDto(ctx, row));

/**
 * Picks the calculation by tool and throws if it can't give a result worth storing. Three tools
 * report problems in an errors list, which faultless turns into one exception; an early settlement
 * reports them through its verdict instead.
 */
function recompute(
  ctx: HandlerContext,
  companyId: string,
  { tool, inputs }: InputOf<typeof decisionTrialsSave>['trial'],
) {
  switch (tool) {
    case 'kredi_denemesi':
      return faultless(computeCreditTrial(ctx, companyId, inputs));
    case 'satis_finansman':
      return faultless(computeSaleFinancing(inputs));
    case 'yatirim':
      return faultless(computeInvestment(inputs));
    case 'erken_kapama': {
      const result = computeEarlySettlement(ctx, companyId, inputs);
      if (result.verdict !== 'hesaplanamadi') return result;
      const why = result.remainingContractual.note ?? '';
      // The note that explains the failure may be null; the trim then removes the space left at
      // the end of the sentence.
      throw new ZvError(
        'DOGRULAMA',
        `Kalan sözleşmeli ödeme hesaplanamadığı için deneme kaydedilemez. ${why}`.trim(),
      );
    }
  }
}

/** Stores what the inputs give now, never a result that the window sends. */
function saveTrial(
  { companyId, title, note, trial }: InputOf<typeof decisionTrialsSave>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  // Calculated before anything is written, so a failing calculation leaves neither a row nor an
  // audit record.
  const result = recompute(ctx, companyId, trial);
  // Only an early settlement has these two inputs; for the other tools, or when one is undefined,
  // the columns get null.
  const { productId = null, validUntil = null } = trial.tool === 'erken_kapama' ? trial.inputs : {};
  const head = { tool: trial.tool, title, productId, validUntil };
  // The basis records what was owed on the loan on the result's asOf day, for trialResultOf to
  // compare with later. Without a product, an asOf or an owed basis it is an empty object.
  const row = saveWithHistory(
    decisionTrials,
    {
      ...head,
      companyId,
      note,
      inputsJson: canonicalJson(trial.inputs),
      resultJson: canonicalJson(result),
      basisJson: basisJson(
        (productId && 'asOf' in result && owedBasis(ctx.db, productId, result.asOf)) || {},
      ),
    },
    ctx.repo,
    'Karar denemesi kaydedildi',
  );
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after: { ...head, inputs: trial.inputs } });
  return toTrialDto(ctx, row);
}

function setStatus(input: InputOf<typeof decisionTrialsSetStatus>, ctx: HandlerContext) {
  // The row is fetched before the change because the audit entry needs both states.
  const before = requireOwned(ctx, decisionTrials, input, 'Karar denemesi');
  const after = changeStatus(ctx, decisionTrials, before, input, ['aktif']);
  auditStatus(ctx, TABLE, before, after, input.reason);
  return toTrialDto(ctx, after);
}
