// What rules do to the statements that are stored.

import type { ResultOf } from '#shared/contracts/define.ts';
import type { StoredStatementRule, statementRulesPreview } from '#shared/contracts/nakit/statement-rules.ts';
import type { Steps } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { STATEMENT_RULE_LIMITS } from '#shared/nakit/ekstre/limits.ts';
import {
  applicableRules,
  findFirstMatch,
  lineInput,
  ruleMatchesLine,
  sortRules,
} from '#shared/nakit/ekstre/rules/rules.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { type StatementLineRow, statementLinePortions } from '../../db/stores/nakit/bank-statement-lines.ts';
import { listBankStatements } from '../../db/stores/nakit/bank-statements.ts';
import type { HandlerContext } from '../../router/context.ts';
import { classifyLines } from './classify.ts';

const { maxStatementsScanned, previewSamples } = STATEMENT_RULE_LIMITS.value;

interface ScanScope {
  companyId: string;
  /** Without it the newest active statements. */
  statementId?: string | undefined;
}

function scanStatements(db: Db, { companyId, statementId }: ScanScope) {
  // An id is looked up only among this company's active statements, so one that belongs to another
  // company or is no longer active ends in BULUNAMADI below. Without an id an empty result is fine
  // and gives zero counts.
  const eligible = listBankStatements(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ id }) => !statementId || id === statementId,
  );
  if (statementId && !eligible.length) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Ekstre'));
  // The cut keeps the head of the list, so the note is true only while listBankStatements returns
  // the newest first.
  const statements = eligible.slice(0, maxStatementsScanned);
  return {
    statements,
    statementCount: statements.length,
    scanNote:
      eligible.length > statements.length
        ? `Şirketin ${eligible.length} etkin ekstresi var; yalnız en yeni ${maxStatementsScanned} ekstre tarandı, daha eski ekstrelerin satırları sayılara girmedi.`
        : null,
  };
}

function* activeLines(db: Db, { id }: { id: string }) {
  for (const lines of statementLinePortions(db, id)) yield lines.filter(({ status }) => status === 'aktif');
}

/**
 * The map is keyed by the rule objects themselves, not their ids: a caller must look up with the
 * same objects it passed in, as a second parse of the list would find nothing.
 */
export interface Hits extends Pick<Impact, 'statementCount' | 'lineCount' | 'skippedManual' | 'scanNote'> {
  matched: number;
  unmatched: number;
  hits: Map<StoredStatementRule, number>;
}

/** How many lines each applicable rule wins, in the order of their precedence. */
export function* countHits(db: Db, scope: ScanScope, stored: readonly StoredStatementRule[]): Steps<Hits> {
  const { statements, ...scan } = scanStatements(db, scope);
  const rules = sortRules(applicableRules(stored));
  // Starting each rule at 0 fixes the order of precedence in the map and keeps rules that win no
  // line; later calls to set do not move a key.
  const hits = new Map(rules.map((rule) => [rule, 0]));
  const counts = { lineCount: 0, matched: 0, skippedManual: 0, unmatched: 0 };
  for (const statement of statements)
    for (const lines of activeLines(db, statement)) {
      counts.lineCount += lines.length;
      for (const line of lines) {
        const input = lineInput(line, statement);
        const rule = findFirstMatch(rules, input);
        // A manually classified line counts as skipped only if a rule would have taken it.
        // Otherwise it adds to lineCount alone, so the other three counts need not sum to
        // lineCount.
        if (input.manual) counts.skippedManual += rule ? 1 : 0;
        else if (!rule) counts.unmatched++;
        else {
          counts.matched++;
          hits.set(rule, (hits.get(rule) ?? 0) + 1);
        }
      }
      // One step per portion of lines, which lets the caller pause between portions of a long
      // scan.
      yield;
    }
  return { ...scan, ...counts, hits };
}

/**
 * Asks about each month once and remembers both answers, so two dates in one month cost one check.
 * Only AY_KAPALI means closed; another error is passed on rather than taken for an answer.
 */
function closedMonthChecker(ctx: HandlerContext, companyId: string): (date: string) => boolean {
  const known = new Map<string, boolean>();
  function isClosed(month: string): boolean {
    try {
      ctx.assertMonthOpen(companyId, month);
      return false;
    } catch (error) {
      if (error instanceof ZvError && error.code === 'AY_KAPALI') return true;
      throw error;
    }
  }
  return (date) => {
    const month = monthOf(date);
    const closed = known.get(month) ?? isClosed(month);
    known.set(month, closed);
    return closed;
  };
}

export type Impact = ResultOf<typeof statementRulesPreview>;

/**
 * A function, not a shared constant, because computeImpact raises the counts and pushes into
 * samples of the object it gets.
 */
export const noImpact = (): Impact => ({
  statementCount: 0,
  lineCount: 0,
  affected: 0,
  shadowed: 0,
  skippedManual: 0,
  classChanges: 0,
  samples: [],
  problem: null,
  closedMonthChanges: 0,
  closedMonthWarning: null,
  scanNote: null,
});

/** What a rule would do in the place of its stored form. */
export function* computeImpact(
  ctx: HandlerContext,
  scope: ScanScope,
  draft: StoredStatementRule,
  stored: readonly StoredStatementRule[],
): Steps<Impact> {
  // The draft replaces the stored rule with its id, or joins as a new one. The draft object itself
  // goes in, since the scan below recognises its win by identity.
  const inPlace = new Map([...stored, draft].map((rule) => [rule.id, rule]));
  const rules = sortRules(applicableRules([...inPlace.values()]));
  const rulesNow = sortRules(applicableRules(stored));
  // Stays undefined for a new rule and for one that is not applied at present; such a draft can
  // lose no lines.
  const edited = rulesNow.find(({ id }) => id === draft.id);
  const { statements, ...scan } = scanStatements(ctx.db, scope);
  const inClosedMonth = closedMonthChecker(ctx, scope.companyId);
  const impact = { ...noImpact(), ...scan };
  for (const statement of statements) {
    const won: StatementLineRow[] = [];
    /** Of closed months: the rule classifies them now, but no longer would. */
    const lost: StatementLineRow[] = [];
    for (const lines of activeLines(ctx.db, statement)) {
      impact.lineCount += lines.length;
      for (const line of lines) {
        const input = lineInput(line, statement);
        const fits = ruleMatchesLine(draft, input);
        // A line goes to won, or possibly to lost, but not to both, so closed-month changes are
        // not counted twice. A line that fits but is taken by an earlier rule counts as shadowed,
        // and it can still be lost if the edit moved the rule down in precedence.
        if (fits && input.manual) impact.skippedManual++;
        else if (fits && findFirstMatch(rules, input) === draft) won.push(line);
        else {
          if (fits) impact.shadowed++;
          const isHeld =
            edited && ruleMatchesLine(edited, input) && findFirstMatch(rulesNow, input) === edited;
          // Losses are gathered for closed months only; in open months they leave no trace in the
          // impact.
          if (isHeld && !input.manual && inClosedMonth(line.txDate)) lost.push(line);
        }
      }
      yield;
    }
    // Lost lines have the edited rule's class now, so they are classified with the new rules to
    // see what they would become. Won lines below go the other way: the draft's class is their
    // future, so the present rules supply the class to compare.
    if (lost.length)
      for (const { classification } of yield* classifyLines(ctx.db, statement, lost, rules))
        if (classification.flowClass !== edited?.flowClass) impact.closedMonthChanges++;
    if (!won.length) continue;
    impact.affected += won.length;
    for (const { line, classification } of yield* classifyLines(ctx.db, statement, won, rulesNow)) {
      const currentClass = classification.flowClass;
      if (currentClass !== draft.flowClass) {
        impact.classChanges++;
        if (inClosedMonth(line.txDate)) impact.closedMonthChanges++;
      }
      // The sample limit spans all scanned statements, and lines whose class stays the same are
      // sampled too.
      if (impact.samples.length < previewSamples)
        impact.samples.push({ ...line, lineId: line.id, currency: statement.currency, currentClass });
    }
  }
  if (impact.closedMonthChanges)
    impact.closedMonthWarning = `Kapatılmış aylardaki ${formatInteger(impact.closedMonthChanges)} satırın nakit akış sınıfı bu kuralla değişir; o aylar için daha önce alınan nakit akış raporları artık farklı çıkar.`;
  return impact;
}
