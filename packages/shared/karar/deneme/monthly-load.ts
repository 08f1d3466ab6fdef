import type { AmortizationPlan } from '../../banka/plan/amortization.ts';
import { monthOf } from '../../dates/months.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { DuePayment } from '../../nakit/daily/due-payments.ts';
import { total } from '../faiz/time-value.ts';
import { moneyCell } from '../hesap/output.ts';
import type { CreditTrialResult } from './results.ts';

/** The months in which the plan has an instalment, beside what is owed in them already. */
export function trialLoadByMonth({ rows }: AmortizationPlan, owed: ReadonlyMap<string, Decimal>) {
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
  payments: readonly DuePayment[],
  currency: string,
): Pick<CreditTrialResult, 'load' | 'loadNotes'> {
  const owed = new Map<string, Decimal>();
  const unknown = new Set<string>();
  for (const payment of payments) {
    if (payment.currency !== currency || !payment.dueDate) continue;
    const month = monthOf(payment.dueDate);
    if (payment.amountKnown) owed.set(month, payment.amount.plus(owed.get(month) ?? ZERO));
    else unknown.add(month);
  }
  const load = trialLoadByMonth(plan, owed).map((row) => ({
    ...row,
    existingPartial: unknown.has(row.month),
  }));
  const loadNotes = [
    `Mevcut ödemeler yalnız aynı para biriminde (${currency}) toplanır; diğer para birimleri bu sütuna eklenmez.`,
  ];
  if (!owed.size && !unknown.size)
    loadNotes.push(
      `Bu şirkette ${currency} cinsinden vadesi belli mevcut ödeme kaydı bulunmuyor; birleşik yük yalnız deneme taksitlerinden oluşur.`,
    );
  if (load.some((row) => row.existingPartial))
    loadNotes.push(
      'Tutarı girilmemiş mevcut ödemesi olan aylarda birleşik yük kısmidir; o ödemeler sıfır sayılmadı.',
    );
  return { load, loadNotes };
}
