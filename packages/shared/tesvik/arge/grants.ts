// How the grants that pay for R&D expenses change the base of the deduction.
import { formatMoneyMinor } from '../../text/display.ts';
import { baseWithoutGrants, classifyArgeIndExpenses, type ExpenseInput, type GrantLine } from './base.ts';
import type { ArgeGrantEligibility, ArgeIssue } from './records.ts';

/**
 * One row for an expense with at least one grant line. A null amount means unknown, so a reader
 * must not take it for zero.
 */
export interface GrantReconciliation<Line extends GrantLine = GrantLine> {
  expenseId: string;
  label: string;
  grossMinor: number | null;
  /** None while an allocation's amount is unknown. */
  allocatedMinor: number | null;
  /**
   * Not held at zero: an expense of 1,000 with allocations of 1,200 leaves -200, and issuesOf
   * reports the overrun.
   */
  remainingMinor: number | null;
  eligibility: ArgeGrantEligibility;
  baseWithoutGrantMinor: number | null;
  baseWithGrantMinor: number | null;
  /**
   * Positive where the grants lower the base; null as soon as either of the two bases is unknown.
   */
  baseDifferenceMinor: number | null;
  /**
   * The expense's own array, not a copy, hence readonly.
   */
  lines: readonly Line[];
  issues: ArgeIssue[];
}

const difference = (a: number | null, b: number | null) => (a === null || b === null ? null : a - b);

/**
 * A single unknown allocation turns the whole sum into null, and it stays null for the lines that
 * follow: 300, null, 200 gives null, not 500. No lines at all give 0.
 */
const allocatedOf = (lines: readonly GrantLine[]) =>
  lines.reduce<number | null>(
    (sum, { resolvedMinor }) => (sum === null || resolvedMinor === null ? null : sum + resolvedMinor),
    0,
  );

function issuesOf(expense: ExpenseInput, allocatedMinor: number | null): ArgeIssue[] {
  const { label, amountMinor, grantEligibility, grants } = expense;
  const issues: ArgeIssue[] = [];
  const add = (code: string, severity: ArgeIssue['severity'], text: string) =>
    issues.push({ code, severity, message: `${label}: ${text}` });

  // The message may speak of an allocation because reconcileGrants passes in only expenses that
  // have a grant line.
  if (grantEligibility === 'uygun_degil')
    add(
      'hibeye_uygun_degil',
      'kritik',
      'hibeye uygun değil olarak işaretli, ancak bir hibeye tahsis edilmiş.',
    );
  if (grantEligibility === 'belirsiz')
    add('hibe_uygunlugu_belirsiz', 'bilgi', 'hibe talebine uygun olup olmadığına karar verilmemiş.');
  // Needs both figures, so an unknown amount raises no overrun here; an allocation equal to the
  // expense passes.
  if (amountMinor !== null && allocatedMinor !== null && allocatedMinor > amountMinor)
    add(
      'tahsis_gideri_asiyor',
      'kritik',
      `hibe tahsisleri (${formatMoneyMinor(allocatedMinor)}) gider tutarını (${formatMoneyMinor(amountMinor)}) aşıyor.`,
    );
  // The checks are independent, so one line can raise up to three issues, and a code can recur
  // within an expense.
  for (const { supportLabel, supportState, resolvedMinor, effect } of grants) {
    const grant = `"${supportLabel}" hibesi`;
    if (effect === 'dogrulanmali')
      add('karar_yok', 'uyari', `${grant} için tabana etki kararı yazılmamış; indirim tabanı hesaplanmadı.`);
    if (resolvedMinor === null) add('tahsis_tutari_yok', 'uyari', `${grant} için tahsis tutarı belli değil.`);
    if (supportState === 'basvuru')
      add('basvuru', 'bilgi', `${grant} henüz onaylanmadı; onaylanana kadar tabandan düşülmez.`);
  }
  return issues;
}

export function reconcileGrants<Line extends GrantLine>(
  expenses: readonly (ExpenseInput & { grants: readonly Line[] })[],
) {
  const granted = expenses.filter(({ grants }) => grants.length);
  // Rows find their base by position, so this must get the same filtered list that is mapped
  // below; passing `expenses` would shift the bases onto the wrong rows.
  const bases = classifyArgeIndExpenses(granted);
  const rows = granted.map((expense, index): GrantReconciliation<Line> => {
    const { id, label, amountMinor, grantEligibility, grants } = expense;
    const allocatedMinor = allocatedOf(grants);
    const baseWithoutGrantMinor = baseWithoutGrants(expense);
    const baseWithGrantMinor = bases[index]?.baseMinor ?? null;
    return {
      expenseId: id,
      label,
      grossMinor: amountMinor,
      allocatedMinor,
      remainingMinor: difference(amountMinor, allocatedMinor),
      eligibility: grantEligibility,
      baseWithoutGrantMinor,
      baseWithGrantMinor,
      baseDifferenceMinor: difference(baseWithoutGrantMinor, baseWithGrantMinor),
      lines: grants,
      issues: issuesOf(expense, allocatedMinor),
    };
  });
  // The totals count an unknown as zero and tell beside it how many were left out: differences of
  // 500, null and 200 give 700 with unknownDifferenceCount 1.
  const lines = rows.flatMap((row) => row.lines);
  return {
    rows,
    totals: {
      allocatedMinor: lines.reduce((sum, { resolvedMinor }) => sum + (resolvedMinor ?? 0), 0),
      baseDifferenceMinor: rows.reduce((sum, row) => sum + (row.baseDifferenceMinor ?? 0), 0),
      unverifiedLineCount: lines.filter(({ effect }) => effect === 'dogrulanmali').length,
      unknownDifferenceCount: rows.filter((row) => row.baseDifferenceMinor === null).length,
    },
    issues: rows.flatMap((row) => row.issues),
  };
}
