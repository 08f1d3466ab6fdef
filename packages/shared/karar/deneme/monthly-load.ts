/*
 * Sets a trial loan's instalments beside the payments already due in the same months, and puts
 * into notes where that picture is incomplete. Existing payments in the plan's currency are first
 * summed into a map by month; the plan's rows are then grouped by month and looked up in it. A
 * month without a trial instalment gets no row, even if something is owed in it. What can't be
 * counted is kept apart in two sets, one of months and one of labels, and never enters the sums as
 * zero.
 */
import type { InterestDue } from '../../banka/maliyet/loan-service.ts';
import type { AmortizationPlan } from '../../banka/plan/amortization.ts';
import { monthOf } from '../../dates/months.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { DuePayment } from '../../nakit/daily/due-payments.ts';
import { total } from '../faiz/time-value.ts';
import { moneyCell } from '../hesap/output.ts';
import type { CreditTrialResult } from './results.ts';

/** The months in which the plan has an instalment, beside what is owed in them already. */
export function trialLoadByMonth({ rows }: AmortizationPlan, owed: ReadonlyMap<string, Decimal>) {
  // Months come out in the order in which the plan's rows first reach them, since groupBy keeps
  // insertion order; nothing is sorted here.
  return [...Map.groupBy(rows, ({ dueDate }) => monthOf(dueDate))].map(([month, due]) => {
    const trial = total(due.map((row) => row.total));
    const existing = owed.get(month) ?? ZERO;
    return {
      month,
      trial: moneyCell(trial),
      existing: moneyCell(existing),
      combined: moneyCell(trial.plus(existing)),
    };
  });
}

export function monthlyLoad(
  plan: AmortizationPlan,
  /** Or why the user may not read them. */
  payments: readonly DuePayment[] | string,
  currency: string,
  interestOf: (productId: string) => InterestDue,
): Pick<CreditTrialResult, 'load' | 'loadNotes'> {
  // A string is the reason the payments can't be read. The zeros in the existing column then mean
  // "not read", so each month is flagged as partial.
  if (typeof payments === 'string')
    return {
      load: trialLoadByMonth(plan, new Map()).map((row) => ({ ...row, existingPartial: true })),
      loadNotes: [`Mevcut ödemeler eklenmedi: ${payments}`],
    };
  const owed = new Map<string, Decimal>();
  const unknown = new Set<string>();
  // Labels rather than payments, so a loan with several undated payments is named once in the
  // note.
  const undated = new Set<string>();
  for (const payment of payments) {
    // Checked first, so a payment in another currency marks no month as partial and isn't listed
    // as undated.
    if (payment.currency !== currency) continue;
    if (!payment.dueDate) {
      for (const { label } of payment.sources) undated.add(label);
      continue;
    }
    // Adds to what the month already holds: 100 and then 50 due in one month leave 150.
    const add = (date: string, amount: Decimal) =>
      owed.set(monthOf(date), amount.plus(owed.get(monthOf(date)) ?? ZERO));
    // Interest is asked for only where the payment belongs to no instalment; one that does counts
    // with its own amount alone.
    const { payments: interest, problem } = payment.installmentId
      ? { payments: [], problem: null }
      : interestOf(payment.productId);
    // An unknown amount is left out, yet the interest known for the same payment still counts
    // below.
    if (payment.amountKnown) add(payment.dueDate, payment.amount);
    for (const { dueDate, amount } of interest) add(dueDate, amount);
    if (!payment.amountKnown || problem) unknown.add(monthOf(payment.dueDate));
  }
  const load = trialLoadByMonth(plan, owed).map((row) => ({
    ...row,
    existingPartial: unknown.has(row.month),
  }));
  const loadNotes = [
    `Mevcut ödemeler yalnız aynı para biriminde (${currency}) toplanır; diğer para birimleri bu sütuna eklenmez.`,
  ];
  // Both must be empty: a month with only unknown amounts leaves owed empty, and saying that no
  // payment exists would then be untrue.
  if (!owed.size && !unknown.size)
    loadNotes.push(
      `Bu şirkette ${currency} cinsinden vadesi belli mevcut ödeme kaydı bulunmuyor; birleşik yük yalnız deneme taksitlerinden oluşur.`,
    );
  // Asks the finished rows, not the set, so an unknown amount in a month outside the plan brings
  // no note.
  if (load.some((row) => row.existingPartial))
    loadNotes.push(
      'Tutarı ya da faiz koşulları girilmemiş mevcut ödemesi olan aylarda birleşik yük kısmidir; o ödemeler sıfır sayılmadı.',
    );
  if (undated.size)
    loadNotes.push(
      `Vadesi veya taksit planı girilmemiş mevcut krediler aylara dağıtılamadı ve birleşik yükte yer almaz: ${[...undated].join(', ')}.`,
    );
  return { load, loadNotes };
}
