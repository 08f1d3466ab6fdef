import { valueKey } from '../../text/folding.ts';

export interface BudgetLine {
  revisionNo: number;
  expenseClass: string;
  budgetedMinor: number | null;
  boardAcceptedMinor: number | null;
}

/** Of each class of expenses the line of its latest revision: a revision replaces what it names and leaves the rest. */
export function currentBudget<Line extends BudgetLine>(lines: readonly Line[]): Line[] {
  const current = new Map<string, Line>();
  for (const line of lines) {
    const key = valueKey(line.expenseClass);
    const known = current.get(key);
    if (!known || line.revisionNo > known.revisionNo) current.set(key, line);
  }
  return [...current.values()];
}

/** The same as the board has accepted it: a revision that it hasn't decided on replaces and adds nothing yet. */
export function acceptedBudget<Line extends BudgetLine>(lines: readonly Line[]): Line[] {
  const accepted = lines.filter(({ boardAcceptedMinor }) => boardAcceptedMinor !== null);
  const known = new Set(accepted.map(({ expenseClass }) => valueKey(expenseClass)));
  const lastDecided = accepted.reduce((last, { revisionNo }) => Math.max(last, revisionNo), -1);
  const isAsked = ({ revisionNo }: Line) => !accepted.length || revisionNo <= lastDecided;
  return currentBudget([
    ...accepted,
    ...lines.filter((line) => !known.has(valueKey(line.expenseClass)) && isAsked(line)),
  ]);
}

/** What a support is expected on: accepted by the board, else asked for. None while a class has no amount. */
export function supportBaseMinor(lines: readonly BudgetLine[]): number | null {
  const amounts = acceptedBudget(lines).map(
    ({ boardAcceptedMinor, budgetedMinor }) => boardAcceptedMinor ?? budgetedMinor,
  );
  if (!amounts.length || amounts.includes(null)) return null;
  return amounts.reduce<number>((sum, amount) => sum + (amount ?? 0), 0);
}
