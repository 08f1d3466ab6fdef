// Who already counts an invoice, a person's day, a revenue or a grant, and how much of it. Each answer comes from the
// records as they stand; nothing of it is stored, and no other calculation's result is read.
import type { ExpenseUse } from '#shared/tesvik/destek/expense-uses.ts';
import { isOpenClaim, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../db/connection.ts';
import { listExpenseAllocations, listExpenseClaims } from '../db/stores/tesvik/uses.ts';

type Claim = ReturnType<typeof listExpenseClaims>[number];

/** What was refused, and what an ended contract leaves undecided, is asked of nobody any more. */
const askedMinor = ({ amountMinor, rejectedMinor, reviewOutcome, stage, claimStatus }: Claim): number =>
  reviewOutcome === 'ret' || (TKD_FAILED_STAGES.includes(stage) && isOpenClaim({ claimStatus }))
    ? 0
    : Math.max(0, (amountMinor ?? 0) - (rejectedMinor ?? 0));

/** What supports take of some expenses. A file's claims and its own support record are one support. */
export function usesOfExpenses(
  db: Db,
  expenseIds: readonly string[],
): (expenseId: string) => readonly ExpenseUse[] {
  const uses = new Map<string, Map<string, ExpenseUse>>();
  const add = (
    expenseId: string,
    use: Pick<ExpenseUse, 'by' | 'label' | 'programCode'>,
    amounts: Partial<Pick<ExpenseUse, 'allocatedMinor' | 'claimedMinor'>>,
  ) => {
    const own = uses.get(expenseId) ?? new Map<string, ExpenseUse>();
    const { allocatedMinor = 0, claimedMinor = 0 } = amounts;
    const known = own.get(use.by) ?? { ...use, allocatedMinor: 0, claimedMinor: 0 };
    own.set(use.by, {
      ...known,
      allocatedMinor: known.allocatedMinor + allocatedMinor,
      claimedMinor: known.claimedMinor + claimedMinor,
    });
    uses.set(expenseId, own);
  };
  if (expenseIds.length) {
    for (const { expenseId, supportId: by, title, programCode, resolvedMinor } of listExpenseAllocations(
      db,
      expenseIds,
    ))
      add(expenseId, { by, label: title, programCode }, { allocatedMinor: resolvedMinor ?? 0 });
    for (const claim of listExpenseClaims(db, expenseIds)) {
      const { expenseId, fileId, supportId, projectCode, programCode } = claim;
      const use = { by: supportId ?? fileId, label: `TÜBİTAK talebi (${projectCode})`, programCode };
      add(expenseId, use, { claimedMinor: askedMinor(claim) });
    }
  }
  return (expenseId) => [...(uses.get(expenseId)?.values() ?? [])];
}
