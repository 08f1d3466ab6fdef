import type { CashflowKind } from './statuses.ts';

/** A settled item of the cash plan. While it is, the money of the record behind it has moved. */
export interface BookedItem {
  kind: CashflowKind;
  amountMinor: number;
  dueDate: string;
  /** Not kept for what was settled long ago. */
  settledOn: string | null;
}

export const dayBooked = ({ settledOn, dueDate }: BookedItem): string => settledOn ?? dueDate;

/**
 * What a form sends back of a booked record as it was shown (`booked`) stays as it is stored, so that the record is open
 * again when the booking is taken back.
 */
export const storedUnlessChanged = <Fields extends object>(
  input: NoInfer<Fields>,
  stored: NoInfer<Fields>,
  booked: Fields,
): Fields =>
  Object.entries(booked).every(([key, shown]) => input[key as keyof Fields] === shown) ? stored : input;
