import type { Decimal, DecimalInput } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import type { Risk } from '../fizibilite/break-even.ts';
import { YATIRIM_DISCLAIMER } from '../settings.ts';

export const item = (key: string, label: string, figure: Figure) => ({ key, label, figure });
type Item = ReturnType<typeof item>;

interface Check {
  rule: string;
  /** None when it couldn't be checked. */
  passed: boolean | null;
  message: string;
}

type Absent = false | null | undefined;

interface Content {
  headline: Item;
  items: Item[];
  /** Those whose figures are missing fall away, like the comments. */
  checks?: (Check | Absent)[];
  comments: (string | Absent)[];
  risk?: Risk;
  criticalAssumptions?: string[];
}

/** What a tool's result comes to, for the side of its form and the top of its document. */
export const cardOf = ({
  headline,
  items,
  checks = [],
  comments,
  risk,
  criticalAssumptions = [],
}: Content) => ({
  headline,
  items,
  checks: checks.flatMap((one) => one || []),
  comments: comments.flatMap((one) => one || []),
  risk: risk ?? null,
  criticalAssumptions,
  disclaimer: YATIRIM_DISCLAIMER,
});

export const gt = ({ value }: Figure, bound: DecimalInput): boolean | null => value?.gt(bound) ?? null;

/** None when the figures that decide it are missing. */
export const check = (
  rule: string,
  passed: boolean | null | undefined,
  yes: string,
  no: string,
): Check | null => (typeof passed === 'boolean' ? { rule, passed, message: passed ? yes : no } : null);

export const about = ({ value }: Figure, sentence: (value: Decimal) => string): string | null =>
  value && sentence(value);
