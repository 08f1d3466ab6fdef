/*
 * Turns the uses in the contribution ledger into one row per period. The uses are grouped by their
 * period text, and each group is added up by source and as a whole. Every sum goes through one
 * helper that takes the amount to add as a callback and ties each part to its ledger record.
 * Nothing is kept between calls.
 */
import { combineSum } from '../../../money/combine.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import { settledFigure } from '../../../money/settled.ts';
import { src } from '../../../money/source-ref.ts';
import { compareText } from '../../../text/folding.ts';
import { CONTRIBUTION_SOURCE_LABELS } from '../records.ts';
import type { LedgerUse } from './entitlement.ts';
import { periodLabel } from './periods.ts';

/**
 * A row covers just the records written under that exact period text: uses of 2025-Q1 and of 2025
 * give two rows, and the year's row doesn't take in its quarters.
 */
export interface LedgerPeriod {
  period: string;
  investmentUsed: Figure;
  otherUsed: Figure;
  total: Figure;
  taxableBase: Figure;
  count: number;
}

function totalOf(uses: readonly LedgerUse[], amountOf: (use: LedgerUse) => Decimal): Figure {
  const part = (use: LedgerUse) => {
    const { id, certificateNo, period, source } = use;
    const label = [certificateNo, periodLabel(period), CONTRIBUTION_SOURCE_LABELS[source]].join(' · ');
    const amount = amountOf(use);
    const record = src('kayit', id, label, { amount, table: 'contribution_uses' });
    return settledFigure(figure(amount, [record], { unit: 'para' }), use.outdated);
  };
  // No uses give a plain zero without sources, so a period used from one source shows 0 for the
  // other.
  return uses.length ? combineSum(uses.map(part), 'para') : figure(0, [], { unit: 'para' });
}

/** By the text of the periods, the newest first: a year's quarters come before the year itself. */
export const summarizeLedger = (uses: readonly LedgerUse[]): LedgerPeriod[] =>
  [...Map.groupBy(uses, ({ period }) => period)]
    .sort(([a], [b]) => compareText(b, a))
    .map(([period, ofPeriod]) => {
      const usedFrom = (source: LedgerUse['source']) =>
        totalOf(
          ofPeriod.filter((use) => use.source === source),
          ({ used }) => used,
        );
      return {
        period,
        investmentUsed: usedFrom('yatirim'),
        otherUsed: usedFrom('diger'),
        total: totalOf(ofPeriod, ({ used }) => used),
        taxableBase: totalOf(ofPeriod, ({ taxableBase }) => taxableBase),
        count: ofPeriod.length,
      };
    });
