import { isDeduction } from '../chart/normal-side.ts';
import type { IncomeItemCode } from './income.ts';

/** From where a formal table takes a row's value. A row without one has no source in a trial balance. */
export type TemplateBridge =
  | { type: 'onceki-nakit' | 'cari-nakit' | 'nakit-degisimi' }
  | { type: 'gelir'; itemCode: IncomeItemCode }
  | { type: 'gelir-hesap'; itemCode: IncomeItemCode; account: string };

export interface StatementTemplateRow {
  /** Unique within the table. */
  key: string;
  /** The number or letter that the table prints. */
  code: string;
  label: string;
  /** A part heading, an item, a subtotal, or the table's total. */
  kind: 'bolum' | 'kalem' | 'aratoplam' | 'toplam';
  depth: 0 | 1;
  deduction: boolean;
  bridge: TemplateBridge | null;
}

type RowOptions = Partial<Omit<StatementTemplateRow, 'key' | 'label'>>;

/** A row at the left edge, printed with its key. */
export const templateRow = (key: string, label: string, options: RowOptions = {}): StatementTemplateRow => ({
  key,
  code: key,
  label,
  kind: 'kalem',
  depth: 0,
  deduction: isDeduction(label),
  bridge: null,
  ...options,
});

/** The numbered items of a part: B.1, B.2 … */
export const numberedItems = (
  part: string,
  labels: readonly string[],
  { from = 1, ...options }: RowOptions & { from?: number } = {},
): StatementTemplateRow[] =>
  labels.map((label, index) =>
    templateRow(`${part}.${from + index}`, label, { code: String(from + index), depth: 1, ...options }),
  );
