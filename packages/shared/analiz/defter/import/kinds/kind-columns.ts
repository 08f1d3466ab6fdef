// Lists that give each kind of income or cost, or each VAT rate, a column of its own.

import { ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { holdsVat, layoutOf, sideOfVat } from '../headings/layout.ts';
import { countedColumns } from './counted-columns.ts';
import { headedRowsOf, listOwnerOf } from './headed-rows.ts';
import { isFlat } from './homes.ts';
import { isAdded, isIncome, isKnown, type KindColumn, numberIn, sumIn } from './kind-column.ts';
import { namedColumns } from './named-columns.ts';
import { isInstalment, isLeftOf, isPaidPart, isTillBalance, receivedOf } from './paid-parts.ts';
import { withSides } from './sides.ts';
import { withoutPartners, withoutSplit, withTakings } from './takings.ts';
import { toldByResult, toldByTotals, withNamedTotals } from './told-by-totals.ts';
import { withColumnsTold } from './told-columns.ts';
import { VAT_REMARK } from './vat-remarks.ts';

/** Proving them takes many looks at each row, and each step of an import asks for them. */
const provenColumns = new WeakMap<readonly Row[], ReadonlyMap<number, readonly KindColumn[]>>();

/** The columns of a list that hold a kind of income or cost each: some name it, the others stand among them. */
export function kindColumns(rows: readonly Row[], headerRow: number): readonly KindColumn[] {
  const known = provenColumns.get(rows);
  const found =
    known?.get(headerRow) ??
    withColumnsTold(rows[headerRow] ?? [], withVatOfTotal(rows, headerRow, findAlsoWithVat(rows, headerRow)));
  provenColumns.set(rows, new Map([...(known ?? []), [headerRow, found]]));
  return found;
}

/** What says so, or comes to no more than a total "KDV dahil", has the VAT in it. */
function withVatOfTotal(rows: readonly Row[], headerRow: number, found: KindColumn[]): KindColumn[] {
  const headings = rows[headerRow] ?? [];
  const { vat, vatRate } = layoutOf(headings, headerRow).mapping;
  // Of a list without sides its user tells that it is of income.
  const own = found.filter((one) => !isAdded(one));
  const earned = own.filter((one) => !one.kind || isIncome(one));
  const summed = earned.length ? earned : own;
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const isWhole = (column: number) =>
    found.every((one) => one.column !== column) &&
    below.some((row) => numberIn(row[column])?.gt(0)) &&
    below.every((row) => (numberIn(row[column]) ?? ZERO).eq(sumIn(row, summed) ?? ZERO));
  if (vat !== undefined || vatRate !== undefined) return found;
  const isOfWhole = headings.some((heading, column) => holdsVat(heading) && isWhole(column));
  const isToldApart = (one: KindColumn) =>
    headings.some((heading) => sideOfVat(heading) === (isIncome(one) ? 'sales' : 'costs'));
  return found.map((one) =>
    (isOfWhole && summed.includes(one)) || (holdsVat(one.heading) && !isToldApart(one))
      ? { ...one, holdsVat: true }
      : one,
  );
}

/**
 * Takings that only "Z Toplamı (KDV Dahil)" tells aren't lost beside the costs. "Satış (KDV Dahil)" tells its side as "Satış"
 * does, where no other column is the amount or its VAT.
 */
function findAlsoWithVat(rows: readonly Row[], headerRow: number): KindColumn[] {
  const found = findKindColumns(rows, headerRow);
  const headings = rows[headerRow] ?? [];
  const own = found.filter((one) => !isAdded(one));
  const { amount = -1, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const isTaxTold = vat !== undefined || vatRate !== undefined;
  if (own.some(isIncome) || (!own.length && isTaxTold)) return found;
  const bare = headings.map((cell) =>
    typeof cell === 'string' ? cell.replace(VAT_REMARK, ' ').trim() : cell,
  );
  if (bare.every((cell, column) => cell === headings[column])) return found;
  const all = findKindColumns(rows.with(headerRow, bare), headerRow);
  const isTold = (one: KindColumn) => !isAdded(one) && (own.length ? isIncome(one) : isKnown(one));
  const kinds = all.filter((one) => !isAdded(one));
  // "Tutar" may be what was added of them.
  const isOther =
    !own.length &&
    amount >= 0 &&
    !isAdded({ heading: cellText(headings[amount]) }) &&
    rows.slice(headerRow + 1).some((row) => !(sumIn(row, kinds) ?? ZERO).eq(numberIn(row[amount]) ?? ZERO));
  if (isOther || !all.some(isTold)) return found;
  return all.map((one) => {
    const heading = cellText(headings[one.column]);
    return VAT_REMARK.exec(heading)?.slice(1).some(Boolean)
      ? { ...one, heading, holdsVat: true }
      : { ...one, heading };
  });
}

function findKindColumns(rows: readonly Row[], headerRow: number): KindColumn[] {
  const list = headedRowsOf(rows, headerRow);
  const { headings, titles, below } = list;
  const owner = listOwnerOf(list);
  const named = namedColumns(list, owner);
  const prices = new Set(headings.map((_, column) => receivedOf(below, column, headings)));
  const priced = named.map((one) =>
    prices.has(one.column) && !one.kind ? { ...one, kind: 'gelir' as const, category: null } : one,
  );
  const taken = withTakings(below, priced, headings, titles);
  const parts = withoutPartners(below, withoutSplit(below, taken, headings)).filter(
    (one) =>
      (isFlat(headings[one.column]) || !isLeftOf(below, one, named, headings)) &&
      !isInstalment(below, one, headings) &&
      !isPaidPart(below, one, named, headings) &&
      !isTillBalance(below, one, headings),
  );
  const totalled = toldByTotals(below, withNamedTotals(rows, headerRow, parts), headings);
  const candidates = toldByResult(below, totalled, headings);
  return candidates.some(isKnown) ? countedColumns(list, candidates, withSides(list, owner, candidates)) : [];
}
