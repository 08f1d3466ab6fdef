// Wages leave an account by person or in parts, and a plan rarely knows their sum to the kuruş: no single movement has the
// amount of the payment that was planned for them.
import { payDayOf } from '../../dates/due-day.ts';
import { addDays } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import { sumMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import {
  NEAR_ESTIMATE,
  ROUND_MINOR,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from '../ekstre/limits.ts';
import { namesIn } from '../ekstre/matching/named-party.ts';
import { keywordRule } from '../flow-class-keywords.ts';
import type { EngineCashflowItem } from '../records/engine-records.ts';
import { isOpenCashflowItem } from '../records/statuses.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import type { LiraMovement } from './paid-in-lira.ts';
import { isBatch } from './paid-together.ts';

const LATEST_DAYS = defined(
  20,
  '4857 md. 34: ödeme gününden itibaren yirmi gün içinde ücreti ödenmeyen işçi çalışmaktan kaçınabilir.',
  '2003-06-10',
);
/** Of what was planned: half of the wages may come later, and overtime on top. */
const PAID_SHARE = defined(
  { least: 0.4, most: 1.5 },
  'Ücretler iki parçada ödenebilir, planlanan tutar tahmindir; programın kendi ölçütüdür.',
  '2026-01-01',
);

const WAGE_MONTH_DAYS = defined(
  30,
  '4857 md. 32: ücret en geç ayda bir ödenir; avansı o ay içinde verilir.',
  '2003-06-10',
);
/** One worker's advance changes little of what was planned for all. */
const LEAST_ADVANCE = defined(
  0.1,
  'Planlanan ücretlerin onda birinden küçük avans tahmini değiştirmez; programın kendi ölçütüdür.',
  '2026-01-01',
);

/** "Ücretler" and "ücret ödemesi" alone are wages, "nakliye ücretleri" are fees. */
const BARE_WAGES = /(?:^(?:haftalik )?| ve )ucretler\b|^ucret(?: odeme\w*)?$/;

export function namesWages(text: string, party: string | null = null): boolean {
  const rule = keywordRule(-1, text, party);
  return rule ? rule.flowClass === 'PERSONEL' : !party && BARE_WAGES.test(foldText(text));
}

const BONUS = /ikramiye|\bprim|tazminat|kidem|\bizin/;
const OTHER_DAYS = /avans|hafta|yevmiye/;
const isBesideSalary = (text: string): boolean =>
  [BONUS, OTHER_DAYS].some((words) => words.test(foldText(text)));
/** “Maaş” and “bordro” are paid by the month. */
const isSalary = (text: string): boolean => /\b(?:maas|bordro)/.test(foldText(text));
const isRound = (minor: number): boolean => minor % ROUND_MINOR.value === 0;
/** A first name alone is many people's. */
const LEAST_NAMES = 2;
/** Those of a branch or a plant bear its name, as its rent and its suppliers do. */
const FOR_MANY = /\b(?:personel|calisan|isci|bordro)|\b(?:maas|ucret|ikramiye|tazminat|prim)l[ae]r/;
/** How a bank's text is read that tells nothing but whom it pays. */
const OF_ANYBODY: readonly unknown[] = [undefined, 'TEDARIKCI_ODEME'];

const ADVANCE = /\bavans/;
/** What is advanced for errands and travels is no part of the wages. */
const FOR_ERRANDS = /\b(?:is|yol|(?:gorev|masraf|harcama|seyahat|konaklama|harcirah)\w*) avans/;

export const isAdvance = ({ text }: Pick<LiraMovement, 'text'>): boolean => {
  const folded = foldText(text);
  return ADVANCE.test(folded) && !FOR_ERRANDS.test(folded);
};
export const isWageAdvance = (movement: Pick<LiraMovement, 'text'>): boolean =>
  isAdvance(movement) && namesWages(movement.text);

/** “Avanslar” or “Ocak avansları” are planned for several people at once. */
export const plansAdvances = ({
  title,
  counterparty,
}: Pick<EngineCashflowItem, 'title' | 'counterparty'>): boolean =>
  !counterparty &&
  isAdvance({ text: title }) &&
  /^(?:\p{L}+ )?avans\p{L}*(?: odeme\p{L}*)?$/u.test(foldText(title));

/** No part of these wages was advanced before. */
export const firstAdvanceDay = ({ dueDate }: Pick<EngineCashflowItem, 'dueDate'>): string =>
  addDays(payDayOf(dueDate), -WAGE_MONTH_DAYS.value);

const paidBy = (some: readonly LiraMovement[]): number =>
  some.reduce((sum, { amountMinor }) => sum - amountMinor, 0);

/** Each item's amount of the movements that paid them all: one that paid two of them is divided. The first takes the rest. */
function sharedOut(
  first: EngineCashflowItem,
  others: readonly EngineCashflowItem[],
  movements: readonly LiraMovement[],
): [EngineCashflowItem, LiraMovement[]][] {
  let end = paidBy(movements);
  return [...others, first].map((item) => {
    const to = end;
    end = item === first ? 0 : end - Number(item.amountMinor);
    const own = movements.flatMap((movement, at) => {
      const before = paidBy(movements.slice(0, at));
      const part = Math.min(to, before - movement.amountMinor) - Math.max(end, before);
      return part > 0 ? { ...movement, amountMinor: -part } : [];
    });
    return [item, own];
  });
}

const amountsOf = (movements: readonly LiraMovement[]) =>
  movements.map((movement) => ({ movement, amountMinor: BigInt(-movement.amountMinor) }));

export interface PaidWages {
  item: EngineCashflowItem;
  movements: readonly [LiraMovement, ...LiraMovement[]];
}

/**
 * Payments of wages, and the movements without a record that seem to have paid them: first of those that were settled by
 * hand. `isMatched` are the records for which a movement stands, `known` all that are planned beside them.
 */
export function paidWages(
  items: readonly EngineCashflowItem[],
  movements: () => readonly LiraMovement[],
  isMatched: (id: string) => boolean,
  known = items,
): PaidWages[] {
  const unmatched = items.filter(
    ({ id, kind, currency }) => kind === 'odeme' && currency === 'TRY' && !isMatched(id),
  );
  const planned = unmatched.filter(({ title, counterparty }) => namesWages(title, counterparty));
  const advances = unmatched.filter(plansAdvances);
  if (!planned.length && !advances.length) return [];
  const paidOut = movements().filter(({ amountMinor }) => amountMinor < 0);
  const left = new Set(paidOut.filter(({ text }) => namesWages(text)));
  const tolerance = STATEMENT_MATCH_TOLERANCE_DAYS.value;

  /** Whom a movement pays that names nothing but a person: a leaver's pay often does. */
  const ofPerson = new Map(
    paidOut
      .filter(
        (movement) =>
          !left.has(movement) && OF_ANYBODY.includes(keywordRule(-1, movement.text, null)?.flowClass),
      )
      .map((movement) => {
        const said = [...new Set(namesIn(movement.text))];
        const own = planned.filter(({ companyId, title, counterparty }) => {
          if (FOR_MANY.test(foldText(title))) return false;
          const names = companyId === movement.companyId ? namesIn(`${title} ${counterparty ?? ''}`) : [];
          return said.filter((name) => names.includes(name)).length >= LEAST_NAMES;
        });
        return [movement, own] as const;
      })
      .filter(([, own]) => own.length > 0),
  );
  for (const movement of ofPerson.keys()) left.add(movement);
  const mayPay = (movement: LiraMovement, item: EngineCashflowItem): boolean =>
    movement.companyId === item.companyId && (ofPerson.get(movement)?.includes(item) ?? true);

  function nearOf(item: EngineCashflowItem, among: Iterable<LiraMovement> = left): LiraMovement[] {
    const due = payDayOf(item.dueDate);
    const [first = due, last = due] = [due, item.settledOn ?? due].sort();
    const from = addDays(first, -tolerance);
    const to = addDays(last, item.settledOn ? tolerance : LATEST_DAYS.value);
    return [...among].filter(
      (movement) => mayPay(movement, item) && movement.txDate >= from && movement.txDate <= to,
    );
  }

  const others = items.filter((item) => item.kind === 'odeme' && !planned.includes(item));

  const advanceDaysOf = (item: EngineCashflowItem) => {
    const due = payDayOf(item.dueDate);
    return { due, from: firstAdvanceDay(item), to: addDays(due, -tolerance) };
  };

  // An order that names nobody pays wages where it is just what was planned, or what an advance has left of it.
  for (const item of planned) {
    const sums = [[], advancesOf(item)].map((before) => Number(item.amountMinor) - paidBy(before));
    for (const movement of paidOut)
      if (
        movement.companyId === item.companyId &&
        isBatch(movement) &&
        !isRound(movement.amountMinor) &&
        sums.includes(-movement.amountMinor) &&
        !others.some(({ amountMinor }) => amountMinor === BigInt(-movement.amountMinor))
      )
        left.add(movement);
  }

  /** Advances are those of the month's wages, not of a bonus or a leaver's severance that is due in the same days. */
  const isOfLargerWages = (
    { companyId, amountMinor }: EngineCashflowItem,
    { txDate }: LiraMovement,
  ): boolean =>
    known.some((one) => {
      if (one.kind !== 'odeme' || one.currency !== 'TRY' || one.companyId !== companyId) return false;
      const { from, to } = advanceDaysOf(one);
      const isLarger = one.amountMinor > amountMinor && txDate > from && txDate < to;
      return isLarger && namesWages(one.title, one.counterparty);
    });

  /**
   * Salaries that left days before they were due, as before a holiday or the end of a year, perhaps less what was advanced.
   * Until then the month before may still have been paid, as that which is left in `taken` without a payment, and who pays
   * by the week has paid the last one.
   */
  function paidEarly(
    item: EngineCashflowItem,
    advances: readonly LiraMovement[],
    taken: ReadonlyMap<EngineCashflowItem, readonly LiraMovement[]>,
  ): LiraMovement[] {
    if (isBesideSalary(item.title) || !advances.every(isAdvance) || nearOf(item).length) return [];
    const due = payDayOf(item.dueDate);
    const amount = Number(item.amountMinor);
    const isOtherTime = (day: string, other: string) =>
      (other < addDays(day, -tolerance) && other > addDays(day, -LATEST_DAYS.value)) ||
      (other > addDays(day, tolerance) && other < addDays(day, LATEST_DAYS.value));
    const isMuch = (minor: number) => minor >= amount * PAID_SHARE.value.least;
    const isLate = (one: EngineCashflowItem) =>
      one.dueDate < item.dueDate && isOpenCashflowItem(one) && taken.get(one)?.length === 0;
    const isOften = known.some(
      (one) =>
        one.companyId === item.companyId &&
        one.kind === 'odeme' &&
        namesWages(one.title, one.counterparty) &&
        isMuch(Number(one.amountMinor)) &&
        (isOtherTime(due, payDayOf(one.dueDate)) || isLate(one)),
    );
    if (isOften) return [];
    const isJust = (paid: readonly LiraMovement[]) =>
      BigInt(paidBy(paid)) === item.amountMinor && !isRound(amount);
    const offBy = (paid: readonly LiraMovement[]) => Math.abs(paidBy(paid) / amount - 1);
    const early = [...left]
      .filter((one) => mayPay(one, item) && one.txDate < due && !isBesideSalary(one.text))
      .map((one) => {
        const withAdvances = [...advances, one];
        return { one, paid: offBy(withAdvances) < offBy([one]) ? withAdvances : [one] };
      })
      .filter(({ one, paid }) =>
        isJust(paid)
          ? one.txDate >= addDays(due, -STATEMENT_MAX_TOLERANCE_DAYS.value)
          : one.txDate > addDays(firstAdvanceDay(item), LATEST_DAYS.value) &&
            isSalary(`${item.title} ${one.text}`) &&
            offBy(paid) <= NEAR_ESTIMATE.value,
      );
    const [only] = early;
    if (!only || early.length > 1) return [];
    // Who pays by the fortnight has paid as much before.
    const last = isJust(only.paid) ? addDays(only.one.txDate, -STATEMENT_MAX_TOLERANCE_DAYS.value) : '';
    const isPaidOften = paidOut.some(
      (one) =>
        one.companyId === item.companyId &&
        isOtherTime(only.one.txDate, one.txDate) &&
        one.txDate >= last &&
        namesWages(one.text) &&
        !isAdvance(one) &&
        isMuch(-one.amountMinor),
    );
    return isPaidOften ? [] : only.paid;
  }

  /** Wages of weeks are paid between an advance and later ones: it was one of those that came next. */
  function isOfEarlierWages(item: EngineCashflowItem, advance: LiraMovement): boolean {
    const last = addDays(firstAdvanceDay(item), LATEST_DAYS.value);
    return [...left].some(
      (one) =>
        one.companyId === item.companyId &&
        one.txDate > advance.txDate &&
        one.txDate <= last &&
        !isAdvance(one) &&
        -one.amountMinor >= Number(item.amountMinor) * PAID_SHARE.value.least,
    );
  }

  /** What was paid of a month's wages before they were due, where no record of its own stands for it. */
  function advancesOf(item: EngineCashflowItem): LiraMovement[] {
    // Nothing of a bonus or a severance is advanced with the month's wages.
    if (BONUS.test(foldText(item.title)) && !isSalary(item.title)) return [];
    const { due, from, to } = advanceDaysOf(item);
    // "Avans" may stand for those of all, who were paid one by one.
    const isPlannedApart = others.some(
      ({ companyId, title, counterparty, dueDate }) =>
        companyId === item.companyId &&
        !counterparty &&
        ADVANCE.test(foldText(title)) &&
        dueDate > from &&
        dueDate < due,
    );
    if (isPlannedApart) return [];
    return [...left].filter(
      (movement) =>
        movement.companyId === item.companyId &&
        movement.txDate > from &&
        movement.txDate < to &&
        isWageAdvance(movement) &&
        !others.some(({ amountMinor }) => amountMinor === BigInt(-movement.amountMinor)),
    );
  }

  /** `own` is the payment that comes near the estimate: a worker may have been paid apart from it. */
  function paidWhenDue(item: EngineCashflowItem, own: readonly LiraMovement[]): readonly LiraMovement[] {
    const amount = Number(item.amountMinor);
    const isTooMuch = (some: readonly LiraMovement[]) => paidBy(some) > amount * PAID_SHARE.value.most;
    const untilNoted = nearOf(item).filter(({ text }) => !own.length || !isBesideSalary(text));
    // What is noted weeks later stands between those of its month and the next ones.
    const lastDay = addDays(payDayOf(item.dueDate), LATEST_DAYS.value);
    const near = isTooMuch(untilNoted) ? untilNoted.filter(({ txDate }) => txDate <= lastDay) : untilNoted;
    if (!own.length && (paidBy(near) < amount * PAID_SHARE.value.least || isTooMuch(near))) return [];
    const inOrder = [...own, ...near.toSorted((a, b) => a.txDate.localeCompare(b.txDate))];
    const paid = inOrder.filter((_, at) => paidBy(inOrder.slice(0, at)) < amount);
    return own.length && paidBy(paid) > amount * (1 + NEAR_ESTIMATE.value) ? own : paid;
  }

  function take(item: EngineCashflowItem, own: readonly LiraMovement[] = []): readonly LiraMovement[] {
    const whenDue = paidWhenDue(item, own);
    const advances = advancesOf(item).filter(
      (one) =>
        !whenDue.includes(one) &&
        (whenDue.length > 0 || !(isOfLargerWages(item, one) || isOfEarlierWages(item, one))),
    );
    const amount = Number(item.amountMinor);
    const lacking = amount - paidBy(whenDue);
    const advanced = paidBy(advances);
    // Some plan only what is left to pay after the advance.
    const isPart = advanced >= amount * LEAST_ADVANCE.value && Math.abs(lacking - advanced) < lacking;
    const taken = isPart ? [...advances, ...whenDue] : whenDue;
    for (const movement of taken) left.delete(movement);
    return taken;
  }

  // The largest first: a leaver's pay takes what the month's wages leave. Of weekly wages the last: a late one takes later payments.
  const inOrder = planned.toSorted(
    (a, b) =>
      Number(isOpenCashflowItem(a)) - Number(isOpenCashflowItem(b)) ||
      Number(b.amountMinor - a.amountMinor) ||
      b.dueDate.localeCompare(a.dueDate),
  );
  // Advances that add up to those that were planned are these, whether or not the bank says that they were wages.
  const advanced = new Set(paidOut.filter(isAdvance));
  const inParts = new Map(
    advances.flatMap((item) => {
      const sums = amountsOf(nearOf(item, advanced));
      const own = fewestThatAddUp(sums, item.amountMinor).map(({ movement }) => movement);
      if (own.length < 2) return [];
      for (const movement of own) for (const some of [left, advanced]) some.delete(movement);
      return [[item, own] as const];
    }),
  );
  // What is just one's amount belongs to no other, nor what makes that of wages which were settled, as from two banks.
  const whole = new Map([
    ...inParts,
    ...inOrder.flatMap((item) => {
      if (inParts.has(item)) return [];
      const sums = amountsOf(nearOf(item));
      const own = isOpenCashflowItem(item)
        ? sums.filter(({ amountMinor }) => amountMinor === item.amountMinor).slice(0, 1)
        : fewestThatAddUp(sums, item.amountMinor);
      for (const { movement } of own) left.delete(movement);
      return own.length ? [[item, own.map(({ movement }) => movement)] as const] : [];
    }),
  ]);

  /** What left until each of its first days, with the others that were planned apart and may have been paid with it. */
  function untilItsDays(item: EngineCashflowItem) {
    const near = nearOf(item).toSorted((a, b) => a.txDate.localeCompare(b.txDate));
    const lastDay = near[0] && addDays(near[0].txDate, tolerance);
    const days = new Set(near.map(({ txDate }) => txDate).filter((day) => day <= (lastDay ?? '')));
    return [...days].map((day) => {
      const own = near.filter(({ txDate }) => txDate <= day);
      const others = inOrder.filter((one) => {
        const itsNear = new Set(one === item || whole.has(one) ? [] : nearOf(one));
        return own.every((movement) => itsNear.has(movement));
      });
      return { own, others, moreMinor: BigInt(paidBy(own)) - item.amountMinor };
    });
  }

  function addingUpWith(item: EngineCashflowItem): [EngineCashflowItem, LiraMovement[]][] {
    for (const { own, others, moreMinor } of untilItsDays(item)) {
      // The order may leave out what was advanced.
      const advances = advancesOf(item).filter((one) => !own.includes(one));
      for (const before of [[], advances]) {
        const paidToo = fewestThatAddUp(others, moreMinor + BigInt(paidBy(before)));
        if (paidToo.length) return sharedOut(item, paidToo, [...before, ...own]);
      }
    }
    return [];
  }

  /** What was due with wages that were estimated, and not the week before. */
  const isDueWith =
    (item: EngineCashflowItem) =>
    ({ amountMinor, dueDate }: EngineCashflowItem): boolean =>
      amountMinor <= item.amountMinor &&
      dueDate >= addDays(item.dueDate, -tolerance) &&
      dueDate <= item.dueDate;
  const explains = (due: readonly EngineCashflowItem[], moreMinor: bigint): boolean =>
    due.length > 0 && sumMinor(due.map(({ amountMinor }) => amountMinor)) < 2n * moreMinor;

  /** Each estimate takes the payment of its days that comes nearest to it. */
  function nearest(): [EngineCashflowItem, LiraMovement[]][] {
    const pairs = inOrder
      .filter((item) => !whole.has(item))
      .flatMap((item) => {
        const from = addDays(item.dueDate, -tolerance);
        const to = addDays(payDayOf(item.dueDate), tolerance);
        return nearOf(item).flatMap((movement) => {
          const isLate = movement.txDate < from || movement.txDate > to;
          const isOfDay = movement.txDate === item.settledOn;
          const off = Math.abs(movement.amountMinor / Number(item.amountMinor) + 1);
          return isLate && !isOfDay ? [] : { item, movement, isLate, isSure: isOfDay && !isLate, off };
        });
      })
      .filter(({ off }) => off <= NEAR_ESTIMATE.value)
      // Who pays a month late has paid those of the month before; others only note them when the next are paid.
      .sort(
        (a, b) =>
          Number(b.isSure) - Number(a.isSure) ||
          a.item.dueDate.slice(0, 7).localeCompare(b.item.dueDate.slice(0, 7)) ||
          Number(a.isLate) - Number(b.isLate) ||
          a.off - b.off,
      );
    const paidApart = new Set(pairs.map(({ item }) => item));
    const taken = new Set<EngineCashflowItem | LiraMovement>();
    return pairs.flatMap(({ item, movement }) => {
      if (taken.has(item) || taken.has(movement)) return [];
      const dueToo = inOrder.filter((one) => !whole.has(one) && !paidApart.has(one)).filter(isDueWith(item));
      if (explains(dueToo, BigInt(-movement.amountMinor) - item.amountMinor)) return [];
      taken.add(item).add(movement);
      return [[item, [movement]]];
    });
  }

  function estimatedWith(item: EngineCashflowItem): [EngineCashflowItem, LiraMovement[]][] {
    const paid = untilItsDays(item)
      .map(({ others, ...one }) => ({ ...one, due: others.filter(isDueWith(item)) }))
      .findLast(({ due, moreMinor }) => explains(due, moreMinor));
    return paid ? sharedOut(item, paid.due, paid.own) : [];
  }

  // One order pays the month's wages with a bonus, a leaver's severance or those of another branch.
  function settle(paid: readonly [EngineCashflowItem, LiraMovement[]][]) {
    for (const [one, own] of paid) {
      whole.set(one, own);
      for (const { id } of own) for (const movement of left) if (movement.id === id) left.delete(movement);
    }
  }
  for (const item of inOrder) if (!whole.has(item)) settle(addingUpWith(item));
  const alone = new Map(nearest());
  settle([...alone]);
  for (const item of inOrder) if (!whole.has(item)) settle(estimatedWith(item));
  const taken = new Map(inOrder.filter((item) => !whole.has(item)).map((item) => [item, take(item)]));
  for (const [item, advances] of taken) {
    const early = paidEarly(item, advances, taken);
    if (early.length) settle([[item, early]]);
  }
  return [...new Set([...inParts.keys(), ...inOrder])].flatMap((item) => {
    const own = alone.get(item);
    const [first, ...more] = (own ? take(item, own) : whole.get(item)) ?? taken.get(item) ?? [];
    return first ? [{ item, movements: [first, ...more] }] : [];
  });
}

/** Whether what is planned is what was left to pay a month before, after that month's advance. */
export function isPlannedWithoutAdvance(
  item: EngineCashflowItem,
  movements: readonly LiraMovement[],
): boolean {
  const day = payDayOf(addMonthsClamped(item.dueDate, -1));
  const lastMonth = { ...item, dueDate: day, status: 'gerceklesti' as const, settledOn: day };
  const [from, to] = [
    addDays(day, -WAGE_MONTH_DAYS.value),
    addDays(day, STATEMENT_MATCH_TOLERANCE_DAYS.value),
  ];
  const ofMonth = movements.filter(({ txDate }) => txDate > from && txDate <= to);
  const [paid] = paidWages(
    [lastMonth],
    () => ofMonth,
    () => false,
  );
  return ofMonth.some(isWageAdvance) && paid !== undefined && !paid.movements.some(isWageAdvance);
}
