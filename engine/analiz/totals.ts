/*
 * Reduces a balance sheet and an income statement to a fixed set of totals and to flat lists of
 * their lines. Both functions treat an income statement that isn't available as none, so its
 * amounts become null and not zero. The amounts are passed on as found, without rounding.
 */
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import type { Decimal } from '#shared/money/decimal.ts';

export interface StatementTotals {
  aktifToplam: Decimal;
  ozkaynak: Decimal;
  kvYabanciKaynak: Decimal;
  uvYabanciKaynak: Decimal;
  /**
   * Null means that no amount can be given, which differs from sales of zero. The balance-sheet
   * totals above have no such case.
   */
  netSatis: Decimal | null;
  brutKar: Decimal | null;
  faaliyetKari: Decimal | null;
  netKar: Decimal | null;
}
export type StatementTotalKey = keyof StatementTotals;

/**
 * The type doesn't check that the list is complete: a key added to StatementTotals has to be added
 * here by hand.
 */
export const STATEMENT_TOTAL_LABELS: readonly (readonly [label: string, key: StatementTotalKey])[] = [
  ['Aktif toplamı', 'aktifToplam'],
  ['Özkaynaklar', 'ozkaynak'],
  ['Kısa vadeli yabancı kaynaklar', 'kvYabanciKaynak'],
  ['Uzun vadeli yabancı kaynaklar', 'uvYabanciKaynak'],
  ['Net satışlar', 'netSatis'],
  ['Brüt satış kârı', 'brutKar'],
  ['Faaliyet kârı', 'faaliyetKari'],
  ['Dönem net kârı', 'netKar'],
];

/** Totals that grow with the length of the period. */
export const FLOW_TOTAL_KEYS: readonly StatementTotalKey[] = [
  'netSatis',
  'brutKar',
  'faaliyetKari',
  'netKar',
];

/** A result whose costs are missing hides every profit, also the one in the balance sheet. */
export function statementTotals(
  sheet: BalanceSheet,
  income: IncomeStatement | null,
  periodResult: Decimal | null,
): StatementTotals {
  const statement = income?.available ? income : null;
  // Net sales need no costs, so they are read from the statement even when this is null; the
  // profits are not.
  const reliable = statement?.netProfitReliable ? statement : null;
  // The net profit has three cases. Without a statement it is the period result, if there is one.
  // With an unreliable statement it is null even when a period result was passed. With a reliable
  // one the period result goes first and the statement's own profit fills in.
  return {
    aktifToplam: sheet.totalAssets,
    ozkaynak: sectionTotal(sheet, 'OZKAYNAK'),
    kvYabanciKaynak: sectionTotal(sheet, 'KVYK'),
    uvYabanciKaynak: sectionTotal(sheet, 'UVYK'),
    netSatis: statement?.netSales ?? null,
    brutKar: reliable?.grossProfit ?? null,
    faaliyetKari: reliable?.operatingProfit ?? null,
    netKar: statement && !reliable ? null : (periodResult ?? reliable?.netProfit ?? null),
  };
}

export interface StatementBreakdown {
  gruplar: { code: string; label: string; amount: Decimal }[];
  gt: { itemCode: string; label: string; amount: Decimal; isTotal: boolean }[];
  aktif: Decimal;
  netSatis: Decimal | null;
}

export function statementBreakdown(sheet: BalanceSheet, income: IncomeStatement | null): StatementBreakdown {
  const statement = income?.available ? income : null;
  return {
    gruplar: sheet.sections.flatMap(({ groups }) =>
      groups.map(({ groupCode, label, amount }) => ({ code: groupCode, label, amount })),
    ),
    gt: (statement?.lines ?? []).map(({ itemCode, label, amount, isTotal }) => ({
      itemCode,
      label,
      amount,
      isTotal,
    })),
    aktif: sheet.totalAssets,
    netSatis: statement?.netSales ?? null,
  };
}
