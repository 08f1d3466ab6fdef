/*
 * Turns a built balance sheet into data-quality checks: whether its sides agree, whether equity is
 * negative, and one for each warning the sheet carries. The message about an imbalance depends on
 * its cause, which is either the off-balance accounts or what openPnlExplanation makes of open
 * income and expense accounts.
 */
import type { BalanceSheet, StatementWarning } from '../../../analiz/tablolar/balance/balance-sheet.ts';
import { LEFT_OUT_WARNING } from '../../../analiz/tablolar/balance/build.ts';
import { sectionTotal } from '../../../analiz/tablolar/balance/read.ts';
import { outsideCapitalRule } from '../../../sirket/companies/capital-rules.ts';
import { formatTRY } from '../../../text/display.ts';
import { amountText, type DataQualityCheck } from './check.ts';

/** Warnings of lines that are missing from the sheet; the others are for information. */
const STRUCTURAL_WARNINGS: ReadonlySet<string> = new Set([LEFT_OUT_WARNING]);

/**
 * Keeps its sign: positive when the assets are larger. The explanation below needs that sign to
 * set the open result against it, and messages take the absolute value.
 */
const differenceOf = ({ totalAssets, totalLiabilitiesEquity }: BalanceSheet) =>
  totalAssets.minus(totalLiabilitiesEquity);

/** What open income and expense accounts have to do with a sheet that doesn't balance. */
export function openPnlExplanation(sheet: BalanceSheet): string {
  // The open result explains nothing if it has already been added to equity or is zero, so both
  // cases point to the trial balance itself and differ only in the first sentence.
  const { hasSyntheticPnl, openPnl } = sheet;
  if (hasSyntheticPnl || openPnl.isZero()) {
    const cause = hasSyntheticPnl
      ? ' Dönem sonucu mizandaki açık gelir ve gider hesaplarından türetilip özkaynağa eklendiği hâlde fark kapanmadı; fark mizanın kendisinden gelir.'
      : ' Mizanda açık gelir ve gider hesabı yok; fark mizanın kendisinden gelir.';
    return `${cause} Olası nedenler: mizanın borç-alacak toplamları tutmuyor, bazı hesaplar eksik ya da çift yüklenmiş, 7. sınıf maliyet hesapları yansıtma hesaplarıyla kapatılmamış ya da bilanço dışı bırakılan (eşlenmeyen veya okunamayan kodlu) satırlar var. Veri Sağlığı > Veri kontrolü listesindeki mizan uyarılarını ve kaynak mizanı inceleyin; mizan düzelince analizi yeniden çalıştırın.`;
  }
  const word = openPnl.isNegative() ? 'zararıdır' : 'kârıdır';
  // The signed subtraction leaves what the open result doesn't explain: assets of 1.000 against
  // 900 with an open profit of 80 leave 20. With a difference of -50 and a loss of 80 it is 30.
  const rest = differenceOf(sheet).minus(openPnl).abs();
  return ` Bu farkın ${formatTRY(openPnl.abs())} tutarı, mizanda henüz kapatılmamış gelir ve gider hesaplarının (6 ve 7. sınıf) dönem ${word}; fark yalnız bununla açıklanamadığı için dönem sonucu özkaynaklara eklenmedi. Dönem sonucu dışında kalan asıl fark ${formatTRY(rest)}: mizanın borç-alacak denkliğini ve bilanço dışı bırakılan satır uyarılarını inceleyin.`;
}

export function balanceSheetImbalanceMessage(sheet: BalanceSheet): string | null {
  // Null means balanced, and balanceCheck relies on it to fall back to its message of success.
  if (sheet.balanced) return null;
  const totals = `Bilanço denk değil: Aktif ${formatTRY(sheet.totalAssets)}, Pasif ${formatTRY(sheet.totalLiabilitiesEquity)}, fark ${formatTRY(differenceOf(sheet).abs())}.`;
  // In a trial balance that agrees as a whole, 500 too much debit in the 9xx accounts means 500
  // too much credit in the others. This case therefore gets its own text in place of the general
  // causes.
  return sheet.imbalanceFromOffBalance
    ? `${totals} Fark, nazım hesapların (9xx) kendi içindeki dengesizliğine eşittir: mizanın tamamında borç alacağa eşit olduğundan 9xx hesaplardaki dengesizlik bilanço hesaplarında aynı tutarda ters fark bırakır. Nazım hesaplar bilanço dışı tutulduğu için fark bilançoda kapanmaz; tutarlar kaynak mizandaki gibidir, fark gizlenmedi ve düzeltilmedi. Bakılacak yer: nazım hesap (9xx) fişlerinde bilanço hesabına (1–5) düşen karşı kayıtlar (Analiz > Defter ile fişleri inceleyin). Analiz sürdürüldü.`
    : totals + openPnlExplanation(sheet);
}

function balanceCheck(sheet: BalanceSheet): DataQualityCheck {
  const { totalAssets, totalLiabilitiesEquity, imbalanceFromOffBalance } = sheet;
  // An imbalance that comes from the off-balance accounts is only a warning; any other is an
  // error. The severity is set even when the check passes, so readers of it must look at passed
  // first.
  return {
    checkCode: 'BILANCO_DENKLIGI',
    severity: imbalanceFromOffBalance ? 'WARNING' : 'ERROR',
    passed: sheet.balanced,
    message:
      balanceSheetImbalanceMessage(sheet) ??
      `Bilanço denkliği sağlandı: Aktif ${formatTRY(totalAssets)} = Pasif ${formatTRY(totalLiabilitiesEquity)}.`,
    detail: {
      totalAssets: amountText(totalAssets),
      totalLiabilitiesEquity: amountText(totalLiabilitiesEquity),
      imbalanceFromOffBalance,
    },
  };
}

function negativeEquityCheck(sheet: BalanceSheet, companyType?: string | null): DataQualityCheck[] {
  const equity = sectionTotal(sheet, 'OZKAYNAK');
  // Equity of exactly zero raises nothing.
  if (!equity.lessThan(0)) return [];
  // The text of outsideCapitalRule for the company type, where there is one, replaces the hint at
  // the test of article 376.
  return [
    {
      checkCode: 'NEGATIF_OZKAYNAK',
      severity: 'WARNING',
      passed: false,
      message: `Özkaynak toplamı negatif: ${formatTRY(equity)}. ${outsideCapitalRule('TTK376', companyType) ?? 'Bu, sermaye kaybı/borca batıklık göstergesidir; TTK md. 376 testi uyum modülünde ayrıntılı değerlendirilir.'}`,
      detail: { equityTotal: amountText(equity) },
    },
  ];
}

/**
 * Each warning becomes a check that hasn't passed, even one that is only for information, so
 * passed alone doesn't tell how serious it is. The detail key is left out when the warning has
 * none.
 */
const warningCheck = ({ code, message, detail }: StatementWarning): DataQualityCheck => ({
  checkCode: code,
  severity: STRUCTURAL_WARNINGS.has(code) ? 'WARNING' : 'INFO',
  passed: false,
  message,
  ...(detail && { detail }),
});

/**
 * Only the balance check is skipped without an asset figure; negative equity and the sheet's
 * warnings are still reported.
 */
export const runBalanceSheetChecks = (
  sheet: BalanceSheet,
  companyType?: string | null,
): DataQualityCheck[] => [
  // An income statement alone has nothing to balance.
  ...(sheet.totalAssetsFigure.value ? [balanceCheck(sheet)] : []),
  ...negativeEquityCheck(sheet, companyType),
  ...sheet.warnings.map(warningCheck),
];
