/** The main account (three digits in the uniform chart of accounts) of an account with its sub-accounts. */
export const anaHesapKodu = (accountCode: string): string => accountCode.slice(0, 3);

/** The main account at the start of a detailed code; none when the code doesn't begin with three digits. */
export const extractMainAccountCode = (accountCode: string): string | undefined =>
  /^\d{3}/.exec(accountCode.trim())?.[0];
