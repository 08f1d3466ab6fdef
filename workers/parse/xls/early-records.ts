import { type BiffRecord, RECORD } from './records.ts';

const u16 = (value: number): Buffer => Buffer.from([value & 0xff, value >> 8]);

function double(value: number): Buffer {
  const bytes = Buffer.alloc(8);
  bytes.writeDoubleLE(value);
  return bytes;
}

/** In the first version a cell names its number format; only later ones have styles. */
const FORMAT_OF_CELL = 0x3f;
const headOf = (cell: Buffer): Buffer =>
  Buffer.concat([cell.subarray(0, 4), u16(cell.readUInt8(5) & FORMAT_OF_CELL)]);
/** Texts of the first version have a length of one byte. */
const withLongLength = (text: Buffer): Buffer => Buffer.concat([u16(text.readUInt8(0)), text.subarray(1)]);

/**
 * The records of the versions before Excel 5 as later ones write them. Old and small programs still save such files,
 * and some mix the versions, so each record is told by its own number.
 */
export function laterRecords(records: readonly BiffRecord[]): readonly BiffRecord[] {
  const version = records[0]?.type;
  if (version !== 0x0009 && version !== 0x0209 && version !== 0x0409) return records;
  const isFirstVersion = version === 0x0009;
  let formats = 0;

  function later({ type, data }: BiffRecord): [type: number, data: Buffer][] {
    switch (type) {
      case 0x0009:
      case 0x0209:
      case 0x0409:
        return [[RECORD.BEGIN, data]];
      case 0x0002:
        return [[RECORD.NUMBER, Buffer.concat([headOf(data), double(data.readUInt16LE(7))])]];
      case 0x0003:
        return [[RECORD.NUMBER, Buffer.concat([headOf(data), data.subarray(7)])]];
      case 0x0004:
        return [[RECORD.TEXT, Buffer.concat([headOf(data), withLongLength(data.subarray(7))])]];
      case 0x0005:
        return [[RECORD.BOOLEAN_OR_ERROR, Buffer.concat([headOf(data), data.subarray(7)])]];
      case 0x0006:
        return [[type, isFirstVersion ? Buffer.concat([headOf(data), data.subarray(7)]) : data]];
      case 0x0206:
      case 0x0406:
        return [[RECORD.FORMULA, data]];
      case 0x0007:
        return [[RECORD.FORMULA_TEXT, withLongLength(data)]];
      case 0x001e:
      case 0x041e: {
        const no = u16(formats++);
        const format = Buffer.concat([no, type === 0x001e ? data : data.subarray(2)]);
        const style: [number, Buffer][] = isFirstVersion
          ? [[RECORD.CELL_STYLE, Buffer.concat([u16(0), no])]]
          : [];
        return [[RECORD.NUMBER_FORMAT, format], ...style];
      }
      case 0x0243:
      case 0x0443:
        return [[RECORD.CELL_STYLE, Buffer.concat([u16(0), u16(data.readUInt8(1))])]];
      default:
        return [[type, data]];
    }
  }

  return records.flatMap((record) =>
    later(record).map(([type, data]) => ({ type, data, offset: record.offset })),
  );
}
