/*
 * Serves the cash-flow class of statement lines and lets a user correct the class of one line by
 * hand. Reading classifies a whole statement as a generator of steps, with pauses between them.
 * Writing stores the correction and then classifies just that line again, so both answers come
 * from the same classifier and pass through the same mapping.
 */
import { setImmediate } from 'node:timers/promises';
import { CASH_FLOW_CLASS_CODES, CASH_FLOW_CLASS_LABELS } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type LineFlowClass,
  statementLinesFlowClasses,
  statementLinesSetFlowClass,
} from '#shared/contracts/nakit/statement-lines.ts';
import { atOnce, type Steps, withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankStatementLines } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { lineNotFound, requireEditable, requireStatementOf } from '../statements/guards.ts';
import { type ClassifiedLine, classifyLines, classifyStatement, rulesInForce } from './classify.ts';

export function registerFlowClassHandlers(router: Router): void {
  // The work is done in `prepare`, which gives the event loop a turn through `setImmediate`
  // between steps; the handler itself just hands on the finished result.
  router.handle(statementLinesFlowClasses, (_input, _ctx, classes: FlowClasses) => classes, {
    prepare: (input, ctx) => withPauses(flowClasses(input, ctx), setImmediate),
  });
  router.handle(statementLinesSetFlowClass, setFlowClass);
}

/**
 * `version` is the line's own, which a later correction has to send back. A classification without
 * a user rule keeps its empty `userRule`.
 */
const flowClassDto = ({ line, classification }: ClassifiedLine): LineFlowClass => ({
  ...classification,
  lineId: line.id,
  userRule: classification.userRule && { ...classification.userRule, ruleId: classification.userRule.id },
  version: line.version,
});

type FlowClasses = ResultOf<typeof statementLinesFlowClasses>;

function* flowClasses(
  { statementId }: InputOf<typeof statementLinesFlowClasses>,
  ctx: HandlerContext,
): Steps<FlowClasses> {
  const statement = requireStatementOf(ctx, statementId);
  const lines = (yield* classifyStatement(ctx.db, statement, ctx.logger)).map(flowClassDto);
  const byClass = Map.groupBy(lines, ({ flowClass }) => flowClass);
  // Counting starts from the list of codes and not from the groups, so a class without lines is
  // reported as 0 instead of being left out.
  return {
    lines,
    counts: Object.fromEntries(CASH_FLOW_CLASS_CODES.map((code) => [code, byClass.get(code)?.length ?? 0])),
    overriddenCount: lines.filter(({ overridden }) => overridden).length,
  };
}

function setFlowClass(input: InputOf<typeof statementLinesSetFlowClass>, ctx: HandlerContext) {
  const { companyId, lineId: id, version, flowClass, reason } = input;
  const { line, statement } = requireEditable(ctx, input);
  // An empty `flowClass` takes a correction away. Asking for what is already stored is refused
  // before anything is written, so neither the history nor the audit gets an entry without a
  // change.
  if (flowClass === line.flowClass)
    throw new ZvError(
      'DOGRULAMA',
      flowClass
        ? `Satır zaten "${CASH_FLOW_CLASS_LABELS[flowClass]}" olarak düzeltilmiş.`
        : 'Bu satırda kaldırılacak bir sınıf düzeltmesi yok.',
    );
  const saved = saveWithHistory(bankStatementLines, { id, version, flowClass }, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'bank_statement_lines',
    id,
    companyId,
    reason,
    before: { flowClass: line.flowClass },
    after: { flowClass, kaynak: flowClass ? 'kullanici' : 'kural' },
  });
  // The saved row is classified again because the class to show may now come from the rules: once
  // a correction is taken away, the input holds no class to return.
  const [classified] = atOnce(
    classifyLines(ctx.db, statement, [saved], rulesInForce(ctx.db, companyId, ctx.logger)),
  );
  if (!classified) throw lineNotFound();
  return flowClassDto(classified);
}
