import type { Figure } from '../../../money/figure.ts';
import { missing } from '../../../money/figure.ts';
import { mergeFigures } from '../lines/account-slices.ts';

/** A line of a stored statement. */
export interface StoredStatementLine {
  itemCode: string;
  label: string;
  level: number;
  isTotal: boolean;
  isSynthetic: boolean;
  sourceGroup: string | null;
  figure: Figure;
}
export type StoredLines = readonly StoredStatementLine[];

/** A section, a group or item, a subtotal, a total, a line of a supplementary table, or an account. */
export type FormalRowKind = 'bolum' | 'grup' | 'aratoplam' | 'toplam' | 'kalem' | 'hesap';

/** A row of a formal table; its amounts are figures, or text after they have crossed to the window. */
export interface FormalTableRow<Amount = Figure> {
  /** Unique within the table. */
  key: string;
  /** What the table prints before the label. */
  code: string;
  label: string;
  kind: FormalRowKind;
  depth: number;
  /** A negative amount is printed in parentheses without its sign. */
  deduction: boolean;
  /** Stands by itself; accounts only explain the row above them. */
  main: boolean;
  header: boolean;
  /** The statement line or the account behind the amount. */
  bridge: string | null;
  parentKey: string | null;
  /** None where the item has no amount. */
  current: Amount | null;
  previous: Amount | null;
  note: string | null;
}

type RowFields = Pick<FormalTableRow, 'key' | 'code' | 'label' | 'kind' | 'depth' | 'current'> &
  Partial<FormalTableRow>;

export const row = (fields: RowFields): FormalTableRow => ({
  deduction: false,
  main: fields.kind !== 'hesap',
  header: false,
  bridge: null,
  parentKey: null,
  previous: null,
  note: null,
  ...fields,
});

export interface FormalTable<Amount = Figure> {
  code: 'gelir' | 'nakit' | 'fon' | 'kar' | 'smm';
  title: string;
  basis: string;
  available: boolean;
  /** Why the table is not available. */
  reason: string | null;
  rows: FormalTableRow<Amount>[];
  notes: string[];
}

/** Lines by item code: a group and the period result derived into it share one. */
export type LineIndex = ReadonlyMap<string, StoredLines>;

export const indexLines = (lines: StoredLines | null | undefined): LineIndex =>
  Map.groupBy(lines ?? [], ({ itemCode }) => itemCode);

/** The whole amount of an item. */
export const lineFigure = (index: LineIndex, itemCode: string): Figure | undefined =>
  mergeFigures((index.get(itemCode) ?? []).map(({ figure }) => figure));

export const presentMain = (figure: Figure | undefined): Figure | null => figure ?? null;

/** An amount that the stored statements can't give. */
export const waiting = (reason: string): Figure => missing(reason, [], [], 'para');

export const withNote = (figure: Figure, note: string): Figure => ({ ...figure, note });
