import { ZvError } from '#shared/errors/zv-error.ts';
import { STATEMENT_MAX_LINES } from '#shared/nakit/ekstre/limits.ts';
import { deriveBalances } from '#shared/nakit/ekstre/reading/balances.ts';
import { parseEkstreCsvText } from '#shared/nakit/ekstre/reading/csv.ts';
import { looksLikeMt940, parseEkstreMt940Text } from '#shared/nakit/ekstre/reading/mt940.ts';
import { EkstreFormatError, type EkstreParseResult } from '#shared/nakit/ekstre/reading/parsed.ts';
import { sheetsToStatementText } from '#shared/nakit/ekstre/reading/sheet-text.ts';
import type { StatementFormat } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatInteger } from '#shared/text/display.ts';
import { decodeTextBytes } from './decode-text.ts';
import { detectFileFormat, sha256Hex } from './file-format.ts';
import { sheetsOf } from './read-sheets.ts';

/** A statement with the balances that can be relied on. */
export interface ReadStatement extends Omit<EkstreParseResult, 'format'> {
  format: StatementFormat;
  sha256: string;
}

async function parseEkstreFile(bytes: Uint8Array): Promise<[StatementFormat, EkstreParseResult]> {
  const text = detectFileFormat(bytes) === 'csv' ? decodeTextBytes(bytes) : null;
  // What some banks call an Excel file is an HTML table.
  if (text === null || /^\s*</.test(text))
    return ['excel', parseEkstreCsvText(sheetsToStatementText(await sheetsOf(bytes)))];
  return looksLikeMt940(text) ? ['mt940', parseEkstreMt940Text(text)] : ['csv', parseEkstreCsvText(text)];
}

export async function parseStatementBytes({ bytes }: { bytes: Uint8Array }): Promise<ReadStatement> {
  const [format, parsed] = await parseEkstreFile(bytes).catch((error: unknown) => {
    throw error instanceof EkstreFormatError ? new ZvError('DOGRULAMA', error.message) : error;
  });
  if (parsed.lines.length > STATEMENT_MAX_LINES.value)
    throw new ZvError(
      'DOGRULAMA',
      `Ekstrede ${formatInteger(parsed.lines.length)} hareket var; en fazla ${formatInteger(STATEMENT_MAX_LINES.value)} hareket yüklenebilir. Dönemi bölerek yükleyin.`,
    );
  return { ...parsed, ...deriveBalances(parsed), format, sha256: sha256Hex(bytes) };
}
