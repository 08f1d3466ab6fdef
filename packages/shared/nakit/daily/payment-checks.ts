/*
 * Decides whether a payment, or its move to the next day, can go ahead, using nothing but the
 * values passed in. checkPayment gathers its refusals so that they can be shown together, while
 * planFollowup stops at the first one and otherwise returns the two days of the move. Days are ISO
 * strings, so comparing them as text puts them in calendar order.
 */
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { addDays, isIsoDate } from '../../dates/iso-date.ts';
import type { FieldIssue } from '../../errors/field-issues.ts';
import type { Decimal } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';

export const INACTIVE_PRODUCT = 'Ödeme için aktif bir kredi / vade kaydı seçin.';

interface PaymentAttempt {
  product: Pick<EngineProduct, 'status' | 'currency'>;
  currency: string;
  amountMinor: bigint | number;
  remaining: Decimal;
  paidDate: string;
  asOf: string;
}

/** Every reason why the payment can't be recorded; `issues` are those that belong to a field. */
export function checkPayment({ product, currency, amountMinor, remaining, paidDate, asOf }: PaymentAttempt): {
  ok: boolean;
  errors: string[];
  issues: FieldIssue[];
} {
  const refusals: FieldIssue[] = [];
  const refuse = (path: string, message: string) => refusals.push({ path, message });
  // An empty path marks a refusal of the payment as a whole: its message is in `errors`, but the
  // filter on `path` keeps it out of `issues`.
  if (product.status !== 'aktif') refuse('', INACTIVE_PRODUCT);
  if (currency !== product.currency) refuse('', 'Ödemenin para birimi kaydın para birimiyle aynı olmalıdır.');
  // The amount gets one message at most, and paying exactly what remains passes.
  if (amountMinor <= 0) refuse('amountMinor', 'Ödeme tutarı sıfırdan büyük olmalıdır.');
  else if (fromMinor(amountMinor).greaterThan(remaining))
    refuse('amountMinor', 'Ödeme, kalan tutardan büyük olamaz.');
  if (!isIsoDate(paidDate)) refuse('paidDate', 'Geçerli bir ödeme tarihi girin.');
  else if (paidDate > asOf)
    refuse('paidDate', 'Ödeme tarihi bugünden sonra olamaz; gerçekleşmemiş ödeme kaydedilmez.');
  return {
    ok: refusals.length === 0,
    errors: refusals.map(({ message }) => message),
    issues: refusals.filter(({ path }) => path),
  };
}

interface FollowupAttempt {
  productActive: boolean;
  dueDate: string | null;
  currentFollowup: string | null;
  remaining: Decimal;
  asOf: string;
}

/** Carries a payment over to tomorrow. Only its follow-up day moves, never its due date. */
export function planFollowup({
  productActive,
  dueDate,
  currentFollowup,
  remaining,
  asOf,
}: FollowupAttempt): { ok: true; fromDate: string; toDate: string } | { ok: false; error: string } {
  if (!productActive) return { ok: false, error: INACTIVE_PRODUCT };
  if (!isIsoDate(dueDate)) return { ok: false, error: 'Önce kaydın asıl vadesini girin.' };
  if (!remaining.greaterThan(0)) return { ok: false, error: 'Bu ödeme tamamlanmış; aktarılacak tutar yok.' };
  // A valid follow-up day goes before the due date, so a repeated move starts where the last one
  // ended.
  const fromDate = isIsoDate(currentFollowup) ? currentFollowup : dueDate;
  if (fromDate > asOf)
    return { ok: false, error: 'Bu ödeme zaten ileri bir tarihte bekliyor. Takip gününde aktarabilirsiniz.' };
  // Counted from asOf, not from fromDate: due on 2026-03-02 and moved on 2026-03-10, it goes to
  // 2026-03-11.
  return { ok: true, fromDate, toDate: addDays(asOf, 1) };
}
