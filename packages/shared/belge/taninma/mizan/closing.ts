import type { Quantity } from './quantities.ts';

/** Opening balance + turnover = closing balance, in every account. */
export interface Closing {
  closing: Quantity;
  turnover: Quantity;
  /** None where the turnovers hold the opening entry. */
  opening: Quantity | null;
}

/** Rows that may differ, as a list mended by hand has them. */
const ODD_SHARE = 0.02;
/** … and that may stand on another side than usual, where no sign tells it. */
const UNUSUAL_SIDE_SHARE = 0.15;
/** In kuruş; whole liras are rounded. */
const ROUNDING = 2;
const WHOLE_LIRA_ROUNDING = 200;

const isWhole = ({ net }: Quantity) => net.every((amount) => amount % 100 === 0);

const toleranceOf = (quantities: readonly Quantity[]) =>
  quantities.every(isWhole) ? WHOLE_LIRA_ROUNDING : ROUNDING;

function holds(closing: Quantity, turnover: Quantity, opening: Quantity | null, tolerance: number): boolean {
  const { net } = closing;
  const isUnsigned = closing.isUnsigned || opening?.isUnsigned;
  const most = Math.floor(net.length * (isUnsigned ? UNUSUAL_SIDE_SHARE : ODD_SHARE));
  let odd = 0;
  for (let index = 0; index < net.length; index++) {
    const sum = (opening?.net[index] ?? 0) + (turnover.net[index] ?? 0);
    if (Math.abs((net[index] ?? 0) - sum) > tolerance && ++odd > most) return false;
  }
  return true;
}

const isFilled = ({ net }: Quantity) => net.some((amount) => amount !== 0);

export const isSameBalance = (one: Quantity, other: Quantity): boolean =>
  one === other || holds(one, other, null, toleranceOf([one, other]));

/**
 * The closing balances that the figures themselves prove, each balance once. Two of them are those of two years or
 * currencies: of one year the figures prove one.
 */
export function provenClosings(quantities: readonly Quantity[]): Closing[] {
  const filled = quantities.filter(isFilled);
  const turnovers = filled.filter(({ credit }) => credit !== null);
  const found: Closing[] = [];
  for (const closing of filled.filter(({ isGross }) => !isGross))
    for (const turnover of turnovers) {
      if (turnover === closing) continue;
      if (turnover.isGross && holds(closing, turnover, null, toleranceOf([closing, turnover])))
        found.push({ closing, turnover, opening: null });
      for (const opening of filled)
        if (
          opening !== closing &&
          opening !== turnover &&
          !opening.isGross &&
          // Twice the same is another unit of it.
          !isSameBalance(opening, turnover) &&
          holds(closing, turnover, opening, toleranceOf([closing, turnover, opening]))
        )
          found.push({ closing, turnover, opening });
    }
  // What a later balance begins with is none of the period's end.
  const last = found.filter(({ closing }) => !found.some(({ opening }) => opening === closing));
  return last.filter(
    ({ closing }, index) => last.findIndex((other) => isSameBalance(other.closing, closing)) === index,
  );
}
