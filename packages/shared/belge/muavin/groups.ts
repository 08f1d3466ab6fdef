/** Money lent to and by partners and affiliates, short and long term: interest is due on each of them (KVK md. 13/1). */
export const ADAT_ACCOUNT_GROUPS = [1, 2, 3, 4].flatMap((kind) => [`${kind}31`, `${kind}32`, `${kind}33`]);

export const ACCOUNT_GROUP_PATTERN = /^(\d{3}(\.\d+)*)?$/;
export const ACCOUNT_GROUP_MESSAGE = 'Hesap grubu 3 haneli bir kodla başlamalıdır (örneğin 120).';
