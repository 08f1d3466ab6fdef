/** What a forecast assumes whose result is of no interest. */
export const STEADY = {
  salesGrowth: '0',
  grossMargin: '0.3',
  opexPct: '0',
  amortRate: '0',
  interestRate: '0',
  payoutRatio: '0',
  dso: 0,
  dio: 0,
  dpo: 0,
  capexMinor: 0,
};
