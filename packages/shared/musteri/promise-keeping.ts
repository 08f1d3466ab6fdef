import { daysBetween } from '../dates/iso-date.ts';
import { D, roundTo } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { figure, missing } from '../money/figure.ts';
import { src } from '../money/source-ref.ts';
import { isOpenPromise } from '../nakit/promises/promise-pool.ts';
import { compareText, valueKey } from '../text/folding.ts';
import type { PromiseStage } from './promises.ts';

const PRACTICE = 'Programın kendi izleme ölçütü; yasal bir sınır değildir.';
/** Covers a weekend and a bank's transfer day. */
export const PROMISE_KEEP_GRACE_DAYS = defined(3, PRACTICE, '2026-01-01');
export const MIN_PROMISES_FOR_RATE = defined(3, PRACTICE, '2026-01-01');

interface KeptPromise {
  id: string;
  stage: PromiseStage;
  amountMinor: number;
  collectedMinor: number | null;
  collectedDate: string | null;
  originalPromisedDate: string;
}

/** Of a collected promise. The grace runs from its first date: postponing doesn't make it kept. */
export function promiseOutcome({
  amountMinor,
  collectedMinor,
  collectedDate,
  originalPromisedDate,
}: KeptPromise): 'tam' | 'gec' | 'kismi' {
  if ((collectedMinor ?? 0) < amountMinor) return 'kismi';
  return (daysBetween(originalPromisedDate, collectedDate ?? '') ?? 0) > PROMISE_KEEP_GRACE_DAYS.value
    ? 'gec'
    : 'tam';
}

export function promiseKeepStats(promises: readonly KeptPromise[]) {
  const closed = promises.filter((promise) => !isOpenPromise(promise));
  const outcomes = closed.map((promise) =>
    promise.stage === 'tutulmadi' ? 'tutulmadi' : promiseOutcome(promise),
  );
  const countOf = (wanted: (typeof outcomes)[number]) =>
    outcomes.filter((outcome) => outcome === wanted).length;
  const sources = closed.map(({ id }) => src('kayit', id, 'Tahsilat sözü', { table: 'collection_promises' }));
  return {
    kapanan: closed.length,
    tutulan: countOf('tam'),
    gecTutulan: countOf('gec'),
    kismen: countOf('kismi'),
    tutulmayan: countOf('tutulmadi'),
    acik: promises.length - closed.length,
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

const groupKey = ({ customerId, counterpartyName }: NamedPromise) =>
  customerId ?? `ad:${valueKey(counterpartyName)}`;

/** The counterparties that have a closed promise, each under its latest name. */
export const cariOranlari = (promises: readonly NamedPromise[]) =>
  [
    ...Map.groupBy(
      promises.filter(({ status }) => status === 'aktif'),
      groupKey,
    ).values(),
  ]
    .map((own) => ({
      musteriId: own.at(-1)?.customerId ?? null,
      unvan: own.at(-1)?.counterpartyName ?? '',
      ...promiseKeepStats(own),
    }))
    .filter(({ kapanan }) => kapanan > 0)
    .sort((a, b) => compareText(a.unvan, b.unvan));
