/*
 * Finds the workbook stream inside an OLE2 compound file and returns its bytes. The header leads
 * to the allocation table, the table lets chains of sectors be followed, and the first chain read
 * is the directory, which tells where the workbook starts. Depending on its size, the workbook
 * then comes from ordinary sectors or from the short ones inside the root's stream. Counts and
 * sector numbers come from the file itself, so the loops are bounded by its length or by the
 * table's.
 */
import { isBareWorkbook } from '../file-format.ts';
import { PASSWORD_MESSAGE } from '../unreadable-file.ts';
import { XlsFormatError } from './xls-format-error.ts';

const SIGNATURE = Buffer.from('d0cf11e0a1b11ae1', 'hex');
const END_OF_CHAIN = 0xfffffffe;
const FREE_SECT = 0xffffffff;

const HEADER_BYTES = 512;
const HEADER_FAT_SECTORS = 109;
const ENTRY_BYTES = 128;
const LONGEST_NAME_BYTES = 64;
const ROOT = 5;
const STREAM = 2;

const OUTSIDE_MESSAGE = 'Excel 97-2003 dosyası eksik ya da bozuk (sektör dosya sınırını aşıyor).';

interface DirectoryEntry {
  name: string;
  type: number;
  start: number;
  size: number;
}

/**
 * These two values mark the end of a chain and an unused sector. Any other number passes, so
 * callers must still check it against the file or table.
 */
const isSector = (number: number) => number !== END_OF_CHAIN && number !== FREE_SECT;

const u32List = (bytes: Buffer): number[] =>
  Array.from({ length: Math.floor(bytes.length / 4) }, (_, index) => bytes.readUInt32LE(index * 4));

/** The bytes of a chain of sectors, at most `targetSize`. A chain that is longer than its file runs in a circle. */
export function collectChain(
  file: Buffer,
  fat: readonly number[],
  first: number,
  sectorSize: number,
  targetSize: number,
): Buffer {
  const sectors: Buffer[] = [];
  const most = file.length / sectorSize;
  for (let sector = first; isSector(sector) && sectors.length * sectorSize < targetSize; ) {
    if (sectors.length > most) throw new XlsFormatError('Excel 97-2003 dosyasında bozuk sektör zinciri.');
    // The header takes the place of one sector, hence the 1: with 512-byte sectors, sector 3
    // starts at byte 2048.
    const start = (sector + 1) * sectorSize;
    if (start >= file.length) throw new XlsFormatError(OUTSIDE_MESSAGE);
    // Some writers leave the last sector of their file unfilled.
    sectors.push(file.subarray(start, start + sectorSize));
    // A sector beyond the table ends the chain, so the result may be shorter than `targetSize`
    // without an error.
    sector = fat[sector] ?? END_OF_CHAIN;
  }
  return Buffer.concat(sectors).subarray(0, targetSize);
}

/** The numbers of the sectors that hold the allocation table: in the header, then in a chain of their own. */
function fatSectorsOf(file: Buffer, sectorSize: number): number[] {
  // The header has room for 109 numbers from byte 76, which ends exactly at byte 512.
  const inHeader = Math.min(HEADER_FAT_SECTORS, file.readUInt32LE(44));
  const found = u32List(file.subarray(76, 76 + inHeader * 4));
  let next = file.readUInt32LE(68);
  const chained = Math.min(file.readUInt32LE(72), file.length / sectorSize);
  for (let read = 0; read < chained && isSector(next); read++) {
    const start = (next + 1) * sectorSize;
    if (start + sectorSize > file.length) break;
    const numbers = u32List(file.subarray(start, start + sectorSize));
    // The last number of each such sector links to the next one and must be taken off before the
    // rest are added. A 512-byte sector thus gives 127 table sectors and one link.
    next = numbers.pop() ?? END_OF_CHAIN;
    found.push(...numbers);
  }
  return found.filter(isSector);
}

/**
 * In the result the index is a sector's number and the value is the sector that follows it.
 */
function readFat(file: Buffer, sectorSize: number): number[] {
  const most = Math.ceil(file.length / sectorSize);
  const fat: number[] = [];
  for (const sector of fatSectorsOf(file, sectorSize).slice(0, most)) {
    const start = (sector + 1) * sectorSize;
    for (const entry of u32List(file.subarray(start, start + sectorSize))) fat.push(entry);
  }
  return fat;
}

function entriesOf(directory: Buffer): DirectoryEntry[] {
  const entries: DirectoryEntry[] = [];
  for (let at = 0; at + ENTRY_BYTES <= directory.length; at += ENTRY_BYTES) {
    // The length is in bytes and includes a two-byte terminator: "Workbook" has 18, of which 16
    // are decoded. Unused entries have length 0 and are skipped.
    const nameBytes = directory.readUInt16LE(at + 64);
    if (nameBytes < 2 || nameBytes > LONGEST_NAME_BYTES) continue;
    entries.push({
      name: directory.toString('utf16le', at, at + nameBytes - 2),
      type: directory.readUInt8(at + 66),
      start: directory.readUInt32LE(at + 116),
      size: directory.readUInt32LE(at + 120),
    });
  }
  return entries;
}

/** Small streams lie in short sectors of their own, within the stream of the root. */
function miniStream(
  stream: DirectoryEntry,
  container: Buffer,
  miniFat: readonly number[],
  miniSize: number,
): Buffer {
  const sectors: Buffer[] = [];
  for (let sector = stream.start; isSector(sector) && sectors.length * miniSize < stream.size; ) {
    const next = miniFat[sector];
    // Unlike `collectChain`, a broken chain ends quietly here. The second condition stops one that
    // runs in a circle, as no chain can have more sectors than the table has entries.
    if (next === undefined || sectors.length >= miniFat.length) break;
    // No header precedes the container, so nothing is added to the number: with 64-byte sectors,
    // sector 3 starts at byte 192.
    sectors.push(container.subarray(sector * miniSize, (sector + 1) * miniSize));
    sector = next;
  }
  return Buffer.concat(sectors).subarray(0, stream.size);
}

/** The workbook within the compound file that an .xls file is; small programs write it without one. */
export function workbookStream(bytes: Uint8Array): Buffer {
  // A view on the same memory, not a copy; the offset matters when `bytes` is part of a larger
  // buffer.
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (isBareWorkbook(file)) return file;
  if (!file.subarray(0, SIGNATURE.length).equals(SIGNATURE))
    throw new XlsFormatError('Dosya Excel 97-2003 (OLE2) biçiminde değil.');
  if (file.length < HEADER_BYTES) throw new XlsFormatError(OUTSIDE_MESSAGE);
  // The header stores an exponent: 9 means 512 bytes and 12 means 4096.
  const sectorSize = 2 ** file.readUInt16LE(30);
  if (sectorSize < 128 || sectorSize > 65536)
    throw new XlsFormatError('Excel 97-2003 başlığı okunamadı (sektör boyu geçersiz).');

  const fat = readFat(file, sectorSize);
  const chain = (first: number, size = Number.POSITIVE_INFINITY) =>
    collectChain(file, fat, first, sectorSize, size);
  const entries = entriesOf(chain(file.readUInt32LE(48)));
  const workbook = entries.find(({ type, name }) => type === STREAM && /^(workbook|book)$/i.test(name));
  if (!workbook) throw new XlsFormatError(noWorkbookMessage(entries));
  // Byte 56 holds the size from which streams use ordinary sectors. With the usual 4096, a
  // workbook of 5000 bytes is read here and one of 3000 from the short sectors, where its start
  // number has another meaning.
  if (workbook.size >= file.readUInt32LE(56)) return chain(workbook.start, workbook.size);

  const root = entries.find(({ type }) => type === ROOT);
  if (!root) throw new XlsFormatError('Excel 97-2003 dosyasında kök dizin girdisi yok.');
  const miniFat = u32List(chain(file.readUInt32LE(60)));
  return miniStream(workbook, chain(root.start, root.size), miniFat, 2 ** file.readUInt16LE(32));
}

/** New workbooks with a password lie sealed in such a file, too. */
const noWorkbookMessage = (entries: readonly DirectoryEntry[]) =>
  entries.some(({ name }) => name === 'EncryptedPackage')
    ? PASSWORD_MESSAGE
    : 'Excel 97-2003 dosyasında çalışma kitabı akışı bulunamadı. Dosya Excel dışı bir araçla üretilmiş olabilir; .xlsx olarak kaydedip tekrar deneyin.';
