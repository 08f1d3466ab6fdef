import type { ParsedMizan } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import type { Decimal } from '../../../money/decimal.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';

export const TOTALLED_COLUMNS = ['debit', 'credit', 'debitBalance', 'creditBalance'] as const;
export type TotalledColumn = (typeof TOTALLED_COLUMNS)[number];

/** A row with amounts and no account. */
export interface OwnTotal {
  rowNo: number;
  amounts: { [column in TotalledColumn]?: Decimal };
}

/** A column of amounts as the file heads it. */
export interface AmountColumn {
  /** What it was read as; none where it wasn't. */
  key: string | null;
  /** From 0. */
  column: number;
  heading: string;
}

/** A trial balance with what its sheet tells to prove the reading. */
export interface MizanReading extends ParsedMizan {
  ownTotals: OwnTotal[];
  /** Accounts follow below the last of its totals: they sum parts of it. */
  endsWithTotal: boolean;
  amountColumns: AmountColumn[];
  /** Several where one list was cut into them. */
  readSheets: string[];
  questions: ReadingQuestion[];
}
