// Where receipts stand beside expenses, each side may have a day, a number and a text of its own.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { BookImportMapping } from './columns.ts';
import { matchColumn } from './layout.ts';

/** "Gider Tarihi", "Gelir Açıklaması", "Belge No (Gider)". */
const OF_A_SIDE = /^(?:(gelir|gider)(?:ler)?(?:in)? )?(.+?)(?: (gelir|gider))?$/;
const FIELDS = ['date', 'documentNo', 'description', 'counterparty'] as const;

export interface OwnColumns {
  gelir: BookImportMapping;
  gider: BookImportMapping;
}

/** What the sides have a column for, unless another was chosen. */
export function ownColumnsOf(headings: Row, chosen: BookImportMapping): OwnColumns {
  const found: OwnColumns = { gelir: {}, gider: {} };
  for (const [column, heading] of headings.entries()) {
    const [, before, name = '', side = before] = OF_A_SIDE.exec(normalizeImportText(heading)) ?? [];
    const text = name.replace(/^(aciklama|belge)si\b/, '$1');
    const field = FIELDS.find((one) => one === matchColumn(text, true));
    if (field && (side === 'gelir' || side === 'gider')) found[side][field] ??= column;
  }
  const beside = textsBeside(headings, chosen);
  if (beside) {
    found.gelir.description = beside[0];
    found.gider.description = beside[1];
  }
  for (const field of FIELDS) {
    const columns = [found.gelir[field], found.gider[field]];
    const isPair = columns.every((column) => column !== undefined);
    // A text of the costs alone still says what they were.
    if (chosen[field] === undefined || (isPair && columns.includes(chosen[field]))) continue;
    delete found.gelir[field];
    delete found.gider[field];
  }
  return found;
}

/** "Gelir, Açıklama, Gider, Açıklama": each side's text stands behind its amount, or before it. */
function textsBeside(
  headings: Row,
  { amount = -1, expenseAmount = -1 }: BookImportMapping,
): [number, number] | null {
  const isText = (column: number) =>
    matchColumn(normalizeImportText(headings[column]), true) === 'description';
  const step = [1, -1].find((one) => isText(amount + one) && isText(expenseAmount + one));
  return step === undefined || amount < 0 || expenseAmount < 0 || amount === expenseAmount
    ? null
    : [amount + step, expenseAmount + step];
}
