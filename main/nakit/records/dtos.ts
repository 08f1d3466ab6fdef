/*
 * Turns stored rows and calculated results into the shapes the contracts promise. The functions
 * write nothing and query no database themselves: names, products and the day to reckon from are
 * handed in by the caller. Most spread the row first and add derived fields after it, so on a
 * shared name the later value wins.
 */
import { isPastDue } from '#shared/banka/kredi/product.ts';
import type { BalanceRecord, BalanceView } from '#shared/contracts/nakit/balances.ts';
import type { Cheque } from '#shared/contracts/nakit/cheques.ts';
import type { CashIssue } from '#shared/contracts/nakit/common.ts';
import type { DueItem } from '#shared/contracts/nakit/daily-views.ts';
import type { Payment } from '#shared/contracts/nakit/payments.ts';
import { payDayOf } from '#shared/dates/due-day.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import type { Issue } from '#shared/money/issue.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { AccountView } from '#shared/nakit/daily/balances.ts';
import type { DuePayment } from '#shared/nakit/daily/due-payments.ts';
import { DATA_ISSUE_TITLES } from '#shared/nakit/records/data-issues.ts';
import type { EngineBalance } from '#shared/nakit/records/engine-records.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { AccountBalanceRow } from '../../db/stores/nakit/account-balances.ts';
import type { ChequeRow } from '../../db/stores/nakit/cheques.ts';
import type { PaymentRow } from '../../db/stores/nakit/payments.ts';
import { approvalKey, type CashNames, type NakitData } from './cash-data.ts';
import type { NameLookups } from './name-lookups.ts';

export function dueItemDto(item: DuePayment, data: NakitData): DueItem {
  const { dueDate, followupDate, amountKnown } = item;
  const product = data.productById.get(item.productId);
  // An amount that isn't known goes out as null rather than zero, which would read as nothing to
  // pay. Lateness is judged by the due date even if a later follow-up date is set; that one only
  // marks the item as postponed. The version comes from the instalment, failing that from the
  // product, and is 1 when neither is found.
  return {
    ...item,
    bankName: data.bankName(item.bankId),
    contractNo: product?.contractNo ?? null,
    overdue: isPastDue(dueDate, data.asOf),
    postponed: dueDate !== null && followupDate !== null && followupDate > dueDate,
    plannedMinor: amountKnown ? decimalToMinor(item.planned) : null,
    paidMinor: decimalToMinor(item.paid),
    remaining: toFigureDto(item.remaining),
    remainingMinor: amountKnown ? decimalToMinor(item.amount) : null,
    sourceVersion: (data.installmentById.get(item.installmentId ?? '') ?? product)?.version ?? 1,
    openApprovals: data.openApprovals.get(approvalKey(item)) ?? 0,
  };
}

/**
 * Days are counted to the day `payDayOf` gives for the due date, and stand at 0 when no difference
 * can be worked out.
 */
export const chequeDto = (row: ChequeRow, asOf: string): Cheque => ({
  ...row,
  daysLeft: daysBetween(asOf, payDayOf(row.dueDate)) ?? 0,
});

/**
 * Shared by both balance shapes, so that they name the bank and account alike. A balance whose
 * source is 'ekstre' is marked read-only.
 */
const placeOf = (
  { bankId, bankAccountId, source }: Pick<EngineBalance, 'bankId' | 'bankAccountId' | 'source'>,
  names: CashNames,
) => ({
  bankName: bankId && names.bankName(bankId),
  accountLabel: names.accountById.get(bankAccountId ?? '')?.label ?? null,
  readOnly: source === 'ekstre',
});

/**
 * What is free is derived here: a total of 10000 with 2500 blocked leaves 7500. Nothing stops it
 * at zero, so more blocked than held gives a negative figure.
 */
export const balanceRecordDto = (row: AccountBalanceRow, names: CashNames): BalanceRecord => ({
  ...row,
  ...placeOf(row, names),
  freeMinor: row.totalMinor - row.blockedMinor,
});

/**
 * Here `free` comes ready from the view and isn't subtracted again. The three figures are taken
 * out of the spread and go through `cappedFigures` together.
 */
export const balanceViewDto = (
  { row, total, blocked, free, ...view }: AccountView,
  names: CashNames,
): BalanceView => ({
  ...row,
  ...view,
  ...placeOf(row, names),
  ...cappedFigures({ total, blocked, free }),
});

export const paymentDto = (row: PaymentRow, names: NameLookups): Payment => ({
  ...row,
  bankName: names.bankName(row.bankId),
  productLabel: names.productLabel(row.productId),
  installmentLabel: names.installmentLabel(row.installmentId),
  paidByName: names.userName(row.paidBy),
  reversedByName: names.userName(row.reversedBy),
});

export function issueDto(
  { code, severity, message, subjectId, companyId, bankId, sources }: Issue,
  names: CashNames,
): CashIssue {
  // Only the first source is passed on. Without one, an issue that names a bank points to that
  // bank's own record, with no label; with neither, the source fields are null.
  const source = sources?.[0];
  return {
    code,
    title: DATA_ISSUE_TITLES[code] ?? code,
    severity,
    message,
    subjectId: subjectId ?? null,
    companyId: companyId ?? null,
    bankId: bankId ?? null,
    bankName: bankId ? names.bankName(bankId) : null,
    sourceTable: source?.table ?? (bankId ? 'banks' : null),
    sourceId: source?.id ?? bankId ?? null,
    sourceLabel: source?.label ?? null,
  };
}
