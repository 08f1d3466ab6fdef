// What shops sell comes to the bank day by day, by card less the bank's commission or as cash that is paid in, while a plan expects it by week or month.
import { daysBetween } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import { type CardAgreement, cardMoney, cardPayout, namesCard } from '../ekstre/card-money.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import type { PartlyPaid, UnexplainedMovement } from './paid-in-parts.ts';

/** Sales by card, in cash, or both. */
const SALES = ['kart', 'nakit', 'hepsi'] as const;
type Sales = (typeof SALES)[number];

const CASH_SALES = /\b(nakit|pesin)\b.*\b(satis|hasilat)|\b(satis|hasilat)\w*\b.*\b(nakit|pesin)\b/;
const SHOP_SALES =
  /\b(hasilat|ciro|perakende)|\b(gunluk|haftalik|aylik|magaza|sube|dukkan|market|kasa)\w*\b.*\bsatis(?!\w* bedel)/;
const CASH_PAID_IN = /\b(nakit|para|kasa|hasilat)\w*\b.*\byat(an|ir)|\byatan\b/;

/** Cash that the company brought to its bank. */
export const isPaidIn = (text: string): boolean => CASH_PAID_IN.test(foldText(text));

/** Which sales a planned collection is; none of what one customer owes. */
function salesOf({ title, counterparty, currency, amountMinor }: PartlyPaid): Sales | null {
  if (amountMinor <= 0 || currency !== 'TRY') return null;
  if (namesCard(`${title} ${counterparty ?? ''}`)) return 'kart';
  const text = foldText(title);
  if (counterparty) return null;
  if (CASH_SALES.test(text)) return 'nakit';
  return SHOP_SALES.test(text) ? 'hepsi' : null;
}

export const isDailySales = (debt: PartlyPaid): boolean => salesOf(debt) !== null;

interface SalesItem extends PartlyPaid {
  id: string;
  settledOn: string | null;
}

/**
 * What of the settled sales the balances hold already: it came day by day. Once they reach the day on which sales were
 * settled, nothing more of them comes: the rest was only planned.
 */
export function heldOfSales(
  items: readonly SalesItem[],
  movements: readonly UnexplainedMovement[],
  agreements: readonly CardAgreement[],
  balanceDayOf: (movement: UnexplainedMovement) => string,
): Map<string, bigint> {
  const isMoneyOf = cardMoney(agreements);
  return new Map(
    soldDayByDay(items, movements, agreements).flatMap(({ debt, movements: [first, ...others] }) => {
      const day = debt.settledOn;
      // One that brought the whole is known as its money.
      if (!day || (!others.length && isMoneyOf(first, Number(debt.amountMinor)))) return [];
      const own = [first, ...others];
      const held = own.filter((movement) => movement.txDate <= balanceDayOf(movement));
      const heldMinor = sumMinor(held.map(({ amountMinor }) => amountMinor));
      const isWhole =
        heldMinor >= debt.amountMinor ||
        isMoneyOf({ ...first, amountMinor: Number(heldMinor) }, Number(debt.amountMinor)) ||
        own.every((movement) => balanceDayOf(movement) >= day);
      return heldMinor ? [[debt.id, isWhole ? debt.amountMinor : heldMinor]] : [];
    }),
  );
}

/**
 * The movements that seem to have brought what shops sold: the one that is the whole of a collection, else those that came
 * since the collection before it was due, whenever that was settled. What was settled by hand, or is late, takes its own ones and none is told.
 */
export function soldDayByDay<Debt extends PartlyPaid>(
  debts: readonly Debt[],
  movements: readonly UnexplainedMovement[],
  agreements: readonly CardAgreement[],
): { debt: Debt; movements: readonly [UnexplainedMovement, ...UnexplainedMovement[]] }[] {
  const [isPayout, isMoneyOf] = [cardPayout(agreements), cardMoney(agreements)];
  const isCash = ({ text }: UnexplainedMovement) => isPaidIn(text);
  const isOf: Readonly<Record<Sales, (movement: UnexplainedMovement) => boolean>> = {
    kart: isPayout,
    nakit: (movement) => isCash(movement) && !isPayout(movement),
    hepsi: (movement) => isCash(movement) || isPayout(movement),
  };
  const free = new Set(
    movements
      .filter((one) => one.currency === 'TRY' && one.amountMinor > 0 && !one.standsAlone)
      .toSorted((a, b) => a.txDate.localeCompare(b.txDate)),
  );
  const bySales = Map.groupBy(debts, salesOf);
  return SALES.flatMap((sales) => {
    const inOrder = (bySales.get(sales) ?? []).toSorted((a, b) => a.date.localeCompare(b.date));
    if (!inOrder.length) return [];
    const left = new Set([...free].filter(isOf[sales]));
    for (const movement of left) free.delete(movement);
    const wholeOf = (debt: Debt) => {
      const whole = [...left].find(
        (movement) =>
          movement.companyId === debt.companyId &&
          [debt.date, debt.settledOn ?? debt.date].some(
            (day) =>
              Math.abs(daysBetween(movement.txDate, day) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
          ) &&
          isMoneyOf(movement, Number(debt.amountMinor)),
      );
      if (whole) left.delete(whole);
      return whole;
    };
    const whole = new Map(inOrder.map((debt) => [debt, wholeOf(debt)]));
    const inParts = Map.groupBy(left, ({ companyId, txDate }) =>
      inOrder.find((debt) => debt.companyId === companyId && debt.date >= txDate),
    );
    return inOrder.flatMap((debt) => {
      const own = whole.get(debt);
      // What came before it was planned is none of it.
      const [first, ...others] = own
        ? [own]
        : (inParts.get(debt) ?? []).filter(({ txDate }) => txDate >= (debt.plannedOn ?? ''));
      return first && !debt.isUncounted ? [{ debt, movements: [first, ...others] as const }] : [];
    });
  });
}
