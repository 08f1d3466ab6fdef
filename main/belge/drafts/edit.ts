/*
 * Applies what users correct in the preview of a draft trial balance: lines are changed, added or
 * cancelled, or the whole draft is rejected. Saving and removing a line take the same path: the
 * draft must still be open, the line is written with its history, then refreshTotals renews the
 * 690 balancing line and after it the stored sums, and an audit record follows. Rejecting skips
 * refreshTotals, since it changes the draft's status and not its lines. Amounts are whole minor
 * units, so 400 is held as 40_000.
 */
import type { TrialBalanceStatus } from '#shared/analiz/trial-balance.ts';
import { BALANCING_ACCOUNT, RESULT_ACCOUNTS } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { typedBalancingLabel } from '#shared/belge/taninma/manual-entry.ts';
import type {
  yuklemeReddet,
  yuklemeSatirKaldir,
  yuklemeSatirKaydet,
} from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { FieldIssue } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { requireTrialBalance } from '../../analiz/context/records.ts';
import { trialBalanceSummary } from '../../analiz/context/summaries.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { trialBalanceLines, trialBalances } from '../../db/schema/index.ts';
import {
  findBalancingLine,
  hasAccountLine,
  maxTrialBalanceRowNo,
  type TrialBalanceLineRow,
} from '../../db/stores/analiz/trial-balance-lines.ts';
import { activeLineTotals, incomeNetMinor } from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { beyannameKaydiniReddet } from '../declarations/record.ts';
import { amountOf } from './amounts.ts';
import { lineName } from './create.ts';
import { draftLineDto } from './view.ts';

/**
 * The key type leaves out 'taslak' alone, so a status added later doesn't compile until it has its
 * message here.
 */
const NOT_EDITABLE: Readonly<Record<Exclude<TrialBalanceStatus, 'taslak'>, string>> = {
  analiz_edildi:
    'Analiz edilmiş mizan değiştirilemez. Düzeltme için dosyayı yeniden yükleyip yeni taslak oluşturun.',
  reddedildi: 'Reddedilmiş mizan değiştirilemez.',
};

export function assertEditable({ status }: TrialBalanceRow): void {
  if (status !== 'taslak') throw new ZvError('DOGRULAMA', NOT_EDITABLE[status]);
}

function requireDraft(ctx: HandlerContext, trialBalanceId: string): TrialBalanceRow {
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  assertEditable(trialBalance);
  return trialBalance;
}

function requireLine(ctx: HandlerContext, draft: TrialBalanceRow, id: string): TrialBalanceLineRow {
  const line = findById(ctx, trialBalanceLines, id);
  // A missing line, a cancelled one and one of another trial balance get the same answer. Without
  // the first comparison an id could change a line of a trial balance whose status was not
  // checked.
  if (line?.trialBalanceId !== draft.id || line.status !== 'aktif')
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Mizan satırı'));
  return line;
}

type LineInput = InputOf<typeof yuklemeSatirKaydet>;
/**
 * Users type balances only. The turnovers are derived from them, by movedTurnovers for an existing
 * line and by addLine for a new one.
 */
type LineBalances = Pick<TrialBalanceLineRow, 'debitBalanceMinor' | 'creditBalanceMinor'>;
type LineTurnovers = Pick<TrialBalanceLineRow, 'debitTotalMinor' | 'creditTotalMinor'>;

export function saveLine(input: LineInput, ctx: HandlerContext) {
  const draft = requireDraft(ctx, input.trialBalanceId);
  // The amounts are read before anything is written, so a wrong one leaves the draft as it was.
  const balances = typedBalances(input);
  // Without an id the input is a new line; null then also tells the audit record that nothing was
  // there before.
  const before = input.id ? requireLine(ctx, draft, input.id) : null;
  const saved = before ? changeLine(ctx, before, input, balances) : addLine(ctx, draft, input, balances);
  // Has to follow the save, because it sums the lines as they stand in the database.
  refreshTotals(ctx, draft, 'Mizan satırı değişti');
  auditRecord(ctx, {
    table: 'trial_balance_lines',
    id: saved.id,
    companyId: draft.companyId,
    before: before && audited(before),
    after: audited(saved),
  });
  return draftLineDto(saved);
}

const audited = (line: TrialBalanceLineRow) => ({
  accountCode: line.accountCode,
  accountName: line.accountName,
  debitBalanceMinor: line.debitBalanceMinor,
  creditBalanceMinor: line.creditBalanceMinor,
});

function typedBalances({ debit, credit }: LineInput): LineBalances {
  const issues: FieldIssue[] = [];
  // amountOf adds to the shared list instead of throwing, so that both fields can be marked in one
  // answer. The amounts count only if the list stays empty.
  const debitBalance = amountOf(debit, 'debit', issues);
  const creditBalance = amountOf(credit, 'credit', issues);
  const [first] = issues;
  if (first) throw new ZvError('DOGRULAMA', first.message, { issues });
  return {
    debitBalanceMinor: decimalToMinor(debitBalance),
    creditBalanceMinor: decimalToMinor(creditBalance),
  };
}

function changeLine(
  ctx: HandlerContext,
  line: TrialBalanceLineRow,
  input: LineInput,
  balances: LineBalances,
): TrialBalanceLineRow {
  // Only a change needs the version; addLine doesn't read it.
  if (input.version === null)
    throw new ZvError('DOGRULAMA', 'Güncelleme için satırın sürüm bilgisi gereklidir.');
  // A line that the user added stays 'elle', any other becomes 'duzenlendi'. This holds for the
  // 690 line, too: once typed over it is no longer 'dengeleme', so its amounts stay as typed and
  // removeLine no longer refuses it.
  return saveWithHistory(
    trialBalanceLines,
    {
      id: line.id,
      version: input.version,
      accountCode: input.accountCode,
      accountName: lineName(input),
      ...balances,
      ...movedTurnovers(line, balances),
      origin: line.origin === 'elle' ? 'elle' : 'duzenlendi',
    },
    ctx.repo,
    'Önizlemede satır düzenlendi',
  );
}

/** A corrected balance moves the turnover behind it. A source that only has balances leaves the turnovers at zero. */
function movedTurnovers(line: TrialBalanceLineRow, balances: LineBalances): LineTurnovers {
  // Each side moves by the change of its own balance. With turnovers of 500 and 200 and a debit
  // balance of 300, a corrected credit balance of 50 gives 500 + 0 − 300 = 200 and 200 + 50 − 0 =
  // 250, which again differ by 50 in credit.
  const { debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } = line;
  const hasTurnovers = debitTotalMinor !== 0 || creditTotalMinor !== 0;
  const hasBalance = debitBalanceMinor !== 0 || creditBalanceMinor !== 0;
  // A line that is zero throughout doesn't stop here: its turnovers become the typed balances, as
  // for an added line.
  if (hasBalance && !hasTurnovers) return { debitTotalMinor, creditTotalMinor };
  return {
    debitTotalMinor: debitTotalMinor + balances.debitBalanceMinor - debitBalanceMinor,
    creditTotalMinor: creditTotalMinor + balances.creditBalanceMinor - creditBalanceMinor,
  };
}

/**
 * The turnovers start out equal to the balances, so a later correction through movedTurnovers
 * keeps them equal.
 */
const addLine = (
  { db, repo }: HandlerContext,
  { id: trialBalanceId }: TrialBalanceRow,
  input: LineInput,
  balances: LineBalances,
): TrialBalanceLineRow =>
  saveWithHistory(
    trialBalanceLines,
    {
      trialBalanceId,
      rowNo: maxTrialBalanceRowNo(db, trialBalanceId) + 1,
      accountCode: input.accountCode,
      accountName: lineName(input),
      ...balances,
      debitTotalMinor: balances.debitBalanceMinor,
      creditTotalMinor: balances.creditBalanceMinor,
      origin: 'elle',
    },
    repo,
    'Önizlemede satır eklendi',
  );

export function removeLine(input: InputOf<typeof yuklemeSatirKaldir>, ctx: HandlerContext) {
  const { trialBalanceId, id, version, reason } = input;
  const draft = requireDraft(ctx, trialBalanceId);
  const line = requireLine(ctx, draft, id);
  // For a source that isn't typed the line would not come back, since closeIncomeAccounts adds one
  // to typed sources only.
  if (line.origin === 'dengeleme')
    throw new ZvError(
      'DOGRULAMA',
      '690 dengeleme kaydı kaldırılamaz; 6’lı hesaplar değişince kendiliğinden yenilenir.',
    );
  // The row is kept with the status 'iptal'; requireLine then no longer accepts it.
  saveWithHistory(trialBalanceLines, { id, version, status: 'iptal' }, ctx.repo, reason, {
    action: 'status',
  });
  refreshTotals(ctx, draft, reason);
  auditRecord(ctx, {
    table: 'trial_balance_lines',
    id,
    companyId: draft.companyId,
    before: { status: line.status },
    after: { status: 'iptal' },
    reason,
  });
  return { ok: true } as const;
}

/** Brings the balancing line and the sums of the trial balance in step with its lines. */
export function refreshTotals(ctx: HandlerContext, draft: TrialBalanceRow, reason: string): void {
  // The version is the one read with the draft. It still fits at the save below because closing
  // the income accounts writes lines only, but afterwards the caller's draft is out of date.
  const { id, version, companyId, periodId } = draft;
  // Comes before the sums, which include the 690 line.
  closeIncomeAccounts(ctx, draft);
  saveWithHistory(trialBalances, { id, version, ...activeLineTotals(ctx.db, id) }, ctx.repo, reason);
  veriDegisti(ctx, { companyId, periodId, turler: ['mizan'] });
}

/** What users type, whether here or in a spread template. */
const TYPED_SOURCES: readonly string[] = ['elle', 'spread'];

/**
 * What closes the income accounts. Typed rows need it only where they also hold the result that those accounts give:
 * rows that agree without it are a trial balance before its closing.
 */
function closingMinor({ db }: HandlerContext, draft: TrialBalanceRow, line?: TrialBalanceLineRow): number {
  if (TYPED_SOURCES.includes(draft.sourceType)) {
    // If 620 of a shop rises from 600 to 1.300,50, the totals are 260_050 and 190_000, 70_050
    // apart. The old 690 line accounts for 40_000 of that, so the rows themselves don't agree;
    // with 590 among them the net of 100_000 − 130_050 is due.
    const { totalDebitMinor, totalCreditMinor } = activeLineTotals(db, draft.id);
    const own = line ? line.debitBalanceMinor - line.creditBalanceMinor : 0;
    if (totalDebitMinor - totalCreditMinor === own || !hasAccountLine(db, draft.id, RESULT_ACCOUNTS))
      return 0;
  }
  // Positive for a profit, which closeIncomeAccounts then puts on the debit side, and negative for
  // a loss.
  return incomeNetMinor(db, draft.id);
}

function closeIncomeAccounts(ctx: HandlerContext, draft: TrialBalanceRow): void {
  const { db, repo } = ctx;
  const line = findBalancingLine(db, draft.id);
  // Looks for 690 whatever its origin, so a line that the user has taken over gets no second one
  // beside it.
  const mayAdd =
    TYPED_SOURCES.includes(draft.sourceType) && !hasAccountLine(db, draft.id, [BALANCING_ACCOUNT]);
  if (!line && !mayAdd) return;
  const net = closingMinor(ctx, draft, line);
  const [debit, credit] = [Math.max(net, 0), Math.max(-net, 0)];
  // A missing line counts as zero on both sides: no line is added for a net of zero, and unchanged
  // amounts bring no new history entry.
  if ((line?.debitBalanceMinor ?? 0) === debit && (line?.creditBalanceMinor ?? 0) === credit) return;
  const amounts = {
    debitBalanceMinor: debit,
    creditBalanceMinor: credit,
    debitTotalMinor: debit,
    creditTotalMinor: credit,
  };
  const reason = '690 dengeleme kaydı 6’lı hesaplara göre yenilendi';
  // An existing line is kept even when its amounts fall to zero, ready for the next change.
  if (line) {
    saveWithHistory(trialBalanceLines, { id: line.id, version: line.version, ...amounts }, repo, reason);
    return;
  }
  const added = {
    trialBalanceId: draft.id,
    rowNo: maxTrialBalanceRowNo(db, draft.id) + 1,
    accountCode: BALANCING_ACCOUNT,
    accountName: typedBalancingLabel('Elle giriş'),
    origin: 'dengeleme',
  } as const;
  saveWithHistory(trialBalanceLines, { ...added, ...amounts }, repo, reason);
}

export function rejectTrialBalance(
  { trialBalanceId, version, reason }: InputOf<typeof yuklemeReddet>,
  ctx: HandlerContext,
) {
  // rejectDraft doesn't look at the status itself, so it is checked here first.
  const draft = requireDraft(ctx, trialBalanceId);
  return trialBalanceSummary(ctx.db, rejectDraft(ctx, draft, version, reason));
}

/** A rejected draft is never analysed, and the declaration that it brought along doesn't count. */
export function rejectDraft(
  ctx: HandlerContext,
  draft: TrialBalanceRow,
  version: number,
  reason: string,
): TrialBalanceRow {
  const { id, companyId, periodId, status } = draft;
  const values = { id, version, status: 'reddedildi' } as const;
  const rejected = saveWithHistory(trialBalances, values, ctx.repo, reason, { action: 'status' });
  auditRecord(ctx, {
    table: 'trial_balances',
    id,
    companyId,
    before: { status },
    after: { status: rejected.status },
    reason,
  });
  veriDegisti(ctx, { companyId, periodId, turler: ['mizan'] });
  beyannameKaydiniReddet(ctx, draft, reason);
  return rejected;
}
