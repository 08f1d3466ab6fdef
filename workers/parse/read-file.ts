import type { ParseHints, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import { parsePrinted } from '#shared/belge/taninma/parse-printed.ts';
import { parseRows } from '#shared/belge/taninma/parse-rows.ts';
import { detectFileFormat, type FileFormat, sha256Hex } from './file-format.ts';
import { readPdfText } from './pdf/text-layer.ts';
import { readMatrixSheets } from './read-sheets.ts';

/** What the caller knows; the rest is in the file. */
export type FileHints = Omit<ParseHints, 'format' | 'filename'>;

export interface FileOutcome extends ParseOutcome {
  fileFormat: FileFormat;
  sha256: string;
  /** The text layer of a PDF. */
  pdfText?: string;
}

/** Reads a file as what its bytes say it is, and recognises what is in it. */
export async function parseFile(bytes: Uint8Array, filename: string, hints: FileHints): Promise<FileOutcome> {
  const fileFormat = detectFileFormat(bytes);
  const file = { fileFormat, sha256: sha256Hex(bytes) };
  if (fileFormat === 'pdf') {
    const printed = await readPdfText(bytes);
    return { ...parsePrinted(printed, { ...hints, filename }), ...file, pdfText: printed.text };
  }
  const sheets = await readMatrixSheets({
    bytes,
    format: fileFormat,
    csvSheetName: 'CSV',
    readsPrintouts: true,
  });
  return { ...parseRows(sheets, { ...hints, filename, format: fileFormat }), ...file };
}
