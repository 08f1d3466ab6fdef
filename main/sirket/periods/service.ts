import type { InputOf } from '#shared/contracts/define.ts';
import {
  periodsBulkArchive,
  periodsBulkDelete,
  periodsBulkRestore,
} from '#shared/contracts/sirket/archiving.ts';
import {
  periodsCloseMonth,
  periodsCreate,
  periodsList,
  periodsLocks,
  periodsReopenMonth,
  periodsSetStatus,
} from '#shared/contracts/sirket/periods.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { formatPeriod, periodRange } from '#shared/sirket/periods/periods.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import {
  findFiscalPeriod,
  getFiscalPeriod,
  listFiscalPeriods,
  listPeriodLocks,
} from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { archivePeriods, deletePeriods, restorePeriods } from './bulk-actions.ts';
import { closeMonth, reopenMonth } from './month-locks.ts';

export function registerPeriodService(router: Router): void {
  router.handle(periodsList, list);
  router.handle(periodsCreate, createPeriod);
  router.handle(periodsSetStatus, setStatus);
  router.handle(periodsLocks, locks);
  router.handle(periodsCloseMonth, closeMonth);
  router.handle(periodsReopenMonth, reopenMonth);
  router.handle(periodsBulkArchive, archivePeriods);
  router.handle(periodsBulkRestore, restorePeriods);
  router.handle(periodsBulkDelete, deletePeriods);
}

function list({ companyId, includeArchived }: InputOf<typeof periodsList>, ctx: HandlerContext) {
  return listFiscalPeriods(ctx.db, companyId, { includeArchived });
}

export function createPeriod(input: InputOf<typeof periodsCreate>, ctx: HandlerContext) {
  requireActiveCompany(ctx, input.companyId, 'dönem');
  assertLengthFree(input, ctx);
  const range = periodRange(input);
  const startDate = input.startDate ?? range.startDate;
  const endDate = input.endDate ?? range.endDate;
  if (endDate < startDate) throw fieldError('endDate', 'Bitiş tarihi başlangıçtan önce olamaz.');
  const values = { ...input, label: input.label ?? formatPeriod(input), startDate, endDate };
  const period = saveWithHistory(fiscalPeriods, values, ctx.repo);
  const { id, companyId } = period;
  auditRecord(ctx, { table: 'fiscal_periods', id, companyId, after: period });
  // Ledgers and bank statements of its days may have come before it.
  veriDegisti(ctx, { companyId, periodId: id, turler: ['muavin', 'ekstre'] });
  return period;
}

function assertLengthFree(
  { companyId, year, interimMonths }: InputOf<typeof periodsCreate>,
  ctx: HandlerContext,
): void {
  const taken = findFiscalPeriod(ctx.db, companyId, year, interimMonths);
  if (taken?.status === 'arsiv')
    throw fieldError(
      'year',
      'Bu yıl ve uzunlukta bir dönem arşivde duruyor. Yeni dönem açmak yerine Şirketler ekranında "Arşivdekileri göster" ile işaretleyip "Seçilileri geri al" deyin ya da önce kalıcı silin.',
      { issue: 'Bu dönem arşivde; geri alın.' },
    );
  if (taken)
    throw fieldError('year', 'Bu şirket için aynı yıl ve uzunlukta bir dönem zaten var.', {
      issue: 'Bu yıl ve dönem uzunluğu zaten tanımlı.',
    });
}

function setStatus(input: InputOf<typeof periodsSetStatus>, ctx: HandlerContext) {
  const before = getFiscalPeriod(ctx.db, input.id);
  if (!before) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Dönem'));
  if (before.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Dönem arşivde. Önce dönemi arşivden çıkarın.');
  const after = changeStatus(ctx, fiscalPeriods, before, input, ['acik', 'kapali']);
  auditRecord(ctx, {
    table: 'fiscal_periods',
    id: after.id,
    companyId: after.companyId,
    before: { status: before.status },
    after: { status: after.status },
    reason: input.reason,
  });
  return after;
}

function locks({ year }: InputOf<typeof periodsLocks>, ctx: HandlerContext) {
  return listPeriodLocks(ctx.db, year, ctx.scope.all ? undefined : [...ctx.scope.ids]);
}
