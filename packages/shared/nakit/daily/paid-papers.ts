// Cheques and notes that still count in the plan, though a bank statement shows other than their amount paid for them.
import { payDayOf } from '../../dates/due-day.ts';
import { addDays } from '../../dates/iso-date.ts';
import { foldText, serialKey } from '../../text/folding.ts';
import { isDiscountOf, NAMES_DISCOUNT } from '../ekstre/discount.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  MOST_RECOURSE_COSTS,
  STATEMENT_MATCH_TOLERANCE_DAYS,
} from '../ekstre/limits.ts';
import { namesAnybody } from '../ekstre/matching/named-party.ts';
import { keywordRule } from '../flow-class-keywords.ts';
import { isOpenCheque, NAMES_PAPER } from '../records/cheques.ts';
import type { EngineCheque } from '../records/engine-records.ts';
import { namerOf } from './debt-names.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';

/** A customer's cheque counts until its day; his notes aren't in the plan. */
export const countedPapers = (papers: readonly EngineCheque[], asOf: string): EngineCheque[] =>
  papers.filter(
    (paper) =>
      isOpenCheque(paper) &&
      (paper.direction === 'yazilan' || (!paper.isNote && payDayOf(paper.dueDate) >= asOf)),
  );

/** "1" may stand for anything, but not beside a word for cheques. */
const namesNumber = (text: string, { chequeNo }: EngineCheque): boolean =>
  NAMES_PAPER.test(text) &&
  text
    .split(' ')
    .map(serialKey)
    .includes(serialKey(foldText(chequeNo)));

/** Who pays late owes interest and costs, too. */
function mayPay(paper: EngineCheque, movement: UnexplainedMovement): boolean {
  const [paid, owed] = [-movement.amountMinor, Number(paper.amountMinor)];
  const text = foldText(movement.text);
  const isExact = paid === owed;
  const isLate = movement.txDate > paper.dueDate;
  return (
    paid >= owed &&
    paid <= owed * (1 + MOST_RECOURSE_COSTS.value) &&
    movement.txDate >= addDays(paper.dueDate, -STATEMENT_MATCH_TOLERANCE_DAYS.value) &&
    (namesNumber(text, paper) ||
      ((isExact || isLate) && namerOf({ ...paper, bankId: null, title: '' })(movement, isExact)) ||
      (isExact && NAMES_PAPER.test(text) && !namesAnybody(movement.text)))
  );
}

/** The movements that seem to have settled open papers, with those that each may be for. */
export function paidPapers(
  papers: readonly EngineCheque[],
  movements: readonly UnexplainedMovement[],
): { papers: readonly [EngineCheque, ...EngineCheque[]]; movement: UnexplainedMovement }[] {
  const left = new Set(papers);
  return movements.flatMap((movement) => {
    const { companyId, currency, txDate, amountMinor, standsAlone } = movement;
    const text = foldText(movement.text);
    if (standsAlone) return [];
    const own = [...left].filter((paper) => paper.companyId === companyId && paper.currency === currency);
    if (amountMinor < 0) {
      const [paid] = own
        .filter((paper) => paper.direction === 'yazilan' && mayPay(paper, movement))
        .sort((a, b) => Number(b.amountMinor - a.amountMinor) || a.dueDate.localeCompare(b.dueDate));
      if (!paid) return [];
      left.delete(paid);
      return { papers: [paid], movement };
    }
    if (!NAMES_DISCOUNT.test(text)) return [];
    const held = own.filter(
      ({ direction, issueDate, dueDate }) =>
        direction === 'alinan' && (issueDate ?? '') <= txDate && dueDate > txDate,
    );
    const numbered = held.filter((paper) => namesNumber(text, paper));
    const alone = held.filter((paper) => isDiscountOf(amountMinor, Number(paper.amountMinor)));
    const [first, ...others] = numbered.length ? numbered : alone.length === 1 ? alone : held;
    const sum = [first, ...others].reduce((all, paper) => all + Number(paper?.amountMinor ?? 0), 0);
    if (!first || sum < amountMinor) return [];
    // Of several it isn't known which were sold.
    if (!others.length || numbered.length) for (const paper of [first, ...others]) left.delete(paper);
    return { papers: [first, ...others], movement };
  });
}

/** The movements that seem to have paid a part of each own paper since it is due: its party, or its number, is named. */
export function partsOfPapers(
  papers: readonly EngineCheque[],
  movements: readonly UnexplainedMovement[],
): { paper: EngineCheque; movements: readonly [UnexplainedMovement, ...UnexplainedMovement[]] }[] {
  const left = new Set(movements.filter(({ standsAlone }) => !standsAlone));
  return papers
    .filter(({ direction }) => direction === 'yazilan')
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate))
    .flatMap((paper) => {
      const isNamed = namerOf({ ...paper, bankId: null, title: '' });
      let rest = Number(paper.amountMinor);
      const [first, ...others] = [...left].filter((movement) => {
        const { companyId, currency, txDate, amountMinor, text } = movement;
        const isPart =
          companyId === paper.companyId &&
          currency === paper.currency &&
          amountMinor < 0 &&
          -amountMinor <= rest &&
          txDate >= paper.dueDate &&
          txDate <= addDays(paper.dueDate, MANUAL_MATCH_WINDOW_DAYS.value) &&
          // A bank names the paper of which it takes its charge, too.
          keywordRule(amountMinor, text, null)?.flowClass !== 'DIGER' &&
          (namesNumber(foldText(text), paper) || isNamed(movement, false));
        if (isPart) rest += amountMinor;
        return isPart;
      });
      if (!first) return [];
      for (const movement of [first, ...others]) left.delete(movement);
      return { paper, movements: [first, ...others] as const };
    });
}
