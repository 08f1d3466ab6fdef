// Instalments are entered as their totals. How much principal was in what was paid of them follows from the amount that was
// owed and the instalments that were still to come: together they tell the loan's rate.
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { loanCostRates } from '../../money/rate-of-return.ts';
import { byDueDate, validDate } from './product.ts';
import type { EngineInstallment, EngineProduct, ProductPayment, RepaidPrincipal } from './records.ts';
import { isAfterRisk, remainingOfProduct } from './remaining.ts';

/** What an instalment asked for when the amount owed was entered, and what was paid of it since. */
interface OpenInstallment {
  installment: EngineInstallment;
  total: Decimal;
  paid: { paidDate: string; amount: Decimal }[];
}

/** A plan's file may call paid what an entered risk holds already. */
const isHeldMark = ({ currentRiskMinor, riskDate }: EngineProduct, dueDate: string): boolean =>
  currentRiskMinor !== null && !(validDate(riskDate) && dueDate > (riskDate ?? ''));

function openSinceRisk(
  product: EngineProduct,
  installment: EngineInstallment,
  payments: readonly ProductPayment[],
): OpenInstallment {
  const { dueDate, totalMinor, paidMinor } = installment;
  const booked = payments.map((payment) => ({
    paidDate: payment.paidDate,
    amount: fromMinor(payment.amountMinor),
    isHeld: !isAfterRisk(product, payment),
  }));
  const marked =
    !booked.length && paidMinor
      ? [{ paidDate: dueDate, amount: fromMinor(paidMinor), isHeld: isHeldMark(product, dueDate) }]
      : [];
  const { held = [], paid = [] } = Object.groupBy([...booked, ...marked], ({ isHeld }) =>
    isHeld ? 'held' : 'paid',
  );
  const total = fromMinor(totalMinor).minus(Decimal.sum(ZERO, ...held.map(({ amount }) => amount)));
  return { installment, total, paid };
}

/** The principal of each instalment; none when the amounts fit no loan. */
function principalsOf(owed: Decimal, open: readonly OpenInstallment[]): Decimal[] | null {
  const { periodRate } = loanCostRates(
    owed,
    open.map(({ total }) => total),
    1,
  );
  if (!periodRate || periodRate.lessThan(0)) return null;
  let balance = owed;
  return open.map(({ total }) => {
    const principal = total.minus(balance.times(periodRate));
    balance = balance.minus(principal);
    return principal;
  });
}

/** A payment covers the interest and charges of its instalment first. None when nothing tells its principal. */
export function repaidPrincipal(
  product: EngineProduct,
  plan: readonly EngineInstallment[],
  payments: ReadonlyMap<string | null | undefined, readonly ProductPayment[]>,
): RepaidPrincipal[] | null {
  const open = plan
    .toSorted(byDueDate)
    .map((installment) => openSinceRisk(product, installment, payments.get(installment.id) ?? []))
    .filter(({ total }) => total.greaterThan(0));
  const owed = remainingOfProduct(product, payments.get(null) ?? []);
  if (!owed || !open.some(({ paid }) => paid.length)) return [];
  const entered = open.flatMap(({ installment: { principalMinor } }) =>
    principalMinor === null ? [] : fromMinor(principalMinor),
  );
  const estimated = entered.length < open.length;
  const principals = estimated ? principalsOf(owed, open) : entered;
  if (!principals) return null;
  return open.flatMap(({ total, paid }, index) => {
    const charges = total.minus(principals[index] ?? ZERO);
    const principalIn = (amount: Decimal) => Decimal.max(amount.minus(charges), ZERO);
    let before = ZERO;
    return paid.map(({ paidDate, amount }) => {
      const after = before.plus(amount);
      const principal = principalIn(after).minus(principalIn(before));
      before = after;
      return { paidDate, amount: toMoney(principal), estimated };
    });
  });
}
