export const PAYMENT_STATUSES = ['gecerli', 'iptal'] as const;
export type PaymentStatus = (typeof PAYMENT_STATUSES)[number];

export const PAYMENT_STATUS_LABELS: Readonly<Record<PaymentStatus, string>> = {
  gecerli: 'Geçerli',
  iptal: 'Geri alındı',
};

export const APPROVAL_STATUSES = ['hazirlandi', 'onaylandi', 'reddedildi', 'gerceklesti', 'iptal'] as const;
export type ApprovalStatus = (typeof APPROVAL_STATUSES)[number];

export const APPROVAL_STATUS_LABELS: Readonly<Record<ApprovalStatus, string>> = {
  hazirlandi: 'Hazırlandı',
  onaylandi: 'Onaylandı',
  reddedildi: 'Reddedildi',
  gerceklesti: 'Gerçekleşti',
  iptal: 'İptal edildi',
};

/** Whom a request waits for; an open one reserves its amount of what remains to be paid. */
const APPROVAL_WAITS_FOR: Readonly<Record<ApprovalStatus, 'approval' | 'payment' | null>> = {
  hazirlandi: 'approval',
  onaylandi: 'payment',
  reddedildi: null,
  gerceklesti: null,
  iptal: null,
};
export const awaitsApproval = ({ status }: { status: ApprovalStatus }): boolean =>
  APPROVAL_WAITS_FOR[status] === 'approval';
export const awaitsPayment = ({ status }: { status: ApprovalStatus }): boolean =>
  APPROVAL_WAITS_FOR[status] === 'payment';
export const isOpenApproval = ({ status }: { status: ApprovalStatus }): boolean =>
  APPROVAL_WAITS_FOR[status] !== null;
export const OPEN_APPROVAL_STATUSES = APPROVAL_STATUSES.filter((status) => isOpenApproval({ status }));

/** An expected collection, or a planned payment. */
export const CASHFLOW_KINDS = ['tahsilat', 'odeme'] as const;
export type CashflowKind = (typeof CASHFLOW_KINDS)[number];

/** Entered by a user, a tax payment, or planned by another module. */
export const CASHFLOW_SOURCES = ['manuel', 'vergi', 'diger'] as const;
export type CashflowSource = (typeof CASHFLOW_SOURCES)[number];

export const CASHFLOW_SOURCE_LABELS: Readonly<Record<CashflowSource, string>> = {
  manuel: 'Planlı ödeme',
  vergi: 'Vergi ödemesi',
  diger: 'Diğer ödeme',
};

export const CASHFLOW_STATUSES = ['bekliyor', 'gerceklesti', 'iptal'] as const;
export type CashflowStatus = (typeof CASHFLOW_STATUSES)[number];

/**
 * What a record's status says of its money: still to come or to go, moved already, given up on a day (a cheque that bounced
 * or was passed on), or that the record doesn't count.
 */
export type MoneyState = 'expected' | 'moved' | 'ended' | 'none';

const MONEY_OF: Readonly<Record<CashflowStatus, MoneyState>> = {
  bekliyor: 'expected',
  gerceklesti: 'moved',
  iptal: 'none',
};
export const cashflowMoney = ({ status }: { status: CashflowStatus }): MoneyState => MONEY_OF[status];
export const isOpenCashflowItem = (item: { status: CashflowStatus }): boolean =>
  cashflowMoney(item) === 'expected';
/** All of it came with customers' promises: nothing is expected any more, though nobody has closed the item. */
export const isCollected = (item: {
  status: CashflowStatus;
  amountMinor: number;
  collectedMinor: number;
}): boolean => isOpenCashflowItem(item) && item.collectedMinor > 0 && item.collectedMinor >= item.amountMinor;
export const OPEN_CASHFLOW_STATUSES = CASHFLOW_STATUSES.filter((status) => MONEY_OF[status] === 'expected');
export const SETTLED_CASHFLOW_STATUSES = CASHFLOW_STATUSES.filter((status) => MONEY_OF[status] === 'moved');

export const CASHFLOW_STATUS_LABELS: Readonly<Record<CashflowStatus, string>> = {
  bekliyor: 'Bekliyor',
  gerceklesti: 'Gerçekleşti',
  iptal: 'İptal edildi',
};

export const PROBABILITIES = ['kesin', 'olasi'] as const;
export type Probability = (typeof PROBABILITIES)[number];

export const PROBABILITY_LABELS: Readonly<Record<Probability, string>> = { kesin: 'Kesin', olasi: 'Olası' };

/** Entered by a user, or read from a bank statement. */
export const BALANCE_SOURCES = ['manuel', 'ekstre'] as const;
export type BalanceOrigin = (typeof BALANCE_SOURCES)[number];

export const BALANCE_SOURCE_LABELS: Readonly<Record<BalanceOrigin, string>> = {
  manuel: 'Elle girildi',
  ekstre: 'Ekstre',
};
