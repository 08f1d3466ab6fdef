// The item of the cash plan that stands for an expected payment of a support file.
import type { CashflowStatus } from '#shared/nakit/records/statuses.ts';
import type { CashEntry, CashPlan } from '#shared/tesvik/dosya/payments.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { cashflowItems } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { type CashflowItemRow, findCashflowItemByLink } from '../../db/stores/nakit/cashflow-items.ts';
import { isMonthClosed } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';

export type PlannedMoney = Omit<CashEntry, 'paymentId'>;

interface MovedMoney {
  paidOn: string | null;
  /** None where nobody has written it: as much as was expected. */
  amountMinor: number | null;
}

/**
 * What the plan should hold for a payment: the money to come, what came of it, or that it never will; when its record was
 * cancelled, neither did it before.
 */
export type Standing = PlannedMoney | MovedMoney | 'iptal' | 'hic-olmadi';

const statusOf = (standing: Standing): CashflowStatus => {
  if (typeof standing === 'string') return 'iptal';
  return 'paidOn' in standing ? 'gerceklesti' : 'bekliyor';
};

const fieldsOf = ({ dueOn, ...entry }: PlannedMoney) => ({ ...entry, dueDate: dueOn });

/** Adds the payment to the plan, or finds the item that it has there already. */
function planMoney(
  ctx: HandlerContext,
  entry: PlannedMoney,
  link: Pick<NewRecord<typeof cashflowItems>, 'companyId' | 'counterparty'> & {
    linkedTable: string;
    linkedId: string;
  },
  reason: string,
): { item: CashflowItemRow; isNew: boolean } {
  const known = findCashflowItemByLink(ctx.db, link.linkedTable, link.linkedId, entry.kind);
  if (known) {
    const { id, version, status } = known;
    const item =
      status === 'iptal'
        ? saveWithHistory(
            cashflowItems,
            { id, version, ...fieldsOf(entry), status: 'bekliyor' },
            ctx.repo,
            reason,
          )
        : known;
    return { item, isNew: false };
  }
  const values = { ...fieldsOf(entry), ...link, source: 'diger', currency: 'TRY' } as const;
  return { item: saveWithHistory(cashflowItems, values, ctx.repo, reason), isNew: true };
}

interface Transfer {
  companyId: string;
  /** The institution. */
  counterparty: string;
  linkedTable: string;
  /** What the list of those left out calls the entry, and its record. */
  labelOf(entry: CashEntry): string;
  sameRecord: string;
  /** Writes the item into the record. */
  link(paymentId: string, cashflowItemId: string, reason: string): void;
}

/** Puts the expected payments of a file into the cash plan, each once, and tells why others stay out. */
export function transferToPlan(
  ctx: HandlerContext,
  plan: CashPlan,
  { companyId, counterparty, linkedTable, labelOf, sameRecord, link }: Transfer,
): { created: number; skipped: string[] } {
  const skipped = plan.skipped.map(({ reason }) => reason);
  let created = 0;
  for (const entry of plan.entries) {
    const { paymentId, ...money } = entry;
    if (isMonthClosed(ctx.db, companyId, money.dueOn)) {
      skipped.push(`${labelOf(entry)}: Beklenen tarihin ayı kapalı; nakit planına alınmadı.`);
      continue;
    }
    const { item, isNew } = planMoney(
      ctx,
      money,
      { companyId, counterparty, linkedTable, linkedId: paymentId },
      `${counterparty} destek ödemesi nakit planına aktarıldı`,
    );
    link(paymentId, item.id, isNew ? 'Nakit planına bağlandı' : 'Mevcut nakit kalemine yeniden bağlandı');
    if (isNew) created++;
    else
      skipped.push(`${labelOf(entry)}: Aynı ${sameRecord} bağlı nakit kalemi zaten vardı; yenisi açılmadı.`);
  }
  return { created, skipped };
}

const isMoney = (standing: Standing): standing is PlannedMoney =>
  typeof standing === 'object' && 'dueOn' in standing;

const differs = (a: PlannedMoney, b: PlannedMoney) =>
  a.kind !== b.kind ||
  a.dueOn !== b.dueOn ||
  a.amountMinor !== b.amountMinor ||
  a.probability !== b.probability ||
  a.title !== b.title;

const FOLLOWED = 'bağlı ';

/** Whether the item has its status from a payment, not from somebody in the cash plan. */
const wasSettledHere = (ctx: HandlerContext, itemId: string): boolean =>
  listRecordHistory(ctx.db, 'cashflow_items', itemId)
    .find(({ action }) => action === 'status')
    ?.reason?.startsWith(FOLLOWED) ?? false;

/** Keeps the item in step with its payment. What somebody settled in the cash plan itself stays as it is. */
export function followPayment(
  ctx: HandlerContext,
  itemId: string | null,
  before: Standing | null,
  after: Standing,
  what = 'destek',
): void {
  const item = itemId ? findById(ctx, cashflowItems, itemId) : undefined;
  if (!item) return;
  const { id, version } = item;
  const isWaiting = item.status === 'bekliyor';
  const wasSettled =
    before !== null && !isMoney(before) && item.status === statusOf(before) && wasSettledHere(ctx, id);
  if (isMoney(after)) {
    const isCorrected = isWaiting && before !== null && isMoney(before) && differs(before, after);
    if (wasSettled || isCorrected) {
      const days = wasSettled && item.settledOn ? [item.settledOn] : [item.dueDate, after.dueOn];
      for (const date of days) ctx.assertMonthOpen(item.companyId, date);
      saveWithHistory(
        cashflowItems,
        { id, version, ...fieldsOf(after), status: 'bekliyor', settledOn: null },
        ctx.repo,
        `${FOLLOWED}${what} ödemesi ${wasSettled ? 'yeniden bekleniyor' : 'düzeltildi'}`,
      );
    }
  } else if (typeof after === 'string') {
    const isUndone = after === 'hic-olmadi' && wasSettled && item.status === 'gerceklesti';
    if (isUndone && item.settledOn) ctx.assertMonthOpen(item.companyId, item.settledOn);
    if (isWaiting || isUndone)
      saveWithHistory(
        cashflowItems,
        { id, version, status: statusOf(after), settledOn: null },
        ctx.repo,
        `${FOLLOWED}${what} ödemesi iptal edildi`,
        { action: 'status' },
      );
  } else {
    const { paidOn: settledOn, amountMinor } = after;
    const moved = { settledOn, amountMinor: amountMinor ?? item.amountMinor };
    const isCorrected =
      wasSettled &&
      (item.status === 'iptal' ||
        moved.settledOn !== item.settledOn ||
        moved.amountMinor !== item.amountMinor);
    if (!isWaiting && !isCorrected) return;
    if (isCorrected)
      for (const date of [item.settledOn, settledOn]) if (date) ctx.assertMonthOpen(item.companyId, date);
    saveWithHistory(
      cashflowItems,
      { id, version, ...moved, status: 'gerceklesti' },
      ctx.repo,
      `${FOLLOWED}${what} ödemesi gerçekleşti`,
      { action: 'status' },
    );
  }
}
