/*
 * Builds the checks that concern the source of a reading and the statements made from it, apart
 * from those of the trial balance. The helpers return lists, empty where there is nothing to tell,
 * so that the two exported functions can simply spread them together. `sourceChecks` needs the
 * statements and the company's data, and splits its result in two. `openReadingChecks` works on
 * the source information alone, shares two of the helpers and keeps only what failed.
 */
import type { BalanceSheet } from '../../../analiz/tablolar/balance/balance-sheet.ts';
import { netResultFromBalance } from '../../../analiz/tablolar/balance/net-result.ts';
import { checkIncomeBalanceConsistency } from '../../../analiz/tablolar/income/consistency.ts';
import type { IncomeStatement } from '../../../analiz/tablolar/income/income-statement.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { moneyEquals } from '../../../money/decimal.ts';
import { formatNaceDigits } from '../../../sirket/companies/nace.ts';
import { formatInteger, formatTRY } from '../../../text/display.ts';
import { type BeyannameMeta, beyannameTicariSonuc } from '../beyanname/meta.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import type { SourceInfo } from '../outcome.ts';
import { runBalanceSheetChecks } from './balance-sheet.ts';
import { amountText, type DataQualityCheck } from './check.ts';
import { applyStatementSourceRules } from './statement-source.ts';

export interface CheckedSource {
  sourceInfo: SourceInfo;
  lines: readonly ParsedMizanLine[];
  balanceSheet: BalanceSheet;
  incomeStatement: IncomeStatement;
  beyannameMeta: BeyannameMeta | null;
  companyNaceCode: string | null;
  companyType: string | null | undefined;
}

const NAMED_IN_MESSAGE = 5;

/** "a; b ve 3 tane daha" */
function listed(texts: readonly string[], separator: string): string {
  // Seven texts give the first five and "(ve 2 tane daha)"; with five or fewer the rest is zero or
  // negative and nothing is added.
  const rest = texts.length - NAMED_IN_MESSAGE;
  return texts.slice(0, NAMED_IN_MESSAGE).join(separator) + (rest > 0 ? ` (ve ${rest} tane daha)` : '');
}

function resultCheck({ incomeStatement, balanceSheet, lines }: CheckedSource): DataQualityCheck[] {
  const { value } = netResultFromBalance(balanceSheet, lines);
  const found = checkIncomeBalanceConsistency(incomeStatement, value, {
    syntheticIncluded: balanceSheet.hasSyntheticPnl,
  });
  // Without a finding the check is left out altogether, neither passed nor failed.
  if (!found) return [];
  const { consistent: passed, message } = found;
  return [{ checkCode: 'GT_BILANCO_UYUMU', severity: 'WARNING', passed, message }];
}

function declaredResultCheck({ incomeStatement, beyannameMeta }: CheckedSource): DataQualityCheck[] {
  const declared = beyannameMeta && beyannameTicariSonuc(beyannameMeta);
  // With no declared result, or no income statement to hold against it, the check is left out
  // instead of failing.
  if (!declared || !incomeStatement.available) return [];
  const { profitBeforeTax } = incomeStatement;
  // The tolerance is the one that the leaf selection exports, so a change there also shifts what
  // passes here.
  const passed = moneyEquals(profitBeforeTax, declared, SUBTOTAL_TOLERANCE.value);
  return [
    {
      checkCode: 'GT_BEYAN_MUTABAKATI',
      severity: 'WARNING',
      passed,
      message: passed
        ? `Gelir tablosu beyannameyle uyumlu: dönem kârı veya zararı ${formatTRY(profitBeforeTax)}, beyan edilen ticari bilanço sonucu ${formatTRY(declared)}.`
        : `Gelir tablosundaki dönem kârı veya zararı ${formatTRY(profitBeforeTax)}, beyan edilen ticari bilanço sonucu ${formatTRY(declared)}; fark ${formatTRY(profitBeforeTax.minus(declared).abs())}. Gelir tablosu kalemlerini beyannameyle karşılaştırın.`,
      detail: { profitBeforeTax: amountText(profitBeforeTax), declared: amountText(declared) },
    },
  ];
}

function readingWarnings(sourceInfo: SourceInfo): DataQualityCheck[] {
  const { checksumWarnings, unmatchedLabels, statementSource } = sourceInfo;
  // Totals are rows left out on purpose and are reported apart from the others: 12 skipped rows
  // with 4 totals among them give one message about 4 and another about 8.
  const skippedRows = sourceInfo.skippedRows.filter(({ total }) => !total);
  const totals = sourceInfo.skippedRows.length - skippedRows.length;
  const checks: DataQualityCheck[] = [];
  if (checksumWarnings.length)
    checks.push({
      checkCode: 'KAYNAK_TOPLAMLARI',
      severity: 'WARNING',
      passed: false,
      message: listed(checksumWarnings, ' '),
      detail: { checksumWarnings },
    });
  // The message names five labels at most, while the detail keeps them all.
  if (unmatchedLabels.length)
    checks.push({
      checkCode: 'TANINMAYAN_KALEM',
      severity: 'WARNING',
      passed: false,
      message: `${unmatchedLabels.length} kalem tanınamadı ve dışarıda kaldı: ${listed(unmatchedLabels, ', ')}. Gerekirse önizlemede elle ekleyin.`,
      detail: { unmatchedLabels },
    });
  // Passes by definition, so it shows among the source checks but `openReadingChecks` filters it
  // out.
  if (totals)
    checks.push({
      checkCode: 'GRUP_TOPLAMLARI',
      severity: 'INFO',
      passed: true,
      message: `${totals} sınıf ve grup toplamı satırı tanındı; hesaplar ikinci kez sayılmadı.`,
    });
  // Skipped rows fail only for a statement source. For a trial balance they pass as information,
  // and so never reach the result of `openReadingChecks`.
  if (skippedRows.length)
    checks.push({
      checkCode: 'ATLANAN_SATIR',
      severity: statementSource ? 'WARNING' : 'INFO',
      passed: !statementSource,
      message: `${formatInteger(skippedRows.length)} satır hesap satırı sayılmadı: ${listed(
        skippedRows.map(({ rowNo, reason }) => `satır ${rowNo}: ${reason}`),
        ' ',
      )}`,
    });
  return checks;
}

function hierarchyCheck(sourceInfo: SourceInfo): DataQualityCheck[] {
  // Whether the hierarchy was applied doubles as the outcome: a note without an applied hierarchy
  // is a warning, and no note means no check.
  const { hierarchyApplied: passed, hierarchyNote: message } = sourceInfo;
  if (!message) return [];
  return [{ checkCode: 'HESAP_HIYERARSISI', severity: passed ? 'INFO' : 'WARNING', passed, message }];
}

/**
 * What the reading left open, for the analysis: its lines no longer show it. Rows that were lost or may count twice
 * need the user's word, who may have mended them in the preview; the rest is only told.
 */
export function openReadingChecks(sourceInfo: SourceInfo): DataQualityCheck[] {
  const { parseErrors } = sourceInfo;
  // Built even when there are no errors, but added to the list below only if there are some.
  const unread: DataQualityCheck = {
    checkCode: 'TUTAR_OKUMA',
    severity: 'WARNING',
    passed: false,
    message: `Dosyanın ${formatInteger(parseErrors.length)} satırında tutar okunamadı ve bu satırlar mizana alınmadı: ${listed(
      parseErrors.map(({ rowNo, message }) => `satır ${rowNo}: ${message}`),
      '; ',
    )}. Önizlemede eklemediyseniz tablolar eksik çıkar.`,
  };
  // Reading warnings are lowered to INFO here, while unread amounts and the hierarchy keep
  // WARNING. The filter must go by `passed`: by severity it would lose the lowered ones, which
  // still failed.
  return [
    ...(parseErrors.length ? [unread] : []),
    ...hierarchyCheck(sourceInfo),
    ...readingWarnings(sourceInfo).map((check) => ({ ...check, severity: 'INFO' as const })),
  ].filter(({ passed }) => !passed);
}

function activityCheck({ beyannameMeta, companyNaceCode }: CheckedSource): DataQualityCheck[] {
  const faaliyetKodu = beyannameMeta?.faaliyetKodu;
  if (!faaliyetKodu) return [];
  // The company's code is formatted first because the two are then compared character by
  // character.
  const companyCode = companyNaceCode && formatNaceDigits(companyNaceCode);
  // A company without a code can't contradict the declaration, so this passes and the message just
  // states the declared code.
  const passed = !companyCode || companyCode === faaliyetKodu;
  return [
    {
      checkCode: 'FAALIYET_KODU',
      severity: passed ? 'INFO' : 'WARNING',
      passed,
      message: passed
        ? `Beyannamedeki faaliyet kodu: ${faaliyetKodu}.`
        : `Beyannamedeki faaliyet kodu ${faaliyetKodu}, şirket kartındaki NACE kodu ${companyCode}. Güncel olanı şirket kartına yazın.`,
      detail: { faaliyetKodu },
    },
  ];
}

/** What the source and its statements tell, to stand before and after the checks of the trial balance. */
export function sourceChecks(source: CheckedSource): { front: DataQualityCheck[]; back: DataQualityCheck[] } {
  // The order counts: it is the order of `front`, except for a statement source, whose rules sort
  // the checks again and may soften them.
  const statements = [
    ...runBalanceSheetChecks(source.balanceSheet, source.companyType),
    ...resultCheck(source),
    ...declaredResultCheck(source),
  ];
  // The rules for statement sources touch `front` alone; the checks in `back` keep their severity
  // and order.
  return {
    front: source.sourceInfo.statementSource ? applyStatementSourceRules(statements) : statements,
    back: [
      ...readingWarnings(source.sourceInfo),
      ...hierarchyCheck(source.sourceInfo),
      ...activityCheck(source),
    ],
  };
}
