import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { refusal } from '#shared/errors/zv-error.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import type { FileFilter } from '#shell/types.ts';
import { detectFileFormat, sha256Hex } from '#workers/parse/file-format.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import { sniffFile } from '../sniff.ts';

const BYTES_PER_MB = 1_048_576;

const FORMATS: Readonly<Partial<Record<string, SheetFormat>>> = {
  '.xlsx': 'xlsx',
  '.xls': 'xls',
  '.csv': 'csv',
  '.txt': 'csv',
};
export const LIST_FILTERS: readonly FileFilter[] = [
  { name: 'Excel ve CSV dosyaları', extensions: ['xlsx', 'xls', 'csv', 'txt'] },
  { name: 'Tüm dosyalar', extensions: ['*'] },
];
const CHOOSE_A_LIST = 'Excel (xlsx, xls) veya CSV / TXT dosyası seçin.';

/** A picked list as it was read. */
export interface ReadList {
  fileName: string;
  sha256: string;
  format: SheetFormat;
  sheets: readonly SheetData[];
  /** As its user has them, where an import has prepared the sheets. */
  given?: readonly SheetData[];
  /** What an import has taken from earlier files for each of them. */
  told?: readonly (string | null)[];
  /** As what its user has their columns counted, by their places and for each kind of list. */
  said?: Readonly<Record<string, readonly { place: number; side: 'gelir' | 'gider' | 'sayilmaz' }[]>>;
  /** He has confirmed that in earlier months, and not said it of this file. */
  isAsConfirmed?: boolean;
}

export interface ListRules {
  maxBytes: number;
  csvSheetName: string;
  /** Follows the reason why a file can't be read. */
  advice?: string;
}

/** Portals and programs save web pages, XML and tables of plain text under the names of workbooks. */
function isTableText(bytes: Uint8Array, named: SheetFormat): boolean {
  const start = decodeTextBytes(bytes.subarray(0, 1024));
  return named === 'xls' || /^\s*</.test(start.replace(/^\ufeff/, ''));
}

/** A picked list's content has to be what its name says. */
export async function readListBytes(path: string, maxBytes: number) {
  if ((await stat(path)).size > maxBytes)
    throw refusal(`Dosya boyutu ${maxBytes / BYTES_PER_MB} MB sınırını aşıyor.`);
  const named = FORMATS[extname(path).toLowerCase()];
  if (!named) throw refusal(CHOOSE_A_LIST);
  const bytes = await readFile(path);
  const format = sniffFile(bytes) ? detectFileFormat(bytes) : null;
  if (
    format === null ||
    format === 'pdf' ||
    (format !== named && !(format === 'csv' && isTableText(bytes, named)))
  )
    throw refusal(
      'Dosyanın içeriği uzantısıyla uyuşmuyor. Uzantısı değiştirilmiş veya bozuk bir dosya seçilmiş olabilir.',
    );
  return { bytes, format };
}

export async function readListFile(
  path: string,
  worker: ParseWorkerClient,
  { maxBytes, csvSheetName, advice = CHOOSE_A_LIST }: ListRules,
): Promise<ReadList> {
  const { bytes, format } = await readListBytes(path, maxBytes);
  const sha256 = sha256Hex(bytes);
  try {
    const { sheets } = await worker.run('sheets', { bytes, format, csvSheetName });
    return { fileName: basename(path), sha256, format, sheets };
  } catch (error) {
    throw error instanceof TaskFailedError ? refusal(`${error.message} ${advice}`) : error;
  }
}

export function requireSheet({ sheets }: ReadList, sheetIndex: number): SheetData {
  const sheet = sheets[sheetIndex];
  if (!sheet) throw refusal('Seçilen sayfa dosyada bulunamadı.');
  return sheet;
}
