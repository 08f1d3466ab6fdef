/*
 * Serves a company's stored bank statements: listing them, reading one with its lines, archiving
 * or reactivating it, matching its open lines again and applying its balance. Reads turn database
 * rows into summaries and line views, with match candidates loaded for the detail. The status
 * change and the rematch first fetch the row through an ownership guard, then write, then leave an
 * audit entry. Reactivation has extra checks, because a returning statement brings its earlier
 * matches back with it.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  bankStatementsApplyBalance,
  bankStatementsGet,
  bankStatementsList,
  bankStatementsRematch,
  bankStatementsSetStatus,
} from '#shared/contracts/nakit/statements.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { candidateKey } from '#shared/nakit/ekstre/matching/candidates.ts';
import { matchLines } from '#shared/nakit/ekstre/matching/match.ts';
import { formatInteger } from '#shared/text/display.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, bankStatementLines, bankStatements } from '../../db/schema/index.ts';
import {
  listBankStatementLines,
  listMatchedTargets,
  repeatedMovements,
  statementLinePortions,
} from '../../db/stores/nakit/bank-statement-lines.ts';
import { type BankStatementRow, listBankStatements } from '../../db/stores/nakit/bank-statements.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { othersReader, ownerReader } from '../flow-classes/own-transfers.ts';
import { auditStatus } from '../records/record-writes.ts';
import { loadCandidates, matchFields } from './candidates.ts';
import { applyBalance, archiveBalanceOf, balanceProposal } from './closing-balance.ts';
import { assertActive, requireStatementOf } from './guards.ts';
import { duplicateOf, duplicateSentence } from './preview.ts';
import { isAppliedEffective, lineDto, statementSummary, summariesOf } from './views.ts';

export function registerStoredStatements(router: Router): void {
  router.handle(bankStatementsList, list);
  router.handle(bankStatementsGet, (_input, _ctx, read: StatementDetail) => read, {
    // The work happens here, before the handler runs: the generator is driven step by step with a
    // setImmediate pause, so a long statement does not hold the event loop. The handler then only
    // passes on the finished result.
    prepare: (input, ctx) => withPauses(get(input, ctx), setImmediate),
  });
  router.handle(bankStatementsSetStatus, setStatus);
  router.handle(bankStatementsRematch, rematch);
  router.handle(bankStatementsApplyBalance, applyBalance);
}

function list(
  { companyId, bankAccountId, includeArchived }: InputOf<typeof bankStatementsList>,
  { db }: HandlerContext,
) {
  const statements = listBankStatements(db, {
    companyIds: [companyId],
    bankAccountId,
    statuses: includeArchived ? undefined : ['aktif'],
  });
  // summariesOf receives the whole list once and returns the function that maps each row.
  return statements.map(summariesOf(db, statements));
}

type StatementDetail = ResultOf<typeof bankStatementsGet>;

function* get({ id }: InputOf<typeof bankStatementsGet>, ctx: HandlerContext): Steps<StatementDetail> {
  const statement = requireStatementOf(ctx, id);
  // Loaded once and shared by all lines, so the portions below do not load candidates again.
  const candidates = loadCandidates(ctx, statement);
  yield;
  const lines: StatementDetail['lines'] = [];
  for (const portion of statementLinePortions(ctx.db, id)) {
    for (const line of portion) lines.push(lineDto(line, candidates));
    yield;
  }
  // Summary and balance proposal are built after the last pause, in one uninterrupted step.
  return {
    lines,
    statement: statementSummary(ctx.db, statement),
    balance: balanceProposal(ctx, statement),
  };
}

/** Meanwhile its file may have been imported again, or its records matched anew: a movement would stand twice. */
function assertMayReturn(ctx: HandlerContext, statement: BankStatementRow): void {
  requireActiveCompany(ctx, statement.companyId, 'ekstre');
  if (findById(ctx, bankAccounts, statement.bankAccountId)?.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Ekstrenin banka hesabı arşivde. Önce hesabı yeniden etkinleştirin.');
  const duplicate = duplicateOf(ctx, statement.sha256);
  if (duplicate) throw new ZvError('DOGRULAMA', duplicateSentence(duplicate));
  const held = listMatchedTargets(ctx.db);
  // Collects the lines whose record is now held elsewhere; a single one is enough to refuse the
  // return.
  const taken = listBankStatementLines(ctx.db, statement.id).filter((line) => {
    const { matchedTable, matchedId, appliedRefId } = line;
    // A line with an effective applied payment is judged by that payment alone. With appliedRefId
    // 12 the key looked up is payments/12, and the line's matchedTable and matchedId are not
    // consulted. A line with neither reference counts as free.
    if (appliedRefId && isAppliedEffective(ctx.db, line))
      return held.has(candidateKey('payments', appliedRefId));
    return matchedTable && matchedId && held.has(candidateKey(matchedTable, matchedId));
  });
  if (taken.length)
    throw new ZvError(
      'DOGRULAMA',
      `Bu ekstrenin eşleştiği ${formatInteger(taken.length)} kayıt artık başka bir ekstrenin satırına eşleşmiş. Önce o eşleşmeleri kaldırın ya da o ekstreyi arşive alın.`,
    );
}

function setStatus(input: InputOf<typeof bankStatementsSetStatus>, ctx: HandlerContext) {
  const before = requireOwned(ctx, bankStatements, input, 'Ekstre');
  // Only a real move to 'aktif' is checked; repeating the status on an active statement skips
  // this. It must come before changeStatus, so that a refusal is thrown before anything is
  // written.
  if (input.status === 'aktif' && before.status !== 'aktif') assertMayReturn(ctx, before);
  const after = changeStatus(ctx, bankStatements, before, input, ['aktif']);
  auditStatus(ctx, 'bank_statements', before, after, input.reason);
  if (input.status === 'arsiv') archiveBalanceOf(ctx, before, input.reason);
  veriDegisti(ctx, { companyId: after.companyId, periodId: null, turler: ['ekstre'] });
  return statementSummary(ctx.db, after);
}

function rematch(input: InputOf<typeof bankStatementsRematch>, ctx: HandlerContext) {
  const statement = requireOwned(ctx, bankStatements, input, 'Ekstre');
  assertActive(ctx, statement);
  const lines = listBankStatementLines(ctx.db, statement.id);
  // Lines in any other match status stay out, so a rematch leaves existing matches as they are.
  const waiting = lines.filter((line) => line.matchStatus === 'eslesmedi');
  // Repetition is judged over all lines of the statement, not just the waiting ones.
  const repeated = repeatedMovements(ctx.db, statement, lines);
  const records = loadCandidates(ctx, statement).unheld(waiting);
  // A match carries only the candidate's key, so this map leads back to the full record when the
  // fields are built.
  const byKey = new Map(records.map((record) => [record.key, record]));
  let matched = 0;
  const namesOnlyOwner = ownerReader(ctx.db, statement.companyId, { alsoExchanges: true });
  const lateDays = STATEMENT_MAX_TOLERANCE_DAYS.value;
  const others = othersReader(ctx.db, statement.companyId);
  const matches = matchLines(waiting, records, { lateDays, repeated, namesOnlyOwner, ...others });
  for (const [index, match] of matches.entries()) {
    // Matches are paired with lines by position: matches[2] belongs to waiting[2]. Neither array
    // may be sorted or filtered between matchLines and this loop.
    const line = waiting[index];
    if (!line || !match.candidateKey) continue;
    const fields = {
      id: line.id,
      version: line.version,
      ...matchFields(match, byKey.get(match.candidateKey)),
    };
    saveWithHistory(bankStatementLines, fields, ctx.repo, 'Ekstre yeniden eşleştirildi');
    matched++;
  }
  // With 10 waiting lines and 4 matched, remaining is 6. The same object goes to the audit entry
  // and the caller, and the entry is written even when nothing matched.
  const after = { matched, remaining: waiting.length - matched };
  auditRecord(ctx, { table: 'bank_statements', id: statement.id, companyId: statement.companyId, after });
  return after;
}
