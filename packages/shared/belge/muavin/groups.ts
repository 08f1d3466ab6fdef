/** Receivables from and payables to partners, short and long term. */
export const ADAT_ACCOUNT_GROUPS = ['131', '231', '331', '431'];

export const ACCOUNT_GROUP_PATTERN = /^(\d{3}(\.\d+)*)?$/;
export const ACCOUNT_GROUP_MESSAGE = 'Hesap grubu 3 haneli bir kodla başlamalıdır (örneğin 120).';
