// Which side a column is on is told by its heading alone: the user sees how each was taken.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../sheets/sheet.ts';
import { SALES_KINDS } from '../entries.ts';
import type { BookImportMapping } from './columns.ts';
import { holdsAmounts, type KindColumn, SUMS } from './wide-columns.ts';

/**
 * The cost word must begin the last word of the heading: “kira gideri” fits, “gider turu” doesn't.
 */
const NAMES_COST = /\b(?:gider|masraf|odeme)\w*$/;

/**
 * A column without a kind isn't income, so whoever needs costs alone must rule out null as well.
 */
const isIncome = ({ kind }: KindColumn) => kind !== null && SALES_KINDS.includes(kind);
const namesOf = (columns: readonly KindColumn[]) => columns.map(({ heading }) => heading).join(', ');

/** What was counted of a list with a column for each kind, and which of its costs weren't read beside another amount. */
export function toldColumns(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  columns: readonly KindColumn[],
): { assumption?: string; doubt?: string } {
  const headings = rows[headerRow] ?? [];
  const { amount = -1, expenseAmount } = mapping;
  // Here the expense column is the one headed as the sum of what was spent, so the reply lists
  // which columns were counted on each side. Otherwise only a doubt can follow.
  if (cellText(headings[expenseAmount ?? -1]) === SUMS.spent) {
    // The two mapped amount columns are left out, so that only the others are named.
    const own = columns.filter(({ column }) => column !== amount && column !== expenseAmount);
    const sides = Object.entries({
      Gelir: own.filter(isIncome),
      Gider: own.filter((one) => !isIncome(one)),
    }).flatMap(([side, some]) => (some.length ? [`${side} sayılan sütunlar: ${namesOf(some)}.`] : []));
    const below = rows.slice(headerRow + 1);
    const used = new Set([...Object.values(mapping), ...own.map(({ column }) => column)]);
    // Headed columns with amounts that neither the mapping nor a side uses are named too, so no
    // money is left out silently.
    const others = headings.filter(
      (heading, column) => cellText(heading) && !used.has(column) && holdsAmounts(below, column),
    );
    return {
      assumption: [
        ...sides,
        ...(others.length ? [`Katılmayan sütunlar: ${others.map(cellText).join(', ')}.`] : []),
      ].join(' '),
    };
  }
  // Costs can be unread only while no expense column is mapped; the mapped amount itself is read
  // and so isn't listed.
  const unread = columns.filter(
    (one) =>
      expenseAmount === undefined &&
      one.column !== amount &&
      one.kind !== null &&
      !isIncome(one) &&
      NAMES_COST.test(normalizeImportText(one.heading)),
  );
  // A list with no income column raises no doubt, even if several of its cost columns are unread.
  return unread.length && columns.some(isIncome)
    ? {
        doubt: `Gider sütunu okunmadı: ${namesOf(unread)}. Bu tutarlar giderse dosyayı bir kez daha seçip “Tutar” için bu sütunu, kayıt türü için “Gider”i seçin.`,
      }
    : {};
}
