// The two equal parts in which a year's income tax is paid.
export type Instalment = 1 | 2 | null;

export const partOf = (minor: number, instalment: Instalment): number =>
  instalment ? Math[instalment === 1 ? 'ceil' : 'floor'](minor / 2) : minor;

/** With the first instalment the whole year may be paid. */
export const partsOf = (minor: number, instalment: Instalment): number[] =>
  instalment === 1 ? [partOf(minor, instalment), minor] : [partOf(minor, instalment)];

/** Whether both halves and the stamp duties on the first slip make what the office has written for the year. */
function isHalfBeside(dutiesMinor: number, yearMinor: number, halfMinor: number): boolean {
  const restMinor = yearMinor - 2 * halfMinor;
  // Beside a smaller half, the first one with its duties may look like the year.
  return halfMinor > dutiesMinor && restMinor > 0 && restMinor <= dutiesMinor;
}

/** What tells how much of a payment for the first half was for the second. */
export interface SecondHalf {
  minor: number;
  /** What its return, or the office, asks for beside it. */
  totalMinor: number;
  /** Only the office tells of it, as a part of its own. */
  isPart: boolean;
  isDeclared: boolean;
  /** What the office has written for the whole year beside the part. */
  yearMinor: number;
  /** The most that stamp duties add to the first slip. */
  dutiesMinor: number;
  /** What they may come to. */
  fixedDuties: readonly number[];
}

interface PaidFirst {
  minor: number;
  /** It is just the tax before a correction. */
  isTaxAlone: boolean;
  /** The most that it may hold of a surcharge, and what it holds by the day. */
  late: { mostMinor: number; withinMinor: number };
}

/**
 * The half of a stamp duty that a late first instalment has paid of the second one: which duties it held beside its
 * surcharge, the surcharge tells.
 */
function splitDutyIn(
  duties: readonly number[],
  paidMinor: number,
  overMinor: number,
  surchargeShare: number,
): number {
  const held = [0, ...duties].flatMap((duty) => [
    { duty, beyond: duty, ahead: 0 },
    { duty, beyond: partOf(duty, 2), ahead: partOf(duty, 2) },
  ]);
  // Just the duty was paid late without a surcharge.
  const gapOf = ({ duty, beyond }: (typeof held)[number]) =>
    beyond === overMinor ? 0 : Math.abs(overMinor - beyond - (paidMinor - duty) * surchargeShare);
  return held.toSorted((one, other) => gapOf(one) - gapOf(other))[0]?.ahead ?? 0;
}

/**
 * Of a payment for the first instalment what pays the second; the first slip holds the stamp duties, unless the payment was
 * just the tax before a correction.
 */
export function paidAhead(second: SecondHalf, { minor: paid, isTaxAlone, late }: PaidFirst): number {
  const { minor, isPart, isDeclared, yearMinor, dutiesMinor } = second;
  // Just half of what the office has written for the year is no rest: what was paid of it with the first half isn't off yet.
  const isHalf = minor > 0 && (minor === partOf(yearMinor, 2) || isHalfBeside(dutiesMinor, yearMinor, minor));
  if (isPart && !isHalf) return 0;
  const wholeMinor = isHalf ? yearMinor : second.totalMinor;
  const over = paid - (wholeMinor - minor);
  // Where the office has written the year's tax with the duties, each half has half of them.
  const mayBeSplit = !isDeclared && !isHalf;
  if (late.mostMinor && !isTaxAlone && paid < wholeMinor && over <= dutiesMinor + late.mostMinor)
    return mayBeSplit ? splitDutyIn(second.fixedDuties, paid, over, late.withinMinor / paid) : 0;
  const isSplit = mayBeSplit && 2 * over <= dutiesMinor;
  if (paid < wholeMinor && over <= (isTaxAlone || isSplit ? 0 : dutiesMinor)) return 0;
  return Math.max(0, isHalf ? Math.min(over, minor) : over);
}
