/** What a voucher books on an account without any money: a machine as capital, goods as fixed assets. */
export interface CashlessMove {
  accountCode: string;
  /** Credits above zero. */
  minor: number;
  /** A dividend that came as money on the day on which it was written as income: nobody owed it. */
  isPaidDividend?: true;
  /** Interest or an exchange difference that stands on this current account instead of having been paid. */
  addedTo?: string;
}
