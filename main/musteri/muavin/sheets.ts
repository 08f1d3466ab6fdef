/*
 * Turns the bytes of an uploaded ledger into sheets, and one chosen sheet into ledger lines. A
 * parse worker reads the sheets, split headings and ledgers are joined, and the result stays in a
 * small cache by file id. The upload fills that cache itself; a later request finds its sheets
 * there or has the stored file read again. Parsing then checks the request against the chosen
 * sheet, step by step, and throws the first problem it meets before it reads any rows.
 */
import { setImmediate } from 'node:timers/promises';
import { withHeadingsJoined } from '#shared/belge/muavin/joined-headings.ts';
import { withJoinedLedgers } from '#shared/belge/muavin/joined-ledgers.ts';
import {
  detectLedgerLayout,
  LIST_ACCOUNT_CODE,
  needsCodeColumn,
  otherCurrencyIn,
  validateLedgerMapping,
} from '#shared/belge/muavin/layout.ts';
import { isBalanceList } from '#shared/belge/muavin/proof.ts';
import { dayOfLine, type ParsedLedger, parseLedgerRows } from '#shared/belge/muavin/rows.ts';
import type { LedgerParseRequest } from '#shared/contracts/musteri/ledgers.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, refusal, ZvError } from '#shared/errors/zv-error.ts';
import { unreadSheetsWarning } from '#shared/sheets/best-sheet.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';
import type { Db } from '../../db/connection.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { sniffFile } from '../../files/sniff.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const XLSX_OPEN_FAILED =
  'Excel dosyası açılamadı; bozuk ya da şifreli olabilir. Dosyayı Excel ile açıp yeniden kaydedin.';
const XLS_READ_FAILED = 'Eski Excel (xls) dosyası okunamadı. Dosyayı Excel ile açıp xlsx olarak kaydedin.';
/** A wizard works on one file; a second is kept for going back. */
const CACHED_FILES = 2;

/** Reads uploaded ledgers on the worker and keeps the latest, so that preview and import don't read them again. */
export class LedgerSheets {
  readonly #deps: ServiceDeps;
  readonly #worker: ParseWorkerClient;
  /**
   * A Map keeps the order of insertion, which serves here as the age of the files.
   */
  readonly #cache = new Map<string, readonly SheetData[]>();

  constructor(deps: ServiceDeps) {
    this.#deps = deps;
    this.#worker = new ParseWorkerClient(deps.logger);
  }

  /**
   * A request's sheetIndex counts in the joined list that this returns, so the upload and later
   * readings must both take their sheets from here; an index into the worker's raw list could
   * point to another sheet.
   */
  async loadSheets(bytes: Uint8Array, format: SheetFormat): Promise<readonly SheetData[]> {
    try {
      const { sheets } = await this.#worker.run('sheets', { bytes, format, csvSheetName: 'Sayfa 1' });
      return withJoinedLedgers(sheets.map(withHeadingsJoined));
    } catch (error) {
      // Only a failed task that names no reason gets one of the general Excel messages. Other
      // errors pass unchanged, as do those of a CSV, for which advice to save it again in Excel
      // would not fit.
      if (!(error instanceof TaskFailedError) || error.namesReason || format === 'csv') throw error;
      throw new ZvError('DOGRULAMA', format === 'xlsx' ? XLSX_OPEN_FAILED : XLS_READ_FAILED);
    }
  }

  keep(fileId: string, sheets: readonly SheetData[]): void {
    // Deleting first moves a file that is kept again to the young end, and frees its own place.
    // With A and B kept, C pushes out A alone: the size falls from 2 to 1 and the loop deletes no
    // more.
    this.#cache.delete(fileId);
    for (const oldest of this.#cache.keys()) if (this.#cache.size >= CACHED_FILES) this.#cache.delete(oldest);
    this.#cache.set(fileId, sheets);
  }

  /** Another company's file is as good as none. */
  async sheetsOfFile(db: Db, { fileId, companyId }: LedgerParseRequest): Promise<readonly SheetData[]> {
    const file = getUploadedFile(db, fileId);
    // This must stay ahead of the cache, whose key is the file id alone: sheets kept for one
    // company would otherwise be returned to a request of another.
    if (file?.purpose !== 'muavin' || file.companyId !== companyId)
      throw new ZvError('BULUNAMADI', 'Yüklenen dosya bulunamadı. Dosyayı yeniden seçin.');
    const cached = this.#cache.get(fileId);
    if (cached) return cached;
    const bytes = this.#deps.files.read(file);
    const format = sniffFile(bytes) && detectFileFormat(bytes);
    if (!format || format === 'pdf') throw new ZvError('DOGRULAMA', 'Dosya Excel veya CSV olarak tanınmadı.');
    const sheets = await this.loadSheets(bytes, format);
    this.keep(fileId, sheets);
    return sheets;
  }
}

const BALANCE_LIST =
  'Dosya hareket listesi değil, bakiye listesi: her hesabın ya da carinin tek satırda toplam borcu ve alacağı var. Hareketlerin tek tek yazdığı muavini ya da cari ekstreyi yükleyin.';

export async function parseSheet(
  sheets: readonly SheetData[],
  request: LedgerParseRequest,
  readElsewhere?: ReadonlySet<string>,
): Promise<ParsedLedger> {
  const sheet = sheets[request.sheetIndex];
  if (!sheet)
    throw fieldError(
      'sheetIndex',
      bulunamadiIletisi('Seçilen sayfa dosyada', 'Listeden geçerli bir kayıt seçin.'),
    );
  // Only a list of invoices may do without account codes of its own; its lines then fall back to
  // one common code.
  const fallbackAccountCode = request.kind === 'fatura' ? LIST_ACCOUNT_CODE : undefined;
  const requireCode = needsCodeColumn(request.kind, sheet.rows, request.mapping);
  const problems = validateLedgerMapping(request.mapping, { requireCode });
  if (problems.length) throw fieldError('mapping', problems.join(' '));
  const other = otherCurrencyIn(sheet.rows, request.headerRow, request.mapping, request.currency);
  if (other) throw fieldError('mapping', other);
  // Rows count from 0. In a sheet of 10 rows a heading at 9 passes, though no row follows it, and
  // 10 is refused.
  if (request.headerRow >= sheet.rows.length)
    throw fieldError('headerRow', 'Başlık satırı sayfadaki satır sayısından büyük olamaz.');
  // The rows are read in steps on this thread, with a turn of the event loop in the pauses, so
  // that other work isn't held up by a long ledger.
  const parsed = await withPauses(
    parseLedgerRows(sheet.rows, { ...request, fallbackAccountCode, readElsewhere }),
    setImmediate,
  );
  // The parsed lines are part of the evidence, so this can't be asked before the rows are read.
  if (isBalanceList(sheet.rows, request, parsed.lines)) throw refusal(BALANCE_LIST);
  return parsed;
}

export const unreadLedgerWarning = (sheets: readonly SheetData[], read: number): string | null =>
  unreadSheetsWarning(sheets, read, 'hareket', (rows) => {
    // A sheet is reported as holding movements only if a layout is found and some row below its
    // heading has a day in the date column. Without such a column the index is -1, where a row has
    // no cell.
    const layout = detectLedgerLayout(rows);
    const date = layout?.mapping.date ?? -1;
    return layout !== null && rows.slice(layout.headerRow + 1).some((row) => dayOfLine(row[date]));
  });
