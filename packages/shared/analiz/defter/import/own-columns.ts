// Where receipts stand beside expenses, each side may have a day, a number and a text of its own.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import type { Row } from '../../../sheets/sheet.ts';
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
