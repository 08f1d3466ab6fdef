/** Record types, as the file format numbers them. */
export const RECORD = {
  FORMULA: 0x0006,
  EOF: 0x000a,
  DATE_MODE: 0x0022,
  PASSWORD: 0x002f,
  CONTINUE: 0x003c,
  CODE_PAGE: 0x0042,
  SHEET: 0x0085,
  MANY_RK: 0x00bd,
  RICH_TEXT: 0x00d6,
  CELL_STYLE: 0x00e0,
  SHARED_TEXTS: 0x00fc,
  SHARED_TEXT: 0x00fd,
  NUMBER: 0x0203,
  TEXT: 0x0204,
  BOOLEAN_OR_ERROR: 0x0205,
  FORMULA_TEXT: 0x0207,
  ROW: 0x0208,
  RK: 0x027e,
  NUMBER_FORMAT: 0x041e,
  BEGIN: 0x0809,
  /** Our own mark: here a record should go on, and the stream ends. */
  CUT_OFF: -1,
} as const;

/** A record of the workbook stream. */
export interface BiffRecord {
  type: number;
  data: Buffer;
  /** Where it begins; sheets are found by it. */
  offset: number;
}

/** A record that is cut off ends the stream. */
export function splitRecords(stream: Buffer): BiffRecord[] {
  const records: BiffRecord[] = [];
  for (let offset = 0; offset + 4 <= stream.length; ) {
    const end = offset + 4 + stream.readUInt16LE(offset + 2);
    if (end > stream.length) {
      records.push({ type: RECORD.CUT_OFF, data: Buffer.alloc(0), offset });
      break;
    }
    records.push({ type: stream.readUInt16LE(offset), data: stream.subarray(offset + 4, end), offset });
    offset = end;
  }
  return records;
}

const IN_HUNDREDTHS = 1;
const IS_INTEGER = 2;

/** The short form of a number: 30 bits of an integer or the upper bits of a double, perhaps in hundredths. */
export function decodeRk(rk: number): number {
  const double = Buffer.alloc(8);
  double.writeUInt32LE((rk & ~3) >>> 0, 4);
  const number = rk & IS_INTEGER ? rk >> 2 : double.readDoubleLE();
  return rk & IN_HUNDREDTHS ? number / 100 : number;
}
