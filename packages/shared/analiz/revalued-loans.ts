/** The exchange difference of loans that a voucher books without any money. */
export interface RevaluedLoan {
  day: string;
  /** The accounts of the loans. */
  loans: readonly string[];
  /** The account of the cost or income, or of the asset that the loan has paid for. */
  accountCode: string;
  /** Income above zero. */
  minor: number;
}

/** The exchange difference of the company's own currency, on the account of the income or cost. */
export type RevaluedCash = Pick<RevaluedLoan, 'accountCode' | 'minor'>;
