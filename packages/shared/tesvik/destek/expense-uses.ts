/** How much of an expense one support takes, be it by its allocations or by what is claimed of its institution. */
export interface ExpenseUse {
  /** The support record; a claim's file where it has none. */
  by: string;
  label: string;
  /** Of its programme in the catalogue. */
  programCode: string | null;
  allocatedMinor: number;
  claimedMinor: number;
}

/** What is claimed and what is allocated is one money. */
export const usedMinor = ({ allocatedMinor, claimedMinor }: ExpenseUse): number =>
  Math.max(allocatedMinor, claimedMinor);
