import { localDateIso } from '#shared/dates/iso-date.ts';
import type { EngineCheque } from '#shared/nakit/records/engine-records.ts';
import { paperTable } from '#shared/nakit/records/sources.ts';
import type { Db } from '../../db/connection.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
import { paidOutSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';

/** The day on which each paper came back from the one it was passed on to, by its id; empty while it is still there. */
function returnedOn(db: Db, papers: readonly EngineCheque[]): ReadonlyMap<string, string> {
  const returned = new Map<string, string>();
  for (const [table, own] of Map.groupBy(papers, paperTable)) {
    const ids = own.map(({ id }) => id);
    for (const { recordId, payloadJson, changedAt } of listHistoryOfTable(db, table, ids)) {
      const { status } = JSON.parse(payloadJson);
      if (status === 'ciro_edildi') returned.set(recordId, '');
      else if (status === 'karsiliksiz' || status === 'protesto') {
        if (returned.get(recordId) === '') returned.set(recordId, localDateIso(new Date(changedAt)));
      } else if (status !== 'arsiv') returned.delete(recordId);
    }
  }
  return returned;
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
 */
export function withHolders(
  db: Db,
  papers: readonly EngineCheque[],
  items: readonly CashflowItemRow[],
): EngineCheque[] {
  const returned = returnedOn(
    db,
    papers.filter(({ direction, status }) => direction === 'alinan' && status === 'karsiliksiz'),
  );
  const owed = papers.filter(({ id }) => returned.get(id));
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
    const day = returned.get(paper.id);
    if (!day) return paper;
    const payment = [...payments].find(
      ({ companyId, currency, amountMinor, isAfter }) =>
        companyId === paper.companyId &&
        currency === paper.currency &&
        BigInt(amountMinor) === paper.amountMinor &&
        isAfter(paper.dueDate, day),
    );
    if (!payment) return { ...paper, owedToHolder: true };
    payments.delete(payment);
    return paper;
  });
}
