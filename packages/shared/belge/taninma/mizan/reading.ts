import type { ParsedMizan } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import type { LeafSelection } from './leaf-selection.ts';

/** A column of amounts as the file heads it. */
export interface AmountColumn {
  /** What it was read as; none where it wasn't. */
  key: string | null;
  /** From 0. */
  column: number;
  heading: string;
}

/** All accounts of a trial balance, parents too, with those that count. */
export interface MizanReading extends ParsedMizan {
  counting: LeafSelection;
  /** Which accounts count is open. */
  countingQuestions: ReadingQuestion[];
  amountColumns: AmountColumn[];
  /** Several where one list was cut into them. */
  readSheets: string[];
  /** Which sheet, columns or list are meant is open. */
  questions: ReadingQuestion[];
}
