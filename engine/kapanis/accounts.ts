/*
 * Lists the account codes of the uniform chart of accounts by the part they play in closing a
 * period, each table with its legal basis and the date from which it holds.
 */
import { TEKDUZEN_VALID_FROM } from '#shared/analiz/tablolar/templates/basis.ts';
import { defined } from '#shared/money/defined.ts';

/**
 * The lists overlap: 791 and 792 are both personnel and costs by kind, and 796 is both
 * depreciation and a cost by kind. Adding up several lists can therefore count an account twice.
 */
export const CLOSING_CHECK_ACCOUNTS = defined(
  {
    // Land (250), investments in progress (258) and advances are not depreciated.
    depreciableAssets: '251 252 253 254 255 256 260 261 262 263 264 267 271 272 277'.split(' '),
    depreciationExpense: ['796'],
    severanceProvision: ['372', '472'],
    personnel: ['335', '361', '791', '792'],
    notesReceivable: ['121', '221'],
    notesReceivableDiscount: ['122', '222'],
    notesPayable: ['321', '421'],
    notesPayableDiscount: ['322', '422'],
    sales: ['600', '601', '602'],
    // Neither the allowance (158) nor advances on orders (159) can be counted in a warehouse.
    inventory: ['150', '151', '152', '153', '157'],
    costOfSales: ['620', '621', '622', '623'],
    costAccounts7A: ['710', '720', '730', '740', '750', '760', '770', '780'],
    reflection7A: ['711', '721', '731', '741', '751', '761', '771', '781'],
    costAccounts7B: ['790', '791', '792', '793', '794', '795', '796', '797'],
    reflection7B: ['798'],
  },
  '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı: dönem sonu değerleme, karşılık ve maliyet hesapları.',
  TEKDUZEN_VALID_FROM,
);

/**
 * Codes of one or two digits stand for a whole class or group, so they have to be matched by their
 * beginning: "69" takes in 691, which also stands alone as taxOfResult. In fxValued the length
 * matters. "12" covers all trade receivables, but 159 is written out because "15" would bring in
 * the stock as well.
 */
export const CLOSING_CHECKLIST_ACCOUNTS = defined(
  {
    discountIncome: ['647'],
    discountExpense: ['657'],
    prepaidShort: ['180'],
    prepaidLong: ['280'],
    deferredIncomeShort: ['380'],
    deferredIncomeLong: ['480'],
    prepaidTax: ['193'],
    taxProvision: ['370'],
    prepaidTaxOffset: ['371'],
    pastLosses: ['580'],
    result: ['69'],
    taxOfResult: ['691'],
    // Cash, securities, receivables, advances and debts; stock and fixed assets stay at their cost in lira.
    fxValued: '10 11 12 13 159 179 181 19 22 23 259 269 279 281 3 4'.split(' '),
    fxDifferences: ['646', '656'],
    exports: ['601'],
    loans: ['30', '40'],
    financeCosts: ['66', '780', '797'],
    partnerReceivables: ['131', '231'],
    partnerPayables: ['331', '431'],
    interestIncome: ['642'],
    otherIncome: ['602', '649', '679'],
  },
  '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı: reeskont, dönem ayırıcı, vergi karşılığı, kur farkı ve ortak hesapları.',
  TEKDUZEN_VALID_FROM,
);
