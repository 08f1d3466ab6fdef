// Who leaves gets a last slip of his own beside his month's wage: severance, notice and the leave that he didn't take.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import type { Cell } from '../../../../sheets/sheet.ts';
import { areSame, type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { subsetsOf } from './subsets.ts';
import { INCOME_TAX, NO_PART, OF_STAMP } from './words.ts';

const OF_LEAVER = /\b(?:kidem|ihbar)\b/;
const OF_LEAVE = /\bizin/;
const DAY_OF_LEAVING = /\b(?:cikis|ayril\w*)\b/;

/** "Yıllık İzin Ücreti Bordrosu", but not "Ücret ve İzin Ücreti Bordrosu" */
function isOfLeaveAlone(title: Cell): boolean {
  const text = normalizeImportText(title);
  return /\bizin (?:ucret|para)/.test(text) && (text.match(/\b(?:ucret|maas|para)/g)?.length ?? 0) === 1;
}

/** What to call a payroll without any month's wage. Whoever was merely on leave has his wage there. */
export function besideMonthsWage(payroll: Payroll, wages: Kurus, titles: readonly Cell[]): string | null {
  if (titles.some(isOfLeaveAlone)) return 'İzin ücreti';
  const { texts, below, amounts, is, valuesIn } = payroll;
  const paid = amounts.filter(
    (column) => is(column, OF_LEAVER, OF_LEAVE) && !is(column, NO_PART, OF_STAMP, INCOME_TAX),
  );
  const days = [...texts.keys()].filter((column) => is(column, DAY_OF_LEAVING));
  const hasLeft = below.every(
    (row, at) =>
      days.some((column) => readDate(row[column] ?? null)) ||
      paid.some((column) => is(column, OF_LEAVER) && valuesIn(column)[at]),
  );
  const isAll = subsetsOf(paid).some((some) => some.length > 0 && areSame(sumsOf(payroll, some), wages));
  return hasLeft && isAll ? 'İşten çıkış' : null;
}
