/*
 * Saves picked e-invoice lists and archives them. Saving has two stages: `writeListAhead` checks
 * the pick and writes its rows, then `saveList` checks again and creates the record under the id
 * those rows were given. Saving and archiving both leave an audit record and trigger the
 * invoice-to-ledger comparison for the list's period, since either changes which lists count.
 */
import {
  type MutabakatDosyasi,
  type mutabakatDosyaArsivle,
  type mutabakatDosyaKaydet,
  mutabakatDosyasiSchema,
} from '#shared/contracts/beyanname/mutabakat.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { karsilastirmaTetikleAralik } from '../../belge/comparisons.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { reconciliationFiles } from '../../db/schema/index.ts';
import {
  findReconciliationFileBySha,
  type ReconciliationFileHead,
} from '../../db/stores/beyanname/reconciliation-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import { assertRowsStand, writeRowsAhead } from './list-rows.ts';
import { listsBeside } from './lists-in-use.ts';
import type { ParsedPick } from './picked-list.ts';
import { tellAgain } from './saved.ts';

const TABLE = 'reconciliation_files';

/** The window gets a list without its rows. */
export const toDosyaDto = (row: ReconciliationFileHead): MutabakatDosyasi =>
  mutabakatDosyasiSchema.parse(row);

type SaveInput = InputOf<typeof mutabakatDosyaKaydet>;

/**
 * `listId` ties the stages together: the rows are already stored under it before the list's own
 * record exists.
 */
export interface ListAhead extends ParsedPick {
  listId: string;
}

/** The rows come first: so many would hold up the window in one transaction. */
export async function writeListAhead(
  rows: RowsAhead,
  pick: ParsedPick,
  input: SaveInput,
): Promise<ListAhead> {
  // Checking before the write means a pick that is refused leaves no rows behind.
  assertSavable(rows.handle.db, pick, input);
  return { ...pick, listId: await writeRowsAhead(rows, pick.satirlar, pick.iptaller) };
}

/**
 * Mapping errors and an empty list refuse the save outright, while doubts can be overridden with
 * `acceptDoubts`. Duplicates are searched for last and by content hash within the company, so a
 * renamed copy of a saved file is still recognised.
 */
function assertSavable(
  db: Db,
  { session, satirlar, doubts, mappingErrors }: ParsedPick,
  { companyId, acceptDoubts }: SaveInput,
): void {
  if (mappingErrors.length) throw fieldError('mapping', mappingErrors.join(' '));
  if (!satirlar.length)
    throw fieldError(
      'mapping',
      'Dosyada okunabilen fatura satırı bulunamadı. Sayfayı, başlık satırını ve eşlemeyi kontrol edin.',
    );
  if (doubts.length && !acceptDoubts) throw new ZvError('DOGRULAMA', doubts.join(' '));
  const same = findReconciliationFileBySha(db, companyId, session.sha256);
  if (same)
    throw new ZvError(
      'DOGRULAMA',
      `Bu dosya ${same.fileName} adıyla zaten kayıtlı. Aynı listeyi ikinci kez kaydetmek yerine kayıtlı listeyi kullanın veya önce arşive alın.`,
    );
}

export function saveList(ctx: HandlerContext, pick: ListAhead, input: SaveInput): MutabakatDosyasi {
  // The rows were written in an earlier stage, and the same file may have been saved meanwhile, so
  // the first check can't be relied on here.
  assertSavable(ctx.db, pick, input);
  const { session, satirlar, totals, warnings, listId } = pick;
  const { companyId, kind, note, sheetIndex, headerRow, mapping } = input;
  const { fileName, sha256, format } = session;
  // Must come before the record is created, or a list could be saved whose rows are no longer
  // there.
  assertRowsStand(ctx.db, listId);
  const file = { kind, fileName, sha256, rowCount: satirlar.length };
  const record = {
    ...file,
    ...totals,
    companyId,
    format,
    rowsJson: '',
    mappingJson: canonicalJson({ sheetIndex, headerRow, mapping }),
    warningsJson: canonicalJson(warnings),
    note,
  };
  const reason = 'e-Fatura listesi mutabakat için kaydedildi';
  // `createId` makes the record take the id the rows were written under; a fresh id would cut the
  // list off from its rows.
  const saved = saveWithHistory(reconciliationFiles, record, ctx.repo, reason, { createId: listId });
  auditRecord(ctx, {
    table: TABLE,
    id: saved.id,
    companyId,
    after: { ...file, totalMinor: saved.totalMinor },
  });
  karsilastirmaTetikleAralik(ctx, companyId, saved.periodStart, saved.periodEnd, ['efatura_muavin']);
  return toDosyaDto(saved);
}

export function archiveList(
  change: InputOf<typeof mutabakatDosyaArsivle>,
  ctx: HandlerContext,
): MutabakatDosyasi {
  const { id, status, reason } = change;
  // The record is read first because the company to check access for is known from it, not from
  // the request. Nothing is changed until that check has passed.
  const before = findById(ctx, reconciliationFiles, id);
  if (!before) throw new ZvError('BULUNAMADI', bulunamadiIletisi('e-Fatura listesi'));
  const { companyId } = before;
  ctx.assertCompanyAccess(companyId);
  const archived = changeStatus(ctx, reconciliationFiles, before, change, ['aktif']);
  // `before` was read ahead of the status change, so the audit shows the status the list had and
  // not the new one.
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  const { periodStart, periodEnd } = archived;
  // What it had replaced counts again.
  if (periodStart && periodEnd) {
    // Lists beside this one are looked up over its own period, after the status change, and the
    // results of those lists are told again. A list without both period ends has no range to
    // search and skips this step.
    const replaced = listsBeside(ctx.db, archived, { from: periodStart, to: periodEnd }).map(
      (list) => list.id,
    );
    tellAgain(ctx, companyId, ({ fileId }) => replaced.includes(fileId));
  }
  karsilastirmaTetikleAralik(ctx, companyId, periodStart, periodEnd, ['efatura_muavin']);
  return toDosyaDto(archived);
}
