// Banks print movements that they haven't booked yet above or below the others, or among them with a mark.
import { VOID } from '../../../sheets/void-rows.ts';
import { foldText } from '../../../text/folding.ts';
import type { TableRow } from './accounts.ts';
import type { StatementColumns } from './columns.ts';

/** Folded. */
const TITLE =
  /^(provizyon\w*|(onay )?bekleyen|beklemede\w*|blokeli|bloke|askida\w*|ileri tarihli|(henuz )?(gerceklesmemis|kesinlesmemis))( [a-z]+){0,2}$/;
const MARK = /^(provizyon(da)?|beklemede|bekliyor|bekleyen|onay bekliyor|askida|kesinlesmedi)$/;

const STATE = /\b(durum|durumu|statu|statusu|sonuc|sonucu)\b/;
const FAILED = /^(basarisiz|hatali|gerceklesmedi|iptal|reddedildi|geri cevrildi)\b/;

/** The rows of payments that were cancelled or refused, as the column of their state says: no money moved. */
export function failedRows(headings: readonly string[], rows: readonly TableRow[], balance: number) {
  const states = headings.flatMap((heading, at) => (STATE.test(foldText(heading)) ? [at] : []));
  const hasFailed = ({ cells }: TableRow) =>
    !cells[balance] &&
    states.some((at) => {
      const state = foldText(cells[at] ?? '');
      return VOID.test(state) || FAILED.test(state);
    });
  return new Set(states.length ? rows.filter((row) => row.txDate && hasFailed(row)) : []);
}

/** The text of a row that has no other cell. */
function titleIn(cells: readonly string[]): string | null {
  const [only, another] = cells.filter(Boolean);
  return only && !another && /\p{L}/u.test(only) ? foldText(only) : null;
}

/** The rows of movements that the account doesn't hold yet. */
export function pendingRows(
  titles: readonly (readonly string[])[],
  rows: readonly TableRow[],
  { balance, description }: StatementColumns,
): ReadonlySet<TableRow> {
  const pending = new Set<TableRow>();
  const lastTitle = titles.findLast((cells) => cells.some(Boolean)) ?? [];
  let isBelow = TITLE.test(titleIn(lastTitle) ?? '');
  for (const row of rows) {
    const title = row.txDate ? null : titleIn(row.cells);
    if (title) isBelow = TITLE.test(title);
    const isMarked =
      !row.cells[balance] && row.cells.some((cell, at) => at !== description && MARK.test(foldText(cell)));
    if (row.txDate && (isBelow || isMarked)) pending.add(row);
  }
  return pending;
}
