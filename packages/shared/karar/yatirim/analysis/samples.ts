// What "Örnek veriyle doldur" puts into each tool. The companies and figures are made up.
import type { DraftOfKind } from './inputs.ts';

/**
 * Amounts are in minor units, and the last group of two digits is the kuruş: 1_000_000_00 is
 * 1,000,000.00 lira. Five periods take six flows, the first being the outlay at period 0. The
 * scenario weights add up to 1: 0.25 + 0.5 + 0.25.
 */
export const YATIRIM_FIZIBILITE_ORNEK: DraftOfKind<'fizibilite'> = {
  currency: 'TRY',
  periodUnit: 'yil',
  periodCount: 5,
  discountRate: '0.15',
  mode: 'net',
  netFlowsMinor: [-1_000_000_00, 225_000_00, 325_000_00, 325_000_00, 325_000_00, 440_053_00],
  scenario: {
    kotu: { revenueChange: '-0.15', investmentChange: '0.05', discountPoints: '0.02' },
    iyi: { revenueChange: '0.1' },
    weights: { kotu: '0.25', baz: '0.5', iyi: '0.25' },
  },
};

/**
 * The terminal growth of 0.1 stays below the discount rate of 0.28, as a Gordon terminal value
 * requires; keep that gap when changing either.
 */
export const YATIRIM_DCF_ORNEK: DraftOfKind<'dcf'> = {
  currency: 'TRY',
  approach: 'fcff',
  mode: 'basit',
  firstYearSalesMinor: 120_000_000_00,
  salesGrowth: '0.2',
  years: 5,
  ebitdaMargin: '0.22',
  depreciationRatio: '0.03',
  capexRatio: '0.04',
  workingCapitalRatio: '0.12',
  taxRate: '0.25',
  discountRate: '0.28',
  terminalMethod: 'gordon',
  terminalGrowth: '0.1',
  netDebtMinor: 18_000_000_00,
  sharesOutstanding: '10.000.000',
};

/**
 * The amounts, 60 and 40 million, make weights of 60% equity and 40% debt.
 */
export const YATIRIM_WACC_ORNEK: DraftOfKind<'wacc'> = {
  currency: 'TRY',
  riskFreeRate: '0.24',
  equityRiskPremium: '0.06',
  countryRiskPremium: '0.02',
  beta: '1,1',
  betaType: 'kaldiracli',
  costOfDebt: '0.34',
  taxRate: '0.25',
  structureMode: 'tutar',
  equityMinor: 60_000_000_00,
  debtMinor: 40_000_000_00,
};

/**
 * peerSchema demands a source of at least two characters, so each sample peer needs this.
 */
const source = 'Örnek veri';

/**
 * Totals and per-share values agree over 10 million shares: 1.2 a share is 12 million of net
 * income, and 6.4 is 64 million of book value. The price gives 115 million, and 18 million of net
 * debt brings it to the enterprise value of 133 million. Change them together.
 */
export const YATIRIM_CARPAN_ORNEK: DraftOfKind<'carpan'> = {
  currency: 'TRY',
  targetName: 'Örnek Sanayi A.Ş.',
  price: '11,5',
  earningsPerShare: '1,2',
  bookValuePerShare: '6,4',
  salesPerShare: '10',
  dividendPerShare: '0,4',
  shares: '10.000.000',
  epsGrowth: '0.18',
  enterpriseValueMinor: 133_000_000_00,
  ebitdaMinor: 22_000_000_00,
  salesMinor: 100_000_000_00,
  netIncomeMinor: 12_000_000_00,
  bookValueMinor: 64_000_000_00,
  netDebtMinor: 18_000_000_00,
  peers: [
    { name: 'Emsal A', source, pe: '9,5', evEbitda: '6,2', evSales: '1,3', pb: '1,7', ps: '1,1' },
    { name: 'Emsal B', source, pe: '11', evEbitda: '7,4', evSales: '1,6', pb: '2,1', ps: '1,4' },
    { name: 'Emsal C', source, pe: '8,2', evEbitda: '5,8', evSales: '1,2', pb: '1,5', ps: '0,9' },
  ],
};

/**
 * The index turns the four dividends into the years 2022 to 2025. The last two, 3 and 3,6, repeat
 * priorDividendPerShare and dividendPerShare, so they need to change together.
 */
export const YATIRIM_TEMETTU_ORNEK: DraftOfKind<'temettu'> = {
  currency: 'TRY',
  price: '48',
  dividendPerShare: '3,6',
  earningsPerShare: '7,5',
  priorDividendPerShare: '3',
  history: ['2,1', '2,5', '3', '3,6'].map((dividend, index) => ({ year: 2022 + index, dividend })),
  gordon: { growth: '0.18', requiredReturn: '0.26' },
  twoStage: {
    currentDividend: '3,6',
    highGrowth: '0.25',
    highYears: 4,
    stableGrowth: '0.16',
    requiredReturn: '0.26',
  },
};

/**
 * Six coupons at two a year make three years. marketYield is left out, so the price is the given
 * side.
 */
export const YATIRIM_TAHVIL_ORNEK: DraftOfKind<'tahvil'> = {
  currency: 'TRY',
  kind: 'kuponlu',
  faceValueMinor: 100_000_00,
  couponRate: '0.26',
  couponsPerYear: 2,
  periods: 6,
  daysSinceLastCoupon: 60,
  daysInCouponPeriod: 182,
  priceMinor: 94_500_00,
};
