// Talks with banks, their notes, and renewals.
import { CLOSABLE_STATUSES, RENEWAL_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import {
  processAddNote,
  processContracts,
  processNotes,
  renewalContracts,
} from '#shared/contracts/banka/processes.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { bankProcesses, bankProcessNotes, renewals } from '../../db/schema/index.ts';
import {
  type BankProcessRow,
  countProcessNotes,
  listBankProcesses,
  listProcessNotes,
  listRenewals,
} from '../../db/stores/banka/bank-processes.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { assertBank, assertLink, assertOwner } from './references.ts';
import { announce, listFilter, recordWriter } from './writer.ts';

export function registerProcessService(router: Router): void {
  router.handle(processContracts.list, (input, ctx) =>
    processDto(ctx.db, listBankProcesses(ctx.db, listFilter(ctx, input, CLOSABLE_STATUSES))),
  );
  router.handle(processContracts.create, processWriter.create);
  router.handle(processContracts.update, processWriter.update);
  router.handle(processContracts.setStatus, processWriter.setStatus);
  // Notes have no update or status handlers here: they are listed and added, and both go through
  // requireProcess.
  router.handle(processNotes, listNotes);
  router.handle(processAddNote, addNote);
  router.handle(renewalContracts.list, (input, ctx) =>
    withOwners(ctx.db, listRenewals(ctx.db, listFilter(ctx, input, RENEWAL_STATUSES))),
  );
  router.handle(renewalContracts.create, renewalWriter.create);
  router.handle(renewalContracts.update, renewalWriter.update);
  router.handle(renewalContracts.setStatus, renewalWriter.setStatus);
}

/**
 * Names are loaded once for all rows. An owner who can't be found gives a null ownerName, and the
 * row stays.
 */
function withOwners<Row extends { ownerUserId: string | null }>(db: Db, rows: readonly Row[]) {
  const names = userNames(db);
  return rows.map((row) => ({ ...row, ownerName: names.get(row.ownerUserId ?? '') ?? null }));
}

/**
 * The notes are counted in one call for all ids; a process missing from the result has no notes
 * and shows 0.
 */
function processDto(db: Db, rows: readonly BankProcessRow[]) {
  const counts = countProcessNotes(
    db,
    rows.map((row) => row.id),
  );
  return withOwners(db, rows).map((row) => ({ ...row, noteCount: counts.get(row.id) ?? 0 }));
}

const processWriter = recordWriter({
  table: bankProcesses,
  subject: 'Banka süreci',
  open: ['aktif'],
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    assertOwner(ctx, values, stored);
  },
});

/**
 * The company is known only from the stored row, so access can't be tested until the process has
 * been found. Returns the row, which callers use in place of the id from the request.
 */
function requireProcess(ctx: HandlerContext, id: string): BankProcessRow {
  const process = findById(ctx, bankProcesses, id);
  if (!process) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Banka süreci'));
  ctx.assertCompanyAccess(process.companyId);
  return process;
}

function listNotes({ processId }: InputOf<typeof processNotes>, ctx: HandlerContext) {
  const names = userNames(ctx.db);
  // The argument is evaluated first, so access is settled before any note is read. A note whose
  // writer has no known name keeps a null byName.
  return listProcessNotes(ctx.db, requireProcess(ctx, processId).id).map((note) => ({
    ...note,
    byName: names.get(note.createdBy ?? '') ?? null,
  }));
}

function addNote(input: InputOf<typeof processAddNote>, ctx: HandlerContext) {
  const { companyId, status } = requireProcess(ctx, input.processId);
  // Access alone isn't enough to write: the company must be active too. Reading notes has no such
  // condition.
  requireActiveCompany(ctx, companyId);
  // Other statuses than 'arsiv' don't stop a note.
  if (status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki sürece not eklenemez. Önce süreci yeniden etkinleştirin.');
  // The time comes from the request's context and stands after the spread, so it overrides one in
  // the input.
  const after = saveWithHistory(bankProcessNotes, { ...input, at: ctx.now }, ctx.repo);
  announce(ctx, { table: 'bank_process_notes', id: after.id, companyId, after });
  // The writer is the signed-in user, so the name is at hand without loading the list of names.
  // The result has the same shape as an entry of listNotes.
  return { ...after, byName: ctx.requireUser().displayName };
}

const renewalWriter = recordWriter({
  table: renewals,
  subject: 'Yenileme kaydı',
  open: ['bekliyor', 'tamamlandi'],
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    assertOwner(ctx, values, stored);
    // The process must belong to the renewal's own company; another company's is refused at
    // processId as not found.
    assertLink(ctx, values, 'processId', bankProcesses, 'Bağlanacak süreç bu şirkette');
  },
});
