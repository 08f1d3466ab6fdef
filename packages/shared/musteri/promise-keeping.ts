/*
 * Measures how well each counterparty keeps its payment promises. Active records are grouped by
 * counterparty, each group's records are chained into words, and every word without an open
 * promise gets one outcome. The counts and the rate are taken from those outcomes, so they count
 * words and not records. Everything is computed from the list passed in, whose order decides which
 * name is the latest.
 */
import { compareKeys } from '../dates/compare-keys.ts';
import { daysBetween } from '../dates/iso-date.ts';
import { D, roundTo } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { figure, missing } from '../money/figure.ts';
import { src } from '../money/source-ref.ts';
import { isOpenPromise } from '../nakit/promises/promise-pool.ts';
import { compareText, valueKey } from '../text/folding.ts';
import { partyKey } from '../text/party-key.ts';
import type { PromisedReceivable, PromiseStage } from './promises.ts';

const PRACTICE = 'Programın kendi izleme ölçütü; yasal bir sınır değildir.';
/** Covers a weekend and a bank's transfer day. */
export const PROMISE_KEEP_GRACE_DAYS = defined(3, PRACTICE, '2026-01-01');
/**
 * Compared with closed words, so a promise that was paid in two chained parts adds one, not two.
 */
export const MIN_PROMISES_FOR_RATE = defined(3, PRACTICE, '2026-01-01');

/**
 * Amounts are in minor units of the record's own currency.
 */
interface KeptPromise {
  id: string;
  stage: PromiseStage;
  currency: string;
  receivableKind: PromisedReceivable;
  receivableRef: string | null;
  linkedCashflowItemId: string | null;
  amountMinor: number;
  collectedMinor: number | null;
  collectedDate: string | null;
  /**
   * Only the first record's date is used to judge a whole word.
   */
  originalPromisedDate: string;
  createdAt: string;
}

/**
 * What a collected promise left unpaid: 1000 promised and 600 collected leaves 400. A null
 * collected amount counts as nothing paid, so the whole amount is left. Other stages leave 0,
 * which keeps a broken promise from being continued by a later one of the same amount.
 */
const restOf = ({ stage, amountMinor, collectedMinor }: KeptPromise): number =>
  stage === 'tahsil_edildi' ? amountMinor - (collectedMinor ?? 0) : 0;

/**
 * Two null item links match, so promises without a link can still form one word.
 */
const sameReceivable = (a: KeptPromise, b: KeptPromise) =>
  a.currency === b.currency &&
  a.receivableKind === b.receivableKind &&
  valueKey(a.receivableRef) === valueKey(b.receivableRef) &&
  a.linkedCashflowItemId === b.linkedCashflowItemId;

/** Whoever pays a part and promises the rest anew has given one word. Each part stays a record of its own. */
function words(promises: readonly KeptPromise[]): KeptPromise[][] {
  const found: KeptPromise[][] = [];
  // A continuation can only join a word that has already begun, so records go in order of
  // creation, with the id settling ties. The sort works on a copy.
  for (const promise of promises.toSorted(
    (a, b) => compareKeys(a.createdAt, b.createdAt) || compareKeys(a.id, b.id),
  )) {
    // Only the last record of a word can be continued, so one remainder is never claimed twice.
    // With 600 of 1000 collected, a later promise of 400 for the same receivable joins; once that
    // is paid in full, another promise of 400 begins a new word. If several words fit, the
    // earliest begun takes it.
    const begun = found.find(([first, ...others]) => {
      const last = others.at(-1) ?? first;
      return last && restOf(last) === promise.amountMinor && sameReceivable(last, promise);
    });
    if (begun) begun.push(promise);
    else found.push([promise]);
  }
  return found;
}

/** The grace runs from the first date of all: postponing doesn't make a promise kept. */
function outcomeOf(word: readonly KeptPromise[]): 'tam' | 'gec' | 'kismi' | 'tutulmadi' {
  const [first] = word;
  const last = word.at(-1);
  // A broken promise that stands alone is tutulmadi; a longer word that ends broken is kismi,
  // because an earlier part was recorded as collected.
  if (!first || !last || (last.stage === 'tutulmadi' && word.length === 1)) return 'tutulmadi';
  if (last.stage === 'tutulmadi' || restOf(last) > 0) return 'kismi';
  // One late part makes the word late. Promised for 1 March, money on 4 March is 3 days and still
  // tam; on 5 March it is gec. Where no day count can be had, 0 is used, so the part isn't late.
  const isLate = word.some(
    ({ collectedDate }) =>
      (daysBetween(first.originalPromisedDate, collectedDate ?? '') ?? 0) > PROMISE_KEEP_GRACE_DAYS.value,
  );
  return isLate ? 'gec' : 'tam';
}

function promiseKeepStats(promises: readonly KeptPromise[]) {
  const all = words(promises);
  // One open promise keeps its whole word out of the outcomes and the rate; it counts under acik
  // instead.
  const closed = all.filter((word) => !word.some(isOpenPromise));
  const outcomes = closed.map(outcomeOf);
  const countOf = (wanted: (typeof outcomes)[number]) =>
    outcomes.filter((outcome) => outcome === wanted).length;
  const sources = closed
    .flat()
    .map(({ id }) => src('kayit', id, 'Tahsilat sözü', { table: 'collection_promises' }));
  // Late and partial words lower the rate: 2 tam among 3 closed gives 0.6667. With nothing closed
  // the rate is missing, which also avoids dividing by zero. The rate is given even below the
  // minimum, and yeterli tells whether there were enough words.
  return {
    kapanan: closed.length,
    tutulan: countOf('tam'),
    gecTutulan: countOf('gec'),
    kismen: countOf('kismi'),
    tutulmayan: countOf('tutulmadi'),
    acik: all.length - closed.length,
    oran: closed.length
      ? figure(roundTo(D(countOf('tam')).dividedBy(closed.length), 4), sources, { unit: 'yuzde' })
      : missing(
          'Henüz sonuçlanmış tahsilat sözü olmadığı için söz tutma oranı hesaplanamadı.',
          [],
          ['Sonuçlanmış tahsilat sözü'],
          'yuzde',
        ),
    yeterli: closed.length >= MIN_PROMISES_FOR_RATE.value,
  };
}

type NamedPromise = KeptPromise & { status: string; customerId: string | null; counterpartyName: string };

/** A name without a file is that of the one customer who bears it. */
function byCounterparty(promises: readonly NamedPromise[]): NamedPromise[][] {
  // The customers behind each name must be known before grouping, because a record without a
  // customer may precede the one that identifies it.
  const customers = new Map<string, Set<string>>();
  for (const { customerId, counterpartyName } of promises) {
    const name = partyKey(counterpartyName);
    if (customerId) customers.set(name, (customers.get(name) ?? new Set()).add(customerId));
  }
  const groupKey = ({ customerId, counterpartyName }: NamedPromise) => {
    const name = partyKey(counterpartyName);
    const [only, another] = customers.get(name) ?? [];
    // With one customer under a name, records without an id join that customer. With two or more
    // the owner is unclear, so they form a group of their own, whose prefix marks the key as a
    // name.
    return customerId ?? (another ? undefined : only) ?? `ad:${name}`;
  };
  // Grouping keeps the input's order, and the name shown is taken from the end of the group, so
  // the list has to come oldest first.
  return [...Map.groupBy(promises, groupKey).values()];
}

/** The counterparties that have a closed promise, each under its latest name. */
export const cariOranlari = (promises: readonly NamedPromise[]) =>
  byCounterparty(promises.filter(({ status }) => status === 'aktif'))
    .map((own) => ({
      musteriId: own.find(({ customerId }) => customerId)?.customerId ?? null,
      unvan: (own.findLast(({ customerId }) => customerId) ?? own.at(-1))?.counterpartyName ?? '',
      ...promiseKeepStats(own),
    }))
    .filter(({ kapanan }) => kapanan > 0)
    .sort((a, b) => compareText(a.unvan, b.unvan));
