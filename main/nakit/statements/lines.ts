/*
 * Lets a user match a statement line to a record, undo that, or apply the match so that the record
 * is settled. Changes pass through requireUnapplied first and saveLine last, so a line whose
 * application is in effect can't be altered and each change gets an audit row. Matching writes to
 * the line alone; apply is the step that touches the records, through settle, which picks the way
 * by the record's table. Candidates are loaded afresh in each request, since records may have been
 * paid or matched elsewhere in the meantime.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  statementLinesApply,
  statementLinesCandidates,
  statementLinesMarkNoMatch,
  statementLinesMatch,
  statementLinesUnmatch,
} from '#shared/contracts/nakit/statement-lines.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { settlesEstimate } from '#shared/nakit/ekstre/estimate.ts';
import type { ReconcileCandidate } from '#shared/nakit/ekstre/matching/candidates.ts';
import { rankCandidates } from '#shared/nakit/ekstre/matching/match.ts';
import { together } from '#shared/nakit/ekstre/matching/paid-beside.ts';
import { APPLIED_HINT, directionOf, isMatched } from '#shared/nakit/ekstre/vocabulary.ts';
import { noteAsCheque } from '#shared/nakit/records/engine-records.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { bankStatementLines, installments, promissoryNotes as notes } from '../../db/schema/index.ts';
import type { StatementLineRow } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { provided } from '../../runtime/provided.ts';
import { recordPayment, resolvePaymentSource } from '../payments/booking.ts';
import {
  planRestOfPaper,
  setCashflowItemStatus,
  settleAsAsked,
  settlePart,
} from '../records/cashflow-items.ts';
import { setChequeStatus } from '../records/cheques.ts';
import { loadCandidates } from './candidates.ts';
import { type LineOfStatement, requireEditable, requireLine } from './guards.ts';
import { isAppliedEffective, lineDto, openRecordOf, suggestionOf } from './views.ts';

interface PaidNote {
  status: 'odendi' | 'tahsil_edildi';
  companyId: string;
  id: string;
  version: number;
  statusDate: string;
  reason: string;
}

interface CollectedPromise {
  id: string;
  version: number;
  collectedDate: string;
  collectedMinor: number;
  reason: string;
}

/** What customers have promised. */
export const customerPromises = provided<{ collect(promise: CollectedPromise, ctx: HandlerContext): void }>(
  'Tahsilat sözleri',
);

/**
 * The work on notes is supplied from outside and fetched with get() when a line is applied, so it
 * has to be provided by then.
 */
export const promissoryNotes = provided<{ markPaid(note: PaidNote, ctx: HandlerContext): void }>('Senetler');

export function registerLineService(router: Router): void {
  router.handle(statementLinesCandidates, candidatesOf);
  router.handle(statementLinesMatch, match);
  router.handle(statementLinesUnmatch, unmatch);
  router.handle(statementLinesMarkNoMatch, markNoMatch);
  router.handle(statementLinesApply, apply);
}

/**
 * Spread into a change of match, so that marks of an application no longer in effect don't pass
 * over to the new record.
 */
const NOT_APPLIED = { appliedAction: null, appliedRefId: null, appliedAt: null };
const NO_RECORD = { ...NOT_APPLIED, matchedTable: null, matchedId: null };
const NOT_MATCHED = 'Bu satır bir kayıtla eşleşmemiş.';
/**
 * Amounts this close count as equal when the note of a manual match is chosen.
 */
const ROUNDING_MINOR = 1;

const WRONG_DIRECTION = {
  cikis: 'Ekstredeki hareket hesaptan çıkış; çıkış bir tahsilata veya alınan çeke eşleştirilemez.',
  giris: 'Ekstredeki hareket hesaba giriş; giriş bir ödemeye veya yazılan çeke eşleştirilemez.',
};

/**
 * isAppliedEffective gets the database as well as the line, so the applied columns by themselves
 * don't decide.
 */
function requireUnapplied(ctx: HandlerContext, input: InputOf<typeof statementLinesApply>): LineOfStatement {
  const found = requireEditable(ctx, input);
  if (isAppliedEffective(ctx.db, found.line)) throw new ZvError('DOGRULAMA', APPLIED_HINT);
  return found;
}

/** Saves the change with its audit row, and gives the line as it now stands. */
function saveLine(
  ctx: HandlerContext,
  { line, statement }: LineOfStatement,
  change: Partial<StatementLineRow>,
  reason: string,
  audited: object = {},
) {
  const { id, version, matchStatus, matchedId } = line;
  // id and version come after the change, so that no change can redirect the save to another row
  // or get round the version check.
  const saved = saveWithHistory(bankStatementLines, { ...change, id, version }, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'bank_statement_lines',
    id,
    companyId: statement.companyId,
    reason,
    before: { matchStatus, matched: matchedId },
    after: { matchStatus: saved.matchStatus, ...audited },
  });
  // Loaded after the save, so that the line is shown against candidates that already reflect it.
  return lineDto(saved, loadCandidates(ctx, statement));
}

function candidatesOf(input: InputOf<typeof statementLinesCandidates>, ctx: HandlerContext) {
  // Reading needs no active statement and no version, hence requireLine and not requireEditable.
  const { line, statement } = requireLine(ctx, input);
  const candidates = loadCandidates(ctx, statement);
  // Money in is offered only records of money in, and money out those of money out. openCount
  // below is taken from these records, not from the ranked list, and leaves out those already
  // recorded.
  const records = candidates
    .unheldBy(line)
    .filter(({ direction }) => direction === directionOf(line.amountMinor));
  return {
    line: lineDto(line, candidates),
    candidates: rankCandidates(line, records),
    openCount: records.filter(({ recorded }) => !recorded).length,
  };
}

function match(input: InputOf<typeof statementLinesMatch>, ctx: HandlerContext) {
  const found = requireUnapplied(ctx, input);
  const { amountMinor } = found.line;
  const candidates = loadCandidates(ctx, found.statement);
  // Searched without regard to direction, so that a record of the wrong direction gets its own
  // message below instead of the one about a stale list.
  const record = candidates.unheldBy(found.line).find(({ key }) => key === input.candidateKey);
  if (!record)
    throw fieldError(
      'candidateKey',
      'Seçilen kayıt artık açık değil ya da başka bir ekstre satırına eşleşmiş. Listeyi yenileyip tekrar seçin.',
    );
  const direction = directionOf(amountMinor);
  if (record.direction !== direction) throw fieldError('candidateKey', WRONG_DIRECTION[direction]);
  const beside = record.recorded ? [] : candidates.besideOf(found.line, record);
  // The first case that fits gives the note. The line's sign is dropped before comparing: -100000
  // against a record of 100001 differs by 1 and counts as exact, against 100002 it doesn't. A
  // difference doesn't prevent the match; it only changes the note.
  const matchNote = record.recorded
    ? 'Elle eşleştirildi; hareket zaten kayıtlıydı, yeni ödeme yazılmadı.'
    : beside.length
      ? `Elle eşleştirildi; tutar ${together(beside)} tutuyor.`
      : Math.abs(Math.abs(amountMinor) - record.amountMinor) <= ROUNDING_MINOR
        ? 'Elle eşleştirildi; tutar kayıtla birebir tutuyor.'
        : 'Elle eşleştirildi; tutar kayıtla birebir tutmuyor, öneri uygulanmadan önce tutarı kontrol edin.';
  return saveLine(
    ctx,
    found,
    { ...NOT_APPLIED, matchStatus: 'manuel', matchedTable: record.table, matchedId: record.id, matchNote },
    'Ekstre satırı elle eşleştirildi',
    { matched: record.key, kaynak: 'ekstre' },
  );
}

function unmatch(input: InputOf<typeof statementLinesUnmatch>, ctx: HandlerContext) {
  const found = requireUnapplied(ctx, input);
  // Only a matched line can be unmatched. It goes back to 'eslesmedi', whereas markNoMatch sets
  // 'yok'.
  if (!isMatched(found.line)) throw new ZvError('DOGRULAMA', NOT_MATCHED);
  const matchNote = `Eşleşme kaldırıldı: ${input.reason}`;
  return saveLine(ctx, found, { ...NO_RECORD, matchStatus: 'eslesmedi', matchNote }, input.reason);
}

/**
 * Needs no earlier match; if there is one, it is dropped along with its record.
 */
function markNoMatch(input: InputOf<typeof statementLinesMarkNoMatch>, ctx: HandlerContext) {
  const matchNote = `Eşleşme yok: ${input.reason}`;
  return saveLine(
    ctx,
    requireUnapplied(ctx, input),
    { ...NO_RECORD, matchStatus: 'yok', matchNote },
    input.reason,
  );
}

const PAPER_PAID_IN_PART =
  'Çek ya da senet ödendi sayıldı; kalanı planlı ödeme olarak bekliyor. Kaydı yeniden açarsanız o ödemeyi iptal edin.';

/** Does to the record what its own screen would; gives what the line then refers to. */
function settle(
  ctx: HandlerContext,
  { line, statement }: LineOfStatement,
  record: ReconcileCandidate,
  /** What the record's party has paid, and what he still owes. */
  { paidMinor, restMinor }: { paidMinor: number; restMinor: number },
): Pick<StatementLineRow, 'appliedRefId'> & Partial<StatementLineRow> {
  const { companyId } = statement;
  const { id, version, table, direction } = record;
  // Called only further down, once `reason` has its value; calling it before that line would
  // throw.
  const restOfPaper = (paper: Parameters<typeof planRestOfPaper>[0]) => {
    planRestOfPaper(paper, restMinor, reason, ctx);
    return { matchNote: PAPER_PAID_IN_PART };
  };
  const reason = `Banka ekstresindeki ${formatDateTR(line.txDate)} tarihli hareket`;
  if (table === 'promissory_notes') {
    const status = direction === 'giris' ? 'tahsil_edildi' : 'odendi';
    promissoryNotes.get().markPaid({ companyId, id, version, status, reason, statusDate: line.txDate }, ctx);
    // Read again after markPaid, so that the rest is planned from the note as it now stands. With
    // nothing left over, the read is skipped and no rest is planned.
    const note = restMinor ? findById(ctx, notes, id) : undefined;
    return { appliedRefId: null, ...(note && restOfPaper(noteAsCheque(note))) };
  }
  if (table === 'collection_promises') {
    const collected = { collectedDate: line.txDate, collectedMinor: paidMinor };
    customerPromises.get().collect({ id, version, reason, ...collected }, ctx);
    return { appliedRefId: null };
  }
  if (table === 'cheques') {
    const status = direction === 'giris' ? 'tahsil_edildi' : 'odendi';
    const cheque = setChequeStatus({ companyId, id, version, reason, settledOn: line.txDate, status }, ctx);
    // A restMinor of 0 spreads to nothing, so the line keeps its matchNote.
    return { appliedRefId: null, ...(restMinor && restOfPaper(cheque)) };
  }
  if (table === 'cashflow_items') {
    const named = { companyId, id, version, reason, settledOn: line.txDate };
    // Of an item of 100000 with 20000 left over, 80000 is settled as a part. The line is then
    // pointed at that part by matchedId, as the rest lives on as an item of its own.
    if (restMinor) {
      const part = settlePart({ ...named, amountMinor: record.amountMinor - restMinor }, ctx);
      const matchNote =
        'Kalemin bu kadarı gerçekleşti sayıldı; kalanı ayrı bir kalem olarak bekliyor. Kalan iskonto ya da banka masrafıysa o kalemi iptal edin.';
      return { appliedRefId: null, matchedId: part.id, matchNote };
    }
    // Without an asked amount Infinity makes the first test fail. With 100000 asked on an item of
    // 90000, a payment of 100000 or more settles at 100000. One of 85000 settles at 85000 if
    // settlesEstimate accepts it; otherwise the item is marked as done without a new amount.
    const [askedMinor = Infinity] = record.askedMinor ?? [];
    if (paidMinor >= askedMinor) settleAsAsked({ ...named, amountMinor: askedMinor }, ctx);
    else if (paidMinor < record.amountMinor && settlesEstimate(record, paidMinor))
      settleAsAsked({ ...named, amountMinor: paidMinor }, ctx);
    else setCashflowItemStatus({ ...named, status: 'gerceklesti' }, ctx);
    return { appliedRefId: null };
  }
  // What is left are debts. For an installment the product comes from its row; for other tables
  // the record's id is itself the product's.
  const installment = table === 'installments' ? findById(ctx, installments, id) : undefined;
  const source = resolvePaymentSource(ctx, {
    companyId,
    productId: installment?.productId ?? id,
    installmentId: installment?.id ?? null,
  });
  const { payment } = recordPayment(ctx, source, {
    // The bank took interest with the rest of the debt.
    amountMinor: Math.min(paidMinor, record.amountMinor),
    paidDate: line.txDate,
    description: `Ekstre: ${line.description}`,
    approvalId: null,
    expectedVersion: version,
  });
  // The one way that writes a payment of its own, so the others leave appliedRefId null.
  return { appliedRefId: payment.id };
}

function apply(input: InputOf<typeof statementLinesApply>, ctx: HandlerContext) {
  const found = requireUnapplied(ctx, input);
  if (!isMatched(found.line)) throw new ZvError('DOGRULAMA', NOT_MATCHED);
  const candidates = loadCandidates(ctx, found.statement);
  const record = openRecordOf(found.line, candidates);
  if (!record)
    throw new ZvError('DOGRULAMA', 'Eşleşen kayıt artık açık değil; uygulanacak bir öneri kalmadı.');
  // Judged again at this moment: a suggestion that was enabled on the screen may be disabled by
  // now.
  const { action, disabledReason, restMinor } = suggestionOf(found.line, record, candidates);
  if (disabledReason) throw new ZvError('DOGRULAMA', disabledReason);
  // If the record was paid by card, its own amount counts and not that of the line.
  const paidMinor = candidates.isPaidByCard(found.line, record)
    ? record.amountMinor
    : Math.abs(found.line.amountMinor);
  const beside = candidates.besideOf(found.line, record);
  // Records paid together with this one take their share first, the asked amount if there is one.
  // A line of 150000 with another record of 50000 leaves 100000 for the matched record.
  const others = beside.map((other) => ({ other, otherMinor: other.askedMinor?.[0] ?? other.amountMinor }));
  const ownMinor = others.reduce((left, { otherMinor }) => left - otherMinor, paidMinor);
  const settled = settle(ctx, found, record, { paidMinor: ownMinor, restMinor });
  // These are settled in full, with no rest. What settle returns for them is dropped, because the
  // line refers to its matched record alone.
  for (const { other, otherMinor } of others)
    settle(ctx, found, other, { paidMinor: otherMinor, restMinor: 0 });
  // `settled` may carry a new matchNote or matchedId, which replace those on the line. The same
  // object goes into the audit row.
  const applied = { appliedAction: action, appliedAt: ctx.now, ...settled };
  return saveLine(ctx, found, applied, 'Ekstre satırının önerisi uygulandı', applied);
}
