// No record stands for the interest and commissions that a bank takes by itself: only its statement tells that it has.
import type { FinancingCostEntry } from '../../banka/maliyet/financing-cost.ts';
import { defined } from '../../money/defined.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';

const NAMED_AS = { interest: /\b(faiz|kar payi)/, commission: /\bkomisyon/ } as const;

/** What is paid back with its interest, and what single transfers and card sales cost. */
const OTHER_CHARGE = /\b(taksiti?|taksidi|anapara|stopaj|pos|uye isyeri|eft|havale|fast|swift)\b/;

const ESTIMATE_SPREAD = defined(
  0.1,
  'Banka faizle birlikte yüzde 5 BSMV alır, günlük bakiyeler de tahminden biraz ayrılır; programın kendi ölçütüdür.',
  '2026-12-29',
);

/** Those of a day's charges that have left an account whose balance knows of it. */
export function chargesTaken(
  charges: readonly FinancingCostEntry[],
  day: string,
  movements: readonly UnexplainedMovement[],
  balances: readonly EngineBalance[],
): ReadonlySet<FinancingCostEntry> {
  const taken = new Set<FinancingCostEntry>();
  const ofDay = movements.filter(
    ({ txDate, amountMinor, bankAccountId }) =>
      txDate === day &&
      amountMinor < 0 &&
      balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= day),
  );
  const groups = Map.groupBy(charges, ({ companyId, bankId, currency, category }) =>
    [companyId, bankId, currency, category].join(':'),
  );
  for (const own of groups.values()) {
    const [{ companyId, bankId, currency, category } = {} as Partial<FinancingCostEntry>] = own;
    const paid = ofDay
      .filter((one) => one.companyId === companyId && one.bankId === bankId && one.currency === currency)
      .filter(({ text }) => category && NAMED_AS[category].test(foldText(text)))
      .filter(({ text }) => !OTHER_CHARGE.test(foldText(text)))
      .map(({ amountMinor }) => -amountMinor);
    const largestFirst = own
      .map((charge) => ({ charge, minor: decimalToMinor(charge.amount) }))
      .sort((a, b) => b.minor - a.minor);
    for (const { charge, minor } of largestFirst) {
      const at = paid.findIndex((one) => Math.abs(one - minor) <= minor * ESTIMATE_SPREAD.value);
      if (at < 0) continue;
      paid.splice(at, 1);
      taken.add(charge);
    }
    // An overdraft's interest follows its daily balances, and a bank may take that of several loans at once.
    let rest = paid.reduce((sum, one) => sum + one, 0);
    for (const { charge, minor } of largestFirst) {
      if (taken.has(charge) || rest < minor / 2) continue;
      rest -= minor;
      taken.add(charge);
    }
  }
  return taken;
}
