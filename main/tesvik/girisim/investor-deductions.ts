/*
 * Calculates the investor's deduction for a company's deals twice: with the profit as it was
 * typed, and with the profit moved along with later corrections to the books. The typed result is
 * the one returned. Where the second differs, a text saying why goes with it, and settledFigures
 * is told of it.
 */
import { settledFigures } from '#shared/money/settled.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { type InvestorDeduction, investorDeductions } from '#shared/tesvik/girisim/deal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { girisDeals } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { GirisDealRow } from '../../db/stores/tesvik/girisim/records.ts';
import { correctedProfit } from '../corrected-profit.ts';
import { dealInput } from './inputs.ts';

export interface DealDeduction extends InvestorDeduction {
  /** Why it no longer fits the books of the company, which has invested itself. */
  outdated: string | null;
}

/** The deductions of a company's deals, by their ids. */
export function dealDeductions(
  db: Db,
  companyId: string,
  deals: readonly GirisDealRow[],
  { set, today }: { set: ParameterSet; today: string },
): Map<string, DealDeduction> {
  const { fiscalYearAt } = companyYears(db, companyId);
  const deductionsOf = (inputs: readonly (ReturnType<typeof dealInput> & { id: string })[]) =>
    investorDeductions(inputs, set, today, (day) => fiscalYearAt(day).startDate.slice(0, 4));
  // Holds just the deals whose profit the books have moved; the others are absent, not null.
  const corrected = new Map(
    deals.flatMap(({ id, dealKind, capitalPaidOn, investorProfitMinor: typed }) => {
      // A typed profit of 0 is a value and goes on; null means that none was entered and there is
      // nothing to correct.
      if (dealKind !== 'yatirimci_indirimi' || !capitalPaidOn || typed === null) return [];
      const { startDate, endDate } = fiscalYearAt(capitalPaidOn);
      const profit = correctedProfit(db, girisDeals, { id, companyId, startDate, endDate, typed });
      return profit ? [[id, { ...profit, investorProfitMinor: profit.moved(typed) }] as const] : [];
    }),
  );
  const inputs = deals.map(dealInput);
  const found = deductionsOf(inputs);
  // The whole list is calculated again, not just the corrected deals, because investorDeductions
  // takes the deals together. With no correction the first result serves for both sides, and
  // nothing can differ.
  const byBooks = corrected.size
    ? deductionsOf(
        inputs.map((deal) => ({
          ...deal,
          investorProfitMinor: corrected.get(deal.id)?.investorProfitMinor ?? deal.investorProfitMinor,
        })),
      )
    : found;
  return new Map(
    [...found].map(([id, result]) => {
      // Compared as they are displayed, so a difference that wouldn't be seen in the text raises
      // no notice.
      const [typed, now] = [result, byBooks.get(id)].map((one) => formatTRY(one?.deduction.value ?? null));
      const profits = corrected.get(id)?.profits.map((profit) => formatTRY(profit));
      // Both conditions are needed: a profit may have moved without changing the deduction, and a
      // deal without a corrected profit has no figures to name in the text.
      const outdated =
        profits && typed !== now
          ? `İndirim düzeltilen defterlere uymuyor: kazanç yazıldığında yılın kârı ${profits[0]} idi, bugün ${profits[1]}; indirim ${typed} yerine ${now} olur. Yatırımcının kazancını düzeltin.`
          : null;
      return [id, { ...settledFigures(result, outdated), outdated }];
    }),
  );
}
