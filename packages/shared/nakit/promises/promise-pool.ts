// How customers' promises join the expected collections without an amount being counted twice.

import { isPastDue } from '../../banka/kredi/product.ts';
import { payDayOf } from '../../dates/due-day.ts';
import type { Issue } from '../../money/issue.ts';
import { src } from '../../money/source-ref.ts';
import type { PromiseStage } from '../../musteri/promises.ts';
import type { EngineCashflowItem, EnginePromise } from '../records/engine-records.ts';
import { isOpenCashflowItem } from '../records/statuses.ts';

export const isPromiseItem = ({ linkedTable }: { linkedTable: string | null }): boolean =>
  linkedTable === 'collection_promises';

const STILL_PROMISED: Readonly<Record<PromiseStage, boolean>> = {
  bekliyor: true,
  ertelendi: true,
  tahsil_edildi: false,
  tutulmadi: false,
};
export const isOpenPromise = ({ stage }: { stage: PromiseStage }): boolean => STILL_PROMISED[stage];

/** How the codes of what is wrong with promises begin; their sentences name the customer. */
export const PROMISE_ISSUES = 'tahsilat_sozu_';

export type PromiseLinkState = 'bagsiz' | 'kalem_kapali' | 'cek_kalemi' | 'gecerli';

export function promiseLinkState(
  { linkedCashflowItemId }: Pick<EnginePromise, 'linkedCashflowItemId'>,
  itemsById: ReadonlyMap<string, EngineCashflowItem>,
): PromiseLinkState {
  if (!linkedCashflowItemId) return 'bagsiz';
  const item = itemsById.get(linkedCashflowItemId);
  if (item?.kind !== 'tahsilat' || !isOpenCashflowItem(item)) return 'kalem_kapali';
  return item.linkedTable === 'cheques' ? 'cek_kalemi' : 'gecerli';
}

export interface PromiseMerge {
  /** The items less what promises take off them, then the open promises. */
  items: EngineCashflowItem[];
  /** What an item's closed promises collected, by the item's id. */
  collectedByItem: Map<string, bigint>;
  /** The open promises that take their amount off an item. */
  reducingPromiseIds: Set<string>;
  issues: Issue[];
}

const LEFT_OUT = {
  kalem_kapali:
    'bağlı olduğu beklenen tahsilat kalemi kapandığı için plana alınmadı. Sözün durumunu Tahsilat planı ekranında işleyin.',
  cek_kalemi: 'bir çekten doğan kaleme bağlı olduğu için plana alınmadı; çekin kendisi planda yer alır.',
} as const;

export const promiseItemId = (promiseId: string): string => `soz:${promiseId}`;

const poolItemOf = (promise: EnginePromise, linked: EngineCashflowItem | undefined): EngineCashflowItem => ({
  id: promiseItemId(promise.id),
  companyId: promise.companyId,
  kind: 'tahsilat',
  source: 'manuel',
  title: promise.receivableRef ? `Tahsilat sözü (${promise.receivableRef})` : 'Tahsilat sözü',
  counterparty: promise.counterparty,
  comparedAs: promise.comparedAs,
  dueDate: promise.promisedDate,
  payDay: payDayOf(promise.promisedDate),
  amountMinor: promise.amountMinor,
  currency: promise.currency,
  // A word alone is no certain money; a promise for a known item is as sure as that item.
  probability: linked?.probability ?? 'olasi',
  status: 'bekliyor',
  settledOn: null,
  linkedTable: 'collection_promises',
  linkedId: promise.id,
  updatedAt: promise.updatedAt,
  promiseLinkedItemId: promise.linkedCashflowItemId,
});

/** What the collected promises took off each item, by its id: that money came before the item's. */
export function collectedByItem(promises: readonly EnginePromise[]): Map<string, bigint> {
  const collected = new Map<string, bigint>();
  for (const { stage, linkedCashflowItemId: id, collectedMinor, amountMinor, paidWithItem } of promises)
    if (id && stage === 'tahsil_edildi' && !paidWithItem)
      collected.set(id, (collected.get(id) ?? 0n) + (collectedMinor ?? amountMinor));
  return collected;
}

/**
 * Takes the promises that aren't archived. A broken one reduces nothing, nor does one whose day has passed: its item is
 * expected again.
 */
export function mergePromises(
  items: readonly EngineCashflowItem[],
  promises: readonly EnginePromise[],
  asOf: string,
): PromiseMerge {
  const itemsById = new Map(items.map((item) => [item.id, item]));
  const merge: PromiseMerge = {
    items: [],
    collectedByItem: collectedByItem(promises),
    reducingPromiseIds: new Set(),
    issues: [],
  };
  const promisedByItem = new Map<string, bigint>();
  const promised: EngineCashflowItem[] = [];

  for (const promise of promises) {
    const linked = itemsById.get(promise.linkedCashflowItemId ?? '');
    if (!isOpenPromise(promise)) continue;
    const state = promiseLinkState(promise, itemsById);
    if (state === 'kalem_kapali' || state === 'cek_kalemi') {
      merge.issues.push({
        code: `${PROMISE_ISSUES}${state}`,
        severity: 'uyari',
        subjectId: promise.id,
        companyId: promise.companyId,
        message: `${promise.counterparty} için girilen tahsilat sözü, ${LEFT_OUT[state]}`,
        sources: [
          src('kayit', promise.id, `Tahsilat sözü · ${promise.counterparty}`, {
            table: 'collection_promises',
          }),
        ],
      });
      continue;
    }
    if (linked && !isPastDue(promise.promisedDate, asOf)) {
      promisedByItem.set(linked.id, (promisedByItem.get(linked.id) ?? 0n) + promise.amountMinor);
      merge.reducingPromiseIds.add(promise.id);
    }
    promised.push(poolItemOf(promise, linked));
  }

  const remainders = items.flatMap((item) => {
    const taken = (promisedByItem.get(item.id) ?? 0n) + (merge.collectedByItem.get(item.id) ?? 0n);
    if (taken === 0n) return item;
    return taken < item.amountMinor ? { ...item, amountMinor: item.amountMinor - taken } : [];
  });
  return { ...merge, items: [...remainders, ...promised] };
}
