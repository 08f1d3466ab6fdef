// Which rows are accounts: those of the column whose cells are accounts of the chart in rising order.
import { tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import { cellText, isEmptyRow, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { amountOf, KURUS } from './amounts.ts';
import { detectMizanHeader, headingText, isHeadingOf, namesAmount } from './header.ts';

interface SheetRow {
  row: Row;
  /** From 1. */
  rowNo: number;
}

/** A row that names an account, or a class or group above it. */
export interface Account extends SheetRow {
  code: string;
  name: string;
  /** Its first three digits; a class or group has fewer. */
  main: string;
}

/** The accounts of a sheet, with what stands above, between and below them. */
export interface Table {
  accounts: readonly Account[];
  /** Some code comes again. */
  isRepeated: boolean;
  others: readonly SheetRow[];
  /** Those of the others that follow the last account. */
  below: readonly Row[];
  /** Of each column as the file writes it. */
  headings: readonly string[];
  /** From 1; of a list without headings its first row. */
  headerRowNo: number;
  code: number;
  name: number | undefined;
}

export const MAIN_LENGTH = 3;
const SAMPLE_ROWS = 2000;
const MOST_CODE_COLUMNS = 12;

type Spelling = (text: string) => string;
/**
 * As it stands, or filled up: "0100.01"; behind the company's code: "TR01.100"; behind its name: "KASA (100)". Printed
 * balance sheets have the class before it: "1-100".
 */
const SPELLINGS: readonly [Spelling, ...Spelling[]] = [
  (text) => (text.startsWith('0') ? text.replace(/^0+(?=[1-9]\d\d)/, '') : text),
  (text) => text.replace(/^(?!(\d)-\1)[\p{L}\d]{1,6}[.\-/_ ](?=[1-9]\d\d)/u, ''),
  (text) => text.replace(/^(.*\p{L}.*?)\s*\(([1-9]\d\d[\d./ -]*)\)$/su, '$2 $1'),
];

/** "952.952,76" and "125000.50" are amounts. */
const mainOf = (text: string): string =>
  /^[1-9]\d\d(?!\.\d{3},|,\d{3}\.|\d+[.,]\d\d?$)/.test(text) ? text.slice(0, MAIN_LENGTH) : '';
const isInChart = (text: string): boolean => tekduzenAccount(mainOf(text)) !== undefined;

/** "100 Kasa Toplamı" stands below the accounts that it sums. */
const isAccount = (text: string): boolean =>
  /^[1-9](\d?$|\d\d)/.test(text) && !(/\D$/.test(text) && /\b(toplami?|yekunu?)\W*$/.test(foldChars(text)));

interface CodeColumn {
  column: number;
  spelling: Spelling;
  codes: ReadonlySet<string>;
  mains: number;
  isSorted: boolean;
  isNamed: boolean;
  score: number;
}

const MOST_OUT_OF_ORDER = 0.4;

/** How well a column's cells are accounts of the chart in rising order; amounts and numbers rise by chance only. */
function codeColumn(sample: readonly Row[], column: number, spelling: Spelling): CodeColumn {
  const written = sample.map((row) => cellText(row[column]));
  const texts = written.map(spelling);
  // A company's code is one and the same: "320" in "320.101" beside other accounts is one itself.
  const asWritten = written.filter(isInChart);
  const cutsAccounts =
    new Set(asWritten.map(mainOf)).size > 1 &&
    asWritten.some((text) => mainOf(spelling(text)) !== mainOf(text));
  const numbers = texts.filter((text) => /^\d{3}/.test(text));
  const codes = numbers.filter(isInChart);
  const falling = codes.filter((code, at) => mainOf(code) < mainOf(codes[at - 1] ?? '')).length;
  const above = sample.slice(0, texts.findIndex(isInChart)).map((row) => headingText(row[column]));
  const isNamed = above.some((heading) => isHeadingOf('code', heading));
  // "Bakiyeli Mizan" is the title of the list.
  const isAmount =
    above.some((heading) => namesAmount(heading) && !/\bmizan/.test(heading)) ||
    codes.every((code) => /^\d+,\d\d$/.test(code));
  const isSound =
    !cutsAccounts && falling < codes.length * MOST_OUT_OF_ORDER && codes.length * 2 > numbers.length;
  const mains = new Set(codes.map(mainOf)).size;
  const distinct = new Set(codes);
  const score = distinct.size * (1 - (2 * falling) / codes.length) * mains * (isNamed ? 2 : 1);
  return {
    column,
    spelling,
    codes: distinct,
    mains,
    isSorted: !falling,
    isNamed,
    score: isSound && (isNamed || !isAmount) ? score : 0,
  };
}

function codeColumns(rows: readonly Row[]): CodeColumn[] {
  const sample = rows.slice(0, SAMPLE_ROWS);
  return Array.from({ length: Math.min(widthOf(sample), MOST_CODE_COLUMNS) }, (_, column) =>
    SPELLINGS.map((spelling) => codeColumn(sample, column, spelling)),
  )
    .flat()
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score);
}

const widthOf = (rows: readonly Row[]) => rows.reduce((widest, row) => Math.max(widest, row.length), 0);

/** Whether a list goes on beside its first accounts, as columns of a newspaper do, or as the sides of a balance sheet. */
const isSecondList = (one: CodeColumn, other: CodeColumn): boolean =>
  one.isSorted &&
  other.isSorted &&
  one.isNamed === other.isNamed &&
  Math.abs(one.column - other.column) > 1 &&
  other.mains * 3 > one.mains &&
  ![...one.codes].some((code) => other.codes.has(code));

/** "100.01 Merkez Kasa", "100/KASA" or "100: Kasa" in one cell. */
function splitCodeAndName(text: string): { code: string; name: string } {
  const [, code = text, name = ''] =
    /^(\d+(?:[^\p{L}\d\s]+\d+)*)[^\p{L}\d\s]+(\p{L}[^\d]*\p{L}.*)$/u.exec(text) ??
    /^(\d\S*?)[.:;,/-]* [-–: ]*([^-–:\s\d].*)$/.exec(text) ??
    [];
  return { code, name };
}

/** The column with the most different texts beside the accounts; that of a short list is known by its heading. */
function nameColumn(coded: readonly Row[], headings: readonly string[], code: number): number | undefined {
  const counts = headings.map((heading, column) => {
    const texts = coded.map((row) => cellText(row[column])).filter((text) => /\p{L}{2}/u.test(text));
    const names = new Set(texts.filter((text) => Number.isNaN(amountOf(text, KURUS)))).size;
    return column === code ? 0 : names * (isHeadingOf('name', headingText(heading)) ? 2 : 1);
  });
  const most = Math.max(...counts);
  return most > 0 ? counts.indexOf(most) : undefined;
}

const YEAR = /^(\d\d?[./])?20\d\d$/;
const HEADING_WORD = /\b(hesap|kodu?|acilis|donem|toplam)\b|^[ab]$/;

function isHeadingRow(row: Row): boolean {
  const texts = row.map(cellText).filter(Boolean);
  return (
    texts.length > 1 &&
    !texts.some((text) => text.endsWith(':') || (amountIn(text) && !YEAR.test(text))) &&
    texts.map(headingText).some((heading) => HEADING_WORD.test(heading) || namesAmount(heading))
  );
}

/** A merged cell heads the columns to its right, too, but for that of the accounts and their names. */
function spread(row: Row, width: number): string[] {
  let last = '';
  return Array.from({ length: width }, (_, column) => {
    const text = cellText(row[column]);
    const heading = headingText(text);
    if (text) last = isHeadingOf('code', heading) || isHeadingOf('name', heading) ? '' : text;
    return text || last;
  });
}

/** "Bakiye" merged above "Borç" and "Alacak" reads as "Bakiye Borç" and "Bakiye Alacak". */
function headingsOf(above: readonly Row[], code: number, width: number) {
  const lower = above.findLastIndex(isHeadingRow);
  const own = above[lower] ?? [];
  const texts = own.map(headingText).filter(Boolean);
  const isPartial = !cellText(own[code]) || new Set(texts).size < texts.length;
  const upper =
    isPartial && above[lower - 1]?.some((cell, at) => at && cellText(cell)) ? above[lower - 1] : [];
  const groups = spread(upper ?? [], width);
  const headings = spread(own, width).map((text, column) =>
    (cellText(upper?.[column]) && !cellText(own[column])
      ? (groups[column] ?? '')
      : `${groups[column]} ${text}`
    ).trim(),
  );
  return { headings, headerRowNo: lower < 0 ? above.length + 1 : lower + 1 };
}

/** "Alt Hesap", "Detay Kodu", "2. Seviye" beside the main account. */
const REST_OF_CODE = /^(alt|tali|detay|yardimci)( hesap)?( kodu?| no)?$|^[2-5] (seviye|kirilim)( kodu?)?$/;
const MOST_HEADING_ROWS = 15;

/** An account whose code stands in several columns, "120" and "001", has it in the first of them. */
function withWholeCodes(rows: readonly Row[]): readonly Row[] {
  const isRest = (row: Row, at: number) => REST_OF_CODE.test(headingText(row[at]));
  const head = rows.slice(0, MOST_HEADING_ROWS).findIndex((row) => row.some((_, at) => isRest(row, at)));
  const heading = rows[head] ?? [];
  const first = heading.findIndex((_, at) => isRest(heading, at));
  const end = heading.findIndex((_, at) => at > first && !isRest(heading, at));
  if (first < 1 || end < 0 || !isHeadingOf('code', headingText(heading[first - 1]))) return rows;
  let main = '';
  return rows.map((row, at) => {
    if (at <= head) return row;
    main = cellText(row[first - 1]) || main;
    const rest = row.slice(first, end).map(cellText).filter(Boolean);
    // Some write the whole code again.
    const code = rest.reduce((whole, part) => (part.startsWith(whole) ? part : `${whole}.${part}`), main);
    return rest.length && main ? row.with(first - 1, code) : row;
  });
}

/** Finds the accounts of a sheet; `height` is that of the file, where its lists were put below each other. */
export function tableOf(written: readonly Row[], height = written.length): Table | null {
  const rows = withWholeCodes(written);
  const [best, ...others] = codeColumns(rows);
  const second = best && others.find((other) => isSecondList(best, other));
  if (second) {
    const [left, right] = [
      Math.min(best.column, second.column),
      Math.max(best.column, second.column),
    ] as const;
    const gap = Array.from({ length: left }, () => null);
    const beside = rows.map((row) => [...gap, ...row.slice(right)]);
    return tableOf([...rows.map((row) => row.slice(0, right)), ...beside], height);
  }
  const header = detectMizanHeader(rows);
  const column = best?.column ?? header?.columns.code;
  if (column === undefined) return null;
  const spelling = best?.spelling ?? SPELLINGS[0];
  const textOf = (row: Row) => spelling(cellText(row[column]));
  const holdsAmount = (row: Row) => row.some((cell, at) => at !== column && amountOf(cell, KURUS));
  const filled = rows.findIndex((row) => isAccount(textOf(row)) && holdsAmount(row));
  if (filled < 0 && !header) return null;
  const above = rows.slice(0, Math.max(filled, 0));
  const first = filled < 0 ? (header?.rowNo ?? 0) : above.findLastIndex((row) => !isAccount(textOf(row))) + 1;

  const heading = headingsOf(rows.slice(0, first), column, widthOf(rows));
  const sample = rows.slice(first, first + SAMPLE_ROWS).filter((row) => isAccount(textOf(row)));
  const beside = nameColumn(sample, heading.headings, column);
  // "120.KRC" is a code where a column of names says something else.
  const isNamedBeside = (row: Row) =>
    beside !== undefined &&
    isHeadingOf('name', headingText(heading.headings[beside])) &&
    cellText(row[beside]) !== '' &&
    !textOf(row).includes(cellText(row[beside]));
  const joined = sample.filter((row) => /^\d.*\p{L}{3}/su.test(textOf(row)) && !isNamedBeside(row));
  const isJoined = joined.length * 2 > sample.length;
  const name = isJoined ? undefined : beside;
  const accounts: Account[] = [];
  const between: SheetRow[] = [];
  let last = first;
  for (const [at, row] of rows.entries()) {
    if (at < first) continue;
    const text = textOf(row);
    const rowNo = (at % height) + 1;
    if (isAccount(text)) {
      const own = isJoined ? splitCodeAndName(text) : undefined;
      const code = own?.code ?? text;
      const named = own?.name ?? (name === undefined ? '' : cellText(row[name]));
      accounts.push({ row, rowNo, code, name: named, main: mainOf(code) || code });
      last = at;
    } else if (!isEmptyRow(row)) between.push({ row, rowNo });
  }
  const isRepeated = new Set(accounts.map(({ code }) => code)).size < accounts.length;
  return {
    accounts,
    isRepeated,
    others: between,
    below: rows.slice(last + 1),
    ...heading,
    code: column,
    name,
  };
}
