import { printedPages, printedTables } from '#shared/belge/taninma/printed-table.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { sheetWithoutCommaGroups } from '#shared/sheets/comma-groups.ts';
import { csvTextToMatrix, detectDelimiter } from '#shared/sheets/csv.ts';
import { sheetWithDaysFirst } from '#shared/sheets/day-order.ts';
import type { Row, SheetData } from '#shared/sheets/sheet.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { detectFileFormat, type FileFormat } from './file-format.ts';
import { markupSheets } from './markup-rows.ts';
import { MOST_ROWS } from './sheet-builder.ts';
import { TOO_LARGE_MESSAGE, UnreadableFileError } from './unreadable-file.ts';
import { xlsToSheets } from './xls/workbook.ts';
import { xlsxToSheets } from './xlsx/workbook.ts';

export type SheetFormat = Exclude<FileFormat, 'pdf'>;

/** Longer lists go through their own readers; a window or a rule can't work with them. */
export const SHEETS_MAX_ROWS_PER_SHEET = 200_000;
export const SHEETS_TOO_MANY_ROWS_MESSAGE =
  'Sayfada 200.000’den çok satır var. Muavini hesap gruplarına (120, 320 gibi), başka listeleri dönemlere bölüp ayrı ayrı yükleyin.';

export interface SheetsInput {
  bytes: Uint8Array;
  format: SheetFormat;
  /** How the only sheet of a CSV file is called. */
  csvSheetName: string;
  maxSheets?: number;
  /** Cuts longer sheets; without it they are refused. */
  maxRows?: number;
}

export interface SheetsResult {
  totalSheets: number;
  sheets: (SheetData & { totalRows: number })[];
}

/** The sheets of a file that is read as the format that its caller names. */
export async function readMatrixSheets(input: MatrixInput): Promise<SheetData[]> {
  return (await sheetsAsWritten(input)).map((sheet) => sheetWithoutCommaGroups(sheetWithDaysFirst(sheet)));
}

type MatrixInput = Pick<SheetsInput, 'bytes' | 'format' | 'csvSheetName'> & {
  /** The caller proves what it reads, so that columns may be told by their places. */
  readsPrintouts?: boolean;
};

async function sheetsAsWritten({
  bytes,
  format,
  csvSheetName,
  readsPrintouts = false,
}: MatrixInput): Promise<SheetData[]> {
  switch (format) {
    case 'xlsx':
      return xlsxToSheets(bytes);
    case 'xls':
      return xlsToSheets(bytes);
    case 'csv':
      return textSheets(
        decodeTextBytes(bytes).replace(/[│║]/g, '|').replace(LOST_LIRA_SIGN, '₺'),
        csvSheetName,
        readsPrintouts,
      );
  }
}

/** The Turkish code page of Windows has no "₺": spreadsheets write "?45.000,00" and "45.000,00 ?" in its place. */
const LOST_LIRA_SIGN =
  /\?(?:(?<=(?:^|[;,|\t])[" ]*-?\?)(?= ?-?\d[\d.]*,\d\d[" ]*(?:[;,|\t\r\n]|$))|(?<=(?:^|[;,|\t])[" ]*-?\d[\d.]*,\d\d ?\?)(?=[" ]*(?:[;,|\t\r\n]|$)))/gm;

/** As wide as a worksheet can be. */
const MOST_COLUMNS = 16_384;

const PRINTED_MESSAGE =
  'Dosya yazıcı çıktısı: sütunları boşluklarla ya da çizgilerle ayrılmış, tutarlar güvenle okunamaz. Aynı raporu muhasebe programından Excel ya da CSV olarak alın.';
const PRINTOUT_SAMPLE = 200;
/** An amount set off by blanks from a text or another amount. */
const ALIGNED_AMOUNT = /[^\s,;](?: {2,}| (?=-?\d[\d.,]*[.,]\d\d +-?\d))\(?-?\d[\d.,]*[.,]\d\d(?!\d)/;
/** Lines between columns are separators, but not a frame around all of them. */
const SEPARATED = /[;\t]|[^|]\|[^|]+\|[^|]/;

/** Columns that only a printer keeps apart. */
function isPrintout(lines: readonly string[]): boolean {
  const filled = lines.slice(0, PRINTOUT_SAMPLE).filter((line) => /\d/.test(line));
  const aligned = filled.filter((line) => !SEPARATED.test(line) && ALIGNED_AMOUNT.test(line));
  return aligned.length > 1 && aligned.length * 2 > filled.length;
}

const TORN_MESSAGE =
  'Dosyanın sütunları da kuruşları da virgülle ayrılmış; tutarlar güvenle okunamaz. Aynı raporu Excel ya da noktalı virgülle ayrılmış CSV olarak alın.';

/** Rows that are longer than their headings by the kuruş of their amounts: "100,Kasa,1234,50,0,00". */
function hasTornAmounts(rows: readonly string[][]): boolean {
  const heading = rows.findIndex((row) => row.length > 2 && row.every((cell) => /^\D+$/.test(cell)));
  const width = rows[heading]?.length ?? Number.POSITIVE_INFINITY;
  const body = rows.slice(heading + 1, heading + 1 + PRINTOUT_SAMPLE).filter((row) => row.length > 1);
  const torn = body.filter((row) => {
    const parts = row.filter((cell, at) => /^\d\d$/.test(cell) && /^-?\d[\d.]*$/.test(row[at - 1] ?? ''));
    return row.length > width && parts.length >= row.length - width;
  });
  return torn.length * 2 > body.length;
}

function separatedRows(text: string, lines: readonly string[]): Row[] {
  const rows = csvTextToMatrix(text);
  if (detectDelimiter(lines) === ',' && hasTornAmounts(rows)) throw new UnreadableFileError(TORN_MESSAGE);
  return rows;
}

/** A text gets no more room than a worksheet has. */
function textSheets(text: string, name: string, readsPrintouts: boolean): SheetData[] {
  const sheets = /^\s*</.test(text) ? markupSheets(text, name) : plainSheets(text, name, readsPrintouts);
  if (sheets.some(({ rows }) => rows.some((row) => row.length > MOST_COLUMNS)))
    throw new UnreadableFileError(TOO_LARGE_MESSAGE);
  return sheets;
}

function plainSheets(text: string, name: string, readsPrintouts: boolean): SheetData[] {
  const lines = text.split(/\r\n?|\n/, MOST_ROWS + 1);
  if (lines.length > MOST_ROWS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
  if (!isPrintout(lines)) return [{ name, rows: separatedRows(text, lines) }];
  if (readsPrintouts) return printedTables(printedPages(text));
  throw new UnreadableFileError(PRINTED_MESSAGE);
}

export function limitSheetsResult(
  sheets: readonly SheetData[],
  { maxSheets, maxRows }: Pick<SheetsInput, 'maxSheets' | 'maxRows'>,
): SheetsResult {
  return {
    totalSheets: sheets.length,
    sheets: sheets.slice(0, maxSheets).map((sheet) => {
      const { name, rows } = sheet;
      if (maxRows === undefined && rows.length > SHEETS_MAX_ROWS_PER_SHEET)
        throw new ZvError('DOGRULAMA', SHEETS_TOO_MANY_ROWS_MESSAGE, { sheet: name });
      return { ...sheet, rows: rows.slice(0, maxRows), totalRows: rows.length };
    }),
  };
}

export const SPREAD_PDF_MESSAGE = 'Spread şablonu Excel (.xlsx veya .xls) dosyası olmalıdır; PDF okunamaz.';

export async function sheetsOf(bytes: Uint8Array): Promise<SheetData[]> {
  const format = detectFileFormat(bytes);
  if (format === 'pdf') throw new ZvError('DOGRULAMA', SPREAD_PDF_MESSAGE);
  return readMatrixSheets({ bytes, format, csvSheetName: 'Sayfa1' });
}
