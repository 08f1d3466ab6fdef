// A bank or a factoring company gives less for a customer's cheque or note before its day.
import { daysBetween } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import { selectionsBySum } from '../daily/fewest-that-add-up.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import { chequeMoney } from '../records/cheques.ts';
import type { EngineCheque } from '../records/engine-records.ts';
import { LEAST_DISCOUNTED_SHARE, STATEMENT_MATCH_TOLERANCE_DAYS } from './limits.ts';

/** Whether so much may have come for a paper of this amount. */
export const isDiscountOf = (cameMinor: number, paperMinor: number): boolean =>
  cameMinor < paperMinor && cameMinor >= paperMinor * LEAST_DISCOUNTED_SHARE.value;

const NAMES_DISCOUNT = /\b(iskonto|kirdir|kirim|fa[ck]toring)/;

interface Movement {
  companyId: string;
  bankId: string;
  bankAccountId: string;
  txDate: string;
  amountMinor: number;
  text: string;
}

/** What one movement brought, and the papers that it brought it for. */
interface Batch {
  companyId: string;
  date: string;
  movement: BankMovement;
  papers: EngineCheque[];
}

const sumOf = (papers: readonly EngineCheque[]) =>
  papers.reduce((sum, { amountMinor }) => sum + amountMinor, 0n);

const mayHaveBrought = (movement: Pick<BankMovement, 'amountMinor'>, papers: readonly EngineCheque[]) =>
  isDiscountOf(Number(movement.amountMinor), Number(sumOf(papers)));

/** Those of the papers whose sum is the least of which so much may have been left. */
function discountedTogether(papers: readonly EngineCheque[], movement: BankMovement): EngineCheque[] {
  const fitting = [...selectionsBySum(papers)].filter(([, some]) => mayHaveBrought(movement, some));
  const [, least = []] = fitting.reduce((a, b) => (b[0] < a[0] ? b : a), fitting[0] ?? [0n, []]);
  return least.length || !mayHaveBrought(movement, papers) ? [...least] : [...papers];
}

/** Each paper's part of what came for all of them. */
function sharesOf({ movement, papers }: Batch): [string, BankMovement][] {
  let [moneyLeft, papersLeft] = [movement.amountMinor, sumOf(papers)];
  return papers.map(({ id, amountMinor: paperMinor }) => {
    const amountMinor = (moneyLeft * paperMinor) / papersLeft;
    moneyLeft -= amountMinor;
    papersLeft -= paperMinor;
    return [id, { ...movement, amountMinor }];
  });
}

/**
 * The movements that brought the money of papers collected before their day, where nobody has matched them. A bank takes
 * several papers at once and pays them in one sum, which can be matched with one of them alone.
 */
export function discountedByBank(
  papers: readonly EngineCheque[],
  known: ReadonlyMap<string, BankMovement>,
  from: string,
  lira: () => readonly Movement[],
): Map<string, BankMovement> {
  const early = papers.filter(
    ({ direction, currency, settledOn, dueDate, ...paper }) =>
      direction === 'alinan' &&
      currency === 'TRY' &&
      chequeMoney(paper) === 'moved' &&
      settledOn !== null &&
      settledOn >= from &&
      settledOn < dueDate,
  );
  const left = new Set(
    early.some(({ id }) => !known.has(id))
      ? lira().filter(({ amountMinor, text }) => amountMinor > 0 && NAMES_DISCOUNT.test(foldText(text)))
      : [],
  );
  const gapOf = ({ settledOn }: EngineCheque, day: string) =>
    Math.abs(daysBetween(settledOn ?? '', day) ?? Infinity);
  const mayBeOf = (paper: EngineCheque, { companyId, date }: Batch, reach: number) =>
    paper.companyId === companyId && gapOf(paper, date) <= reach;
  const batches = early.flatMap((paper): Batch[] => {
    const movement = known.get(paper.id);
    return movement && movement.amountMinor > paper.amountMinor
      ? [{ companyId: paper.companyId, date: movement.date, movement, papers: [paper] }]
      : [];
  });
  let open = early.filter(({ id }) => !known.has(id));
  // A user may have entered some of them on another day than the money came.
  for (const reach of [0, STATEMENT_MATCH_TOLERANCE_DAYS.value])
    for (const line of left) {
      const { companyId, txDate: date, bankId, bankAccountId } = line;
      const amountMinor = BigInt(line.amountMinor);
      const movement = { date, bankId, bankAccountId, amountMinor, applied: false };
      const batch: Batch = { companyId, date, movement, papers: [] };
      batch.papers = discountedTogether(
        open.filter((paper) => mayBeOf(paper, batch, reach)),
        movement,
      );
      if (!batch.papers.length) continue;
      left.delete(line);
      open = open.filter((paper) => !batch.papers.includes(paper));
      batches.push(batch);
    }
  for (const paper of open)
    batches
      .filter((batch) => mayBeOf(paper, batch, STATEMENT_MATCH_TOLERANCE_DAYS.value))
      .sort((a, b) => gapOf(paper, a.date) - gapOf(paper, b.date))
      .find(
        ({ movement, papers: others }) =>
          movement.amountMinor > sumOf(others) || mayHaveBrought(movement, [...others, paper]),
      )
      ?.papers.push(paper);
  return new Map(
    batches.filter(({ movement, papers: brought }) => mayHaveBrought(movement, brought)).flatMap(sharesOf),
  );
}
