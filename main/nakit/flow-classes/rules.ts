/*
 * Serves the requests that list, save, switch, preview and reapply a company's statement rules.
 * The slow scans over stored lines run as generators in the prepare step, with pauses, and their
 * result reaches the handler as its third argument. The handlers themselves run without awaiting,
 * reading the rule list afresh before they act on it. Two versions guard a change: the rule's own,
 * checked against the caller's, and that of the whole list, handed on when it is written.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type StatementRule,
  type StoredStatementRule,
  statementRulesList,
  statementRulesPreview,
  statementRulesReapply,
  statementRulesSave,
  statementRulesSetStatus,
} from '#shared/contracts/nakit/statement-rules.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, refusal, ZvError } from '#shared/errors/zv-error.ts';
import { STATEMENT_RULE_LIMITS } from '#shared/nakit/ekstre/limits.ts';
import { checkRulePattern } from '#shared/nakit/ekstre/rules/patterns.ts';
import {
  checkRuleAmounts,
  hasBounds,
  notAppliedReason,
  sortRules,
} from '#shared/nakit/ekstre/rules/rules.ts';
import { valueKey } from '#shared/text/folding.ts';
import { findById } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { bankAccounts } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { computeImpact, countHits, type Hits, type Impact, noImpact } from './impact.ts';
import { parseRow, type RuleList, writeRule } from './rule-list.ts';

export function registerStatementRuleHandlers(router: Router): void {
  router.handle(statementRulesList, (_input, _ctx, counted: ResultOf<typeof statementRulesList>) => counted, {
    prepare: (input, ctx) => withPauses(list(input, ctx), setImmediate),
  });
  router.handle(statementRulesSave, save, { prepare: impactOfSave });
  // Switching a status has no prepare step, so its answer carries no impact counts or closed-month
  // warning.
  router.handle(statementRulesSetStatus, setStatus);
  router.handle(statementRulesPreview, (_input, _ctx, impact: Impact) => impact, {
    prepare: (input, ctx) => withPauses(preview(input, ctx), setImmediate),
  });
  router.handle(statementRulesReapply, reapply, {
    prepare: (input, ctx) =>
      withPauses(countHits(ctx.db, input, parseRow(ctx.db, input.companyId).rules), setImmediate),
  });
}

const { maxActiveRules, maxTotalRules, textPatternMaxLength } = STATEMENT_RULE_LIMITS.value;

type RuleFields = Omit<InputOf<typeof statementRulesSave>, 'companyId' | 'id' | 'version'>;

const activeCount = ({ rules }: RuleList) => rules.filter(({ status }) => status === 'aktif').length;

/**
 * Finds the account by id alone, whichever company it belongs to; fieldProblem does the comparison
 * with the company.
 */
const accountOf = (ctx: HandlerContext, { bankAccountId }: RuleFields) =>
  bankAccountId ? findById(ctx, bankAccounts, bankAccountId) : undefined;

const toDto = (ctx: HandlerContext, companyId: string, rule: StoredStatementRule): StatementRule => ({
  ...rule,
  companyId,
  bankAccountLabel: accountOf(ctx, rule)?.label ?? null,
  notApplied: notAppliedReason(rule),
});

function fieldProblem(ctx: HandlerContext, companyId: string, fields: RuleFields): string | null {
  // An id that finds no account counts as foreign too, since undefined differs from the company's
  // id. A rule without an account skips this check.
  const foreignAccount = fields.bankAccountId && accountOf(ctx, fields)?.companyId !== companyId;
  return (
    checkRulePattern(fields.matchType, fields.pattern) ??
    checkRuleAmounts(fields) ??
    (foreignAccount ? 'Seçilen banka hesabı bu şirkete ait değil.' : null)
  );
}

/**
 * Compares the version of the single rule, so a change to another rule in the list is no conflict
 * here. On a conflict the error carries the current rule.
 */
function assertVersion({ rules }: RuleList, id: string, version: number | undefined): StoredStatementRule {
  if (version === undefined) throw refusal('Kuralı güncellemek için sürüm numarası gerekir.');
  const rule = rules.find((one) => one.id === id);
  if (!rule) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Ekstre kuralı'));
  if (rule.version !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Kural başka bir oturumda değişti; listeyi yenileyip yeniden deneyin.',
      {
        table: 'settings',
        id,
        current: rule,
      },
    );
  return rule;
}

/** A new rule, or the next version of a stored one. */
function ruleOf(
  { repo }: HandlerContext,
  fields: RuleFields,
  before?: StoredStatementRule,
): StoredStatementRule {
  // These defaults serve a new rule: version 0 becomes 1 below, while a stored rule at version 3
  // becomes 4 and keeps its id, status and creation data.
  const {
    id = newId(),
    version = 0,
    status = 'aktif',
    createdAt = repo.now,
    createdBy = repo.userId,
  } = before ?? {};
  // The fields are spread first so that the values after them win. setStatus passes a whole stored
  // rule as fields, whose old version and update stamp would otherwise survive. A currency is kept
  // only along with amount bounds.
  return {
    ...fields,
    currency: hasBounds(fields) ? fields.currency : null,
    id,
    version: version + 1,
    status,
    createdAt,
    createdBy,
    updatedAt: repo.now,
    updatedBy: repo.userId,
  };
}

function* list(
  { companyId }: InputOf<typeof statementRulesList>,
  ctx: HandlerContext,
): Steps<ResultOf<typeof statementRulesList>> {
  const stored = parseRow(ctx.db, companyId);
  // The counts are keyed by rule object, so the same parsed list must serve both the scan and the
  // lookups in hitCounts. Rules that are not applied are missing from the map and show 0.
  const { hits, ...scan } = yield* countHits(ctx.db, { companyId }, stored.rules);
  return {
    ...scan,
    rules: sortRules(stored.rules).map((rule) => toDto(ctx, companyId, rule)),
    listVersion: stored.version,
    activeCount: activeCount(stored),
    maxActive: maxActiveRules,
    hitCounts: Object.fromEntries(stored.rules.map((rule) => [rule.id, hits.get(rule) ?? 0])),
    patternMaxLength: textPatternMaxLength,
  };
}

/**
 * Called for new rules only, as an edit adds none. Passive rules fill the total too, and the limit
 * on active ones applies because a new rule starts as aktif.
 */
function assertRoom(stored: RuleList): void {
  if (stored.rules.length >= maxTotalRules)
    throw refusal(
      `Bir şirket için en çok ${maxTotalRules} kural tanımlanabilir; kullanılmayan kuralları yeniden kullanın.`,
    );
  if (activeCount(stored) >= maxActiveRules)
    throw refusal(
      `Bir şirket için en çok ${maxActiveRules} etkin kural olabilir; kullanılmayan kuralları pasife alın.`,
    );
}

/** Of the rules as they stand when it is written: one that was saved meanwhile has it worked out anew. */
async function impactOfSave(
  { companyId, id, version: _, ...fields }: InputOf<typeof statementRulesSave>,
  ctx: HandlerContext,
): Promise<Impact> {
  // No scan is spent on fields that save will refuse; it repeats this check and throws the
  // problem.
  if (fieldProblem(ctx, companyId, fields)) return noImpact();
  for (;;) {
    const stored = parseRow(ctx.db, companyId);
    const before = stored.rules.find((rule) => rule.id === id);
    const after = ruleOf(ctx, fields, before);
    // Editing keeps the status, so a passive rule stays passive and changes no line.
    if (after.status !== 'aktif') return noImpact();
    const impact = await withPauses(computeImpact(ctx, { companyId }, after, stored.rules), setImmediate);
    // The version of the whole list is compared, not that of this rule, because a change to any
    // other rule can alter which lines this one wins. The scan pauses, so such a change can land
    // in the middle of it.
    if (parseRow(ctx.db, companyId).version === stored.version) return impact;
  }
}

function save(
  { companyId, id, version, ...fields }: InputOf<typeof statementRulesSave>,
  ctx: HandlerContext,
  { closedMonthChanges, closedMonthWarning }: Impact,
) {
  requireActiveCompany(ctx, companyId);
  const problem = fieldProblem(ctx, companyId, fields);
  if (problem) throw refusal(problem);
  const stored = parseRow(ctx.db, companyId);
  // Names are compared by their folded key, against passive rules as well; the rule being edited
  // may keep its own name.
  const namesake = stored.rules.find(
    (rule) => rule.id !== id && valueKey(rule.name) === valueKey(fields.name),
  );
  if (namesake) throw fieldError('name', `"${namesake.name}" adlı bir kural zaten var; farklı bir ad verin.`);
  // An id means an edit and then needs a matching version; without one the rule is new and needs
  // room.
  const before = id ? assertVersion(stored, id, version) : undefined;
  if (!before) assertRoom(stored);

  const after = ruleOf(ctx, fields, before);
  // Writing takes the list as read above, whose version is passed along as the expected one, so
  // the checks and the write concern the same list.
  writeRule(ctx.repo, stored, after);
  // All rules of a company share one settings row, so the rule's id is appended to the key to tell
  // their audit records apart.
  auditRecord(ctx, { table: 'settings', id: `${stored.key}#${after.id}`, companyId, before, after });
  return { ...toDto(ctx, companyId, after), closedMonthChanges, closedMonthWarning };
}

function setStatus(
  { companyId, id, version, status, reason }: InputOf<typeof statementRulesSetStatus>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  const stored = parseRow(ctx.db, companyId);
  const before = assertVersion(stored, id, version);
  if (before.status === status) throw refusal('Kural zaten bu durumda.');
  // The rule cannot be active already, as an equal status was refused just above, so the count
  // covers only the others. Switching to passive needs no room.
  if (status === 'aktif' && activeCount(stored) >= maxActiveRules)
    throw refusal(`Bir şirket için en çok ${maxActiveRules} etkin kural olabilir.`);
  // The stored rule serves as both fields and earlier form, which raises its version and update
  // stamp. The new status must come last, because ruleOf carries over the old one.
  const after = { ...ruleOf(ctx, before, before), status };
  writeRule(ctx.repo, stored, after, reason);
  auditRecord(ctx, {
    table: 'settings',
    id: `${stored.key}#${id}`,
    companyId,
    reason,
    before: { status: before.status },
    after: { status },
  });
  return toDto(ctx, companyId, after);
}

function* preview(
  { companyId, id, statementId, ...fields }: InputOf<typeof statementRulesPreview>,
  ctx: HandlerContext,
): Steps<Impact> {
  const problem = fieldProblem(ctx, companyId, fields);
  // A problem is returned with zero counts instead of being thrown, unlike in save.
  if (problem) return { ...noImpact(), problem };
  const { rules } = parseRow(ctx.db, companyId);
  const edited = rules.find((rule) => rule.id === id);
  // The draft is forced to aktif, so a passive rule shows what it would do once switched on,
  // whereas impactOfSave reports no impact for it.
  return yield* computeImpact(
    ctx,
    { companyId, statementId },
    { ...ruleOf(ctx, fields, edited), status: 'aktif' },
    rules,
  );
}

/**
 * Changes no statement line: it returns the counts from the prepare step and records them in the
 * audit log.
 */
function reapply(
  { companyId, statementId }: InputOf<typeof statementRulesReapply>,
  ctx: HandlerContext,
  { hits, ...counts }: Hits,
) {
  requireActiveCompany(ctx, companyId);
  const { key } = parseRow(ctx.db, companyId);
  // Rules without hits are left out of the answer, and the rest keep their order of precedence.
  // The audit record's kuralSayisi still counts every applied rule, including those with 0.
  const byRule = [...hits]
    .filter(([, count]) => count)
    .map(([{ id, name }, count]) => ({ ruleId: id, name, count }));
  const result = { ...counts, byRule };
  auditRecord(ctx, {
    table: 'settings',
    id: key,
    companyId,
    after: { ...result, statementId: statementId ?? null, kuralSayisi: hits.size },
  });
  return result;
}
