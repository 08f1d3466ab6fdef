/*
 * Puts together one day's payments, balances, forecast, collections and receipts from the same
 * input. The steps build on each other: balances are needed to sift the due payments, those feed
 * the forecast, and the forecast's horizon then bounds the opening issues and the awaited
 * collections.
 */
import { PLAIN_LABELER } from '../../banka/kredi/labeler.ts';
import { isPastDue } from '../../banka/kredi/product.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { leavesGroup } from '../promises/sister-money.ts';
import type { EngineBalance, EngineCashflowItem } from '../records/engine-records.ts';
import { enteredTwiceIssues } from '../records/entered-twice.ts';
import { accountBalances } from './balances.ts';
import { type DueInput, duePayments, reminderList } from './due-payments.ts';
import { awaitedCollections, cashForecast, type DeclaredTaxes, type ForecastSettings } from './forecast.ts';
import type { MovedMoney } from './moved-money.ts';
import { openingIssues } from './opening-issues.ts';
import { withoutOverdrawn } from './overdrawn.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';
import { inCashScope } from './scope.ts';
import { dailyCards } from './totals.ts';
import type { UnrecordedLoans } from './unrecorded-loans.ts';

export interface DailyFinanceInput extends DueInput, ForecastSettings {
  /**
   * May hold records later than `asOf`; `accountBalances` passes over them.
   */
  balances: readonly EngineBalance[];
  /** With the open promises among them. */
  cashflowItems: readonly EngineCashflowItem[];
  movedMoney: readonly MovedMoney[];
  /** What moved on accounts, and no record explains; read only for what needs it. */
  movements: () => readonly UnexplainedMovement[];
  unrecordedLoans?: readonly UnrecordedLoans[];
  /**
   * A function, like `movements`, so the taxes are worked out only when something calls it.
   */
  declaredTaxes: () => DeclaredTaxes;
  rateTable: readonly RateTableRow[];
}

/** The treasurer's day. A bank filter narrows the payments, but neither the balances nor the forecast. */
export function dailyFinance({ bankId, ...input }: DailyFinanceInput) {
  // `bankId` is taken out of `input` here, so the spreads below can't pass it on. Leaving it in
  // would hand the bank filter to the forecast and the issue checks.
  const { asOf, companyId, labeler, payments = [] } = input;
  const balances = accountBalances(input.balances, asOf, {
    companyId,
    maxAgeDays: input.maxBalanceAgeDays,
    labeler,
  });
  // Needs the accounts from the step above, and stays free of the bank filter because the forecast
  // and the issues use this full list.
  const dueItems = withoutOverdrawn(duePayments(input), balances.accounts, input.products);
  // Overdue, undated, reminders and cards all come from this narrowed list and so agree with one
  // another.
  const due = dueItems.filter((item) => inCashScope({ bankId }, item));
  const forecast = cashForecast({ ...input, dueItems });
  // The spread may carry an undefined labeler, so it is set again with the plain one after it;
  // `accountBalances` has its own default.
  const starting = { ...input, lastDay: forecast.horizonEnd, labeler: labeler ?? PLAIN_LABELER };
  return {
    asOf,
    due,
    overdue: due.filter((item) => isPastDue(item.dueDate, asOf)),
    undated: due.filter(({ dueDate }) => !dueDate),
    reminders: reminderList(due, asOf),
    cards: dailyCards(due, asOf, input.rateTable),
    balances: {
      accounts: balances.accounts,
      issues: [
        ...balances.issues,
        ...openingIssues(balances.accounts, { ...starting, dueItems }),
        ...enteredTwiceIssues({ ...starting, dueItems }),
      ],
    },
    collections: awaitedCollections(
      input.cashflowItems.filter(leavesGroup),
      { companyId },
      asOf,
      forecast.horizonEnd,
    ),
    forecast,
    receipts: payments
      .filter(
        (payment) =>
          payment.status === 'gecerli' && !payment.reversedAt && inCashScope({ companyId }, payment),
      )
      .sort((a, b) => compareKeys(b.paidDate, a.paidDate) || compareKeys(b.id, a.id)),
  };
}

/**
 * Derived from the function, so a change to the returned object reaches every user of this type.
 */
export type DailyFinance = ReturnType<typeof dailyFinance>;
