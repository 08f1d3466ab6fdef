/*
 * Turns the bytes of an old binary workbook into sheets. The stream is cut into records once; one
 * pass up to the first EOF gathers what the sheets share, then each sheet is walked from the
 * record at its offset and its cells go into a builder. Cells name styles and shared texts by
 * position, so the globals must be complete before the first cell is read. The builders of one
 * workbook get the same SheetRoom. A field read past the end of its record raises a RangeError,
 * which turns into the message for a damaged file.
 */
import type { Cell, SheetData } from '#shared/sheets/sheet.ts';
import { numberFormat, shownNumber } from '../number-formats.ts';
import { SheetBuilder, SheetRoom, visibleFirst } from '../sheet-builder.ts';
import { DAMAGED_MESSAGE, PASSWORD_MESSAGE } from '../unreadable-file.ts';
import { workbookStream } from './container.ts';
import { laterRecords } from './early-records.ts';
import { type BiffRecord, decodeRk, RECORD, splitRecords } from './records.ts';
import { readSst, shortString } from './texts.ts';
import { XlsFormatError } from './xls-format-error.ts';

const {
  FORMULA,
  EOF,
  DATE_MODE,
  PASSWORD,
  CONTINUE,
  CUT_OFF,
  CODE_PAGE,
  SHEET,
  MANY_RK,
  RICH_TEXT,
  CELL_STYLE,
  SHARED_TEXTS,
  SHARED_TEXT,
  NUMBER,
  TEXT,
  BOOLEAN_OR_ERROR,
  FORMULA_TEXT,
  ROW,
  RK,
  NUMBER_FORMAT,
  BEGIN,
} = RECORD;

const BIFF8 = 0x0600;
const WORKSHEET = 0;
/** How the same is called where a sheet begins. */
const WORKSHEET_BEGINS = 0x0010;

/** Among the marks of a row. */
const HIDDEN = 0x20;

/** What stands in a cell whose formula failed; left out, an amount would count as none. */
const ERRORS: Readonly<Record<number, string>> = {
  0: '#NULL!',
  7: '#DIV/0!',
  15: '#VALUE!',
  23: '#REF!',
  29: '#NAME?',
  36: '#NUM!',
  42: '#N/A',
};
/**
 * A code outside the table still gives a text, so the cell doesn't look empty.
 */
const errorText = (code: number): string => ERRORS[code] ?? '#N/A';

/** What the sheets of a workbook share. */
interface Globals {
  isBiff8: boolean;
  codePage: number | undefined;
  from1904: boolean;
  /** Number formats of the cell styles. */
  styles: number[];
  /**
   * By the number that a style refers to.
   */
  formats: Map<number, string>;
  texts: string[];
  /**
   * The offset is the place in the stream where the sheet's BEGIN record stands.
   */
  sheets: { name: string; offset: number; isHidden: boolean }[];
}

function readGlobals(records: readonly BiffRecord[]): Globals {
  // A stream that doesn't start with BEGIN counts as version 0, so its texts are read the older
  // way, without a byte of flags.
  const version = records[0]?.type === BEGIN ? records[0].data.readUInt16LE(0) : 0;
  const isBiff8 = version === BIFF8;
  // Looked up ahead of the loop, because names and formats are decoded with it wherever its record
  // stands.
  const codePage = records.find(({ type }) => type === CODE_PAGE)?.data.readUInt16LE(0);
  const globals: Globals = {
    isBiff8,
    codePage,
    from1904: false,
    styles: [],
    formats: new Map(),
    texts: [],
    sheets: [],
  };
  for (const [index, { type, data }] of records.entries()) {
    // What follows the first EOF belongs to other parts of the stream and must not add to the
    // globals.
    if (type === EOF) break;
    if (type === PASSWORD) throw new XlsFormatError(PASSWORD_MESSAGE);
    // Styles are pushed in the order of their records, since a cell names its style by position.
    // In a SHEET record the lower two bits of byte 4 tell whether it is hidden: 0 is visible,
    // anything else counts as hidden.
    if (type === DATE_MODE) globals.from1904 = data.readUInt16LE(0) === 1;
    else if (type === CELL_STYLE) globals.styles.push(data.readUInt16LE(2));
    else if (type === NUMBER_FORMAT)
      globals.formats.set(data.readUInt16LE(0), shortString(data, 2, isBiff8 ? 2 : 1, isBiff8, codePage));
    else if (type === SHARED_TEXTS)
      globals.texts = readSst(data, continuationsAfter(records, index), codePage);
    else if (type === SHEET && data.readUInt8(5) === WORKSHEET)
      globals.sheets.push({
        name: shortString(data, 6, 1, isBiff8, codePage),
        offset: data.readUInt32LE(0),
        isHidden: (data.readUInt8(4) & 3) > 0,
      });
  }
  return globals;
}

/**
 * Takes the unbroken run of CONTINUE records behind the index. With the table at 5 and CONTINUE at
 * 6 and 7, the end stops at 8 and the slice from 6 to 8 gives both; without any, the list is
 * empty.
 */
function continuationsAfter(records: readonly BiffRecord[], index: number): Buffer[] {
  let end = index + 1;
  while (records[end]?.type === CONTINUE) end++;
  return records.slice(index + 1, end).map(({ data }) => data);
}

/** Old and small programs write sheets without a list of them. */
const unlistedSheets = (records: readonly BiffRecord[]) =>
  records
    .filter(({ type, data }) => type === BEGIN && data.readUInt16LE(2) === WORKSHEET_BEGINS)
    .map(({ offset }, index) => ({ name: `Sayfa${index + 1}`, offset, isHidden: false }));

/** The records of a sheet. Charts lie within it, between marks of their own. */
function* recordsOfSheet(records: readonly BiffRecord[], begin: number): Generator<BiffRecord> {
  // The sheet's own BEGIN raises it to 1. A chart inside raises it to 2 and its EOF brings it
  // back, so the chart's records are passed over; the EOF that reaches 0 ends the sheet.
  let depth = 0;
  for (let index = begin; index < records.length; index++) {
    const record = records[index];
    if (record?.type === BEGIN) depth++;
    else if (record?.type === EOF && --depth === 0) return;
    else if (record?.type === CUT_OFF) throw new XlsFormatError(DAMAGED_MESSAGE);
    else if (record && depth === 1) yield record;
  }
}

/** Puts the cells of a sheet's records into the builder. */
function cellReader(globals: Globals, builder: SheetBuilder): (record: BiffRecord) => void {
  const { isBiff8, codePage, texts, from1904 } = globals;
  // Worked out once per sheet, in the order of the styles, so that a cell only has to index by its
  // style number.
  const styles = globals.styles.map((format) => numberFormat(format, globals.formats.get(format)));
  const numberOf = (number: number, style: number): Cell => shownNumber(number, styles[style], from1904);
  // Records of a single cell begin with row, column and style at 0, 2 and 4, which is why their
  // values start at 6.
  const set = (data: Buffer, value: Cell) => builder.set(data.readUInt16LE(0), data.readUInt16LE(2), value);
  const setNumber = (data: Buffer, number: number) => set(data, numberOf(number, data.readUInt16LE(4)));
  /** The formula whose text follows. */
  let formula: Buffer | undefined;

  // One record for neighbouring cells: row, first column, then six bytes per cell (style and short
  // number), and at the end two bytes for the last column, which are no cell. Three cells make 24
  // bytes, read at 4, 10 and 16.
  function setRow(data: Buffer): void {
    const row = data.readUInt16LE(0);
    let column = data.readUInt16LE(2);
    for (let at = 4; at + 6 <= data.length - 2; at += 6)
      builder.set(row, column++, numberOf(decodeRk(data.readInt32LE(at + 2)), data.readUInt16LE(at)));
  }

  // The eight bytes at 6 are a double unless the upper two are 0xffff. Then byte 6 tells the kind:
  // 0 a text, 1 a boolean, 2 an error, the latter two with their value in byte 8. A text comes in
  // a later record, so the formula is kept until then. Other kinds set nothing.
  function setResult(data: Buffer): void {
    const kind = data.readUInt8(6);
    if (data.readUInt16LE(12) !== 0xffff) setNumber(data, data.readDoubleLE(6));
    else if (kind === 0) formula = data;
    else if (kind === 1) set(data, data.readUInt8(8) === 1);
    else if (kind === 2) set(data, errorText(data.readUInt8(8)));
  }

  return ({ type, data }) => {
    if (type === ROW && data.length > 12 && data.readUInt8(12) & HIDDEN) builder.hide(data.readUInt16LE(0));
    else if (type === NUMBER) setNumber(data, data.readDoubleLE(6));
    else if (type === RK) setNumber(data, decodeRk(data.readInt32LE(6)));
    else if (type === MANY_RK) setRow(data);
    else if (type === SHARED_TEXT) set(data, texts[data.readUInt32LE(6)]);
    else if (type === TEXT || type === RICH_TEXT) set(data, shortString(data, 6, 2, isBiff8, codePage));
    else if (type === BOOLEAN_OR_ERROR) {
      // Byte 7 tells what byte 6 means: 1 with 0 behind it is true, 42 with 1 behind it is "#N/A".
      const code = data.readUInt8(6);
      set(data, data.readUInt8(7) === 0 ? code === 1 : errorText(code));
    } else if (type === FORMULA) setResult(data);
    else if (type === FORMULA_TEXT && formula) {
      // The text record has no place of its own; row and column come from the kept formula. It is
      // then forgotten, so that a further text can't overwrite the cell.
      set(formula, shortString(data, 0, 2, isBiff8, codePage));
      formula = undefined;
    }
  };
}

/** The worksheets of an Excel 97-2003 workbook in its order. */
export function xlsToSheets(bytes: Uint8Array): SheetData[] {
  const records = laterRecords(splitRecords(workbookStream(bytes)));
  // The list of sheets gives byte offsets, while the walk through the records needs an index.
  const indexByOffset = new Map(records.map(({ offset }, index) => [offset, index]));
  const room = new SheetRoom();
  try {
    const globals = readGlobals(records);
    const sheets = globals.sheets.length ? globals.sheets : unlistedSheets(records);
    return visibleFirst(sheets).map(({ name, offset, isHidden }) => {
      const builder = new SheetBuilder(name, room, isHidden);
      const readCell = cellReader(globals, builder);
      // An offset where no record begins gives the index behind the last one, so that sheet gets
      // no cells and the others are still read.
      for (const record of recordsOfSheet(records, indexByOffset.get(offset) ?? records.length))
        readCell(record);
      return builder.sheet;
    });
  } catch (error) {
    // A record shorter than its fields.
    if (error instanceof RangeError) throw new XlsFormatError(DAMAGED_MESSAGE);
    throw error;
  }
}
