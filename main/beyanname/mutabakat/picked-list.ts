/*
 * Takes an invoice list that the user picked from raw sheets to parsed invoices. The worker's
 * sheets are prepared first, and a session that holds such sheets then yields the answer with
 * suggested columns and sample rows. Once the columns are chosen, the session is found again by
 * its token and the chosen sheet is parsed, with warnings and doubts about the other sheets put in
 * front. The preview is cut from that full result.
 */
import { setImmediate } from 'node:timers/promises';
import { MUTABAKAT_LIMITLERI } from '#shared/beyanname/mutabakat/columns.ts';
import { type ListTotals, totalsOf } from '#shared/beyanname/mutabakat/invoice-list.ts';
import {
  detectMutabakatLayout,
  invoiceSheet,
  validateMutabakatMapping,
} from '#shared/beyanname/mutabakat/layout.ts';
import {
  NOTHING_PARSED,
  type ParsedRows,
  parseMutabakatRows,
} from '#shared/beyanname/mutabakat/parse-rows.ts';
import type { MutabakatSecimi, mutabakatOnizle } from '#shared/contracts/beyanname/mutabakat.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  bestSheetLayout,
  hasAmounts,
  hiddenRowsDoubt,
  unreadSheetsWarning,
  withJoinedSheet,
} from '#shared/sheets/best-sheet.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import type { Db } from '../../db/connection.ts';
import { findReconciliationFileBySha } from '../../db/stores/beyanname/reconciliation-files.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { PickedList, PickedLists } from '../../files/lists/picked-lists.ts';
import { type ReadList, readListFile, requireSheet } from '../../files/lists/read-list.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';

/** More than are searched for headings: the user can name a row that lies below them. */
const SAMPLE_ROWS = 2 * MUTABAKAT_LIMITLERI.headerSearchRows.value;
const PREVIEWED_ROWS = 10;

export async function readMutabakatFile(path: string, worker: ParseWorkerClient): Promise<ReadList> {
  const list = await readListFile(path, worker, {
    maxBytes: MUTABAKAT_LIMITLERI.maxBytes.value,
    csvSheetName: 'Sayfa1',
    advice: 'GİB portalından indirdiğiniz Excel (xlsx, xls) veya CSV dosyasını seçin.',
  });
  // Headings are detected here without the company's tax number, as no company is known yet;
  // pickOf detects them again with it.
  return {
    ...list,
    sheets: withJoinedSheet(list.sheets.map(invoiceSheet), (rows) => detectMutabakatLayout(rows)),
  };
}

/**
 * Array.from also visits the holes of a sparse row, which map would leave as holes, so a sample
 * row is a full array of strings.
 */
export const sampleRowsOf = (list: ReadList, sheetIndex: number): string[][] =>
  requireSheet(list, sheetIndex)
    .rows.slice(0, SAMPLE_ROWS)
    .map((row) => Array.from(row, cellText));

export function pickOf(db: Db, session: PickedList): MutabakatSecimi {
  const { token, fileName, format, sheets, companyId, sha256 } = session;
  const ownTaxNo = getCompany(db, companyId)?.taxNo ?? null;
  // Without a usable layout the suggestion is null, and the sample rows come from the first sheet
  // instead.
  const suggestion = bestSheetLayout(sheets, (rows) => detectMutabakatLayout(rows, ownTaxNo));
  return {
    status: 'ok',
    token,
    fileName,
    format,
    sheets: sheets.map(({ name, rows }, index) => ({ index, name, rowCount: rows.length })),
    suggestion,
    sampleRows: sampleRowsOf(session, suggestion?.sheetIndex ?? 0),
    duplicateOf: findReconciliationFileBySha(db, companyId, sha256) ?? null,
  };
}

/**
 * The user's id comes from the context and not from the input, so a token is looked up for the
 * signed-in user and the company together.
 */
export const requireSession = (
  sessions: PickedLists,
  { token, companyId }: { token: string; companyId: string },
  ctx: HandlerContext,
): PickedList => sessions.requireSession(token, { companyId, userId: ctx.requireUser().id });

export interface ParsedPick extends ParsedRows {
  session: PickedList;
  totals: ListTotals;
  /** With any of them no row was read. */
  mappingErrors: string[];
}

/** The invoices that the chosen columns of the user's file hold. Other calls are served while a long one is read. */
export async function parseSession(
  sessions: PickedLists,
  input: InputOf<typeof mutabakatOnizle>,
  ctx: HandlerContext,
): Promise<ParsedPick> {
  const session = requireSession(sessions, input, ctx);
  const { rows } = requireSheet(session, input.sheetIndex);
  const mappingErrors = validateMutabakatMapping(input.mapping);
  // A faulty mapping skips the parsing altogether. Otherwise setImmediate is handed over as the
  // pause that lets the event loop serve other calls.
  const parsed = mappingErrors.length ? NOTHING_PARSED : await parseMutabakatRows(rows, input, setImmediate);
  // One more turn of the event loop, as the look through the other sheets below runs without a
  // pause.
  await setImmediate();
  const message = unreadSheetsWarning(session.sheets, input.sheetIndex, 'fatura', (others) => {
    const layout = detectMutabakatLayout(others);
    return (
      layout !== null && hasAmounts(others, layout.headerRow, layout.mapping.toplam ?? layout.mapping.matrah)
    );
  });
  // Row 0 marks a warning that belongs to no row.
  const warnings = message ? [{ rowNo: 0, message }, ...parsed.warnings] : parsed.warnings;
  const ofHidden = hiddenRowsDoubt(session.sheets, input.sheetIndex);
  const doubts = ofHidden ? [ofHidden, ...parsed.doubts] : parsed.doubts;
  return { ...parsed, warnings, doubts, session, totals: totalsOf(parsed.satirlar), mappingErrors };
}

/**
 * Totals and rowCount cover the whole list, the rows just its start: of 25 invoices the preview
 * shows 10 and counts 25. The cancelled ones are bound to a name merely to keep them out of the
 * rest.
 */
export const previewOf = ({
  satirlar,
  iptaller: _,
  totals,
  ...parsed
}: ParsedPick): ResultOf<typeof mutabakatOnizle> => ({
  ...parsed,
  ...totals,
  rowCount: satirlar.length,
  satirlar: satirlar.slice(0, PREVIEWED_ROWS),
});
