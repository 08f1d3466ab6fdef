import type { InputOf } from '#shared/contracts/define.ts';
import {
  cashflowItemsCreate,
  cashflowItemsList,
  cashflowItemsSetStatus,
  cashflowItemsUpdate,
} from '#shared/contracts/nakit/cashflow-items.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { bigIntToMinor, sumMinor } from '#shared/money/minor.ts';
import { collectedByItem, isOpenPromise } from '#shared/nakit/promises/promise-pool.ts';
import { toEnginePromise } from '#shared/nakit/records/engine-records.ts';
import { chequeTitle } from '#shared/nakit/records/sources.ts';
import {
  cashflowMoney,
  isCollected,
  isOpenCashflowItem,
  OPEN_CASHFLOW_STATUSES,
} from '#shared/nakit/records/statuses.ts';
import { isTaxPayment } from '#shared/parametre/payment-title.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { cashflowItems } from '../../db/schema/index.ts';
import { listCollectionPromises } from '../../db/stores/musteri/collection-promises.ts';
import {
  type CashflowItemRow,
  listCashflowItems,
  listPlannedTaxItems,
} from '../../db/stores/nakit/cashflow-items.ts';
import type { ChequeRow } from '../../db/stores/nakit/cheques.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import {
  getTaxCalendarRow,
  type TaxCalendarRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { onlyPostpones } from '../../router/month-check.ts';
import type { Router } from '../../router/router.ts';
import { auditSaved, auditStatus, changeRecordStatus, settledDay } from './record-writes.ts';

export function registerCashflowItemService(router: Router): void {
  router.handle(cashflowItemsList, list);
  router.handle(cashflowItemsCreate, create);
  router.handle(cashflowItemsUpdate, update);
  router.handle(cashflowItemsSetStatus, setCashflowItemStatus);
}

const TABLE = 'cashflow_items';

const requireItem = (ctx: HandlerContext, named: { id: string; companyId: string }) =>
  requireOwned(ctx, cashflowItems, named, 'Tahsilat ya da ödeme kalemi');

function list({ companyId, kind, status }: InputOf<typeof cashflowItemsList>, ctx: HandlerContext) {
  const companyIds = companyIdsInReach(ctx, companyId);
  const collected = collectedByItem(listCollectionPromises(ctx.db, { companyIds }).map(toEnginePromise));
  const items = listCashflowItems(ctx.db, {
    companyIds,
    kind,
    statuses: status === 'gerceklesti' ? [...OPEN_CASHFLOW_STATUSES, status] : status && [status],
  }).map((item) => ({ ...item, collectedMinor: bigIntToMinor(collected.get(item.id) ?? 0n) }));
  return items.filter((item) => !status || status === (isCollected(item) ? 'gerceklesti' : item.status));
}

/**
 * A tax return may be known to end in nothing to pay. Any other item without an amount says nothing, and one for no
 * deadline of its own would settle all that are near it.
 */
function assertAmount({
  amountMinor,
  linkedTable,
}: {
  amountMinor: number;
  linkedTable?: string | null | undefined;
}): void {
  if (!amountMinor && linkedTable !== 'tax_calendar')
    throw fieldError('amountMinor', 'Tutar sıfırdan büyük olmalıdır.');
}

/**
 * Whether a payment for the deadline is still to be made. The authority's list may tell of it in a row of its own. What a
 * correction adds is paid after the first payment.
 */
function isTaxDatePlanned(db: Db, companyId: string, deadline: TaxCalendarRow): boolean {
  const { rowIdsOf } = taxDeadlinesBetween(db, deadline.dueDate, deadline.dueDate);
  return listPlannedTaxItems(db, { companyIds: [companyId], calendarIds: rowIdsOf(deadline.id) }).some(
    isOpenCashflowItem,
  );
}

/** The tax calendar's deadline, for which a company plans one payment at a time. */
export function requireOpenTaxDate(
  { db }: HandlerContext,
  companyId: string,
  calendarId: string,
): TaxCalendarRow {
  const row = getTaxCalendarRow(db, calendarId);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Vergi takvimi kalemi'));
  if (!isTaxDeadline(row))
    throw fieldError(
      'calendarId',
      'Bu satır bir vergi son günü değil, mevzuat değişikliğinin yürürlük tarihidir; ödemesi planlanmaz.',
    );
  if (isTaxDatePlanned(db, companyId, row))
    throw fieldError(
      'calendarId',
      'Bu vergi takvimi kalemi seçili şirketin nakit planında zaten var. Tutarı değiştirmek için Nakit ve ödemeler modülündeki kalemi düzeltin.',
      { issue: 'Bu kalem şirketin planında zaten var.' },
    );
  return row;
}

function taxLink({ kind, companyId, calendarId }: InputOf<typeof cashflowItemsCreate>, ctx: HandlerContext) {
  if (!calendarId) return {};
  if (kind !== 'odeme')
    throw fieldError('calendarId', 'Vergi takvimindeki son gün için yalnız ödeme planlanabilir.');
  const { id } = requireOpenTaxDate(ctx, companyId, calendarId);
  return { source: 'vergi', linkedTable: 'tax_calendar', linkedId: id } as const;
}

/** Whoever leaves a tax payment's kind as the form offers it would have its deadline expected beside it. */
const ofItsKind = <Fields extends Pick<CashflowItemRow, 'title' | 'counterparty' | 'source'>>(
  fields: Fields,
  kind: CashflowItemRow['kind'],
  payer: string | undefined,
): Fields =>
  kind === 'odeme' && isTaxPayment({ ...fields, payer }) ? { ...fields, source: 'vergi' } : fields;

function create(input: InputOf<typeof cashflowItemsCreate>, ctx: HandlerContext) {
  const { name } = requireActiveCompany(ctx, input.companyId);
  const { calendarId, ...fields } = { ...ofItsKind(input, input.kind, name), ...taxLink(input, ctx) };
  assertAmount(fields);
  const item = saveWithHistory(cashflowItems, fields, ctx.repo);
  auditSaved(ctx, TABLE, item);
  return item;
}

function update(changed: InputOf<typeof cashflowItemsUpdate>, ctx: HandlerContext) {
  const before = requireItem(ctx, changed);
  // What is planned for a tax deadline stays a tax payment, or the deadline would count as unplanned again.
  const input =
    before.linkedTable === 'tax_calendar'
      ? { ...changed, source: before.source }
      : ofItsKind(changed, before.kind, getCompany(ctx.db, before.companyId)?.name);
  if (!isOpenCashflowItem(before))
    throw new ZvError(
      'DOGRULAMA',
      'Yalnız bekleyen kalem düzeltilebilir. Sonuçlanan kalemi önce yeniden açın.',
    );
  if (!onlyPostpones(before, input)) ctx.assertMonthOpen(before.companyId, before.dueDate);
  assertAmount({ ...input, linkedTable: before.linkedTable });
  assertPromisesFit(ctx.db, before, input);
  const after = saveWithHistory(cashflowItems, input, ctx.repo);
  auditSaved(ctx, TABLE, after, before);
  return after;
}

/** Customers' promises are taken off the item's amount: what is open or was collected of them must fit into it. */
function assertPromisesFit(
  db: Db,
  before: CashflowItemRow,
  { currency, amountMinor }: Pick<InputOf<typeof cashflowItemsUpdate>, 'currency' | 'amountMinor'>,
  advice = 'Söz de değiştiyse önce onu Müşteri > Tahsilat planı ekranında arşive alıp doğru tutarla yeniden ekleyin.',
): void {
  if (currency === before.currency && amountMinor >= before.amountMinor) return;
  const own = listCollectionPromises(db, { companyIds: [before.companyId] }).filter(
    ({ linkedCashflowItemId }) => linkedCashflowItemId === before.id,
  );
  if (own.length && currency !== before.currency)
    throw fieldError('currency', 'Bu kaleme bağlı tahsilat sözü var; para birimi değiştirilemez.');
  const open = own.filter(isOpenPromise).map((promise) => promise.amountMinor);
  const collected = collectedByItem(own.map(toEnginePromise)).get(before.id) ?? 0n;
  const promised = bigIntToMinor(sumMinor(open) + collected);
  if (amountMinor < promised)
    throw fieldError(
      'amountMinor',
      `Bu kaleme bağlı tahsilat sözlerinin tutarı ${formatMoneyMinor(promised, currency)}; kalem bundan düşük olamaz. ${advice}`,
    );
}

/** A tax date whose payment was cancelled may have been planned anew. */
function isPlannedAgain(
  { db }: HandlerContext,
  { companyId, linkedTable, linkedId }: CashflowItemRow,
): boolean {
  const row = linkedTable === 'tax_calendar' && linkedId ? getTaxCalendarRow(db, linkedId) : undefined;
  return row !== undefined && isTaxDatePlanned(db, companyId, row);
}

export function setCashflowItemStatus(
  input: InputOf<typeof cashflowItemsSetStatus>,
  ctx: HandlerContext,
): CashflowItemRow {
  const before = requireItem(ctx, input);
  const settledOn = settledDay(ctx, before, cashflowMoney(before), cashflowMoney(input), input.settledOn);
  if (before.status === 'iptal' && isPlannedAgain(ctx, before))
    throw new ZvError(
      'DOGRULAMA',
      'Bu vergi takvimi kalemi nakit planında başka bir ödemeyle yer alıyor; iptal edilen ödeme yeniden açılamaz. Plandaki ödemeyi düzeltin.',
    );
  const after = changeRecordStatus(ctx, cashflowItems, before, { ...input, settledOn }, ['iptal']);
  auditStatus(ctx, TABLE, before, after, input.reason);
  return after;
}

interface PaidAmount {
  id: string;
  companyId: string;
  version: number;
  settledOn: string;
  reason: string;
  amountMinor: number;
}

/** Settles a tax that was planned by an estimate with what its return asked for, so that nothing of it stays open. */
export function settleAsAsked({ amountMinor, ...named }: PaidAmount, ctx: HandlerContext): void {
  const before = requireItem(ctx, named);
  const { id, version, reason } = named;
  const after = saveWithHistory(cashflowItems, { id, version, amountMinor }, ctx.repo, reason);
  auditSaved(ctx, TABLE, after, before);
  setCashflowItemStatus({ ...named, version: after.version, status: 'gerceklesti' }, ctx);
}

/** Splits off what came or was paid of an open item, and gives it; the item goes on with the rest. */
export function settlePart(
  { amountMinor, reason, ...named }: PaidAmount,
  ctx: HandlerContext,
): CashflowItemRow {
  const before = requireItem(ctx, named);
  const { companyId, kind, source, title, counterparty, dueDate, currency, probability, note } = before;
  const { linkedTable, linkedId } = before;
  if (linkedTable && linkedTable !== 'tax_calendar')
    throw new ZvError(
      'DOGRULAMA',
      'Bu kalem bir destek dosyasının ödemesidir ve yalnız bir kısmı hareket etti. Önce tutarını destek dosyasında düzeltin.',
    );
  const status = 'gerceklesti';
  const settledOn = settledDay(
    ctx,
    before,
    cashflowMoney(before),
    cashflowMoney({ status }),
    named.settledOn,
  );
  const rest = { id: before.id, version: named.version, amountMinor: before.amountMinor - amountMinor };
  assertPromisesFit(
    ctx.db,
    before,
    { currency, amountMinor: rest.amountMinor },
    'Müşteri sözünün bir kısmını ödediyse hareketi kalemle değil, tahsilat sözüyle eşleştirin.',
  );
  auditSaved(ctx, TABLE, saveWithHistory(cashflowItems, rest, ctx.repo, reason), before);
  const money = { amountMinor, currency, dueDate, settledOn, status, probability } as const;
  const about = { companyId, kind, source, title, counterparty, note, linkedTable, linkedId };
  const part = saveWithHistory(cashflowItems, { ...about, ...money }, ctx.repo, reason);
  auditSaved(ctx, TABLE, part);
  return part;
}

/** What is still to be paid of an own cheque or note that was paid in part: it goes on as a payment of its own. */
export function planRestOfPaper(
  paper: Pick<ChequeRow, 'companyId' | 'counterparty' | 'chequeNo' | 'dueDate' | 'currency'> & {
    isNote?: true;
  },
  amountMinor: number,
  reason: string,
  ctx: HandlerContext,
): void {
  const { companyId, counterparty, dueDate, currency } = paper;
  const title = `${chequeTitle({ ...paper, direction: 'yazilan', counterparty: null })} kalanı`;
  const rest = { companyId, kind: 'odeme', title, counterparty, dueDate, currency, amountMinor } as const;
  auditSaved(ctx, TABLE, saveWithHistory(cashflowItems, rest, ctx.repo, reason));
}
