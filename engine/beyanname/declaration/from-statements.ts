import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { type ParameterSet, type ParameterVersion, parameterDecimal } from '#shared/parametre/versions.ts';
import type { YearLedger } from '#shared/vergi/adat/year.ts';
import { relatedDebtOf } from '../../uyum/thin-cap.ts';
import { type BeyannameAnalysis, buildBeyannameAnalysis } from './analysis.ts';

const SHAREHOLDER_DEBTS = ['331', '431'];

interface StatementsOfDeclaration {
  meta: BeyannameMeta;
  lines: readonly ParsedMizanLine[];
  bs: BalanceSheet;
  is: IncomeStatement;
  parameters: ParameterSet | null | undefined;
  asOf: string;
  /** What moved on the partners' accounts since the fiscal year began. */
  partnerYear?: YearLedger | null | undefined;
}

export function buildBeyannameAnalysisFromStatements(input: StatementsOfDeclaration): BeyannameAnalysis {
  const { meta, lines, bs, is, parameters, asOf } = input;
  const related = relatedDebtOf(lines, [], input.partnerYear);
  const reader = new ParameterReader(parameters, asOf);
  const multiple = reader.version('ORTULU_SERMAYE_KATI');
  const rate = reader.version('KV_ORANI');
  const minimumRate = reader.version('AKV_ORANI');
  return buildBeyannameAnalysis({
    meta,
    ozkaynakToplam: sectionTotal(bs, 'OZKAYNAK'),
    // A debit balance there is money that the shareholders owe, not a debt to them.
    ortaklaraBorcBakiye: related.day
      ? related.total
      : Decimal.max(ZERO, accountSum(lines, SHAREHOLDER_DEBTS, 'alacak')),
    ortuluKatsayi: parameterDecimal(multiple),
    ortuluKatsayiKaynak: sourceText(multiple),
    kvOrani: parameterDecimal(rate),
    kvOraniKaynak: sourceText(rate),
    akvOrani: parameterDecimal(minimumRate),
    akvOraniKaynak: sourceText(minimumRate),
    vergiKarsiligi: is.available ? is.taxProvision : null,
    vergiOncesiKar: is.available ? is.profitBeforeTax : null,
  });
}

/** The analysis of a return that was recorded after the run: from the trial balance of the run. */
export const beyannameAnaliziKur = (
  meta: BeyannameMeta,
  lines: readonly ParsedMizanLine[],
  parameters: ParameterSet | null | undefined,
  asOf: string,
  partnerYear: YearLedger | null,
): BeyannameAnalysis =>
  buildBeyannameAnalysisFromStatements({
    meta,
    lines,
    bs: buildBalanceSheet(lines),
    is: buildIncomeStatement(lines),
    parameters,
    asOf,
    partnerYear,
  });

const sourceText = (version: ParameterVersion | null): string | null =>
  version && `${version.basis} (${version.status})`;
