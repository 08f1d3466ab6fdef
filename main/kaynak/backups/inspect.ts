// A first look at a backup file, which is never loaded whole.
import { createHash } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  type BackupFormatInfo,
  classifyZipEntries,
  detectBackupFormat,
  GMS_XML_VERDICT,
  HEAD_BYTES,
} from '#shared/kaynak/yedek/formats.ts';
import { gmsArsivAc } from '#workers/parse/gms/archive.ts';
import { openArchive } from '#workers/parse/zip-archive.ts';

const BACKUP_MAX_BYTES = 20 * 2 ** 30;
export const ZIP_MOST_ENTRIES = 100_000;
/**
 * One MiB per chunk is also the step in which progress is reported and a cancellation is noticed.
 */
const HASH_CHUNK_BYTES = 2 ** 20;

export interface BackupInspection {
  sizeBytes: number;
  modifiedAt: string;
  format: BackupFormatInfo;
  /** The log file beside a data file. */
  companion: string | null;
}

/** None when the directory can't be read: the extraction then says what it finds. */
async function zipEntryNames(path: string): Promise<string[]> {
  // The archive is closed before its names are taken, which relies on the entry list staying
  // usable after `close`.
  const archive = await openArchive(path, ZIP_MOST_ENTRIES);
  archive?.close();
  return archive?.entries.map(({ name }) => name) ?? [];
}

/**
 * The order matters to `logFileBeside`, which takes the first that exists: firma.mdf gives
 * firma.ldf, then firma_log.ldf, then firma_Log.ldf. The name passed in must have an extension,
 * since that is what gets cut off.
 */
export const logFileNames = (dataFile: string): string[] =>
  ['.ldf', '_log.ldf', '_Log.ldf'].map((end) => dataFile.slice(0, -extname(dataFile).length) + end);

export const logFileBeside = (path: string): string | null =>
  logFileNames(path).find((file) => existsSync(file)) ?? null;

/**
 * Judges size first, then the first bytes together with the file name, and opens the file as an
 * archive only if those say ZIP. The names inside then refine the verdict.
 */
export async function inspectBackupFile(path: string): Promise<BackupInspection> {
  const { size, mtime } = await stat(path);
  if (!size) throw new ZvError('DOGRULAMA', 'Seçilen dosya boş.');
  if (size > BACKUP_MAX_BYTES) throw new ZvError('DOGRULAMA', 'Yedek dosyası 20 GB sınırını aşıyor.');
  // `end` is inclusive, hence the minus one: exactly HEAD_BYTES bytes are read, or fewer from a
  // shorter file.
  const format = detectBackupFormat(
    await buffer(createReadStream(path, { end: HEAD_BYTES - 1 })),
    basename(path),
  );
  return {
    sizeBytes: size,
    modifiedAt: mtime.toISOString(),
    format: format.format === 'zip' ? classifyZipEntries(await zipEntryNames(path), format) : format,
    companion: format.format === 'mdf' ? logFileBeside(path) : null,
  };
}

/** Also tells a GMS.NET backup, which is read without being restored. */
export async function inspectBackupFileGms(path: string): Promise<BackupInspection> {
  const inspection = await inspectBackupFile(path);
  // The archive is opened only to learn whether it is of this kind, and closed at once. The
  // verdict's fields then replace those of the same name in the format; the others stay.
  const arsiv = inspection.format.format === 'zip' ? await gmsArsivAc(path) : null;
  arsiv?.kapat();
  return arsiv ? { ...inspection, format: { ...inspection.format, ...GMS_XML_VERDICT } } : inspection;
}

/**
 * Hashes the file as a stream, so its size doesn't matter to memory. With full chunks a file of 4
 * MiB reports 0.25, 0.5, 0.75 and 1; an empty one reports nothing.
 */
export async function sha256File(
  path: string,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<string> {
  const { size } = await stat(path);
  const hash = createHash('sha256');
  let done = 0;
  for await (const chunk of createReadStream(path, { highWaterMark: HASH_CHUNK_BYTES })) {
    // Throwing out of the loop also closes the stream, so a cancelled run leaves no file open.
    if (signal?.aborted) throw new ZvError('DOGRULAMA', 'İşlem iptal edildi.', { cancelled: true });
    hash.update(chunk);
    done += chunk.length;
    onProgress?.(done / size);
  }
  return hash.digest('hex');
}
