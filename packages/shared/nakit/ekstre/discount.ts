// A bank or a factoring company gives less for a customer's cheque or note before its day.
import { foldText, serialKey } from '../../text/folding.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { LiraMovement } from '../daily/paid-in-lira.ts';
import { chequeMoney } from '../records/cheques.ts';
import type { EngineCashflowItem, EngineCheque } from '../records/engine-records.ts';
import { broughtTogether } from './brought-together.ts';
import { LEAST_DISCOUNTED_SHARE, STATEMENT_MAX_TOLERANCE_DAYS } from './limits.ts';

/** Whether so much may have come for a paper of this amount. */
export const isDiscountOf = (cameMinor: number, paperMinor: number): boolean =>
  cameMinor < paperMinor && cameMinor >= paperMinor * LEAST_DISCOUNTED_SHARE.value;

export const NAMES_DISCOUNT = /\b(iskonto|kirdir|kirim|fa[ck]toring)/;

/** Passed on, mostly to a supplier, but maybe to a factoring company, which pays for it. */
const isEndorsed = ({ status }: Pick<EngineCheque, 'status'>) => status === 'ciro_edildi';

/** An invoice that was collected before its day may have been sold, too. */
const asPaper = ({ counterparty: _, ...item }: EngineCashflowItem) => ({
  ...item,
  direction: item.kind === 'tahsilat' ? ('alinan' as const) : ('yazilan' as const),
  chequeNo: '',
  status: item.status === 'gerceklesti' ? ('tahsil_edildi' as const) : ('portfoy' as const),
});

/**
 * The movements that brought the money of papers and invoices collected before their day, where nobody has matched them. A
 * bank takes several papers at once and pays them in one sum, which can be matched with one of them alone.
 */
export function discountedByBank(
  papers: readonly EngineCheque[],
  known: ReadonlyMap<string, BankMovement>,
  from: string,
  lira: () => readonly LiraMovement[],
  items: readonly EngineCashflowItem[] = [],
): Map<string, BankMovement> {
  const early = [...papers, ...items.map(asPaper)].filter(
    ({ direction, currency, settledOn, dueDate, ...paper }) =>
      direction === 'alinan' &&
      currency === 'TRY' &&
      (chequeMoney(paper) === 'moved' || isEndorsed(paper)) &&
      settledOn !== null &&
      settledOn >= from &&
      settledOn < dueDate,
  );
  const lines = early.some(({ id }) => !known.has(id))
    ? lira().filter(({ amountMinor, text }) => amountMinor > 0 && NAMES_DISCOUNT.test(foldText(text)))
    : [];
  // What came whole wasn't sold.
  const whole = new Set(lines.length ? lira().map(({ amountMinor }) => BigInt(amountMinor)) : []);
  const numbers = new Set(papers.map(({ chequeNo }) => serialKey(chequeNo)));
  const isItem = ({ chequeNo }: (typeof early)[number]) => !chequeNo;
  const papersBy = Map.groupBy(
    early.filter((paper) => !isItem(paper) || !whole.has(paper.amountMinor)),
    (paper) => isEndorsed(paper) || isItem(paper),
  );
  const brought = broughtTogether(
    { collected: papersBy.get(false) ?? [], maybe: papersBy.get(true) },
    known,
    lines,
    ({ amountMinor }, sumMinor) => isDiscountOf(amountMinor, sumMinor),
    {
      latestDays: STATEMENT_MAX_TOLERANCE_DAYS.value,
      isAnothers({ text }, { chequeNo }) {
        const named = foldText(text)
          .split(' ')
          .map(serialKey)
          .filter((word) => numbers.has(word));
        return named.length > 0 && !named.includes(serialKey(chequeNo));
      },
    },
  );
  // Customers pay before their day, too.
  for (const { id } of items) {
    const movement = brought.get(id);
    if (movement) brought.set(id, { ...movement, isLikely: true });
  }
  return brought;
}
