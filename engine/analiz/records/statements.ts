/*
 * Flattens the computed balance sheet, income statement and cash flow into records whose amounts
 * are decimal text. Each builder brings its lines into one common shape and hands them to
 * recordLines, which takes the key from the item code, numbers the lines from 1 and converts the
 * figures. The order in which a builder lists its lines is therefore the order of the stored
 * statement. Only the balance sheet has a tree, held in parentKey; the other two express depth by
 * level alone.
 */
import type {
  BalanceGroup,
  BalanceSection,
  LineSource,
} from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { isAssetSection } from '#shared/analiz/tablolar/chart/sections.ts';
import { cashflowItemCode, TOTAL_ITEM_CODES } from '#shared/analiz/tablolar/item-codes.ts';
import { withFewerSources } from '#shared/analiz/tablolar/lines/account-slices.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { estimated, type Figure, missing } from '#shared/money/figure.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { CashflowLine, IndirectCashflow } from '../cash-flow/cash-flow.ts';
import type { PeriodStatements } from '../statements.ts';

export type StatementType = 'bilanco' | 'gelir_tablosu' | 'nakit_akim';

/** A statement as a run stores it: amounts are decimal text. */
export interface StatementRecord {
  type: StatementType;
  totalAssets: string | null;
  totalLiabEquity: string | null;
  hasSyntheticPnl: boolean;
  lines: StatementRecordLine[];
}

export interface StatementRecordLine {
  /**
   * Equal to the item code, so item codes must be unique within a statement: two lines with the
   * same code couldn't be told apart as parents.
   */
  key: string;
  /**
   * The key of the line above in the tree; null for the two balance-sheet totals and for the lines
   * of the other statements.
   */
  parentKey: string | null;
  itemCode: string;
  label: string;
  level: number;
  /** From 1. */
  orderNo: number;
  amount: string | null;
  isTotal: boolean;
  isSynthetic: boolean;
  /** The account group of a balance-sheet line, the kind of a cash-flow line. */
  sourceGroup: string | null;
  figure: FigureDto;
  /** The stored lines of the trial balance behind it. */
  sources: { lineId: string; amount: string }[];
}

/**
 * What a builder has to supply. Key and order number are left out because recordLines sets them,
 * and the figure is still in its computed form.
 */
type ComputedLine = Omit<StatementRecordLine, 'key' | 'orderNo' | 'figure'> & { figure: Figure };

/** A line is known by its item code. */
const recordLines = (lines: readonly ComputedLine[]): StatementRecordLine[] =>
  withFewerSources(lines).map(({ figure, ...line }, index) => ({
    ...line,
    key: line.itemCode,
    orderNo: index + 1,
    figure: toFigureDto(figure),
  }));

/** Lines that were never stored, such as those of a consolidation, can't be named. */
const storedSources = (sources: readonly LineSource[]): StatementRecordLine['sources'] =>
  sources.flatMap(({ lineRef, amount }) =>
    lineRef.id ? [{ lineId: lineRef.id, amount: decimalText(amount) }] : [],
  );

/**
 * Lists each side depth first: its total, then a section followed directly by its groups, then the
 * next section. If the first asset section has two groups, the total is number 1, the section 2,
 * the groups 3 and 4, and the next section 5.
 */
export function balanceSheetRecord({ sheet }: Pick<PeriodStatements, 'sheet'>): StatementRecord {
  const { totalAssets, totalLiabilitiesEquity, sections } = sheet;
  // The comparison with the flag puts a section on exactly one side, so none is lost or listed
  // twice. The item code passed in is that of the side's total and becomes the parent of its
  // sections; it must match the code given to total below.
  const sideLines = (itemCode: string, assets: boolean) =>
    sections
      .filter(({ section }) => isAssetSection(section) === assets)
      .flatMap((section) => [
        sectionLine(section, itemCode),
        ...section.groups.map((group) => groupLine(group, section)),
      ]);
  const total = (
    itemCode: string,
    label: string,
    amount: typeof totalAssets,
    figure: BalanceSection['figure'],
  ) => ({
    ...TOTAL_LINE,
    parentKey: null,
    itemCode,
    label,
    level: 0,
    amount: decimalText(amount),
    figure,
  });
  const { assets, liabilitiesEquity } = TOTAL_ITEM_CODES;
  return {
    type: 'bilanco',
    totalAssets: decimalText(totalAssets),
    totalLiabEquity: decimalText(totalLiabilitiesEquity),
    hasSyntheticPnl: sheet.hasSyntheticPnl,
    lines: recordLines([
      total(assets, 'AKTİF (VARLIKLAR) TOPLAMI', totalAssets, sheet.totalAssetsFigure),
      ...sideLines(assets, true),
      total(
        liabilitiesEquity,
        'PASİF (KAYNAKLAR) TOPLAMI',
        totalLiabilitiesEquity,
        sheet.totalLiabilitiesEquityFigure,
      ),
      ...sideLines(liabilitiesEquity, false),
    ]),
  };
}

/**
 * Shared by totals and section lines, since a section is a sum of its groups too. The spread
 * copies the reference to the one empty sources array, so nothing may be pushed into it. It is
 * read only when a record is built, which is why it can stand below the function that uses it.
 */
const TOTAL_LINE = { isTotal: true, isSynthetic: false, sourceGroup: null, sources: [] };

const sectionLine = (
  { itemCode, label, total, figure }: BalanceSection,
  parentKey: string,
): ComputedLine => ({
  ...TOTAL_LINE,
  parentKey,
  itemCode,
  label,
  level: 1,
  amount: decimalText(total),
  figure,
});

/**
 * The lowest level, and the only balance-sheet lines that name stored trial balance lines. Those
 * without a stored id are dropped from the sources, so the listed sources may add up to less than
 * the amount.
 */
const groupLine = (group: BalanceGroup, section: BalanceSection): ComputedLine => ({
  parentKey: section.itemCode,
  itemCode: group.itemCode,
  label: group.label,
  level: 2,
  amount: decimalText(group.amount),
  isTotal: false,
  isSynthetic: group.isSynthetic,
  sourceGroup: group.groupCode,
  figure: group.figure,
  sources: storedSources(group.sources),
});

/** Without an income statement the record has no lines. */
export const incomeStatementRecord = ({ income }: Pick<PeriodStatements, 'income'>): StatementRecord => ({
  type: 'gelir_tablosu',
  totalAssets: null,
  totalLiabEquity: null,
  hasSyntheticPnl: false,
  lines: recordLines(
    income.lines.map(({ itemCode, label, level, amount, isTotal, isSynthetic, figure, sources }) => ({
      parentKey: null,
      itemCode,
      label,
      level,
      amount: decimalText(amount),
      isTotal,
      isSynthetic,
      sourceGroup: null,
      figure,
      sources: storedSources(sources),
    })),
  ),
});

/**
 * With no parents in a cash flow, these levels are all that shows its structure.
 */
const CASHFLOW_LEVELS: Readonly<Record<CashflowLine['kind'], number>> = { BASLIK: 0, TOPLAM: 1, KALEM: 2 };

/**
 * Without a cash flow there is no record at all, unlike the income statement, which gives one
 * without lines. The item codes follow the position, so a line inserted in the middle shifts the
 * codes and keys of those after it. The sources go into the figure and the record's own list stays
 * empty; a line without an amount gets a missing figure with its note as the reason.
 */
export function cashflowRecord(cashflow: IndirectCashflow | null): StatementRecord | null {
  if (!cashflow) return null;
  return {
    type: 'nakit_akim',
    totalAssets: null,
    totalLiabEquity: null,
    hasSyntheticPnl: false,
    lines: recordLines(
      cashflow.lines.map(({ kind, label, amount, note, sources }, index) => ({
        parentKey: null,
        itemCode: cashflowItemCode(index + 1),
        label,
        level: CASHFLOW_LEVELS[kind],
        amount: decimalText(amount),
        isTotal: kind === 'TOPLAM',
        isSynthetic: false,
        sourceGroup: kind,
        figure: amount
          ? estimated(amount, sources, note ?? undefined, 'para')
          : missing(note ?? '', [], [], 'para'),
        sources: [],
      })),
    ),
  };
}
