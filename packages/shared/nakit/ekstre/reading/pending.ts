// Banks print movements that they haven't booked yet above or below the others, or among them with a mark.
import { type RowState, rowState, STATE_HEADING } from '../../../sheets/row-state.ts';
import { foldText } from '../../../text/folding.ts';
import type { TableRow } from './accounts.ts';
import type { StatementColumns } from './columns.ts';
import { readMinor } from './parsed.ts';

/** Folded. */
const TITLE =
  /^(provizyon\w*|(onay )?bekleyen|beklemede\w*|blokeli|bloke|askida\w*|ileri tarihli|(henuz )?(gerceklesmemis|kesinlesmemis))( [a-z]+){0,2}$/;
const MARK = /^(provizyon(da)?|beklemede|bekliyor|bekleyen|onay bekliyor|askida|kesinlesmedi)$/;

/** Beside a row without a balance also in its description: "Provizyon Otel" */
export const speaksOfPending = ({ cells }: TableRow): boolean =>
  cells.some((cell) => /^(provizyon|bloke|bekle|ileri tarihli|askida)/.test(foldText(cell)));

/** What took an order back, beside an amount of its own. */
const TAKEN_BACK = /\b(iade(si)?|iptal(i)?|geri)\b/;

/** What the column of their state says of the rows that have no balance, which would prove that their money moved. */
export function rowsByState(
  headings: readonly string[],
  rows: readonly TableRow[],
  { balance, amount, debit, credit }: StatementColumns,
) {
  const states = headings.flatMap((heading, at) => (STATE_HEADING.test(foldText(heading)) ? [at] : []));
  const dated = rows.filter(({ txDate }) => txDate);
  const rowsIn = (wanted: RowState) =>
    dated.filter(({ cells }) => !cells[balance] && states.some((at) => rowState(cells[at]) === wanted));
  // Its money went and came back where a row of its own says so.
  const sizesOf = ({ cells }: TableRow) =>
    [amount, debit, credit].flatMap((at) => Math.abs(readMinor(cells[at] ?? '') ?? 0) || []);
  const isReversal = (row: TableRow) =>
    row.cells.some((cell, at) => !states.includes(at) && TAKEN_BACK.test(foldText(cell)));
  const failed = rowsIn('void');
  const reversals = dated.filter((row) => !failed.includes(row) && isReversal(row)).map(sizesOf);
  const cameBack = (row: TableRow) =>
    reversals.some((sizes) => sizesOf(row).some((size) => sizes.includes(size)));
  const unknown = rowsIn('unknown');
  const areTold = new Set(dated.map(({ cells }) => states.map((at) => cells[at] ?? '').join(' '))).size > 1;
  return {
    failed: new Set(failed.filter((row) => !cameBack(row))),
    waiting: new Set(rowsIn('waiting')),
    /** Only the user knows what the words mean. */
    unclear: new Set(areTold ? unknown : []),
    stateOf: ({ cells }: TableRow) => states.map((at) => cells[at] ?? '').find(Boolean) ?? '',
  };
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
    const isMarked = row.cells.some((cell, at) => at !== description && MARK.test(foldText(cell)));
    // With a balance beside it the account holds it.
    if (row.txDate && !row.cells[balance] && (isBelow || isMarked)) pending.add(row);
  }
  return pending;
}
