/*
 * Collects the inputs for the analysis of a tax return and hands them to buildBeyannameAnalysis in
 * one call. One function takes a balance sheet and an income statement that are ready; the other
 * builds both from main accounts and then calls the first, so the two ways share one set of rules.
 * Rates and the thin-capitalisation multiple are read through one ParameterReader, made from the
 * parameters and asOf. What can't be derived goes on as null, so the analysis can tell an unknown
 * figure from a zero.
 */
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { type ParameterSet, type ParameterVersion, parameterDecimal } from '#shared/parametre/versions.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { ownRateCode } from '#shared/vergi/parameter-codes.ts';
import { declaredThinCap, ortuluSermayeDegerlendir, type ThinCapInput } from '../../uyum/thin-cap.ts';
import { type BeyannameAnalysis, buildBeyannameAnalysis } from './analysis.ts';

/** What the thin-capitalisation limit looks at. */
type RelatedDebts = Pick<
  ThinCapInput,
  'lines' | 'openingLines' | 'foundedOn' | 'marks' | 'partnerYear' | 'earlierBalances'
>;

interface StatementsOfDeclaration extends RelatedDebts {
  meta: BeyannameMeta;
  bs: BalanceSheet;
  is: IncomeStatement;
  naceCode: string | null | undefined;
  parameters: ParameterSet | null | undefined;
  asOf: string;
}

/**
 * The thin-capitalisation result is worked out here from the trial balance lines, the debts'
 * details and the equity at period end, while tax figures come from the income statement.
 */
export function buildBeyannameAnalysisFromStatements(input: StatementsOfDeclaration): BeyannameAnalysis {
  const { meta, lines, bs, is, parameters, asOf, openingLines, marks, partnerYear, earlierBalances } = input;
  const reader = new ParameterReader(parameters, asOf);
  const multiple = reader.version('ORTULU_SERMAYE_KATI');
  const rateCode = ownRateCode(input.naceCode);
  // Without a rate code there is nothing to look up: rate is then null, and both kvOrani and its
  // source text are derived from that null.
  const rate = rateCode && reader.version(rateCode);
  const minimumRate = reader.version('AKV_ORANI');
  // Used twice below: the limit needs a number and gets ZERO for a missing multiple, while the
  // analysis itself gets the null.
  const ortuluKatsayi = parameterDecimal(multiple);
  // Without the cost of what was sold the profit is far too high to be taxed or paid out.
  const isProfitWhole = is.available && is.netProfitReliable && !is.periodicInventory;
  // The tax provision needs just an available income statement, but the profit before tax also
  // needs isProfitWhole. With a periodic inventory, for example, vergiKarsiligi is filled and
  // vergiOncesiKar is null.
  return buildBeyannameAnalysis({
    meta,
    ortuluSermaye: ortuluSermayeDegerlendir({
      coefficient: ortuluKatsayi ?? ZERO,
      lines,
      openingLines,
      foundedOn: input.foundedOn,
      marks,
      partnerYear,
      earlierBalances,
      declared: declaredThinCap(meta.ortuluSermaye),
      periodEndEquity: sectionTotal(bs, 'OZKAYNAK'),
    }),
    ortuluKatsayi,
    ortuluKatsayiKaynak: sourceText(multiple),
    kvOrani: parameterDecimal(rate),
    kvOraniKaynak: sourceText(rate),
    akvOrani: parameterDecimal(minimumRate),
    akvOraniKaynak: sourceText(minimumRate),
    vergiKarsiligi: is.available ? is.taxProvision : null,
    vergiOncesiKar: isProfitWhole ? is.profitBeforeTax : null,
    istirakKazanci: exemptDividends(lines),
  });
}

/** The analysis of a return that was recorded after the run: from the main accounts of its trial balance. */
export const beyannameAnaliziKur = (
  meta: BeyannameMeta,
  mainAccounts: readonly ParsedMizanLine[],
  debts: RelatedDebts & Pick<StatementsOfDeclaration, 'naceCode'>,
  parameters: ParameterSet | null | undefined,
  asOf: string,
): BeyannameAnalysis =>
  buildBeyannameAnalysisFromStatements({
    ...debts,
    meta,
    bs: buildBalanceSheet(mainAccounts),
    is: buildIncomeStatement(mainAccounts),
    parameters,
    asOf,
  });

/**
 * Joins basis and status as "basis (status)"; a parameter without a version has no source, so null
 * passes through.
 */
const sourceText = (version: ParameterVersion | null): string | null =>
  version && `${version.basis} (${version.status})`;
