import type { ParsedMizanLine } from './tablolar/lines/parsed-mizan.ts';
import { creditNetOf, linesUnder } from './tablolar/lines/sums.ts';

const upTo = (first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${first + index}`);

/** Costs and progress payments; the advances on 179 are no part of the result. */
const WORK_ACCOUNTS = [...upTo(170, 178), ...upTo(350, 358)];

/** Construction over several years is open in one of these trial balances. */
export const hasLongTermWork = (
  ...trialBalances: readonly (readonly ParsedMizanLine[] | null | undefined)[]
): boolean =>
  trialBalances.some((lines) =>
    linesUnder(lines ?? [], WORK_ACCOUNTS).some((line) => !creditNetOf(line).isZero()),
  );

export const LONG_TERM_WORK_NOTE =
  'Yıllara yaygın inşaat ve onarım işi var: işin hasılatı ve maliyeti, bittiği yılın sonucuna yazılır (GVK md. 42). Satışa, maliyete ya da kâra dayanan oranlar ve M-skoru bu yüzden şirketin gerçek temposunu göstermez.';
