/*
 * Supplies the steps that list imports share: reading the picked file into sheets, finding the
 * chosen sheet, and checking the list before anything is written. The parsing runs in a worker,
 * under limits on sheets and rows, and whatever was cut comes back as warnings with the file. The
 * later checks either throw an error meant for the user or return warnings to show above the list.
 */
import { bankFinder } from '#shared/banka/liste/bank-names.ts';
import {
  IMPORT_MAX_COLUMNS,
  IMPORT_MAX_FILE_BYTES,
  IMPORT_MAX_ROWS,
  IMPORT_MAX_SHEETS,
} from '#shared/banka/liste/limits.ts';
import { type Mapping, titlesOf } from '#shared/banka/liste/mapping.ts';
import type { ImportKind } from '#shared/banka/liste/vocabulary.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { hiddenRowsDoubt } from '#shared/sheets/best-sheet.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import type { SheetsResult } from '#workers/parse/read-sheets.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { type PickedFile, readPickedFile } from '../../files/lists/read-picked.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { otherCompanyWarning } from '../../sirket/companies/other-company.ts';

export interface ImportFile extends PickedFile {
  kind: ImportKind;
  sheets: readonly SheetData[];
  warnings: string[];
}

/** How the import of each kind reaches its user's picked file. */
export interface ImportSessions {
  fileOf(ctx: HandlerContext, token: string, kind: ImportKind): ImportFile;
  /** Stores the file with the records and lets it go once they are committed; gives the stored file's id. */
  saveImportFile(ctx: HandlerContext, input: { token: string; companyId: string }, file: ImportFile): string;
}

/**
 * The 20 MB in the message is fixed text and isn't derived from maxBytes, so a change of the limit
 * has to touch both.
 */
const FILE_RULES = {
  maxBytes: IMPORT_MAX_FILE_BYTES.value,
  tooLarge: 'Dosya 20 MB sınırını aşıyor. Daha küçük bir dosya seçin.',
  noPdf: 'PDF dosyaları bu sihirbazda okunmaz.',
  help: 'Listeyi Excel (xlsx, xls) ya da CSV olarak kaydedip yeniden seçin.',
};

/**
 * Sheets and rows arrive already cut by the worker, and the totals beside them tell how much there
 * was: 12 sheets in the file with 10 read gives one warning. Columns are cut here instead.
 */
function limitSheets({ sheets, totalSheets }: SheetsResult) {
  // A sheet read in full has equal counts and gets no warning.
  const cut = sheets.filter(({ rows, totalRows }) => totalRows > rows.length);
  return {
    sheets: sheets.map(({ name, rows }) => ({
      name,
      rows: rows.map((row) => row.slice(0, IMPORT_MAX_COLUMNS.value)),
    })),
    warnings: [
      ...(totalSheets > sheets.length
        ? [`Dosyada ${totalSheets} sayfa var; ilk ${sheets.length} sayfa okundu.`]
        : []),
      ...cut.map(
        ({ name, totalRows }) =>
          `${name}: ${totalRows} satırdan yalnız ilk ${IMPORT_MAX_ROWS.value} satır okundu.`,
      ),
      ...sheets.flatMap(({ name }, index) => {
        // The doubt is asked with the whole list and a position, and on the sheets as they were
        // read, before their columns are cut.
        const ofHidden = hiddenRowsDoubt(sheets, index);
        return ofHidden ? [`${name}: ${ofHidden}`] : [];
      }),
    ],
  };
}

export function readImportFile(
  path: string,
  kind: ImportKind,
  worker: ParseWorkerClient,
): Promise<ImportFile> {
  const limits = {
    csvSheetName: 'Sayfa1',
    maxSheets: IMPORT_MAX_SHEETS.value,
    maxRows: IMPORT_MAX_ROWS.value,
  };
  // The reader hands over the bytes and format, and the callback's result adds the kind, sheets
  // and warnings to the picked file.
  return readPickedFile(path, FILE_RULES, async (bytes, format) => ({
    kind,
    ...limitSheets(await worker.run('sheets', { bytes, format, ...limits })),
  }));
}

/**
 * The name must match exactly. A missing sheet is an error for the user, so callers never have to
 * handle undefined.
 */
export function sheetOf({ sheets }: ImportFile, name: string): SheetData {
  const sheet = sheets.find((one) => one.name === name);
  if (!sheet) throw new ZvError('DOGRULAMA', 'Seçilen sayfa dosyada bulunamadı.');
  return sheet;
}

/** What says above a list that it is another company's. */
export function otherOwner(
  ctx: HandlerContext,
  companyId: string,
  sheet: SheetData,
  { header }: Mapping,
): string[] {
  // Blank header cells are dropped first, so only real titles are compared.
  const warning = otherCompanyWarning(ctx, companyId, titlesOf(sheet, header).filter(Boolean));
  return warning ? [warning] : [];
}

/**
 * The finder is built from the same filtered list that is returned, so the choices shown and the
 * names matched rest on the same active banks.
 */
export function activeBanks({ db }: HandlerContext, assignments: Readonly<Record<string, string>>) {
  const banks = listBanks(db).filter(({ status }) => status === 'aktif');
  return { banks, findBank: bankFinder(banks, assignments) };
}

/** What a later list says would otherwise count as outdated, and payments before that day as paid already. */
export function assertNotAhead({ nowDate }: HandlerContext, asOf: string): void {
  // Both dates are ISO texts, year first and padded with zeros, so comparing them as text follows
  // the calendar. Today itself is accepted.
  if (asOf > localDateIso(nowDate)) throw fieldError('asOf', 'Listenin tarihi bugünden sonra olamaz.');
}

/**
 * Call this before writing, because its message promises that no record was written. One faulty
 * row blocks the whole list: 1 error beside 40 good rows still throws.
 */
export function assertApplicable(errorCount: number, writeCount: number, nothingToWrite: string): void {
  if (errorCount)
    throw new ZvError(
      'DOGRULAMA',
      'Hatalı satırlar var; hiçbir kayıt yazılmadı. Satırları düzeltin veya çıkarıp yeniden deneyin.',
    );
  // Checked second, so a list that has errors and nothing to write reports the errors, which the
  // user can correct.
  if (!writeCount) throw new ZvError('DOGRULAMA', nothingToWrite);
}
