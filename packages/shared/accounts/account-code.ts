/** The main account (three digits in the uniform chart of accounts) of an account with its sub-accounts. */
export const anaHesapKodu = (accountCode: string): string => accountCode.slice(0, 3);
