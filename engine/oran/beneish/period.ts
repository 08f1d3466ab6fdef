/*
 * Builds the figures of one period from its trial balance lines. The lines pass once through
 * statementsOf, and the balance sheet, the income statement and the snapshot it gives each supply
 * a part of the amounts. Depreciation isn't read from the lines: the caller hands it in with its
 * note and sources. An amount that is unknown or can't be relied on stays null, which keeps it
 * apart from a real zero.
 */
import { knownAmounts } from '#shared/analiz/snapshot/amounts.ts';
import { lacksCostOfSales } from '#shared/analiz/snapshot/ratio-snapshot.ts';
import { groupAmount } from '#shared/analiz/tablolar/balance/read.ts';
import { groupItemCode } from '#shared/analiz/tablolar/chart/groups.ts';
import { incomeLine } from '#shared/analiz/tablolar/income/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import { statementsOf } from '../../analiz/statements.ts';

/** The amounts of a period that the model reads. */
export interface BeneishAmounts {
  receivables: Decimal | null;
  sales: Decimal | null;
  cogs: Decimal | null;
  currentAssets: Decimal | null;
  /** Tangible fixed assets. */
  ppe: Decimal | null;
  totalAssets: Decimal | null;
  depreciation: Decimal | null;
  /** Operating expenses. */
  sga: Decimal | null;
  currentLiabilities: Decimal | null;
  longTermDebt: Decimal | null;
  netProfit: Decimal | null;
}
export type BeneishField = keyof BeneishAmounts;

export interface BeneishPeriod extends BeneishAmounts {
  label: string;
  months: number;
  /**
   * One flag for the whole period: an estimated income statement, a synthetic result on the sheet
   * or an estimated depreciation each sets it, and a variable calculated from the period then
   * counts as an estimate.
   */
  estimated: boolean;
  /** Why the depreciation is missing. */
  depreciationNote: string | null;
  sources: Readonly<Partial<Record<BeneishField, readonly SourceRef[]>>>;
}

interface PeriodOptions {
  label: string;
  months: number;
  /** Left out, the statements' own; null, there is none to rely on. */
  netProfit?: Decimal | null | undefined;
  depreciation: Decimal | null;
  depreciationEstimated?: boolean;
  depreciationNote?: string | null;
  depreciationSources?: readonly SourceRef[];
}

export function beneishPeriodFromLines(
  lines: readonly ParsedMizanLine[],
  { label, months, depreciation, ...options }: PeriodOptions,
): BeneishPeriod {
  const { sheet, income, snapshot } = statementsOf(lines, months);
  const ppe = groupAmount(sheet, 'DURAN', '25');
  const longTermDebt = groupAmount(sheet, 'UVYK', '40');
  // Null and zero differ here: without an income statement the expenses are unknown, while a
  // statement that has no such line means there were none.
  const expenses = income.available ? (incomeLine(income, 'GT.FAAL_GID')?.amount ?? ZERO) : null;
  const { sources } = snapshot;
  const known = knownAmounts(snapshot);
  // Compared with undefined because ?? would replace a null as well, and a null from the caller
  // has to survive.
  const netProfit = options.netProfit === undefined ? snapshot.netProfit : options.netProfit;
  // A margin or profit that lacks the cost of what was sold would pass for a manipulated one.
  const withoutCost = lacksCostOfSales(snapshot);
  // Cost and profit are withheld together when the cost of sales is lacking. Expenses change their
  // sign, so −300 on the statement becomes 300 here; a zero is still a Decimal object, hence
  // truthy, and isn't lost in the && test.
  return {
    label,
    months,
    depreciation,
    ppe,
    longTermDebt,
    receivables: known.dsoAlacak ?? known.ticariAlacak,
    sales: snapshot.netSales,
    cogs: withoutCost ? null : snapshot.smm,
    currentAssets: known.donen,
    totalAssets: known.aktif,
    sga: expenses && ZERO.minus(expenses),
    currentLiabilities: known.kvyk,
    netProfit: withoutCost ? null : netProfit,
    estimated: income.estimated || sheet.hasSyntheticPnl || (options.depreciationEstimated ?? false),
    depreciationNote: options.depreciationNote ?? null,
    sources: {
      receivables: snapshot.dsoAlacak ? sources.dsoAlacak : sources.ticariAlacak,
      sales: sources.netSales,
      cogs: sources.smm,
      currentAssets: sources.donen,
      ppe: [tabloRef(groupItemCode('DURAN', '25'), '25 Maddi Duran Varlıklar', ppe)],
      totalAssets: sources.aktif,
      depreciation: options.depreciationSources,
      sga: expenses ? [tabloRef('GT.FAAL_GID', 'Faaliyet Giderleri', expenses)] : [],
      currentLiabilities: sources.kvyk,
      longTermDebt: [tabloRef(groupItemCode('UVYK', '40'), '40 Mali Borçlar (UV)', longTermDebt)],
      netProfit: sources.netProfit,
    },
  };
}
