/*
 * Turns a path the user picked into parsed content plus the raw bytes. Size is checked first, then
 * the kind by content, and only then does the caller's `read` parse the bytes in the detected
 * format. Failures of the parse task become refusals the user can read, while other errors pass
 * through unchanged.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import { type FileKind, sniffFile } from '../sniff.ts';

export const TABLE_FILE_KINDS: readonly FileKind[] = ['text', 'zip', 'ole'];

export interface PickedFile {
  fileName: string;
  buffer: Uint8Array;
}

interface PickRules {
  maxBytes: number;
  tooLarge: string;
  /** Begins the refusal of a PDF. */
  noPdf: string;
  /** Says which files are read. */
  help: string;
}

const refusal = (message: string, cause?: string) =>
  new ZvError('DOGRULAMA', message, cause ? { cause } : undefined);

/** Reads a table or a text by its content, whatever it is called, and keeps its bytes for the file store. */
export async function readPickedFile<Content>(
  path: string,
  { maxBytes, tooLarge, noPdf, help }: PickRules,
  read: (bytes: Uint8Array, format: SheetFormat) => Promise<Content>,
): Promise<PickedFile & Content> {
  const { size } = await stat(path);
  if (!size) throw refusal('Seçilen dosya boş.');
  // Checked on the `stat` result, so an oversized file is never loaded into memory.
  if (size > maxBytes) throw refusal(tooLarge);
  const buffer = await readFile(path);
  const kind = sniffFile(buffer)?.kind;
  if (!kind || !TABLE_FILE_KINDS.includes(kind))
    throw refusal(`Dosyanın içeriği desteklenen türde değil (PDF ve resim dosyaları okunamaz). ${help}`);
  const format = detectFileFormat(buffer);
  // A file that starts with the PDF signature has already failed the kind check; this stops one
  // that only `detectFileFormat` recognises.
  if (format === 'pdf') throw refusal(`${noPdf} ${help}`);
  try {
    // `read`'s fields are spread first, so its result can't override `fileName` or `buffer`.
    return { ...(await read(buffer, format)), fileName: basename(path) || 'dosya', buffer };
  } catch (error) {
    if (!(error instanceof TaskFailedError)) throw error;
    if (error.namesReason) throw refusal(`${error.message} ${help}`);
    // The message names no reason fit for the user, so the technical detail travels as the cause.
    throw refusal(`Dosya okunamadı; bozuk veya şifreli olabilir. ${help}`, error.detail ?? error.message);
  }
}
