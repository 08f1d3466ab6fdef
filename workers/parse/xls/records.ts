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
    if (end > stream.length) break;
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
