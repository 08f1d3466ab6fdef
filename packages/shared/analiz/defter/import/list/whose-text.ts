// A day's takings stand beside what was paid on that day, and one text beside both.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy, uncountedEntry } from '../../uncounted.ts';
import { numberIn } from '../headings/cells.ts';
import { TAKEN_BY, TRADE, TURNOVER } from '../kinds/words.ts';
import { cellIn, isFilledAt } from './amounts.ts';
import type { ListColumns } from './book-list.ts';

const WHERE = /^(?:nerede(?:ki)?|yeri?|adresi?|mekan|semt|ilce|konum|santiye)$/;
/** Where a job was says nothing of its costs. */
export const tellsPlace = (heading: Cell | undefined): boolean => WHERE.test(normalizeImportText(heading));

/**
 * Whether a row's text, which stands beside its income and its cost, tells the cost alone. Where income has a row to itself, that
 * shows whether it is ever described; where it never has, a row for each day is that of its takings.
 */
export function costsTextReader({
  headings,
  below,
  mapping,
  ownColumns,
  bookType,
}: ListColumns): (row: Row) => boolean {
  const { amount, expenseAmount, description } = mapping;
  const isShared = ownColumns.gelir.description === ownColumns.gider.description;
  if (expenseAmount === undefined || description === undefined || !isShared) return () => false;
  if (tellsPlace(headings[description])) return () => false;
  const textOf = (row: Row) => normalizeImportText(row[description]);
  const taken = below.filter((row) => isFilledAt(row, amount));
  const alone = taken.filter((row) => !isFilledAt(row, expenseAmount));
  const named = new Set(alone.map(textOf).filter(Boolean));
  const days = taken.map((row) => cellText(cellIn(row, mapping, 'date')));
  const areTakings = alone.length
    ? alone.filter(textOf).length * 2 <= alone.length ||
      (named.size === 1 && alone.length > 1) ||
      [...named].every((text) => TRADE.test(text))
    : days.length > 1 && new Set(days).size === days.length && mapping.counterparty === undefined;
  return (row) => {
    if (!isFilledAt(row, amount) || !isFilledAt(row, expenseAmount)) return false;
    const text = textOf(row);
    if (named.has(text)) return false;
    const uncounted = uncountedEntry(row[description], { kind: 'gider', bookType });
    // A page carries forward the sums of both.
    return uncounted !== 'devir' && (areTakings || uncounted !== null || isOrdinaryCost(text));
  };
}

/** No note makes much more of a day than all others brought: then it may say what the money was. */
const AS_MUCH = 3;

/** Whether a row's text is a mere remark beside its takings: a loan that is far above them isn't one of a day, but no tax ever came in. */
export function remarkReader(columns: ListColumns): (row: Row) => boolean {
  if (!areRemarks(columns)) return () => false;
  const { amount = -1, description = -1 } = columns.mapping;
  const takenIn = (row: Row) => numberIn(row, amount).toNumber();
  const taken = columns.below.filter((row) => !row.some(namesTotal)).map(takenIn);
  const [most = 0, next = 0] = taken.toSorted((a, b) => b - a);
  return (row) => takenIn(row) < most || most <= next * AS_MUCH || uncountedBy(row[description]) !== 'borc';
}

/**
 * Whether what stands beside a day's takings is a mere remark: "KDV yatırıldı" tells what else was done on that day, not
 * what its money was. Who writes a text beside most of his money tells what that was for, unless it is called a turnover.
 */
function areRemarks({ headings, below, mapping }: ListColumns): boolean {
  const { amount = -1, description, counterparty } = mapping;
  if (description === undefined || counterparty !== undefined) return false;
  const taken = below.filter((row) => isFilledAt(row, amount) && !row.some(namesTotal));
  const days = new Set(taken.map((row) => cellText(cellIn(row, mapping, 'date'))));
  if (taken.length < 2 || days.size < taken.length) return false;
  const isHeaded = (...words: readonly RegExp[]) =>
    headings.some((heading) => words.some((one) => one.test(normalizeImportText(heading))));
  if (isHeaded(TURNOVER, /^hasilat$/)) return true;
  const isMostlyBare = taken.filter((row) => cellText(row[description])).length * 2 <= taken.length;
  return isMostlyBare && isHeaded(TRADE, TAKEN_BY);
}
