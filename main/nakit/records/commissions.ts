/*
 * Keeps bank commissions entered by hand, with one active entry for a company, bank, currency and
 * month. Entering, correcting and reactivating all ask `assertMonthFree` before they write, since
 * a second active entry would count the same fee twice. Correcting and changing status also need
 * the stored entry's month to be open. What is sent back is the stored row with its bank's name
 * added.
 */
import { commissionMonthKey } from '#shared/banka/maliyet/manual-commissions.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type CommissionEntry,
  commissionsCreate,
  commissionsList,
  commissionsSetStatus,
  commissionsUpdate,
} from '#shared/contracts/nakit/commissions.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { manualCommissions } from '../../db/schema/index.ts';
import { listManualCommissions, type ManualCommissionRow } from '../../db/stores/nakit/manual-commissions.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { requireActiveBank, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { makeNameLookups, type NameLookups } from './name-lookups.ts';
import { auditSaved, auditStatus, changeRecordStatus } from './record-writes.ts';

export function registerCommissionService(router: Router): void {
  router.handle(commissionsList, list);
  router.handle(commissionsCreate, create);
  router.handle(commissionsUpdate, update);
  router.handle(commissionsSetStatus, setStatus);
}

const TABLE = 'manual_commissions';

const commissionDto = (row: ManualCommissionRow, names: NameLookups): CommissionEntry => ({
  ...row,
  bankName: names.bankName(row.bankId),
});

function list({ companyId, bankId, includeArchived }: InputOf<typeof commissionsList>, ctx: HandlerContext) {
  // The lookups are made once and shared by the rows of the list.
  const names = makeNameLookups(ctx.db);
  const companyIds = companyIdsInReach(ctx, companyId);
  return listManualCommissions(ctx.db, {
    companyIds,
    bankId,
    statuses: includeArchived ? [] : ['aktif'],
  }).map((row) => commissionDto(row, names));
}

/** An archived entry doesn't hold its month. */
function assertMonthFree(
  ctx: HandlerContext,
  { companyId, bankId, currency, year, month }: InputOf<typeof commissionsCreate>,
  editedId?: string,
): void {
  // The query already fixes company, bank, currency, year and month, so an active row it finds
  // holds the very month asked for.
  const entries = listManualCommissions(ctx.db, {
    companyIds: [companyId],
    bankId,
    currency,
    year,
    month,
    statuses: ['aktif'],
  });
  // A new entry has no `editedId`, so one row found is enough to refuse it. A correction may find
  // itself: changing the amount of the March entry passes, but moving it to April fails if another
  // entry is active there.
  if (entries.some(({ id }) => id !== editedId))
    throw fieldError(
      'month',
      'Bu banka, para birimi ve ay için başka bir manuel komisyon girişi var. Aynı ücreti iki kez girmeyin.',
    );
}

function create(input: InputOf<typeof commissionsCreate>, ctx: HandlerContext) {
  requireActiveCompany(ctx, input.companyId);
  requireActiveBank(ctx, input.bankId);
  assertMonthFree(ctx, input);
  const entry = saveWithHistory(manualCommissions, input, ctx.repo);
  auditSaved(ctx, TABLE, entry);
  return commissionDto(entry, makeNameLookups(ctx.db));
}

function update(input: InputOf<typeof commissionsUpdate>, ctx: HandlerContext) {
  const before = requireOwned(ctx, manualCommissions, input, 'Manuel komisyon');
  // Reactivating goes through `setStatus`, which checks the bank and the month again before the
  // entry can be corrected.
  if (before.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Arşivdeki giriş düzeltilemez. Önce yeniden etkinleştirin.');
  ctx.assertMonthOpen(before.companyId, commissionMonthKey(before));
  // The bank must be active only when it is changed, so an entry of a bank no longer in use can
  // still have its amount corrected.
  if (input.bankId !== before.bankId) requireActiveBank(ctx, input.bankId);
  assertMonthFree(ctx, input, before.id);
  const after = saveWithHistory(manualCommissions, input, ctx.repo);
  auditSaved(ctx, TABLE, after, before);
  return commissionDto(after, makeNameLookups(ctx.db));
}

function setStatus(input: InputOf<typeof commissionsSetStatus>, ctx: HandlerContext) {
  const before = requireOwned(ctx, manualCommissions, input, 'Manuel komisyon');
  // Archiving takes a fee out of its month and reactivating puts it back, so both need that month
  // open.
  ctx.assertMonthOpen(before.companyId, commissionMonthKey(before));
  // The bank may have been retired, or another entry may have taken the month, while this one was
  // archived. Archiving can cause neither clash and skips both checks. The entry's own id is
  // passed so that one already active doesn't clash with itself.
  if (input.status === 'aktif') {
    requireActiveBank(ctx, before.bankId);
    assertMonthFree(ctx, before, before.id);
  }
  const after = changeRecordStatus(ctx, manualCommissions, before, input, ['arsiv']);
  auditStatus(ctx, TABLE, before, after, input.reason);
  return commissionDto(after, makeNameLookups(ctx.db));
}
