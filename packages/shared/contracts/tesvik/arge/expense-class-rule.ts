/*
 * Checks between the fields of an expense's class, run by the save contract in expenses.ts once
 * defaults are filled in. Each failed check adds an issue at the field to be completed and lets
 * the next one run.
 */
import type { z } from 'zod';
import { issueAt } from '../../rules/issue-at.ts';

/**
 * The codes are plain strings, so the compiler won't notice a misspelt literal in the comparisons
 * below. Keep them in step with the enums in records.ts.
 */
interface ExpenseClass {
  expenseClass: string;
  deductionBasis: string;
  deductionReason?: string | null | undefined;
  grantEligibility: string;
  grantReason?: string | null | undefined;
  projectSharePercent?: string | null | undefined;
  capitalized: boolean;
  capitalizedOn?: string | null | undefined;
}

/** What must be written down before an R&D expense counts, or doesn't count, towards the deduction or a grant. */
export function checkExpenseClass(expense: ExpenseClass, issues: z.RefinementCtx): void {
  const { expenseClass, deductionBasis, deductionReason } = expense;
  const deducted = deductionBasis === 'esas';
  const sharedWithProject = expenseClass === 'amortisman' || expenseClass === 'genel_gider';
  // Only null and undefined count as missing; a share of "0" is a written decision and passes.
  if (sharedWithProject && deducted && (expense.projectSharePercent ?? null) === null)
    issueAt(
      issues,
      ['projectSharePercent'],
      'Amortisman ve genel giderde "indirime esas" kararı için proje kullanım payı yazılmalıdır; tam pay varsayılmaz.',
    );
  if ((deductionBasis === 'esas_degil' || expenseClass === 'kapsam_disi') && !deductionReason)
    issueAt(
      issues,
      ['deductionReason'],
      'İndirime esas olmayan ve kapsam dışı giderlerin gerekçesi yazılmalıdır.',
    );
  // Can't coincide with the check above, which needs another basis or another class, so
  // `deductionReason` gets at most one issue.
  if (expenseClass === 'vergi_resim_harc' && deducted && !deductionReason)
    issueAt(
      issues,
      ['deductionReason'],
      'Vergi, resim ve harcın indirime esas olduğu kararının dayanağı (mevzuatın izin verdiği kapsam) yazılmalıdır.',
    );
  if (expense.grantEligibility === 'uygun_degil' && !expense.grantReason)
    issueAt(issues, ['grantReason'], 'Hibe talebine uygun olmama gerekçesi yazılmalıdır.');
  if (expense.capitalized && !expense.capitalizedOn)
    issueAt(issues, ['capitalizedOn'], 'Aktifleştirme tarihi yazılmalıdır.');
}
