/** What is still owed for fixed assets on one account, as the ledger's vouchers tell it. */
export interface UnpaidAssets {
  accountCode: string;
  /** By how much it grew in the period, without its VAT; what the company is owed for sold ones is below zero. */
  minor: number;
}

/** What the ledger's vouchers book on an account as the gain on sold fixed assets, or below zero as their loss. */
export type SoldAssets = UnpaidAssets;
