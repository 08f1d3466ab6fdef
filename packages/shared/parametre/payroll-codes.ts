// The ledger codes that payroll reads.

export const PAYROLL_CODES = {
  /** Also the lower limit of the premium base. */
  minimumWage: 'ASGARI_UCRET_BRUT',
  pekCeilingMultiplier: 'SGK_PEK_TAVAN_KATI',
  fullMonthDays: 'SGK_TAM_AY_GUN',
  sgkEmployeeRate: 'SGK_ISCI_ORANI',
  sgkEmployerRate: 'SGK_ISVEREN_ORANI',
  unemploymentEmployeeRate: 'ISSIZLIK_ISCI_ORANI',
  unemploymentEmployerRate: 'ISSIZLIK_ISVEREN_ORANI',
  sgdpEmployeeRate: 'SGDP_ISCI_ORANI',
  sgdpEmployerRate: 'SGDP_ISVEREN_ORANI',
  treasuryGeneral: 'SGK_HAZINE_INDIRIMI_GENEL',
  treasuryManufacturing: 'SGK_HAZINE_INDIRIMI_IMALAT',
  stampRate: 'DAMGA_UCRET',
  disability: ['GV_ENGELLILIK_INDIRIMI_1', 'GV_ENGELLILIK_INDIRIMI_2', 'GV_ENGELLILIK_INDIRIMI_3'],
  mealExemptionIncomeTax: 'GV_YEMEK_ISTISNASI_GUNLUK',
  transportExemptionIncomeTax: 'GV_YOL_ISTISNASI_GUNLUK',
  mealExemptionSgk: 'SGK_YEMEK_ISTISNASI_GUNLUK',
} as const;

/**
 * Position carries the meaning, so the order must stay. Five rates go with four limits, which
 * leaves the fifth rate without an upper one. The two lists of limits differ in their third entry
 * alone, so a mix-up shows only in incomes that reach it.
 */
export const TARIFF_CODES = {
  rates: ['GV_TARIFE_ORAN_1', 'GV_TARIFE_ORAN_2', 'GV_TARIFE_ORAN_3', 'GV_TARIFE_ORAN_4', 'GV_TARIFE_ORAN_5'],
  wageLimits: ['GV_TARIFE_DILIM_1', 'GV_TARIFE_DILIM_2', 'GV_TARIFE_DILIM_3_UCRET', 'GV_TARIFE_DILIM_4'],
  nonWageLimits: ['GV_TARIFE_DILIM_1', 'GV_TARIFE_DILIM_2', 'GV_TARIFE_DILIM_3', 'GV_TARIFE_DILIM_4'],
} as const;

/**
 * Three notice thresholds cut the length of service into four bands, hence four entries in
 * noticeWeeks. The leave lists have three entries each and pair up by index; adding a step means
 * extending both.
 */
export const SEVERANCE_CODES = {
  ceiling: 'KIDEM_TAVANI',
  minimumYears: 'KIDEM_ASGARI_YIL',
  monthDays: 'KIDEM_AY_GUN',
  noticeThresholdMonths: ['IHBAR_ESIK_AY_1', 'IHBAR_ESIK_AY_2', 'IHBAR_ESIK_AY_3'],
  noticeWeeks: ['IHBAR_HAFTA_1', 'IHBAR_HAFTA_2', 'IHBAR_HAFTA_3', 'IHBAR_HAFTA_4'],
  leaveSeniorityYears: ['IZIN_KIDEM_YIL_1', 'IZIN_KIDEM_YIL_2', 'IZIN_KIDEM_YIL_3'],
  leaveDays: ['IZIN_GUN_1', 'IZIN_GUN_2', 'IZIN_GUN_3'],
  leaveYoungAge: 'IZIN_GENC_YAS',
  leaveOldAge: 'IZIN_ILERI_YAS',
  leaveAgeMinimumDays: 'IZIN_YAS_ASGARI_GUN',
} as const;

/**
 * The values are keys to look up, not figures. Because of "as const" a misspelled property name
 * fails to compile, but a mistyped code is still a valid string and shows up only when it is
 * looked up.
 */
export const LABOR_CODES = {
  weeklyHours: 'IS_HAFTALIK_SAAT',
  monthlyHourDivisor: 'IS_AYLIK_SAAT',
  overtimeMultiplier: 'IS_FAZLA_CALISMA_KATSAYISI',
  extraHoursMultiplier: 'IS_FAZLA_SURE_KATSAYISI',
  annualOvertimeLimit: 'IS_YILLIK_FAZLA_CALISMA_SINIRI',
  weeklyRestExtraDays: 'IS_HAFTA_TATILI_EK_GUN',
  holidayExtraDays: 'IS_GENEL_TATIL_EK_GUN',
  nightMaxHours: 'IS_GECE_AZAMI_SAAT',
} as const;

/**
 * A const string has its literal type already, so it needs no "as const".
 */
export const LEGAL_INTEREST_CODE = 'YASAL_FAIZ_YILLIK';
