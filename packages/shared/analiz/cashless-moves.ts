/** What a voucher books on an account without any money: a machine as capital, goods as fixed assets. */
export interface CashlessMove {
  accountCode: string;
  /** Credits above zero. */
  minor: number;
}
