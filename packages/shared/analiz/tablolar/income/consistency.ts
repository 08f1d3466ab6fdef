/*
 * Checks the net profit of the income statement against the period result in the balance sheet and
 * words the outcome for the user. A missing side gives no verdict at all, a difference within the
 * tolerance counts as agreement, and anything else yields a message with the size and the side of
 * the gap.
 */
import { D, type Decimal, moneyEquals } from '../../../money/decimal.ts';
import { defined } from '../../../money/defined.ts';
import { formatTRY } from '../../../text/display.ts';
import type { IncomeStatement } from './income-statement.ts';

export const INCOME_BALANCE_TOLERANCE = defined<Decimal>(
  D(1),
  'Beyanname ve mali tablo çıktılarında kalemler tam liraya yuvarlanabilir; bir liraya kadar fark yuvarlamadan gelir.',
  '2026-10-17',
);

/** Whether the statement's net profit is the period result in the balance sheet; null where either is missing. */
export function checkIncomeBalanceConsistency(
  statement: IncomeStatement,
  balanceResult: Decimal | null,
  { syntheticIncluded = false }: { syntheticIncluded?: boolean } = {},
): { consistent: boolean; message: string } | null {
  // A balance result of zero is still a Decimal object and gets compared; only null skips the
  // check.
  if (!statement.available || !balanceResult) return null;
  const { netProfit } = statement;
  if (moneyEquals(netProfit, balanceResult, INCOME_BALANCE_TOLERANCE.value))
    return {
      consistent: true,
      message: `Gelir tablosu uyumu sağlandı: net kâr ${formatTRY(netProfit)} bilançodaki dönem sonucuyla eşit.`,
    };
  const difference = formatTRY(netProfit.minus(balanceResult).abs());
  // Compares with the sign: a loss of 500 in the income statement is larger than a loss of 800 in
  // the balance sheet.
  const larger = netProfit.greaterThan(balanceResult) ? 'gelir tablosu' : 'bilanço';
  const sameAccounts = syntheticIncluded
    ? ' 6/7 sınıfı hesaplar açık olduğundan her iki sonuç da aynı hesaplardan türetilir; fark 690/692 hesaplarından ya da gelir tablosuna eşleşmeyen 6xx hesaplarından gelir. Bakılacak yer: Analiz > Mali tablolar, 6xx ve 69x hesapları.'
    : '';
  return {
    consistent: false,
    message: `Gelir tablosu net kârı ${formatTRY(netProfit)} ile bilançodaki dönem sonucu ${formatTRY(balanceResult)} uyuşmuyor (fark ${difference}; ${larger} tarafı daha büyük); 590/591 ve 6-7’li hesapları kontrol edin.${sameAccounts}`,
  };
}
