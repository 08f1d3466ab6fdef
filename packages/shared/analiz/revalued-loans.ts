/** The exchange difference of loans that a voucher books without any money. */
export interface RevaluedLoan {
  day: string;
  /** The accounts of the loans. */
  loans: readonly string[];
  /** The account of the cost or income. */
  accountCode: string;
  /** Income above zero. */
  minor: number;
}
