/*
 * Copies a doubt message onto each cash-flow item and cheque whose money may also stand in another
 * record. Three searches deliver issues, which are boiled down to one map from record id to
 * message; both lists are then marked from that map.
 */
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { chequeDuplicates, duplicateIssues, findPossibleDuplicates } from '../promises/promise-duplicates.ts';
import { promiseItemId } from '../promises/promise-pool.ts';
import type { EngineBalance, EngineCashflowItem, EngineCheque } from '../records/engine-records.ts';
import { enteredTwiceIssues } from '../records/entered-twice.ts';
import { type DueInput, duePayments } from './due-payments.ts';
import type { MovedMoney } from './moved-money.ts';

interface Expectations extends DueInput {
  cashflowWithPromises: readonly EngineCashflowItem[];
  cheques: readonly EngineCheque[];
  movedMoney: readonly MovedMoney[];
  balances: readonly EngineBalance[];
  labeler: Labeler;
}

/** The expectations, with a doubt on each whose money another record may hold as well: no sum of them is exact. */
export function withCashDoubts<Data extends Expectations>(
  data: Data,
): Omit<Data, 'cashflowWithPromises' | 'cheques'> & Pick<Expectations, 'cashflowWithPromises' | 'cheques'> {
  const { cashflowWithPromises: items, cheques, asOf } = data;
  // Looks the promise up through the item linked to it; without such an item or a counterparty, a
  // general word for customer stands in.
  const partyOf = (promiseId: string) =>
    items.find(({ linkedId }) => linkedId === promiseId)?.counterparty ?? 'Müşteri';
  // A later entry replaces an earlier one with the same id, so the order of the three searches
  // decides which message a record shows: entered twice wins over cheque duplicates, and those
  // over promise pairs.
  const doubts = new Map(
    [
      // Of a promise and its cheque the cheque is in doubt: not every sum holds cheques.
      ...[
        ...Map.groupBy(findPossibleDuplicates(items, cheques), ({ promiseId }) => promiseId).values(),
      ].flatMap((pairs) =>
        duplicateIssues(pairs, partyOf).flatMap((found) =>
          pairs.map(({ poolKind, poolId, promiseId }) => ({
            ...found,
            subjectId: poolKind === 'cek' ? poolId : promiseItemId(promiseId),
          })),
        ),
      ),
      ...chequeDuplicates(items, cheques, asOf).flatMap(({ cheques: given, issue }) =>
        given.map(({ id }) => ({ ...issue, subjectId: id })),
      ),
      ...enteredTwiceIssues({ ...data, cashflowItems: items, cheques: [], dueItems: duePayments(data) }),
    ].map(({ subjectId, message }) => [subjectId, message]),
  );
  // Only a doubtful row is copied, and a doubt it already had is replaced; the rest stay the same
  // objects.
  const marked = <Row extends { id: string; doubt?: string | undefined }>(row: Row): Row =>
    doubts.has(row.id) ? { ...row, doubt: doubts.get(row.id) } : row;
  return { ...data, cashflowWithPromises: items.map(marked), cheques: cheques.map(marked) };
}
