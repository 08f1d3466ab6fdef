import { ZvError } from '#shared/errors/zv-error.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { Db } from '../db/connection.ts';
import { closedFiscalPeriodOf, getPeriodLock } from '../db/stores/sirket/periods.ts';

/** Refuses a write into a month that is closed, by itself or with its fiscal period, and says who may reopen it. */
export function assertMonthOpen(db: Db, companyId: string, monthOrDate: string): void {
  const month = monthOrDate.slice(0, 7);
  const refuse = (reason: string) =>
    new ZvError('AY_KAPALI', `${formatMonth(month)} ${reason}`, { companyId, month });
  if (getPeriodLock(db, companyId, month)?.closed)
    throw refuse(
      'ayı kapatıldığı için bu kayıt değiştirilemez. Ayı yeniden açmak için ay kapanışı yetkisi gerekir.',
    );
  const period = closedFiscalPeriodOf(db, companyId, monthOrDate);
  if (period)
    throw refuse(
      `ayı, kapatılmış ${period.label} mali döneminin içinde olduğu için bu kayıt değiştirilemez. Dönemi yeniden açmak için dönem kilidi yetkisi gerekir.`,
    );
}

/** Whether the correction gives an open record a new due date and leaves all else: its old month then has no say. */
export const onlyPostpones = (before: object, correction: { dueDate: string }): boolean => {
  const stored = new Map<string, unknown>(Object.entries(before));
  return Object.entries(correction).every(
    ([field, value]) => field === 'dueDate' || (value ?? null) === (stored.get(field) ?? null),
  );
};
