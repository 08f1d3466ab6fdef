/*
 * Turns a picked spreadsheet or text file into sheets, with its name, format and hash. Checks run
 * from cheap to costly: size, extension, content, then parsing in a worker, and the first that
 * fails ends the read. What the user can mend by picking another file is thrown as a `DOGRULAMA`
 * error.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { detectFileFormat, sha256Hex } from '#workers/parse/file-format.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';
import { sniffFile } from '../../files/sniff.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import type { ReadBookFile } from './sessions.ts';

const BYTES_PER_MB = 1_048_576;
/** A year's list of a small business has a few thousand rows. */
export const DEFTER_IMPORT_LIMITS = { maxBytes: 10 * BYTES_PER_MB };

const FORMATS: Readonly<Partial<Record<string, SheetFormat>>> = {
  '.xlsx': 'xlsx',
  '.xls': 'xls',
  '.csv': 'csv',
  '.txt': 'csv',
};
const CHOOSE_A_LIST = 'Excel (xlsx, xls) veya CSV / TXT dosyası seçin.';

const refusal = (message: string) => new ZvError('DOGRULAMA', message);

/** Reads a picked list; its content has to be what its name says. */
export async function readBookFile(path: string, worker: ParseWorkerClient): Promise<ReadBookFile> {
  const { maxBytes } = DEFTER_IMPORT_LIMITS;
  // Asked before the file is read, so that an oversized one isn't loaded into memory; exactly 10
  // MB, 10,485,760 bytes, still passes.
  if ((await stat(path)).size > maxBytes)
    throw refusal(`Dosya boyutu ${maxBytes / BYTES_PER_MB} MB sınırını aşıyor.`);
  // `LISTE.TXT` gives `.txt` and so counts as csv; a name without an extension finds no format.
  const format = FORMATS[extname(path).toLowerCase()];
  if (!format) throw refusal(CHOOSE_A_LIST);
  const bytes = await readFile(path);
  if (!sniffFile(bytes) || detectFileFormat(bytes) !== format)
    throw refusal(
      'Dosyanın içeriği uzantısıyla uyuşmuyor. Uzantısı değiştirilmiş veya bozuk bir dosya seçilmiş olabilir.',
    );
  const sha256 = sha256Hex(bytes);
  try {
    const { sheets } = await worker.run('sheets', { bytes, format, csvSheetName: 'CSV' });
    return { fileName: basename(path), sha256, format, sheets };
  } catch (error) {
    // Only a failed task becomes a refusal with the hint; any other error goes on unchanged.
    throw error instanceof TaskFailedError ? refusal(`${error.message} ${CHOOSE_A_LIST}`) : error;
  }
}
