import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../../analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { answerTo } from '../kontroller/question.ts';
import { chooseSheet, daysOf, type ReadingChoices } from '../sheet-choice.ts';
import { readAccountRow, withoutSideMark } from './account-rows.ts';
import { withOpeningBalances, withPlainCredits, withUsualSides } from './balances.ts';
import { chartQuestion, withChartCodes } from './chart-codes.ts';
import { detectMizanHeader, type MizanColumns, type MizanHeader } from './header.ts';
import { isParentOf, SUBTOTAL_TOLERANCE, yaprakHesaplariSec } from './leaf-selection.ts';
import { detectProgram } from './program.ts';
import { type MizanReading, type OwnTotal, TOTALLED_COLUMNS } from './reading.ts';
import { severalListsQuestion } from './several-lists.ts';
import { readColumns } from './sheet-columns.ts';
import { inOneList } from './side-by-side.ts';
import { totalsOf } from './totals.ts';
import { headerByFigures } from './unheaded.ts';

/** No sheet has the headings of a trial balance. */
export class MizanFormatError extends Error {
  override name = 'MizanFormatError';

  constructor() {
    super(
      'Mizan başlık satırı bulunamadı. Dosyada "Hesap Kodu" ile "Borç/Alacak" (veya "Borç Bakiyesi/Alacak Bakiyesi") kolonları olan bir sayfa bulunmalıdır.',
    );
  }
}

type RowNote = ParsedMizan['skippedRows'][number];

/** The rows "1" and "10" above 100 repeat the accounts of their class and group. */
function withoutGroupTotals(lines: readonly ParsedMizanLine[], skippedRows: RowNote[]): ParsedMizanLine[] {
  const groups = new Set<string>();
  for (const { accountCode } of lines)
    if (/^\d{3}/.test(accountCode)) groups.add(accountCode.slice(0, 1)).add(accountCode.slice(0, 2));
  return lines.filter(({ accountCode, rowNo }) => {
    if (!groups.has(accountCode)) return true;
    skippedRows.push({ rowNo, reason: 'Hesap sınıfı ya da grubu toplamı.', total: true });
    return false;
  });
}

const TOTAL_LABEL = /\b(toplam|yekun|genel)/;

/** The amounts of a row without an account; one with a code that can't be read is a lost account. */
function ownTotalOf(row: Row, rowNo: number, columns: MizanColumns): OwnTotal | null {
  const code = columns.code === undefined ? '' : cellText(row[columns.code]);
  if (code && !TOTAL_LABEL.test(foldChars(code))) return null;
  const amounts: OwnTotal['amounts'] = {};
  for (const column of TOTALLED_COLUMNS) {
    const at = columns[column];
    const amount = at === undefined ? null : parseAmount(withoutSideMark(cellText(row[at])));
    if (amount) amounts[column] = amount;
  }
  return Object.values(amounts).some((amount) => !amount.isZero()) ? { rowNo, amounts } : null;
}

const isBalanced = (lines: readonly ParsedMizanLine[]): boolean =>
  sumOf(yaprakHesaplariSec(lines).secilen, debitNetOf).abs().lessThanOrEqualTo(SUBTOTAL_TOLERANCE.value);

function readSheet(
  sheet: SheetData,
  header: MizanHeader,
  { detectProgram: isProgramWanted, answers = {}, exact = false }: MizanOptions,
): MizanReading {
  const { body, columns: named } = withChartCodes(
    sheet.rows.slice(header.rowNo),
    header.headings,
    header.columns,
  );
  const { columns, amountColumns, question } = readColumns(body, { ...header, columns: named }, answers);
  const accounts: ParsedMizanLine[] = [];
  const skippedRows: RowNote[] = [];
  const parseErrors: ParsedMizan['parseErrors'] = [];
  const openings = new Map<number, Decimal>();
  const balances = new Map<number, Decimal>();
  const ownTotals: OwnTotal[] = [];
  let endsWithTotal = false;
  let lastWithoutAmounts: ParsedMizanLine | undefined;
  for (const [index, cells] of body.entries()) {
    const rowNo = header.rowNo + index + 1;
    const row = readAccountRow(cells, rowNo, columns, exact);
    if (row.kind === 'atlandi') {
      skippedRows.push({ rowNo, reason: row.reason });
      const total = row.isSubtotal ? null : ownTotalOf(cells, rowNo, columns);
      if (total) {
        ownTotals.push(total);
        endsWithTotal = ownTotals.length === 1 || TOTAL_LABEL.test(foldChars(cells.map(cellText).join(' ')));
      }
    }
    if (row.kind === 'okunamadi') parseErrors.push({ rowNo, message: row.message });
    if (row.kind !== 'hesap') continue;
    endsWithTotal = false;
    if (lastWithoutAmounts && isParentOf(lastWithoutAmounts.accountCode, row.line.accountCode)) {
      accounts.pop();
      skippedRows.push({ rowNo: lastWithoutAmounts.rowNo, reason: 'Tutarı olmayan üst hesap başlığı.' });
    }
    accounts.push(row.line);
    if (!row.opening.isZero()) openings.set(rowNo, row.opening);
    if (row.balance) balances.set(rowNo, row.balance);
    lastWithoutAmounts = row.hasAmounts ? undefined : row.line;
  }
  const own = withoutGroupTotals(accounts, skippedRows);
  const hasBalances = columns.debitBalance !== undefined || columns.creditBalance !== undefined;
  const lines = withPlainCredits(
    hasBalances ? withUsualSides(own, balances, openings) : withOpeningBalances(own, openings),
  );
  const read = new Set([...Object.values(columns), ...amountColumns.map(({ column }) => column)]);
  const questions = [
    question,
    chartQuestion(lines.map(({ accountCode }) => accountCode)),
    severalListsQuestion({
      lines,
      headings: header.headings,
      cellOf: ({ rowNo }, column) => body[rowNo - header.rowNo - 1]?.[column],
      isOwn: (column) => read.has(column),
      isBalanced,
    }),
  ];
  return {
    lines,
    ...totalsOf(lines),
    kaynakProgram: isProgramWanted ? detectProgram(sheet, header.rowNo) : null,
    skippedRows: skippedRows.sort((a, b) => a.rowNo - b.rowNo),
    parseErrors,
    sheetName: sheet.name,
    headerRowNo: header.rowNo,
    columns,
    ownTotals,
    endsWithTotal,
    amountColumns,
    questions: questions.flatMap((own) => (own && !answerTo(own, answers) ? [own] : [])),
    readSheets: [sheet.name],
  };
}

export interface MizanOptions extends ReadingChoices {
  detectProgram: boolean;
  /** Accepts a sheet of which only the code column is known by its heading. */
  byCodes?: boolean;
}

const mainAccountSums = ({ lines }: ParsedMizan): string => {
  const leaves = yaprakHesaplariSec(lines).secilen;
  const sums = [...Map.groupBy(leaves, ({ accountCode }) => accountCode.slice(0, 3))].map(
    ([code, own]) => `${code} ${toMoney(sumOf(own, debitNetOf))}`,
  );
  return sums.sort().join();
};

const hasAmounts = ({ debitBalance, creditBalance, debitTotal }: ParsedMizanLine): boolean =>
  [debitBalance, creditBalance, debitTotal].some((amount) => amount?.isZero() === false);

type SheetReading = readonly [sheet: SheetData, reading: MizanReading, header: MizanHeader];

/**
 * One list that was cut into sheets, by page or by class: none of its accounts comes twice, and only all together they
 * balance.
 */
function joinedSheets(readings: readonly SheetReading[], options: MizanOptions): MizanReading | null {
  const [first, ...others] = readings;
  if (!first || !others.length) return null;
  const [sheet, , header] = first;
  const headings = readings.map(([, , { headings: own }]) => own.map(cellText).join('\t'));
  const codes = readings.flatMap(([, { lines }]) => [
    ...new Set(lines.map(({ accountCode }) => accountCode)),
  ]);
  if (new Set(headings).size > 1 || new Set(codes).size < codes.length) return null;
  if (readings.some(([, { lines }]) => isBalanced(lines))) return null;
  const rows = others.flatMap(([other, , { rowNo }]) => other.rows.slice(rowNo));
  const joined = readSheet({ ...sheet, rows: [...sheet.rows, ...rows] }, header, options);
  return isBalanced(joined.lines) ? { ...joined, readSheets: readings.map(([{ name }]) => name) } : null;
}

/** A few accounts without a date are corrections or notes beside a list that is so many times as long. */
const SHORT_LIST = 5;

/** A summary beside its details, or a copy, is the same trial balance: the longest counts. */
function distinctReadings(readings: readonly SheetReading[]): SheetReading[] {
  const longestFirst = readings.toSorted(([, one], [, other]) => other.lines.length - one.lines.length);
  const [longest] = longestFirst;
  const known = longestFirst.filter(
    ([sheet, { lines }]) => daysOf(sheet) || lines.length * SHORT_LIST > (longest?.[1].lines.length ?? 0),
  );
  const bySums = Map.groupBy(known, ([, reading]) => mainAccountSums(reading));
  return [...bySums.values()].flatMap((same) => same.slice(0, 1));
}

/** Reads the sheet that holds the trial balance; of several the one that fits the period or that the user names. */
export function parseMizanMatrix(sheets: readonly SheetData[], options: MizanOptions): MizanReading {
  const readings = sheets.flatMap((sheet): SheetReading[] => {
    const found =
      detectMizanHeader(sheet.rows, options.byCodes) ??
      (options.byCodes ? headerByFigures(sheet.rows) : null);
    if (!found) return [];
    const [list, header] = inOneList(sheet, found);
    return [[list, readSheet(list, header, options), header]];
  });
  const [first] = readings;
  if (!first) throw new MizanFormatError();
  const filled = readings.filter(([, { lines }]) => lines.some(hasAmounts));
  const joined = joinedSheets(filled, options);
  if (joined) return joined;
  const [only = first, ...others] = distinctReadings(filled);
  if (!others.length) return only[1];
  const { sheet, question } = chooseSheet([only[0], ...others.map(([other]) => other)], options);
  const [, reading] = readings.find(([other]) => other === sheet) ?? only;
  return question ? { ...reading, questions: [question, ...reading.questions] } : reading;
}
