/*
 * Defines the cost and merchant list columns apart from the screens, which put the bank column in
 * front of them because it comes from a hook and can only be made during render.
 */
import { columnsOf } from '#kit/table/columns-of.tsx';
import { costTypeLabel } from '#shared/banka/kayit/vocabulary.ts';
import type { BankCost, Merchant } from '#shared/contracts/banka/costs.ts';

/**
 * The function tells the builder which currency a row is in, for its money and currency columns.
 * The merchant builder further down gets none, as its columns hold no money.
 */
const cost = columnsOf<BankCost>((row) => row.currency);

export const COST_COLUMNS = [
  cost.date('Tarih', (row) => row.costDate),
  cost.text('Tür', (row) => costTypeLabel(row.costType)),
  cost.money('Anlaşılan', (row) => row.agreedMinor, { givesWay: true }),
  cost.text('Dekont referansı', (row) => row.statementRef),
  cost.currency(),
  cost.money('Tahsil edilen', (row) => row.chargedMinor),
];

const merchant = columnsOf<Merchant>();

export const MERCHANT_COLUMNS = [
  merchant.text('Üye işyeri no', (row) => row.merchantNo),
  merchant.text('Terminal no', (row) => row.terminalNo),
  merchant.percent('Komisyon', (row) => row.commissionPct),
  merchant.count('Valör günü', (row) => row.valueDays),
  merchant.text('IBAN', (row) => row.iban),
];
