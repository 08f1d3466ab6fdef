// The stable keys by which statement lines are known in records, ratios, reports and screens.

export const TOTAL_ITEM_CODES = { assets: 'AKTIF', liabilitiesEquity: 'PASIF' } as const;

export const CASH_GROUP_ITEM_CODE = 'AKTIF.DONEN.10';
export const EQUITY_ITEM_CODE = 'PASIF.OZKAYNAK';
export const BALANCE_NET_PROFIT_ITEM_CODE = 'PASIF.OZKAYNAK.59';

export const COST_OF_SALES_ITEM_CODE = 'GT.SMM';
export const PROFIT_BEFORE_TAX_ITEM_CODE = 'GT.DONEM_KARI';
export const TAX_PROVISION_ITEM_CODE = 'GT.VERGI';
export const NET_PROFIT_ITEM_CODE = 'GT.NET_KAR';
/** Costs on class 7 that no line of the income statement is known to take. */
export const UNREFLECTED_COSTS_ITEM_CODE = 'GT.YANSITILMAMIS';

/** Line n (from 1) of the indirect cash-flow statement. */
export const cashflowItemCode = (lineNo: number): string => `NA.${lineNo}`;

/** The change of a balance-sheet group against the opening balance sheet. */
export const groupChangeItemCode = (groupCode: string): string => `GRUP.${groupCode}`;
