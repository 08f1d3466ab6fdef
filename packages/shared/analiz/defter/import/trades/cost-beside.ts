// Beside what a garage's or a café's customers paid stands what was spent on it: whoever says that the list is of income
// has told that its one column of costs is none.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { uncountedBy } from '../../uncounted.ts';
import { COST_NAMED, kindNamed, numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { matchColumn, sideOfVat } from '../headings/layout.ts';
import { isReadByKinds, type KindColumn } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { NAMED_COST } from '../kinds/words.ts';
import { feeKeptIn } from '../orders/taken-off.ts';

export interface CostBeside {
  column: number;
  heading: string;
  kind: 'gider' | 'emtia_alis';
}

/** The column that is headed as the VAT of costs and is a rate's share of this one in each row. */
export function vatOfCostBeside(
  rows: readonly Row[],
  headings: Row,
  mapping: BookImportMapping,
  cost: number,
): number | undefined {
  const used = Object.values(mapping);
  const taxed = rows.filter((row) => !row.some(namesTotal) && !numberIn(row, cost).isZero());
  const isVat = (column: number) =>
    taxed.length > 0 && taxed.every((row) => isVatInLira(numberIn(row, column), numberIn(row, cost)));
  const found = headings.findIndex(
    (heading = null, column) => sideOfVat(heading) === 'costs' && !used.includes(column) && isVat(column),
  );
  return found < 0 ? undefined : found;
}

/** Its owner may have it, unless a column says what it was spent on. */
const TAKEN_OUT = /^(?:gunluk )?(?:kasadan (?:cikan|odenen|harcanan)|harcanan)(?: (?:para|tutar))?$/;
/**
 * What one piece cost, what is planned, left or added up from day to day, what a customer bears, and all that a shop
 * bought, which has a VAT of its own.
 */
const NO_COST =
  /\b(?:fiyat\w*|birim\w*|kdv\w*|toplam\w*|iade\w*|iskonto|indirim|oran\w*|no|tarih\w*|plan\w*|butce\w*|tahmin\w*|hedef\w*|beklenen|ort(?:alama)?|eski|gecen|kalan|birik\w*|kumulatif|tahsil\w*|yansi\w*|adina|alinan|harc(?:i|lar|lari)?|son)\b|^(?:(?:mal|emtia) )?(?:alis|alim)(?:i|lar|lari)?$/;
/** Goods that were sold are written down as bought when they come: beside them only "Gider" tells of another cost. */
export const OF_GOODS = /^(?:urun|stok|barkod|ade[dt]i?|miktar|model|beden)\b/;
/** Their outlays are their client's. */
export const PRINCIPAL = /^(?:muvekkil|mukellef|dosya|dava)\b/;

/**
 * What was kept of a list's income before it was paid, or else the only column that is named a cost and is in no total of what
 * was charged.
 */
export function costBeside(
  all: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[],
  defaultKind: BookEntryKind | null,
): CostBeside | null {
  const { amount, expenseAmount, kind } = mapping;
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  if (
    !defaultKind ||
    !SALES_KINDS.includes(defaultKind) ||
    amount === undefined ||
    expenseAmount !== undefined ||
    kind !== undefined ||
    isReadByKinds(all[headerRow] ?? [], mapping, kinds) ||
    headings.some((text) => PRINCIPAL.test(text))
  )
    return null;
  const fee = feeKeptIn(all, headerRow, amount);
  if (fee !== null && !Object.values(mapping).includes(fee))
    return { column: fee, heading: cellText(all[headerRow]?.[fee]), kind: 'gider' };
  const areGoods = headings.some((text) => OF_GOODS.test(text));
  const rows = all.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const used = new Set(Object.values(mapping));
  const isDescribed = headings.some((text) =>
    /^(?:gider|masraf|harcama)\w* (?:aciklama|detay|neden)/.test(text),
  );
  const found = headings.flatMap((text, column): CostBeside[] => {
    const named = isDescribed && TAKEN_OUT.test(text) ? 'gider' : COST_NAMED.test(text) && kindNamed(text);
    return (named === 'gider' || named === 'emtia_alis') &&
      !used.has(column) &&
      (!areGoods || NAMED_COST.test(text)) &&
      !NO_COST.test(text) &&
      !sideOfVat(text) &&
      !matchColumn(text, false) &&
      !uncountedBy(text) &&
      holdsAmounts(rows, column)
      ? [{ column, heading: cellText(all[headerRow]?.[column]), kind: named }]
      : [];
  });
  const [only, another] = found;
  if (!only || another) return null;
  return isCharged(rows, only.column, headings.length) ? null : only;
}

/** What was charged on is in the total behind it. */
function isCharged(rows: readonly Row[], cost: number, width: number): boolean {
  const columns = Array.from({ length: width }, (_, column) => column);
  const isSum = (first: number, total: number) =>
    rows.every((row) =>
      columns
        .slice(first, total)
        .reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO)
        .eq(numberIn(row, total)),
    );
  return columns
    .slice(cost + 1)
    .some((total) => columns.slice(0, cost + 1).some((first) => first < total - 1 && isSum(first, total)));
}
