import type { SheetData } from '../../../sheets/sheet.ts';
import { answerTo, type ReadingAnswers, type ReadingQuestion } from '../kontroller/question.ts';
import { chooseSheet, daysOf, type ReadingChoices } from '../sheet-choice.ts';
import { MAIN_LENGTH, type Table, tableOf } from './accounts.ts';
import { EXACT, KURUS, type Unit } from './amounts.ts';
import { type Closing, closingOf } from './closing.ts';
import { detectMizanHeader, headingText, isHeadingOf } from './header.ts';
import { everyAccount, leafSets, type OwnTotal, ownTotalMismatch, soundness } from './levels.ts';
import { linesOf } from './lines.ts';
import { detectProgram } from './program.ts';
import { type Column, columnsOf, quantitiesOf } from './quantities.ts';
import {
  chartQuestion,
  columnQuestion,
  ownTotalQuestion,
  printedHeading,
  repetitionQuestion,
  severalListsQuestion,
} from './questions.ts';
import type { AmountColumn, MizanReading } from './reading.ts';

/** No sheet has the headings of a trial balance. */
export class MizanFormatError extends Error {
  override name = 'MizanFormatError';

  constructor() {
    super(
      'Mizan başlık satırı bulunamadı. Dosyada "Hesap Kodu" ile "Borç/Alacak" (veya "Borç Bakiyesi/Alacak Bakiyesi") kolonları olan bir sayfa bulunmalıdır.',
    );
  }
}

export interface MizanOptions extends ReadingChoices {
  detectProgram: boolean;
  /** Accepts a sheet of which only the code column is known by its heading. */
  byCodes?: boolean;
  /** No line repeats another, whatever their codes and amounts. */
  isFromJournal?: boolean;
  ocr?: boolean;
}

const SOUND_SHARE = 0.9;
/** Two amounts may be equal by chance. */
const FEWEST_ACCOUNTS = 5;

interface Solution extends Closing {
  leaves: readonly number[];
  /** Share of the accounts whose parents add up. */
  sound: number;
  total: OwnTotal | null | undefined;
  score: number;
}

/** Tries which accounts count, the most detailed first; the equations choose. */
function solve(
  table: Table,
  columns: readonly Column[],
  sets: Iterable<readonly number[]>,
  unit: Unit,
  answer: string | undefined,
): Solution | null {
  let best: Solution | null = null;
  let lowest: readonly number[] | undefined;
  for (const leaves of sets) {
    lowest ??= leaves;
    const found = closingOf(quantitiesOf(columns, table.accounts, leaves, unit), table, unit, answer);
    if (!found) continue;
    const { closing, turnover } = found;
    const read = [...closing.columns, ...(turnover && turnover !== closing ? turnover.columns : [])];
    const total = ownTotalMismatch(table, closing, read, leaves, unit);
    const sound = soundness(table, leaves, lowest, closing, unit);
    const proof = total === undefined ? 0 : total ? -1 : 1;
    const score = sound + proof - (closing.isBalanced ? 0 : 2);
    if (!best || score > best.score + 0.1) best = { ...found, leaves, sound, total, score };
    if (sound === 1 && closing.isBalanced && proof >= 0) break;
  }
  return best;
}

const NOTHING = new Float64Array();
const UNSOLVED: Solution = {
  closing: {
    columns: [],
    heading: '',
    net: NOTHING,
    debit: NOTHING,
    credit: NOTHING,
    isGross: false,
    isBalanced: false,
  },
  turnover: undefined,
  opening: undefined,
  rivals: [],
  leaves: [],
  sound: 1,
  total: undefined,
  score: 0,
};

/** The columns by what they were read as. */
function columnKeys({ code, name }: Table, { closing, turnover, opening }: Closing): Record<string, number> {
  const keys: Record<string, number> = { code, ...(name !== undefined && { name }) };
  const add = (columns: readonly Column[] | undefined, debit: string, credit: string) => {
    const [first, second] = columns ?? [];
    if (first) keys[!second && first.side === -1 ? credit : debit] = first.at;
    if (second) keys[credit] = second.at;
  };
  add(opening?.columns, 'openingDebit', 'openingCredit');
  add(turnover?.columns, 'debit', 'credit');
  if (turnover?.columns !== closing.columns) add(closing.columns, 'debitBalance', 'creditBalance');
  return keys;
}

const open = (questions: readonly (ReadingQuestion | null | undefined)[], answers: ReadingAnswers) =>
  questions.flatMap((own) => (own && !answerTo(own, answers) ? [own] : []));

function amountColumnsOf(
  table: Table,
  columns: readonly Column[],
  keys: Record<string, number>,
): AmountColumn[] {
  const byColumn = new Map(Object.entries(keys).map(([key, column]) => [column, key]));
  return columns.map(({ at }) => ({
    key: byColumn.get(at) ?? null,
    column: at,
    heading: printedHeading(table, at),
  }));
}

interface SheetReading {
  sheet: SheetData;
  reading: MizanReading;
  isBalanced: boolean;
  /** Some code comes again. */
  isRepeated: boolean;
}

function readSheet(sheet: SheetData, options: MizanOptions): SheetReading | null {
  const { answers = {}, exact, isFromJournal = false } = options;
  const unit = exact ? EXACT : KURUS;
  const table = tableOf(sheet.rows);
  if (!table) return null;
  const columns = columnsOf(table, unit);
  const every = everyAccount(table.accounts);
  const isApart = isFromJournal || (answers.tekrar?.startsWith('ayri') ?? false);
  const sets = isApart ? [every] : leafSets(table);
  const solution = solve(table, columns, sets, unit, answers.sutun) ?? UNSOLVED;
  const { closing, rivals, leaves, total, sound } = solution;
  const isNamed = options.byCodes && isHeadingOf('code', headingText(table.headings[table.code]));
  // Where the figures prove nothing, the headings tell a trial balance.
  const isProven = closing.isBalanced && leaves.length >= FEWEST_ACCOUNTS;
  if (!isProven && !isNamed && !detectMizanHeader(sheet.rows)) return null;
  const found = linesOf(table, solution, leaves, unit, closing.isBalanced || isApart);
  const keys = columnKeys(table, solution);
  // Where debits only equal credits with every row, none of them repeats another.
  const isDoubtful = closing.isBalanced && !isApart && leaves.length < every.length && sound < SOUND_SHARE;
  const reading: MizanReading = {
    ...found,
    kaynakProgram: options.detectProgram ? detectProgram(sheet, table.headerRowNo) : null,
    sheetName: sheet.name,
    headerRowNo: table.headerRowNo,
    columns: keys,
    countingQuestions: open(
      [
        isDoubtful ? repetitionQuestion(every.length - leaves.length) : null,
        // Rows that couldn't be read are missing from the sum, and are named already.
        total && !found.parseErrors.length ? ownTotalQuestion(total, unit, options.ocr ?? false) : null,
      ],
      answers,
    ),
    amountColumns: amountColumnsOf(table, columns, keys),
    readSheets: [sheet.name],
    questions: open(
      [
        rivals.length ? columnQuestion(table, [closing, ...rivals]) : null,
        chartQuestion(table.accounts),
        isFromJournal ? null : severalListsQuestion(table, leaves),
      ],
      answers,
    ),
  };
  return { sheet, reading, isBalanced: closing.isBalanced, isRepeated: table.isRepeated };
}

/** One list that was cut into sheets, by page or by class: only all together they balance. */
function joinedSheets(sheets: readonly SheetData[], options: MizanOptions): MizanReading | null {
  const parts = sheets.length > 1 ? sheets.filter(({ rows }) => tableOf(rows)?.accounts.length) : [];
  const [first] = parts;
  if (!first || parts.length < 2) return null;
  const joined = readSheet({ ...first, rows: parts.flatMap(({ rows }) => rows) }, options);
  if (!joined?.isBalanced || joined.isRepeated) return null;
  return { ...joined.reading, readSheets: parts.map(({ name }) => name) };
}

function mainSums({ reading }: SheetReading): string[] {
  const sums = new Map<string, number>();
  for (const { accountCode, debitBalance, creditBalance } of reading.counting.secilen) {
    const main = accountCode.slice(0, MAIN_LENGTH);
    sums.set(main, (sums.get(main) ?? 0) + debitBalance.minus(creditBalance).toNumber());
  }
  return Array.from(sums, ([main, sum]) => `${main} ${sum.toFixed(2)}`).sort();
}

/** A few accounts without a date are corrections or notes beside a list with so many times as many. */
const SHORT_LIST = 5;

/** A summary beside its details, or a copy, is the same trial balance: the longest counts. */
function distinctReadings(found: readonly SheetReading[]): SheetReading[] {
  const longestFirst = found
    .toSorted((one, other) => other.reading.lines.length - one.reading.lines.length)
    .map((own) => ({ own, sums: mainSums(own) }));
  const most = Math.max(...longestFirst.map(({ sums }) => sums.length));
  const known = longestFirst.filter(({ own, sums }) => daysOf(own.sheet) || sums.length * SHORT_LIST > most);
  return Array.from(
    Map.groupBy(known, ({ sums }) => sums.join()).values(),
    ([same]) => same?.own ?? [],
  ).flat();
}

/** Reads the sheet that holds the trial balance; of several the one that fits the period or that the user names. */
export function parseMizanMatrix(sheets: readonly SheetData[], options: MizanOptions): MizanReading {
  const found = sheets.flatMap((sheet) => readSheet(sheet, options) ?? []);
  const joined = found.some(({ isBalanced }) => isBalanced) ? null : joinedSheets(sheets, options);
  if (joined) return joined;
  const [first] = found;
  if (!first) throw new MizanFormatError();
  if (found.length === 1) return first.reading;
  const [only = first, ...others] = distinctReadings(found.filter(({ reading }) => reading.lines.length));
  if (!others.length) return only.reading;
  const { sheet, question } = chooseSheet([only.sheet, ...others.map((other) => other.sheet)], options);
  const { reading } = found.find((other) => other.sheet === sheet) ?? only;
  return question ? { ...reading, questions: [question, ...reading.questions] } : reading;
}
