// Who leaves gets a last slip of his own beside his month's wage: severance, notice and the leave that he didn't take.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { areSame, type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { subsetsOf } from './subsets.ts';
import { INCOME_TAX, NO_PART, OF_STAMP, spelt } from './words.ts';

const OF_LEAVER = /\b(?:kidem|ihbar)\b/;
const OF_LEAVE = /\bizin/;
const DAY_OF_LEAVING = /\b(?:cikis|ayril\w*)\b/;
const DAYS_OF_MONTH = 30;
/** Premiums are paid for it as for any wage, but none for severance. */
export const OF_LEAVE_ALONE = 'İzin ücreti';
export const LAST_SLIP = 'İşten çıkış';
/** As much as a month's wage may be paid once more at the year's end. */
const BONUS = 'İkramiye';
const BESIDE = new RegExp(`(?:^| · )(?:${OF_LEAVE_ALONE}|${LAST_SLIP}|${BONUS})(?:$|,| · )`);

/** "Yıllık İzin Ücreti Bordrosu", but not "Ücret ve İzin Ücreti Bordrosu" */
function isOfLeaveAlone(title: Cell): boolean {
  const text = normalizeImportText(title);
  return /\bizin (?:ucret|para)/.test(text) && (text.match(/\b(?:ucret|maas|para)/g)?.length ?? 0) === 1;
}

/** "Aralık 2026 İkramiye Bordrosu", but not "Ücret ve İkramiye Bordrosu" */
const isOfBonusAlone = (title: Cell): boolean =>
  /^(?!.*\b(?:ucret|maas)).*\bikramiye|\b13 (?:ucret|maas)/.test(normalizeImportText(title));

/**
 * What to call a payroll without any month's wage, by its user's own headings. Whoever was merely on leave has his wage there, for
 * all days of the month.
 */
export function besideMonthsWage(
  { headerRow, texts, below, amounts, valuesIn }: Payroll,
  wages: Kurus,
  rows: readonly Row[],
): string | null {
  const titles = rows.slice(0, headerRow).flat();
  if (titles.some(isOfLeaveAlone)) return OF_LEAVE_ALONE;
  if (titles.some(isOfBonusAlone)) return BONUS;
  const own = Array.from(rows[headerRow] ?? [], spelt);
  const is = (column: number, ...names: readonly RegExp[]) =>
    names.some((one) => one.test(own[column] ?? ''));
  const paid = amounts.filter(
    (column) => is(column, OF_LEAVER, OF_LEAVE) && !is(column, NO_PART, OF_STAMP, INCOME_TAX),
  );
  const isAll = (columns: readonly number[]) =>
    subsetsOf(columns).some((some) => some.length > 0 && areSame(sumsOf({ below, valuesIn }, some), wages));
  const days = texts.indexOf('gun');
  const isOfWholeMonth = below.some((row) => numberIn(row, days).gte(DAYS_OF_MONTH));
  if (!isOfWholeMonth && isAll(paid.filter((column) => !is(column, OF_LEAVER)))) return OF_LEAVE_ALONE;
  const leaving = [...own.keys()].filter((column) => is(column, DAY_OF_LEAVING));
  const hasLeft = below.every(
    (row, at) =>
      leaving.some((column) => readDate(row[column] ?? null)) ||
      paid.some((column) => is(column, OF_LEAVER) && valuesIn(column)[at]),
  );
  return hasLeft && isAll(paid) ? LAST_SLIP : null;
}

/** Whether an entry is of such a payroll: no other list's wage of the month is the same money. */
export const isBesideMonthsWage = ({ description }: { description: string }): boolean =>
  BESIDE.test(description);
