// What banks charged against what was agreed with them.
import { combineDiff, combineRatio, combineSum } from '../../money/combine.ts';
import { type Figure, figure } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { compareText } from '../../text/folding.ts';
import { costTypeLabel } from '../kayit/vocabulary.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import type { EngineBankCost } from '../kredi/records.ts';
import { type BankScope, inScope } from '../kredi/scope.ts';

/** The difference is charged less agreed. */
type Amounts = Record<'agreed' | 'charged' | 'difference', Figure>;

/**
 * The comparison behind "overcharged" is strict: a line charged exactly what was agreed has a
 * difference of zero and is not overcharged.
 */
export interface BankCostLine extends Amounts {
  row: EngineBankCost;
  overcharged: boolean;
}

/**
 * Currency is part of what identifies a summary, so amounts of different currencies are not added
 * together.
 */
export type BankCostSummary = Amounts & Pick<EngineBankCost, 'currency' | 'year' | 'costType'>;

export interface BankCostTotal extends Amounts {
  bankId: string;
  bankName: string;
  currency: string;
  count: number;
  /** The difference as a fraction of what was agreed. */
  deviation: Figure;
}

/**
 * The three figures of a line share one source, the record itself. The difference is taken in
 * whole minor units before conversion: 100_00n agreed and 125_50n charged leave 25_50n, or 25.50.
 * It is negative when the bank charged less than agreed.
 */
function lineOf(row: EngineBankCost, labeler: Labeler): BankCostLine {
  const label = `${labeler.bank(row.bankId)} · ${costTypeLabel(row.costType)} maliyeti ${row.costDate}`;
  const sources = [
    src('kayit', row.id, label, { table: 'bank_costs', date: row.costDate, doubt: row.doubt }),
  ];
  const money = (minor: bigint) => figure(fromMinor(minor), sources, { unit: 'para' });
  return {
    row,
    agreed: money(row.agreedMinor),
    charged: money(row.chargedMinor),
    difference: money(row.chargedMinor - row.agreedMinor),
    overcharged: row.chargedMinor > row.agreedMinor,
  };
}

/** The lines that share a key, each group with its first record and its sums. */
function sumsBy(lines: readonly BankCostLine[], keyOf: (row: EngineBankCost) => string) {
  // Map.groupBy creates a group with its first member, so no group is empty, and groups come in
  // the order in which their keys first appear; both callers sort afterwards.
  return [...Map.groupBy(lines, ({ row }) => keyOf(row)).values()].flatMap((own) => {
    const agreed = combineSum(
      own.map((line) => line.agreed),
      'para',
    );
    const charged = combineSum(
      own.map((line) => line.charged),
      'para',
    );
    // Both sums come from the same records, so the sources of the charged sum serve for the
    // difference too.
    const difference = { ...combineDiff(charged, agreed, 'para'), sources: charged.sources };
    // The first record stands for its group. Just the fields that went into the key are sure to be
    // equal throughout it, so callers may take no others from "row". The slice gives one result
    // per group without an undefined case to handle.
    return own
      .slice(0, 1)
      .map(({ row }) => ({ row, count: own.length, amounts: { agreed, charged, difference } }));
  });
}

export function bankCostReport(
  rows: readonly EngineBankCost[],
  filters: BankScope & { year?: number } = {},
  labeler: Labeler = PLAIN_LABELER,
): { lines: BankCostLine[]; summaries: BankCostSummary[] } {
  // Without a year in the filters a row's year is compared with itself, so it passes. The filter
  // makes a new array, so sorting leaves the caller's rows in their order; the id settles equal
  // dates.
  const lines = rows
    .filter((row) => inScope(filters, row) && row.year === (filters.year ?? row.year))
    .sort((a, b) => compareText(a.costDate, b.costDate) || compareText(a.id, b.id))
    .map((row) => lineOf(row, labeler));
  const summaries = sumsBy(lines, (row) => `${row.currency}|${row.year}|${row.costType}`)
    .map(({ row: { currency, year, costType }, amounts }) => ({ currency, year, costType, ...amounts }))
    .sort(
      (a, b) => compareText(a.currency, b.currency) || a.year - b.year || compareText(a.costType, b.costType),
    );
  return { lines, summaries };
}

/**
 * Works on finished lines, so the totals cover the same scope and year as the report that made
 * them. Years and cost types are merged here, currencies are not: a bank with costs in two
 * currencies gets two totals.
 */
export const bankCostTotals = (lines: readonly BankCostLine[], labeler: Labeler): BankCostTotal[] =>
  sumsBy(lines, (row) => `${row.bankId}|${row.currency}`)
    .map(({ row: { bankId, currency }, count, amounts }) => {
      const bankName = labeler.bank(bankId);
      // With 1,000 agreed and 1,250 charged, the difference of 250 gives a deviation of 0.25.
      const ratio = combineRatio(amounts.difference, amounts.agreed, 'yuzde', `${bankName} sapma oranı`);
      return {
        bankId,
        bankName,
        currency,
        count,
        ...amounts,
        deviation: { ...ratio, sources: amounts.agreed.sources },
      };
    })
    .sort((a, b) => compareText(a.currency, b.currency) || compareText(a.bankName, b.bankName));
