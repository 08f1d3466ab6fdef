/*
 * Gives the incentive calculations their fixed vocabulary: start dates, display names of the
 * programs, and the codes under which legal values are looked up. It holds no rates or amounts
 * itself; a caller such as `kullanimKurallari` passes a code to its reader and gets the value or
 * nothing.
 */
import type { TesvikProgrami } from '../tesvik-input.ts';

/**
 * Written year-month-day with leading zeros, so comparing such dates as plain text also orders
 * them in time.
 */
export const INCENTIVE_DEFINITIONS_VALID_FROM = '2025-05-30';
export const KVK_32A_7555_VALID_FROM = '2025-07-24';

/**
 * The Record type makes a program without a name a compile error. Key order matters too:
 * `INCENTIVE_PROGRAMS` takes its order from here.
 */
export const INCENTIVE_PROGRAM_NAMES: Readonly<Record<TesvikProgrami, string>> = {
  teknoloji: 'Teknoloji Hamlesi Programı',
  yerel: 'Yerel Kalkınma Hamlesi Programı',
  stratejik: 'Stratejik Hamle Programı',
  oncelikli: 'Öncelikli Yatırımlar Teşvik Sistemi',
  hedef: 'Hedef Yatırımlar Teşvik Sistemi',
};

/** In the order of the decision. */
export const INCENTIVE_PROGRAMS = Object.keys(INCENTIVE_PROGRAM_NAMES) as readonly TesvikProgrami[];

/**
 * A changed code no longer matches its stored value: under the new regime, `kullanimKurallari`
 * returns null when `usagePeriodLimit` yields nothing. `contributionRate` repeats the program keys
 * without a Record type, so a new program must be added here by hand.
 */
export const INCENTIVE_PARAMETER_CODES = {
  corporateRate: 'KV_ORANI',
  reductionRate: 'TESVIK_VERGI_INDIRIM_ORANI',
  otherIncomeCap: 'TESVIK_DIGER_KAZANC_SINIRI',
  usagePeriodLimit: 'TESVIK_SURE_SINIRI_DONEM',
  minInvestmentUpperRegions: 'TESVIK_ASGARI_TUTAR_B12',
  minInvestmentOtherRegions: 'TESVIK_ASGARI_TUTAR_DIGER',
  contributionRate: {
    teknoloji: 'TESVIK_YKO_TEKNOLOJI',
    yerel: 'TESVIK_YKO_YEREL',
    stratejik: 'TESVIK_YKO_STRATEJIK',
    oncelikli: 'TESVIK_YKO_ONCELIKLI',
    hedef: 'TESVIK_YKO_HEDEF',
  },
} as const;

/** Of manufacturers' outlays in some years (KVK prov. art. 9). */
export const MANUFACTURING_CODES = {
  points: 'TESVIK_2012_IMALAT_EK_KATKI',
  discountRate: 'TESVIK_2012_IMALAT_INDIRIM',
} as const;

/** The least strategic investment by its kind (decree 9903 art. 8/2 and 8/8). */
export const STRATEGIC_MINIMUM_CODES = {
  highTechnology: 'TESVIK_ASGARI_TUTAR_STRATEJIK_YUKSEK',
  other: 'TESVIK_ASGARI_TUTAR_STRATEJIK',
  transformation: 'TESVIK_ASGARI_TUTAR_STRATEJIK_DONUSUM',
} as const;
