/*
 * Decides where a single promise stands in the cash plan and compares the promises of a list with
 * those of the plan. The comparison totals both sides by currency and words a message where they
 * differ. Nothing is stored; the caller supplies the dates, the items and both lists.
 */
import { isPastDue } from '../banka/kredi/product.ts';
import { payDayOf } from '../dates/due-day.ts';
import { bigIntToMinor, sumMinor } from '../money/minor.ts';
import { isOpenPromise, promiseLinkState } from '../nakit/promises/promise-pool.ts';
import type { EngineCashflowItem, EnginePromise } from '../nakit/records/engine-records.ts';
import { formatMoneyMinor } from '../text/display.ts';
import type { PromisePlanState } from './promises.ts';

/**
 * The first reason that applies wins: a closed promise is kapali whatever its item or date, and a
 * closed item outranks a past date.
 */
export function promisePlanState(
  promise: Pick<EnginePromise, 'stage' | 'promisedDate' | 'linkedCashflowItemId'>,
  asOf: string,
  planEnd: string,
  itemsById: ReadonlyMap<string, EngineCashflowItem>,
): PromisePlanState {
  if (!isOpenPromise(promise)) return 'kapali';
  const link = promiseLinkState(promise, itemsById);
  if (link === 'kalem_kapali' || link === 'cek_kalemi') return link;
  if (isPastDue(promise.promisedDate, asOf)) return 'gecmis';
  // The pay day, not the promised date, is held against the plan's end. Both are compared as text,
  // and a pay day equal to the end is still planda.
  return payDayOf(promise.promisedDate) > planEnd ? 'ufuk_disi' : 'planda';
}

interface Promised {
  para: string;
  tutarMinor: number;
}

export const promiseTotals = (amounts: readonly Promised[]): Promised[] =>
  Array.from(
    Map.groupBy(amounts, ({ para }) => para),
    ([para, own]) => ({ para, tutarMinor: bigIntToMinor(sumMinor(own.map(({ tutarMinor }) => tutarMinor))) }),
  );

/** One message for each currency in which the list's planned promises and the plan's promise lines differ. */
export function tutarlilikKontrolu(listed: readonly Promised[], planned: readonly Promised[]): string[] {
  // Currencies come from both sides, so one that only a single side holds is checked too: 500 in
  // the list and none in the plan is a difference of 500.
  return [...new Set([...listed, ...planned].map(({ para }) => para))].flatMap((currency) => {
    const totalOf = (amounts: readonly Promised[]) =>
      promiseTotals(amounts).find(({ para }) => para === currency)?.tutarMinor ?? 0;
    const money = (minor: number) => formatMoneyMinor(minor, currency);
    const [inList, inPlan] = [totalOf(listed), totalOf(planned)];
    // Totals are whole minor units, so they are compared exactly, without a tolerance. The empty
    // array vanishes in flatMap.
    return inList === inPlan
      ? []
      : `${currency} için listede plana giren sözlerin toplamı (${money(inList)}) ile 13 haftalık plandaki Tahsilat sözleri toplamı (${money(inPlan)}) farklı; fark ${money(Math.abs(inList - inPlan))}. Neden: söz plana girme kuralı iki yerde farklı uygulanmış olabilir ya da plan eski veriyle hesaplanmış olabilir. Nakit planı ekranını yenileyin; fark sürerse Yönetim > Denetim izi ekranından ilgili kayıtları inceleyin ve ofis yöneticinize bildirin.`;
  });
}
