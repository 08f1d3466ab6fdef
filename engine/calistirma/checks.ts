/*
 * Collects what may be wrong with the data of one analysis into a single flat list of checks. The
 * trial balance, the reading of the file, the balance sheet, the comparison of the results, the
 * cost chain and the income warnings each add their part, in that order. Every part is an array
 * that may be empty, so analysisChecks can spread them without asking first. Rules for statement
 * sources come last, because they work on the finished list.
 */
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import type { NetResult } from '#shared/analiz/tablolar/balance/net-result.ts';
import { checkIncomeBalanceConsistency } from '#shared/analiz/tablolar/income/consistency.ts';
import { maliyetZinciriKontrol } from '#shared/analiz/tablolar/income/cost-chain.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { sumBalances, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { runBalanceSheetChecks } from '#shared/belge/taninma/kontroller/balance-sheet.ts';
import type { DataQualityCheck } from '#shared/belge/taninma/kontroller/check.ts';
import { openReadingChecks } from '#shared/belge/taninma/kontroller/source.ts';
import { applyStatementSourceRules } from '#shared/belge/taninma/kontroller/statement-source.ts';
import { runTrialBalanceChecks } from '#shared/belge/taninma/kontroller/trial-balance.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { toMoney, ZERO } from '#shared/money/decimal.ts';

export interface CheckedStatements {
  lines: readonly ParsedMizanLine[];
  sheet: BalanceSheet;
  income: IncomeStatement;
  netResult: NetResult;
  /** Absent for lines that were never a file. */
  sourceInfo?: SourceInfo | null | undefined;
  companyType?: string | undefined;
  /**
   * Set by the caller when the lines carry movements but no opening balances; it adds
   * WITHOUT_OPENING and changes no other check here.
   */
  turnoversAlone?: boolean;
  uncosted?: UncostedSales | null | undefined;
}

/**
 * Shared by all runs, as it holds no figures of the company. As a failed WARNING it makes a
 * finding of severity "orta".
 */
const WITHOUT_OPENING: DataQualityCheck = {
  checkCode: 'ACILISSIZ_MIZAN',
  severity: 'WARNING',
  passed: false,
  message:
    'Mizan açılış (devir) bakiyelerini içermiyor: şirketin sermayesi bu mizanda yok. Bilanço yalnız dönemin hareketlerini gösterir; mizanı muhasebe programından yıl başından itibaren, açılış fişi dahil alıp yeniden yükleyin.',
};

/** What may be wrong with the data of an analysis. */
export function analysisChecks(statements: CheckedStatements): DataQualityCheck[] {
  const { lines, sheet, income, sourceInfo } = statements;
  // Without source info there are no reading checks, and the filter below then drops nothing.
  // Where both groups use the same check code, the one of the reading stays and that of the trial
  // balance goes, so one matter isn't told twice.
  const ofReading = sourceInfo ? openReadingChecks(sourceInfo) : [];
  const checks = [
    ...runTrialBalanceChecks(summaryOf(lines)).filter(
      ({ checkCode }) => !ofReading.some((open) => open.checkCode === checkCode),
    ),
    ...ofReading,
    ...runBalanceSheetChecks(sheet, statements.companyType),
    ...(statements.turnoversAlone ? [WITHOUT_OPENING] : []),
    ...resultCheck(statements),
    ...costChainCheck(lines, statements.uncosted),
    ...income.warnings.map(({ code, message, detail }) => information(code, message, detail)),
  ];
  // Statements needn't agree to the kuruş.
  return sourceInfo?.statementSource ? applyStatementSourceRules(checks) : checks;
}

/**
 * Sums the lines for the trial-balance checks. A line without turnovers counts as zero there,
 * while its balance still counts in the balance totals. No lines give a lineCount of 0.
 * parseErrors stays empty, since errors of reading belong to the source info and not to the lines.
 */
function summaryOf(lines: readonly ParsedMizanLine[]) {
  const { debit, credit, zero } = sumBalances(lines);
  return {
    totalDebit: toMoney(sumOf(lines, ({ debitTotal }) => debitTotal ?? ZERO)),
    totalCredit: toMoney(sumOf(lines, ({ creditTotal }) => creditTotal ?? ZERO)),
    totalDebitBalance: toMoney(debit),
    totalCreditBalance: toMoney(credit),
    zeroBalanceLines: zero,
    parseErrors: [],
    lineCount: lines.length,
  };
}

function resultCheck({ sheet, income, netResult }: CheckedStatements): DataQualityCheck[] {
  // A sheet that took the open result in as a synthetic line must be compared differently from one
  // that holds a booked result, hence the flag.
  const found = checkIncomeBalanceConsistency(income, netResult.value, {
    syntheticIncluded: sheet.hasSyntheticPnl,
  });
  // No answer means that there was nothing to compare. An answer is kept even when it passed, so
  // this code can stand in the list with passed true.
  if (!found) return [];
  const { consistent: passed, message } = found;
  return [{ checkCode: 'GT_BILANCO_UYUMU', severity: 'WARNING', passed, message }];
}

/** For information: the engine leaves the profits out or marks them, the rest of the analysis stands. */
function costChainCheck(
  lines: readonly ParsedMizanLine[],
  uncosted: UncostedSales | null | undefined,
): DataQualityCheck[] {
  // The first text wins; the second counts where the first is null or undefined.
  const { aciklama, aralikliEnvanterAciklama } = maliyetZinciriKontrol(lines, uncosted);
  const message = aciklama ?? aralikliEnvanterAciklama;
  return message ? [information('MALIYET_ZINCIRI', message)] : [];
}

/**
 * Notes are marked as not passed although they block nothing by themselves: INFO has no entry in
 * the severity map of the findings. The detail key is left out when undefined, so that a record
 * doesn't claim a detail it lacks.
 */
const information = (checkCode: string, message: string, detail?: unknown): DataQualityCheck => ({
  checkCode,
  severity: 'INFO',
  passed: false,
  message,
  ...(detail !== undefined && { detail }),
});
