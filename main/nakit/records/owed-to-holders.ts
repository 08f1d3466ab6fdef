import { localDateIso } from '#shared/dates/iso-date.ts';
import type { EngineCheque } from '#shared/nakit/records/engine-records.ts';
import { paperTable } from '#shared/nakit/records/sources.ts';
import type { Db } from '../../db/connection.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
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

/**
 * Marks the received cheques and notes that were passed on and not honoured: the company owes their amounts to the
 * holders. A payment of the same amount that was entered since takes the place of one of them.
 */
export function withHolders(
  db: Db,
  papers: readonly EngineCheque[],
  items: readonly CashflowItemRow[],
): EngineCheque[] {
  const bounced = papers.filter(
    ({ direction, status }) => direction === 'alinan' && status === 'karsiliksiz',
  );
  if (!bounced.length) return [...papers];
  const returned = returnedOn(db, bounced);
  const payments = new Set(items.filter(({ kind }) => kind === 'odeme'));
  return papers.map((paper) => {
    const day = returned.get(paper.id);
    if (!day) return paper;
    const payment = [...payments].find(
      ({ companyId, currency, amountMinor, createdAt }) =>
        companyId === paper.companyId &&
        currency === paper.currency &&
        BigInt(amountMinor) === paper.amountMinor &&
        localDateIso(new Date(createdAt)) >= day,
    );
    if (!payment) return { ...paper, owedToHolder: true };
    payments.delete(payment);
    return paper;
  });
}
