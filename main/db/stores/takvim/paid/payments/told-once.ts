// What a bank's movements and recorded payments tell of the same money.
import { sumOfPayments } from '#shared/takvim/vergi/paid-tax.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import { sumOf } from '../sums.ts';
import type { TaxPayments } from './tax-payments.ts';

/** Whoever notes a payment later often leaves the day of his note: the bank's is the true one. */
export const onBanksDay = (item: CashflowItemRow, day: string | undefined): CashflowItemRow =>
  day && item.settledOn && day < item.settledOn ? { ...item, settledOn: day } : item;

/** What a bank's code says holds where the movement isn't just what another return asks for. */
export function namedByCode(payments: TaxPayments, asked: AskedTaxes): CashflowItemRow[] {
  const slips = new Map(payments.byHand.ofSlip.map(({ item, slips: its }) => [item.id, its]));
  return payments.entered.map((item) => {
    const isJust = slips
      .get(item.id)
      ?.some((deadline) => asked.isAskedOn(deadline, item.dueDate, item.amountMinor));
    return (!isJust && payments.movementOf(item)?.byCode) || item;
  });
}

/**
 * Of each tax a movement and a recorded payment count beside each other while they make no more than it asks for; else both
 * may tell of the same money, on the day of the bank or of the note.
 */
export function toldOnce(
  payments: TaxPayments,
  asked: AskedTaxes,
  /** The recorded payments whose movement is known. */
  told: ReadonlyMap<string, string>,
): Record<'entered' | 'plans', CashflowItemRow[]> {
  const days = new Map<string, string>();
  const left = new Map(
    payments.entered.flatMap((item) => (payments.isMoved(item) ? [[item.id, item.amountMinor]] : [])),
  );
  for (const deadline of payments.deadlines) {
    const ofBank = payments.coveringOf(deadline).flatMap(({ item }) => (left.has(item.id) ? item : []));
    if (!ofBank.length) continue;
    const noted = payments.madeFor(deadline).filter(({ id }) => !left.has(id) && !told.has(id));
    let notedMinor = sumOf(noted);
    const asks = asked.asksOf(deadline);
    const made = [...noted, ...ofBank].map(({ amountMinor, settledOn }) => ({
      minor: amountMinor,
      on: settledOn,
    }));
    const mostMinor =
      asks && asks.atOnceMinor + asks.slipMinor - asks.minor + asked.surchargeIn(deadline, made);
    if (mostMinor !== null && sumOfPayments(made) <= mostMinor) continue;
    for (const { id } of ofBank) {
      const minor = left.get(id) ?? 0;
      const againMinor = Math.min(minor, notedMinor);
      left.set(id, minor - againMinor);
      notedMinor -= againMinor;
      const day = againMinor ? ofBank.find((item) => item.id === id)?.dueDate : undefined;
      for (const item of day ? noted : [])
        days.set(item.id, [days.get(item.id) ?? '', day ?? ''].sort()[1] ?? '');
    }
  }
  return {
    entered: payments.entered.flatMap((item) => {
      const amountMinor = left.get(item.id) ?? item.amountMinor;
      return amountMinor || !item.amountMinor ? { ...onBanksDay(item, days.get(item.id)), amountMinor } : [];
    }),
    plans: payments.plans.map((item) => onBanksDay(item, days.get(item.id))),
  };
}
