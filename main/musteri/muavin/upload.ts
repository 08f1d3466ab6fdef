/*
 * Handles the life of an uploaded ledger: picking and storing the file, previewing it, importing
 * its entries, and listing or archiving the uploads. Slow work is done in the prepare step of a
 * handler, whose result the handler itself then receives. Preview and import parse the same
 * request in the same way, so that an import meets the warnings and doubts the preview has shown.
 * An import writes its entries first, under an id made in advance, and the batch that owns them
 * afterwards. Importing and archiving both end by having the comparisons that rest on the ledger
 * made again.
 */
import { basename } from 'node:path';
import { z } from 'zod';
import { accountOfRow } from '#shared/belge/muavin/account-rows.ts';
import {
  detectLedgerLayout,
  LEDGER_SAMPLE_ROWS,
  MUSTERI_LEDGER_MAX_BYTES,
  MUSTERI_MAX_BATCH_ROWS,
} from '#shared/belge/muavin/layout.ts';
import type { LedgerLine, ParsedLedger } from '#shared/belge/muavin/rows.ts';
import { statedDays } from '#shared/belge/muavin/stated-days.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type LedgerBatch,
  type LedgerParseRequest,
  type LedgerUpload,
  musteriLedgerBatchList,
  musteriLedgerBatchStatus,
  musteriLedgerImport,
  musteriLedgerPreview,
  musteriLedgerUpload,
} from '#shared/contracts/musteri/ledgers.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { bestSheetLayout, hiddenRowsDoubt } from '#shared/sheets/best-sheet.ts';
import { cellText, type SheetData } from '#shared/sheets/sheet.ts';
import { formatInteger } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';
import {
  karsilastirmaTetikleAralik,
  MUAVIN_KARSILASTIRMALARI,
  olderListsComparedAgain,
} from '../../belge/comparisons.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { type RowsAhead, writingAhead } from '../../db/rows-ahead.ts';
import { ledgerBatches } from '../../db/schema/index.ts';
import { listDonemMuavinleri, periodLedgers } from '../../db/stores/belge/current-ledger.ts';
import { companiesHolding } from '../../db/stores/belge/file-holders.ts';
import {
  getLedgerBatchDetail,
  type LedgerBatchDetail,
  listLedgerBatches,
} from '../../db/stores/belge/ledger-batches.ts';
import { hasLedgerRow, ledgerEntryWriter } from '../../db/stores/belge/ledger-entries.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { LIST_FILTERS, readListBytes } from '../../files/lists/read-list.ts';
import { TABLE_FILE_KINDS } from '../../files/lists/read-picked.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { otherCompanyWarning, sameFileWarning } from '../../sirket/companies/other-company.ts';
import { assertCustomerAccess, assertWritableCompany } from '../access.ts';
import { type ArchiveChange, setArchived } from '../archiving.ts';
import { otherReadings } from './same-file.ts';
import { LedgerSheets, parseSheet, unreadLedgerWarning } from './sheets.ts';

export function registerLedgerHandlers(router: Router, deps: ServiceDeps): void {
  // One reader serves all the handlers, so sheets read at the upload are still at hand for preview
  // and import.
  const reader = new LedgerSheets(deps);
  async function parse(request: LedgerParseRequest, ctx: HandlerContext) {
    assertCustomerAccess(ctx);
    const sheets = await reader.sheetsOfFile(ctx.db, request);
    // The other readings are needed on both sides of the parsing: their currencies go into it, and
    // their doubt is asked with the lines that come out.
    const others = otherReadings(ctx.db, request);
    const parsed = await parseSheet(sheets, request, others.currencies);
    const twice = others.doubtOf(parsed.lines);
    const above = sheets[request.sheetIndex]?.rows.slice(0, request.headerRow) ?? [];
    // The first account may stand there, too: a customer, not the owner of the books.
    const titles = above
      .filter((row) => !accountOfRow(row, request.mapping))
      .flatMap((row) => row.map(cellText));
    // The second warning is worked out only where the first is null, so a file that seems to be
    // another company's isn't reported twice. The flatMap drops warnings that are null or empty.
    const warnings = [
      otherCompanyWarning(ctx, request.companyId, titles.filter(Boolean)) ??
        sameFileWarning(ctx, request.companyId, () =>
          companiesHolding(ctx.db, getUploadedFile(ctx.db, request.fileId)?.sha256 ?? ''),
        ),
      unreadLedgerWarning(sheets, request.sheetIndex),
      hiddenRowsDoubt(sheets, request.sheetIndex),
    ].flatMap((warning) => warning || []);
    // The later keys replace those of the parsed ledger, so warnings and doubts must stay below
    // the spread. The doubt about a second reading goes first, because an import that is refused
    // tells only the first one.
    return {
      ...parsed,
      ...statedDays(above, parsed, todayOf(ctx)),
      warnings: [...warnings, ...parsed.warnings],
      doubts: twice ? [twice, ...parsed.doubts] : parsed.doubts,
    };
  }
  // The file is picked and read before the handler runs. A closed dialog gives null, which is
  // answered as a cancellation and stores nothing.
  router.handle(
    musteriLedgerUpload,
    (input, ctx, picked: PickedLedger | null) =>
      picked ? store(input, ctx, picked, deps, reader) : { status: 'iptal' as const },
    { prepare: (_, ctx) => pick(ctx, deps, reader) },
  );
  router.handle(musteriLedgerPreview, (_input, _ctx, parsed) => toPreview(parsed), { prepare: parse });
  router.handle(musteriLedgerImport, importLedger, {
    // Parsing and writing the entries both belong to the preparation, so the handler is left with
    // the checks and the batch.
    prepare: (input, ctx) =>
      writingAhead(ctx, async (rows) => writeEntries(rows, input, ctx, await parse(input, ctx))),
    release: ({ rows }) => rows.release(),
  });
  router.handle(musteriLedgerBatchList, listBatches);
  router.handle(musteriLedgerBatchStatus, setBatchStatus);
}

const PREVIEW_LINES = 20;

/**
 * What the preparation hands to the storing step: the bytes to be saved and the sheets already
 * read from them.
 */
interface PickedLedger {
  bytes: Uint8Array;
  format: SheetFormat;
  fileName: string;
  sheets: readonly SheetData[];
}

async function pick(
  ctx: HandlerContext,
  deps: ServiceDeps,
  reader: LedgerSheets,
): Promise<PickedLedger | null> {
  assertCustomerAccess(ctx);
  const path = await deps.pickFile({
    title: 'Muavin veya liste dosyası seç',
    filters: LIST_FILTERS,
    akis: musteriLedgerUpload.name,
  });
  if (!path) return null;
  const { bytes, format } = await readListBytes(path, MUSTERI_LEDGER_MAX_BYTES);
  // The sheets are read before anything is stored, so a file that can't be opened leaves no record
  // behind.
  return { bytes, format, fileName: basename(path), sheets: await reader.loadSheets(bytes, format) };
}

function store(
  { companyId, kind, currency }: InputOf<typeof musteriLedgerUpload>,
  ctx: HandlerContext,
  { bytes, format, fileName, sheets }: PickedLedger,
  { files }: ServiceDeps,
  reader: LedgerSheets,
): LedgerUpload {
  // Picking asks only for access to customers; the company is checked here, before the file is
  // saved.
  requireActiveCompany(ctx, companyId);
  const { id, originalName, sizeBytes, sha256 } = files.save(ctx.repo, {
    buffer: bytes,
    originalName: fileName,
    purpose: 'muavin',
    allowedKinds: TABLE_FILE_KINDS,
    maxBytes: MUSTERI_LEDGER_MAX_BYTES,
    companyId,
  });
  // The id exists only after saving, so the sheets read while picking enter the cache here and the
  // first preview needn't read them again.
  reader.keep(id, sheets);
  auditRecord(ctx, {
    table: 'uploaded_files',
    id,
    companyId,
    after: { fileName: originalName, sizeBytes, sha256, kind },
  });
  const suggestion = bestSheetLayout(sheets, (rows) => detectLedgerLayout(rows, currency));
  // Array.from also visits the holes of a sparse row, which map would leave as holes, so the cells
  // sent keep their columns.
  const listed = sheets.map(({ name, rows }, index) => ({
    index,
    name,
    rowCount: rows.length,
    head: rows.slice(0, LEDGER_SAMPLE_ROWS).map((row) => Array.from(row, cellText)),
  }));
  // Without a suggestion the sample is that of the first sheet, and a file without sheets has an
  // empty one.
  return {
    status: 'ok',
    fileId: id,
    fileName: originalName,
    sizeBytes,
    format,
    sheets: listed,
    suggestion,
    sampleRows: listed[suggestion?.sheetIndex ?? 0]?.head ?? [],
  };
}

/**
 * Parsing adds up in bigint, while the preview and the stored entries hold minor units as numbers.
 * Both go through this one conversion, so they can't differ.
 */
const storedLine = (line: LedgerLine) => ({
  ...line,
  debitMinor: bigIntToMinor(line.debitMinor),
  creditMinor: bigIntToMinor(line.creditMinor),
});

const totalsOf = ({ periodStart, periodEnd, totalDebitMinor, totalCreditMinor }: ParsedLedger) => ({
  periodStart,
  periodEnd,
  totalDebitMinor: bigIntToMinor(totalDebitMinor),
  totalCreditMinor: bigIntToMinor(totalCreditMinor),
});

const toPreview = (parsed: ParsedLedger) => ({
  ...totalsOf(parsed),
  lineCount: parsed.lines.length,
  skippedCount: parsed.skippedCount,
  warnings: parsed.warnings,
  doubts: parsed.doubts,
  firstLines: parsed.lines.slice(0, PREVIEW_LINES).map(storedLine),
});

/**
 * Stored warnings that aren't a list of texts become an empty list, so one bad record doesn't
 * spoil the whole listing. The two flags depend on a period, which isn't known here; the listing
 * sets them afterwards.
 */
export const toLedgerBatch = ({ batch, fileName, createdByName }: LedgerBatchDetail): LedgerBatch => ({
  ...batch,
  fileName,
  createdByName,
  warnings: z.array(z.string()).catch([]).parse(parseJson(batch.warningsJson)),
  inPeriod: false,
  recommended: false,
});

function requireBatch(ctx: HandlerContext, id: string): LedgerBatchDetail {
  const detail = getLedgerBatchDetail(ctx.db, id);
  if (!detail) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Yükleme'));
  return detail;
}

/** A ledger may have columns for several currencies, each of which is an upload. */
function assertFileUnused(
  db: Db,
  { companyId, fileId, currency }: Pick<LedgerBatchDetail['batch'], 'companyId' | 'fileId' | 'currency'>,
): void {
  // An upload without a file can't clash with another, so it is checked against an empty list. A
  // file taken in as USD may come again as EUR, but not a second time as USD.
  const batches = fileId ? listLedgerBatches(db, { companyIds: [companyId] }) : [];
  if (batches.some(({ batch }) => batch.fileId === fileId && batch.currency === currency))
    throw new ZvError(
      'DOGRULAMA',
      'Bu dosya bu şirket için zaten yüklenmiş. Yeniden yüklemek için önce mevcut yüklemeyi arşive alın.',
    );
}

type ImportOrder = InputOf<typeof musteriLedgerImport>;

/**
 * Runs twice in an import: before the entries are written, so that a refused order costs no
 * writing, and again before the batch is saved, as the same file may have been imported or the
 * company changed meanwhile.
 */
function assertImportable(order: ImportOrder, ctx: HandlerContext, rowCount: number): void {
  if (!rowCount)
    throw new ZvError(
      'DOGRULAMA',
      'Dosyadan hiç hareket satırı okunamadı. Başlık satırını ve sütun eşlemesini kontrol edin.',
    );
  // The limit itself is still allowed; one row more is refused.
  if (rowCount > MUSTERI_MAX_BATCH_ROWS)
    throw new ZvError(
      'DOGRULAMA',
      `Bir yüklemede en fazla ${formatInteger(MUSTERI_MAX_BATCH_ROWS)} satır işlenebilir. Dosyayı dönemlere ya da hesap gruplarına (120, 320 gibi) bölün; yüklemeler birlikte okunur.`,
    );
  requireActiveCompany(ctx, order.companyId);
  assertFileUnused(ctx.db, order);
}

/** Hundreds of thousands of entries would hold up the window, so they come before their batch. */
async function writeEntries(
  rows: RowsAhead,
  order: ImportOrder,
  ctx: HandlerContext,
  parsed: ParsedLedger & ReturnType<typeof statedDays>,
) {
  assertImportable(order, ctx, parsed.lines.length);
  // Only the first doubt is told, but accepting covers all of them, so the preview has to show the
  // whole list.
  const [doubt] = parsed.doubts;
  if (doubt && !order.acceptDoubts) throw new ZvError('DOGRULAMA', doubt);
  // The entries need the id of a batch that isn't there yet. It is made here and handed on, and
  // the batch is later created under the same id.
  const batchId = rows.newId();
  const write = ledgerEntryWriter(ctx.db, batchId);
  await rows.write(parsed.lines, (line) => write(storedLine(line)));
  return { parsed, batchId };
}

/** What was worked out with the company's ledgers of these days is worked out anew. */
function ledgerChanged(ctx: HandlerContext, { companyId, periodStart, periodEnd }: LedgerBatch): void {
  veriDegisti(ctx, { companyId, periodId: null, turler: ['muavin', 'belge'] });
  karsilastirmaTetikleAralik(ctx, companyId, periodStart, periodEnd, MUAVIN_KARSILASTIRMALARI);
  // Without a first day there is nothing to tell which lists are older, so this is left out.
  if (periodStart) olderListsComparedAgain(ctx, companyId, periodStart);
}

function importLedger(
  order: ImportOrder,
  ctx: HandlerContext,
  { parsed, batchId }: Awaited<ReturnType<typeof writeEntries>>,
) {
  // What remains after these keys is stored as the layout, and other readings of the file are
  // recognised by its sheetIndex and mapping. Taking either out here would make those uploads
  // unrecognisable.
  const { companyId, kind, fileId, currency, acceptDoubts: _, ...layout } = order;
  const { lines, warnings, skippedCount, statedStart, statedEnd, openedOn } = parsed;
  const rowCount = lines.length;
  assertImportable(order, ctx, rowCount);
  // A restore may have put other data in place meanwhile.
  if (!hasLedgerRow(ctx.db, batchId, lines[0]?.rowNo ?? 0))
    throw new ZvError('DOGRULAMA', 'Veriler yükleme sürerken değişti. Dosyayı yeniden yükleyin.');
  const totals = totalsOf(parsed);
  // createId must be the id under which the entries were written; with another one the batch would
  // have no entries.
  const { id } = saveWithHistory(
    ledgerBatches,
    {
      companyId,
      kind,
      fileId,
      currency,
      rowCount,
      ...totals,
      statedStart,
      statedEnd,
      openedOn,
      mappingJson: canonicalJson(layout),
      warningsJson: JSON.stringify(warnings),
    },
    ctx.repo,
    null,
    { createId: batchId },
  );
  // The batch is read back because its file name comes with the detail and not with the order.
  const batch = toLedgerBatch(requireBatch(ctx, id));
  ledgerChanged(ctx, batch);
  auditRecord(ctx, {
    table: 'ledger_batches',
    id,
    companyId,
    after: { kind, fileName: batch.fileName, rowCount, skippedCount, ...totals },
  });
  return batch;
}

function listBatches(
  { companyId, periodId, includeArchived }: InputOf<typeof musteriLedgerBatchList>,
  ctx: HandlerContext,
) {
  assertCustomerAccess(ctx);
  // Without a period both lists stay empty, so no upload is marked as in the period or
  // recommended.
  const idsOf = (ledgers: typeof listDonemMuavinleri) =>
    periodId ? ledgers(ctx.db, companyId, periodId).map(({ batch }) => batch.id) : [];
  const [ofPeriod, current] = [idsOf(listDonemMuavinleri), idsOf(periodLedgers)];
  return listLedgerBatches(ctx.db, { companyIds: [companyId], includeArchived })
    .map(toLedgerBatch)
    .map((batch) => ({
      ...batch,
      inPeriod: ofPeriod.includes(batch.id),
      recommended: current.includes(batch.id),
    }));
}

function setBatchStatus(change: ArchiveChange, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  const detail = requireBatch(ctx, change.id);
  const { companyId, source, status } = detail.batch;
  assertWritableCompany(ctx, companyId);
  // The wanted status isn't looked at, so a ledger derived from the journal can be neither
  // archived nor brought back by hand.
  if (source === 'yevmiye')
    throw new ZvError(
      'DOGRULAMA',
      'Programdan gelen yevmiyeden türetilen muavin elle arşivlenmez. Yevmiye kaynağı değişince önceki parti kendiliğinden arşive alınır; kullanılmasını istemiyorsanız veri kaynağından yeni yevmiye aktarın.',
    );
  // Only a return from the archive can clash: if a EUR upload was archived and its file then
  // loaded again as EUR, bringing back the first would count the same movements twice.
  if (status === 'arsiv' && change.status === 'aktif') assertFileUnused(ctx.db, detail.batch);
  // The changed row replaces the old one in the detail, whose file name and creator still hold and
  // needn't be read again.
  const batch = toLedgerBatch({
    ...detail,
    batch: setArchived(ctx, ledgerBatches, detail.batch, change, { companyId, subject: 'Yükleme' }),
  });
  ledgerChanged(ctx, batch);
  return batch;
}
