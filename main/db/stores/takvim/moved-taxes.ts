// Taxes that a loaded bank statement shows as paid, though nobody has recorded their payment.
import { isNear } from '#shared/data/repeated.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { returnsOf } from '#shared/nakit/daily/came-back.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { concernsTax, taxesPaidBy } from '#shared/parametre/payment-title.ts';
import { isDeferredTax, monthsOfLabel, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { unexplainedMovements } from '../nakit/bank-statement-lines.ts';
import { statementsSince } from '../nakit/bank-statements.ts';
import { getCompany } from '../sirket/companies.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';
import { paysOwnPremium } from './tax-payments.ts';

interface Asked {
  filing: { filedAt: string | null } | null;
  toPayMinor: number | null;
  /** With what may be paid before its day. */
  atOnceMinor: number | null;
  /** With stamp duties. */
  slipMinor: number | null;
  unpaidMinor: number | null;
}

export interface MovedTax {
  /** The account from which the tax was paid. */
  from: string;
  on: string;
  /**
   * With what was paid after it for the same month, as its surcharge; none where the bank names no month: of equal taxes it
   * may be the next one's.
   */
  payments: readonly { minor: number; on: string }[];
  /** What was paid of it once more. */
  twiceMinor: number;
}

/** From so many days before its last one a premium is paid, and no longer that of the month before. */
const PREMIUM_DUE_DAYS = 22;
/** "SGK prim tahsilat masrafı" */
const FEE = /\b(?:masraf|komisyon|ucret)/;

interface RecordedPayment {
  companyId: string;
  amountMinor: number;
  /** On or about one of them it was made. */
  days: readonly string[];
}

/**
 * What movements that no record explains have paid: one is a tax's when it has paid just what that still asks for, each
 * movement one tax alone. Those of recorded payments have paid theirs, though nobody has matched them.
 */
export function taxesMoved(
  db: Db,
  companyIds: readonly string[],
  from: string,
  recorded: readonly RecordedPayment[],
  surchargeOf: (dueDate: string, taxMinor: number, paidOn: string) => number,
) {
  const movements = unexplainedMovements(db, companyIds, from).filter(({ currency }) => currency === 'TRY');
  const sent = movements
    .filter(({ amountMinor, text }) => amountMinor < 0 && concernsTax(text) && taxesPaidBy(text) !== null)
    .map((movement) => ({
      ...movement,
      movement,
      date: movement.txDate,
      title: movement.text,
      amountMinor: BigInt(movement.amountMinor),
      sender: getCompany(db, movement.companyId)?.name,
    }));
  const cameBack = returnsOf(sent, movements);
  const moved = sent
    .flatMap((money) => (cameBack.has(money) ? [] : money.movement))
    .sort((a, b) => a.txDate.localeCompare(b.txDate));
  for (const { companyId, amountMinor, days } of recorded) {
    const own = moved.findIndex(
      (one) =>
        one.companyId === companyId &&
        -one.amountMinor === amountMinor &&
        days.some(
          (day) => Math.abs(daysBetween(day, one.txDate) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
        ),
    );
    if (own >= 0) moved.splice(own, 1);
  }
  const paid = new Map<string, string>();
  const keyOf = (companyId: string, { id }: TaxDeadlineRow) => `${companyId} ${id}`;
  /** Those that may be for a deadline, whatever their sum. */
  function concerning(companyId: string, deadline: TaxDeadlineRow) {
    const own = taxesNamedIn(`${deadline.taxType} ${deadline.title}`);
    const months = monthsOfLabel(deadline.periodLabel);
    const key = keyOf(companyId, deadline);
    return moved.filter((movement) => {
      const { id, txDate, text } = movement;
      if (movement.companyId !== companyId || (paid.get(id) ?? key) !== key) return false;
      const named = taxesPaidBy(text) ?? new Set();
      const ofMonths = monthsPaidBy({ title: text, dueDate: txDate });
      return (
        (!named.size || [...own].some((tax) => named.has(tax))) &&
        (months && ofMonths.length
          ? ofMonths.some((month) => months.first <= month && month <= months.last)
          : txDate <= addDays(deadline.dueDate, UNPAID_TAX_TOLD_DAYS.value) &&
            // Nobody pays a month's tax before it is over.
            (!months || monthOf(txDate) > months.last)) &&
        txDate >= addDays(deadline.dueDate, -UNPAID_TAX_TOLD_DAYS.value)
      );
    });
  }
  /** It names one tax and its months, and so is for no other. */
  const isNamed = ({ text, txDate }: (typeof moved)[number], { periodLabel }: TaxDeadlineRow) => {
    const months = monthsOfLabel(periodLabel);
    const named = monthsPaidBy({ title: text, dueDate: txDate });
    return (
      taxesPaidBy(text)?.size === 1 &&
      months !== null &&
      named.length > 0 &&
      named.every((month) => months.first <= month && month <= months.last)
    );
  };
  return {
    paymentOf(companyId: string, deadline: TaxDeadlineRow, asked: Asked): MovedTax | null {
      const { filing, toPayMinor, slipMinor, atOnceMinor, unpaidMinor } = asked;
      if (!moved.length || !toPayMinor || !unpaidMinor) return null;
      const mostMinor = unpaidMinor + Math.max(0, (slipMinor ?? 0) - toPayMinor);
      const own = concerning(companyId, deadline);
      const found = own.find((one) => {
        const lateMinor = isNamed(one, deadline) ? surchargeOf(deadline.dueDate, mostMinor, one.txDate) : 0;
        return -one.amountMinor >= unpaidMinor && -one.amountMinor <= mostMinor + lateMinor;
      });
      if (!found) return null;
      paid.set(found.id, keyOf(companyId, deadline));
      const ofMonth = isNamed(found, deadline)
        ? own.filter((one) => isNamed(one, deadline) && one.txDate >= found.txDate)
        : [];
      // With the first half of a tax the second one may be paid.
      const isWhole = atOnceMinor === toPayMinor && found.txDate >= (filing?.filedAt ?? found.txDate);
      const again = ofMonth.filter(
        (one) => isWhole && one !== found && one.amountMinor === found.amountMinor,
      );
      return {
        from: found.bankAccountId,
        on: found.txDate,
        payments: ofMonth
          .filter((one) => !again.includes(one))
          .map((one) => ({ minor: -one.amountMinor, on: one.txDate })),
        twiceMinor: again.length * -found.amountMinor,
      };
    },
    /** What premiums come to, no return tells: whatever the bank has paid for them is theirs. */
    premiumOf(companyId: string, deadline: TaxDeadlineRow): MovedTax | null {
      const own = concerning(companyId, deadline).filter((one) => {
        const text = normalizeForSearch(one.text);
        if (taxesPaidBy(text)?.size !== 1 || paysOwnPremium(text) || isDeferredTax(text) || FEE.test(text))
          return false;
        const isInTurn =
          addDays(deadline.dueDate, -PREMIUM_DUE_DAYS) <= one.txDate &&
          (one.txDate <= deadline.dueDate || isNear(deadline.dueDate, one.txDate));
        return monthsPaidBy({ title: text, dueDate: one.txDate }).length ? isNamed(one, deadline) : isInTurn;
      });
      const [first] = own;
      if (!first) return null;
      for (const { id } of own) paid.set(id, keyOf(companyId, deadline));
      return {
        from: first.bankAccountId,
        on: first.txDate,
        payments: own.map(({ amountMinor, txDate }) => ({ minor: -amountMinor, on: txDate })),
        twiceMinor: 0,
      };
    },
    /** Several movements, or one for several taxes, may have paid it. */
    mayHold: (companyId: string, deadline: TaxDeadlineRow, minor: number): boolean =>
      sumMinor(concerning(companyId, deadline).map(({ amountMinor }) => -amountMinor)) >= minor,
  };
}

const DAYS_PAID_BEFORE = 7;

/**
 * Tells whether an account's loaded statements would show what was paid by a day. One that was loaded after its month holds all
 * of it, though its last movement may be earlier.
 */
export function statementsHold(db: Db, companyIds: readonly string[], from: string) {
  const loaded = Map.groupBy(statementsSince(db, companyIds, from), ({ bankAccountId }) => bankAccountId);
  return (bankAccountId: string, dueDate: string): boolean => {
    const spans = (loaded.get(bankAccountId) ?? []).flatMap(({ periodStart, periodEnd, createdAt }) =>
      periodStart && periodEnd ? { first: monthOf(periodStart), last: periodEnd, loadedOn: createdAt } : [],
    );
    return [addDays(dueDate, -DAYS_PAID_BEFORE), dueDate].every((day) => {
      const month = monthOf(day);
      const ofMonth = spans.filter(({ first, last }) => first <= month && month <= monthOf(last));
      return (
        ofMonth.length > 0 &&
        (spans.some(({ last }) => day <= last) ||
          ofMonth.some(({ loadedOn }) => loadedOn.slice(0, 7) > month))
      );
    });
  };
}
