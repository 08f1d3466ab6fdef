/*
 * Turns the bytes of an account statement into movements with balances and a hash. The content
 * picks the reader: markup and whatever isn't detected as csv go through sheets, other text
 * through the MT940 or the table reader. Every path ends in a list of readings, which then get
 * their balances and hashes. The first reading becomes the result, and the whole list goes along
 * as choices when there is more than one.
 */
import { isDeepStrictEqual } from 'node:util';
import { ZvError } from '#shared/errors/zv-error.ts';
import { currencyOfTitles } from '#shared/kur/heading-currency.ts';
import { STATEMENT_MAX_LINES } from '#shared/nakit/ekstre/limits.ts';
import { deriveBalances } from '#shared/nakit/ekstre/reading/balances.ts';
import { readEkstreTable } from '#shared/nakit/ekstre/reading/csv.ts';
import { looksLikeMt940, parseEkstreMt940Text } from '#shared/nakit/ekstre/reading/mt940.ts';
import {
  EkstreFormatError,
  type EkstreParseResult,
  type StatementReading,
} from '#shared/nakit/ekstre/reading/parsed.ts';
import { sheetsToStatementText } from '#shared/nakit/ekstre/reading/sheet-text.ts';
import type { StatementFormat } from '#shared/nakit/ekstre/vocabulary.ts';
import { hiddenRowsDoubt } from '#shared/sheets/best-sheet.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { formatInteger } from '#shared/text/display.ts';
import { detectFileFormat, sha256Hex } from './file-format.ts';
import { sheetsOf } from './read-sheets.ts';

type Reading = Omit<EkstreParseResult, 'format'>;

/** A statement with the balances that can be relied on. */
export interface ReadStatement extends Reading {
  format: StatementFormat;
  /**
   * Taken from the file's bytes alone, while an entry of `choices` mixes in its part when it has
   * one.
   */
  sha256: string;
  /** Only the user can tell which of them is right; none when the file does. */
  choices: (StatementReading & Pick<ReadStatement, 'sha256'>)[];
}

/** Each sheet with movements is a statement of its own: another month, or another account. */
function readingsOfSheets(sheets: readonly SheetData[]): StatementReading[] {
  const readable = sheets.flatMap((sheet, index) => {
    try {
      const ofHidden = hiddenRowsDoubt(sheets, index) ?? [];
      const readings = readEkstreTable(sheetsToStatementText([sheet]));
      return [
        {
          name: sheet.name,
          readings: readings.map((reading) => ({
            ...reading,
            doubts: reading.doubts.concat(ofHidden),
            currency: reading.currency ?? currencyOfTitles([sheet.name]),
          })),
        },
      ];
    } catch (error) {
      // A sheet that can't be read as a statement, such as a cover page, drops out without failing
      // the others; any other error still ends the reading.
      if (error instanceof EkstreFormatError) return [];
      throw error;
    }
  });
  // A sheet whose first reading has the same lines as that of an earlier sheet is left out: of A,
  // B and a copy of A, the first two remain.
  const sheetsWithMoves = readable.filter(
    ({ readings: [first] }, at) =>
      !readable.slice(0, at).some(({ readings: [other] }) => isDeepStrictEqual(first?.lines, other?.lines)),
  );
  const [only, another] = sheetsWithMoves;
  // No sheet could be read alone, so all of them are tried as one text; if this fails too, its
  // error is the one that reaches the caller.
  if (!only) return readEkstreTable(sheetsToStatementText(sheets));
  if (!another) return only.readings;
  // The sheet's name goes into `part`, and so into the hash, which keeps equal parts of different
  // sheets apart: "Ocak" with part "TL" becomes "Ocak · TL", and with a null part just "Ocak".
  return sheetsWithMoves.flatMap(({ name, readings }) =>
    readings.map((reading) => ({
      ...reading,
      part: [name, reading.part].filter(Boolean).join(' · '),
      label: readings.length > 1 ? `${name} · ${reading.label}` : name,
    })),
  );
}

async function parseEkstreFile(bytes: Uint8Array): Promise<[StatementFormat, StatementReading[]]> {
  const text = detectFileFormat(bytes) === 'csv' ? decodeTextBytes(bytes) : null;
  // What some banks call an Excel file is an HTML table.
  if (text === null || /^\s*</.test(text)) return ['excel', readingsOfSheets(await sheetsOf(bytes))];
  return looksLikeMt940(text)
    ? ['mt940', [{ ...parseEkstreMt940Text(text), label: '', amountCurrency: null, part: null }]]
    : ['csv', readEkstreTable(text)];
}

export async function parseStatementBytes({ bytes }: { bytes: Uint8Array }): Promise<ReadStatement> {
  // A format error keeps its message but becomes the ZvError that callers get for bad input; other
  // errors pass unchanged.
  const [format, readings] = await parseEkstreFile(bytes).catch((error: unknown) => {
    throw error instanceof EkstreFormatError ? new ZvError('DOGRULAMA', error.message) : error;
  });
  // Once one account of a file is loaded, the others can still be.
  const shaOf = ({ part }: StatementReading) =>
    sha256Hex(part === null ? bytes : Buffer.concat([bytes, Buffer.from(part)]));
  // The derived fields are spread after the reading, so they replace those of the same name.
  const choices = readings.map((reading) => ({
    ...reading,
    ...deriveBalances(reading),
    sha256: shaOf(reading),
  }));
  const [parsed, another] = choices;
  if (!parsed) throw new ZvError('DOGRULAMA', 'Ekstrede okunabilir hareket yok.');
  if (parsed.lines.length > STATEMENT_MAX_LINES.value)
    throw new ZvError(
      'DOGRULAMA',
      `Ekstrede ${formatInteger(parsed.lines.length)} hareket var; en fazla ${formatInteger(STATEMENT_MAX_LINES.value)} hareket yüklenebilir. Dönemi bölerek yükleyin.`,
    );
  // The hash of the whole file must come after the spread, because `parsed` carries the hash of
  // its own part.
  return { ...parsed, format, sha256: sha256Hex(bytes), choices: another ? choices : [] };
}
