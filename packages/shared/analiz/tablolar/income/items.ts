/*
 * Tables that tell which accounts fill each row of the income statement and which rows each total
 * adds up. Totals build on earlier totals, so net profit reaches sales through a chain of five
 * others; a row listed both in a total and in one further down that chain would count twice.
 */
import type { UNREFLECTED_COSTS_ITEM_CODE } from '../item-codes.ts';
import type { IncomeGroupCode, IncomeItemCode, IncomeTotalCode } from '../templates/income.ts';

/**
 * The row for unplaced costs is no template item and has no account prefixes, so it is missing
 * from GROUPS but counts in operating profit.
 */
export type IncomeLineCode = IncomeItemCode | typeof UNREFLECTED_COSTS_ITEM_CODE;

/** The accounts of each line. The closing accounts 690 and 692 belong to none. */
export const GROUPS: Readonly<Record<IncomeGroupCode, readonly string[]>> = {
  'GT.BRUT_SATIS': ['60'],
  'GT.SATIS_IND': ['61'],
  'GT.SMM': ['62'],
  'GT.FAAL_GID': ['63'],
  'GT.DIGER_GELIR': ['64'],
  'GT.DIGER_GIDER': ['65'],
  'GT.FIN_GIDER': ['66'],
  'GT.OD_GELIR': ['67'],
  'GT.OD_GIDER': ['68'],
  'GT.VERGI': ['691'],
};

/** What each total adds up. */
export const TOTAL_PARTS: Readonly<Record<IncomeTotalCode, readonly IncomeLineCode[]>> = {
  'GT.NET_SATIS': ['GT.BRUT_SATIS', 'GT.SATIS_IND'],
  'GT.BRUT_KAR': ['GT.NET_SATIS', 'GT.SMM'],
  'GT.FAAL_KAR': ['GT.BRUT_KAR', 'GT.FAAL_GID', 'GT.YANSITILMAMIS'],
  'GT.OLAGAN_KAR': ['GT.FAAL_KAR', 'GT.DIGER_GELIR', 'GT.DIGER_GIDER', 'GT.FIN_GIDER'],
  'GT.DONEM_KARI': ['GT.OLAGAN_KAR', 'GT.OD_GELIR', 'GT.OD_GIDER'],
  'GT.NET_KAR': ['GT.DONEM_KARI', 'GT.VERGI'],
};

/** The totals that costs have entered. */
export const PROFIT_TOTALS: readonly IncomeLineCode[] = [
  'GT.BRUT_KAR',
  'GT.FAAL_KAR',
  'GT.OLAGAN_KAR',
  'GT.DONEM_KARI',
  'GT.NET_KAR',
];
