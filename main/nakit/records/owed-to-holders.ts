import { localDateIso } from '#shared/dates/iso-date.ts';
import type { EngineCheque } from '#shared/nakit/records/engine-records.ts';
import { paperTable } from '#shared/nakit/records/sources.ts';
import type { Db } from '../../db/connection.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
import { paidOutSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';

interface Passed {
  /** The day on which it came back; empty while it is still there. */
  returned: string;
  /** A bank had paid for it before its day. */
  toBank: boolean;
}

/** The papers that were passed on, by their ids. */
function passedOn(db: Db, papers: readonly EngineCheque[]): ReadonlyMap<string, Passed> {
  const passed = new Map<string, Passed>();
  for (const [table, own] of Map.groupBy(papers, paperTable)) {
    const ids = own.map(({ id }) => id);
    for (const { recordId, payloadJson, changedAt } of listHistoryOfTable(db, table, ids)) {
      const { status, settledOn, statusDate, dueDate } = JSON.parse(payloadJson);
      const before = passed.get(recordId);
      const toBank = status === 'tahsil_edildi' && (settledOn ?? statusDate) < dueDate;
      if (status === 'ciro_edildi' || toBank) passed.set(recordId, { returned: '', toBank });
      else if (status === 'karsiliksiz' || status === 'protesto') {
        if (before?.returned === '') before.returned = localDateIso(new Date(changedAt));
      } else if (status !== 'arsiv') passed.delete(recordId);
    }
  }
  return passed;
}

interface Payment {
  companyId: string;
  currency: string;
  amountMinor: number;
  /** Whether it may be for a cheque that fell due, and came back, on these days. */
  isAfter: (dueDate: string, returned: string) => boolean;
}

/**
 * Marks the received cheques and notes that were passed on and not honoured: the company owes their amounts to the
 * holders. A payment of the same amount that was entered since, or that left a bank account, takes the place of one.
 * A bank that had discounted one takes its money back by itself, so a balance may know of it already.
 */
export function withHolders(
  db: Db,
  papers: readonly EngineCheque[],
  items: readonly CashflowItemRow[],
): EngineCheque[] {
  const passed = passedOn(
    db,
    papers.filter(({ direction, status }) => direction === 'alinan' && status === 'karsiliksiz'),
  );
  const owed = papers.filter(({ id }) => passed.get(id)?.returned);
  const [first] = owed.map(({ dueDate }) => dueDate).sort();
  if (!first) return [...papers];
  const payments = new Set<Payment>([
    ...items
      .filter(({ kind }) => kind === 'odeme')
      .map((item) => ({
        ...item,
        isAfter: (_: string, day: string) => localDateIso(new Date(item.createdAt)) >= day,
      })),
    ...paidOutSince(db, [...new Set(owed.map(({ companyId }) => companyId))], first).map((line) => ({
      ...line,
      amountMinor: -line.amountMinor,
      isAfter: (dueDate: string) => line.txDate >= dueDate,
    })),
  ]);
  return papers.map((paper) => {
    const { returned: day, toBank } = passed.get(paper.id) ?? {};
    if (!day) return paper;
    const payment = [...payments].find(
      ({ companyId, currency, amountMinor, isAfter }) =>
        companyId === paper.companyId &&
        currency === paper.currency &&
        BigInt(amountMinor) === paper.amountMinor &&
        isAfter(paper.dueDate, day),
    );
    if (!payment) return { ...paper, ...(toBank ? { owedToBank: true } : { owedToHolder: true }) };
    payments.delete(payment);
    return paper;
  });
}
