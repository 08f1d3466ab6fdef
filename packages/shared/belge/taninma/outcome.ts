import type { ParsedMizan, ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { ColumnCalibration } from './beyanname/calibration.ts';
import type { BeyannameMeta } from './beyanname/meta.ts';
import type { DetectedKind, MizanKind } from './detected-kind.ts';
import type { DataQualityCheck } from './kontroller/check.ts';
import type { ReadingQuestion } from './kontroller/question.ts';
import type { AmountColumn } from './mizan/reading.ts';
import type { ReadingChoices } from './sheet-choice.ts';
import type { CashTable } from './tablo/cash-table.ts';
import type { TitleDates } from './title-dates.ts';

/** What the caller knows of the input. */
export interface ParseHints extends ReadingChoices {
  /** Of a table; a text has none. */
  format?: 'csv' | 'xlsx' | 'xls';
  filename?: string;
  companyNaceCode?: string | null;
  companyType?: string | null;
  /** In which the company's card says that its books are. */
  companyCurrency?: string | null;
  periodYear?: number | null;
  /** The text was read from page images. */
  ocr?: boolean;
}

/** What a month's entries leave: a later reading of the same month tells by it whether they were corrected since. */
export interface MonthOfBooks {
  month: string;
  /** Income less costs. */
  result: number;
  /** Another one once an amount was booked anew or on another main account. */
  mark: number;
  /**
   * The same of balances alone, which closing the income statement doesn't change. None of readings from before it was
   * kept, and of months whose balances were closed, too.
   */
  balanceMark?: number;
  /** In kuruş; none of readings from before they were kept. */
  sales?: number;
  costOfSales?: number;
  /** Holds entries that close the income statement, which only a reading of its own year tells from the others. */
  closes?: true;
}

/** A program's books go on changing: what a reading holds of its period. */
export interface HeldBooks {
  /** The day as of which they were read: a backup's own. None of readings from before it was kept. */
  readOn?: string;
  readAt?: string;
  /** The database and, where firms share it, the firm that the source read. */
  books?: { database: string; firm: string | null };
  /** From when on its turnovers are known, where another program kept the period's first months. */
  movedFrom?: string | null;
  /** The income and costs of those first months are missing too. */
  lacksIncome?: boolean;
  /** The last day: the period's own or, of books that were read before it, that of the last entry's month. */
  endDate: string;
  /** Until when the books went, where their last month wasn't over. */
  until: string | null;
  /** How the balances began: with a voucher, with what earlier books carried over, with capital, or with nothing. */
  opening: 'fis' | 'devir' | 'kurulus' | null;
  /** Its months without the opening, and those before them, back to last year's, as far as the source holds them. None of readings from before they were kept. */
  months?: MonthOfBooks[];
  /** The journal that was read; its opening lines tell the balances. */
  journalId: string | null;
}

/** Where the lines come from and what the reading left out; stored with the trial balance. */
export interface SourceInfo {
  /** Of a program's books; a trial balance from a file holds its period's days. */
  held?: HeldBooks;
  /** The day since which the income of a file's trial balance adds up, where its period began later. */
  since?: string | undefined;
  /** The last day of a file's trial balance, where its period goes on after it. */
  endsOn?: string;
  /** Nothing tells that day but the one on which it was loaded. */
  isEndAssumed?: true;
  /** Its columns of turnovers hold the period's alone all the same. */
  hasOwnTurnovers?: boolean;
  /** Those hold only the period's last months, from this day on. Unknown where no earlier trial balance tells. */
  turnoversSince?: string;
  /** The file or the user says so; of most nothing does. */
  isInLira?: true;
  /** The file prints turnovers beside the balances: they are real ones, though each account may have moved on one side only. */
  printsTurnovers?: true;
  kind: MizanKind;
  /** The lines were read from a statement, not from a trial balance. */
  statementSource: boolean;
  docNote: string | null;
  kaynakProgram: string | null;
  skippedRowCount: number;
  skippedRows: ParsedMizan['skippedRows'];
  unmatchedLabels: string[];
  checksumWarnings: string[];
  hierarchyApplied: boolean;
  hierarchyNote: string | null;
  totalDebit: Decimal;
  totalCredit: Decimal;
  parseErrors: ParsedMizan['parseErrors'];
  ocr: boolean;
}

/** What an input was recognised as and read into. */
export interface ParseOutcome {
  /** There are lines, which may become a draft trial balance. */
  ok: boolean;
  detectedKind: DetectedKind;
  result: ParsedMizan | null;
  sourceInfo: SourceInfo | null;
  checks: DataQualityCheck[];
  beyannameMeta: BeyannameMeta | null;
  /** The previous period of a declaration. */
  previousLines: ParsedMizanLine[] | null;
  previousLabel: string | null;
  calibration: ColumnCalibration | null;
  cashflowTable: CashTable | null;
  /** One sentence for the user. */
  message: string;
  /** The PDF holds page images only. */
  needsOcr: boolean;
  /** Why a table was taken for what it is. */
  hints: string[];
  /** What the file's own figures don't prove: no draft comes of it before the answers. */
  questions: ReadingQuestion[];
  /** Of a workbook. */
  sheetNames: string[];
  /** The sheets from which the lines come, and their columns of amounts. */
  readSheets: string[];
  amountColumns: AmountColumn[];
  /** Read from the title rows of a table. */
  titleDates?: TitleDates;
  /** The fiscal year that the title names, where it names no days. */
  titleYear?: number;
  /** All that a tax return says, for the reader of its totals. */
  printedLines?: string[];
  /** What stands above the table: its company, among others. */
  titles?: string[];
  /** Says that the table's amounts are thousands or millions. */
  unitWarning?: string;
}

export const emptyOutcome = (
  detectedKind: DetectedKind,
  message: string,
  extra: Partial<ParseOutcome> = {},
): ParseOutcome => ({
  ok: false,
  detectedKind,
  result: null,
  sourceInfo: null,
  checks: [],
  beyannameMeta: null,
  previousLines: null,
  previousLabel: null,
  calibration: null,
  cashflowTable: null,
  message,
  needsOcr: false,
  hints: [],
  questions: [],
  sheetNames: [],
  readSheets: [],
  amountColumns: [],
  ...extra,
});
