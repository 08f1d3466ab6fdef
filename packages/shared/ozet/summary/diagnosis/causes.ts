/*
 * Explains weak ratios by comparing their numerator and denominator with the previous period. Each
 * ratio gives at most one sentence, which tells both sides where known and names the one that
 * moved more in proportion.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { formatRatioValue, termUnitOf } from '../../../text/ratio-value.ts';
import type { SummaryRatio, SummaryTerm } from '../input.ts';
import { lowered, type Sentence } from '../sentences.ts';

export interface Cause extends Sentence {
  estimated: boolean;
}

/**
 * Null when a value is missing or the previous one is zero, which would divide by zero. The sign
 * is dropped, so 100 to 80 and 100 to 120 both give 0.2.
 */
const relativeMove = ({ value, previous }: SummaryTerm): Decimal | null =>
  value && previous && !previous.isZero() ? value.minus(previous).dividedBy(previous).abs() : null;

/** Which side of each weak ratio has moved against the previous period. */
export const ratioCauses = (weak: readonly SummaryRatio[]): Cause[] =>
  weak.flatMap(({ code, name, numerator, denominator, figure: { status, sources } }) => {
    const amount = (value: Decimal) => formatRatioValue(termUnitOf(code), value);
    const moves = [numerator, denominator].flatMap(({ label, value, previous }) => {
      if (!value || !previous) return [];
      return `${lowered(label)} ${value.eq(previous) ? `değişmedi (${amount(value)})` : `${amount(previous)} iken ${amount(value)} oldu`}`;
    });
    // An unchanged side still gets its "değişmedi" text in `moves`, so that list alone can't tell
    // whether there is a cause to report.
    const hasMoved = [numerator, denominator].some(
      ({ value, previous }) => value && previous && !value.eq(previous),
    );
    if (!hasMoved) return [];
    // A numerator going from 100 to 120 (0.2) against a denominator from 50 to 80 (0.6) names the
    // denominator. Equal moves, or one that can't be worked out, name neither.
    const [above, below] = [relativeMove(numerator), relativeMove(denominator)];
    const driver =
      above && below && !above.eq(below)
        ? `; oransal olarak daha çok değişen ${lowered((above.gt(below) ? numerator : denominator).label)}`
        : '';
    return { text: `${name}: ${moves.join(', ')}${driver}.`, estimated: status !== 'kesin', sources };
  });
