// Taxes whose payment a company's ledger alone shows: many an office records it nowhere else.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { isDeferredTax, monthsOfLabel, ofisTaxKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import { ledgerAccount } from '../../loaded-statements.ts';
import { type MovedPayment, shownPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes, Asks } from '../asked/asked-taxes.ts';
import { deadlineKey } from '../payments/by-hand.ts';
import { paysOwnPremium } from '../payments/deadline-words.ts';
import type { PaidTaxes } from './paid-taxes.ts';
import type { TaxState } from './tax-state.ts';

/** A return is filed and paid in the weeks before its last day. */
const DAYS_TO_PAY = 28;

/** What a ledger shows as paid of a tax, without its stamp duties, and the last day. */
export interface InLedger {
  on: string;
  minor: number;
  debits: readonly LedgerDebit[];
  /** What was paid of it once more. */
  againMinor?: number;
}

interface Found extends InLedger {
  deadline: TaxDeadlineRow;
  gap: number;
}

const sumOf = (debits: readonly LedgerDebit[]) => debits.reduce((sum, { minor }) => sum + minor, 0);

const gapTo = ({ dueDate }: Deadline, day: string): number => Math.abs(daysBetween(dueDate, day) ?? 0);

/** The tax that a debit has paid: what its return asks for or, since a correction, what it asked for before. */
function taxPaidBy(
  asked: AskedTaxes,
  deadline: Deadline,
  asks: Asks,
  { on, minor }: Pick<InLedger, 'on' | 'minor'>,
): number | null {
  const before = asked.askedBefore(deadline);
  if (minor !== asks.minor && before.length) {
    if (before.includes(minor)) return minor;
    if (asked.isAskedOn(deadline, on, minor)) return asked.slipOn(deadline, on)?.minor ?? null;
  }
  return asks.minor <= minor && minor <= asks.slipMinor ? asks.minor : null;
}

/** The debits of each day that are what a tax asks for: one that may hold stamp duties, or several to the kuruş. */
function debitsFor(
  { asked }: PaidTaxes,
  deadline: TaxDeadlineRow,
  days: Iterable<readonly LedgerDebit[]>,
): Found[] {
  const asks = asked.asksOf(deadline);
  const isCorrected = asked.askedBefore(deadline).length > 0;
  if (!asks || !(asks.minor || isCorrected) || !asked.returns.filingOf(deadline)) return [];
  return [...days].flatMap((ofDay): Found | [] => {
    const [{ on } = { on: '' }] = ofDay;
    if (on < addDays(deadline.dueDate, -DAYS_TO_PAY)) return [];
    const paying = isCorrected ? ofDay.filter((debit) => !debit.isWrittenBack()) : ofDay;
    const amounts = paying.map((debit) => ({ debit, amountMinor: BigInt(debit.minor) }));
    const [found] = [...selectionsBySum(amounts)]
      .flatMap(([sum, some]) => {
        const isPaid = some.length === 1 || (some.length > 1 && asked.isAskedOn(deadline, on, Number(sum)));
        const minor = isPaid ? taxPaidBy(asked, deadline, asks, { on, minor: Number(sum) }) : null;
        return minor ? { minor, debits: some.map(({ debit }) => debit) } : [];
      })
      .sort((a, b) => a.debits.length - b.debits.length);
    return found ? { ...found, deadline, on, gap: gapTo(deadline, on) } : [];
  });
}

/** What a correction has added to a tax that was paid before, with its stamp duties and surcharge. */
function restPaid({ asked }: PaidTaxes, { deadline, on, minor }: Found, left: readonly LedgerDebit[]) {
  const asks = asked.asksOf(deadline);
  const restMinor = (asks?.minor ?? 0) - minor;
  if (!asks || restMinor <= 0) return undefined;
  const mostMinor = restMinor + asks.slipMinor - asks.minor;
  return left.find(
    (debit) =>
      debit.on >= on &&
      debit.minor >= restMinor &&
      debit.minor <= mostMinor + asked.law.surcharges.most(deadline.dueDate, restMinor, debit.on),
  );
}

/** A smaller sum that left for a tax by its account's name pays a part of the nearest one that was filed and is open. */
function payPart(
  { asked, payments }: PaidTaxes,
  debit: LedgerDebit,
  shown: Map<TaxDeadlineRow, InLedger>,
): void {
  const { on, minor, text } = debit;
  const [name, ...others] = taxesNamedIn(text);
  if (!name || others.length || isDeferredTax(text)) return;
  const [deadline] = payments.deadlines
    .filter(
      (one) =>
        ofisTaxKey(one.taxType) === name &&
        asked.returns.isFiledBy(on, one) &&
        minor <= (asked.toPayOf(one) ?? 0) - (shown.get(one)?.minor ?? 0),
    )
    .sort((a, b) => gapTo(a, on) - gapTo(b, on));
  if (!deadline || !debit.isFromMoney()) return;
  const { minor: paidMinor = 0, debits = [] } = shown.get(deadline) ?? {};
  shown.set(deadline, { on, minor: minor + paidMinor, debits: [...debits, debit] });
}

/**
 * Whether what a tax asks for left once more for the same account, and not for another month whose return isn't known: for the
 * nearest one or, where each month asks for as much, the next one.
 */
function isPaidAgain({ asked, payments }: PaidTaxes, first: Found, again: Found): boolean {
  const { deadline, on } = again;
  const accounts = new Set(first.debits.map(({ accountCode }) => accountCode));
  const filedAt = asked.returns.slipFilingOf(deadline)?.filedAt ?? '';
  // One that is dated later was mostly typed in then.
  const isFiled = filedAt <= on || filedAt > deadline.dueDate;
  if (!isFiled || again.debits.some(({ accountCode }) => !accounts.has(accountCode))) return false;
  const sum = sumOf(again.debits);
  if (sum !== sumOf(first.debits) && !asked.isAskedOn(deadline, on, sum)) return false;
  const others = payments.deadlines.filter(
    (one) => one !== deadline && ofisTaxKey(one.taxType) === ofisTaxKey(deadline.taxType),
  );
  const isUsual = others.some((one) => asked.toPayOf(one) === asked.toPayOf(deadline));
  const mayBeOther = others.some((one) => {
    const months = monthsOfLabel(one.periodLabel);
    const isOver = months !== null && months.last < monthOf(on);
    const isNext = isUsual && one.dueDate > deadline.dueDate && addDays(one.dueDate, -DAYS_TO_PAY) <= on;
    return isOver && !asked.returns.filingOf(one) && (isNext || gapTo(one, on) < gapTo(deadline, on));
  });
  return !mayBeOther && again.debits.every((debit) => debit.isFromMoney());
}

/** By their deadlines, what the ledger shows as paid of each tax: every debit pays the nearest one of its sum. */
export function paidInLedger(paid: PaidTaxes, debits: readonly LedgerDebit[]): ReadonlyMap<string, InLedger> {
  const ofTaxes = debits.filter(({ isPremium }) => !isPremium);
  const spent = new Set<LedgerDebit>();
  const left = () => ofTaxes.filter((debit) => !spent.has(debit));
  const foundFor = (deadlines: Iterable<TaxDeadlineRow>) => {
    const days = [...Map.groupBy(left(), ({ on }) => on).values()];
    return [...deadlines]
      .flatMap((deadline) => debitsFor(paid, deadline, days))
      .sort((a, b) => a.gap - b.gap);
  };
  const take = (one: Found) => {
    if (one.debits.some((debit) => spent.has(debit))) return false;
    for (const debit of one.debits) spent.add(debit);
    return true;
  };
  const paidOf = new Map<TaxDeadlineRow, Found>();
  for (const one of foundFor(paid.payments.deadlines))
    if (!paidOf.has(one.deadline) && take(one)) paidOf.set(one.deadline, one);
  const shown = new Map<TaxDeadlineRow, InLedger>();
  for (const [deadline, one] of paidOf) {
    const rest = restPaid(paid, one, left());
    if (rest) spent.add(rest);
    const minor = paid.asked.toPayOf(deadline) ?? one.minor;
    shown.set(deadline, rest ? { on: rest.on, minor, debits: [...one.debits, rest] } : one);
  }
  for (const again of left().length ? foundFor(paidOf.keys()) : []) {
    const [first, known] = [paidOf.get(again.deadline), shown.get(again.deadline)];
    if (!first || !known || !isPaidAgain(paid, first, again) || !take(again)) continue;
    shown.set(again.deadline, { ...known, againMinor: (known.againMinor ?? 0) + sumOf(again.debits) });
  }
  for (const debit of left()) payPart(paid, debit, shown);
  return new Map([...shown].map(([deadline, one]) => [deadlineKey(deadline), one]));
}

/** What was recorded of the payment tells of the same money. */
export function asPaidInLedger(
  state: TaxState,
  companyId: string,
  { on, minor, againMinor = 0 }: InLedger,
): TaxState {
  const toPayMinor = state.toPayMinor ?? minor;
  const unpaidMinor = Math.min(state.unpaidMinor ?? 0, Math.max(0, toPayMinor - minor));
  return {
    ...state,
    isSettled: state.isSettled || !unpaidMinor,
    unpaidMinor,
    unplannedMinor: Math.min(state.unplannedMinor ?? 0, unpaidMinor),
    paidMinor: Math.max(state.paidMinor, minor),
    overpaidMinor: Math.max(state.overpaidMinor, minor - toPayMinor),
    paidTwiceMinor: Math.max(state.paidTwiceMinor, againMinor),
    movedFrom: ledgerAccount(companyId),
    movedOn: on,
    isPaymentTold: true,
  };
}

/** What ledgers show as paid for the staff's premiums, as the payments that somebody might have recorded of it. */
export const premiumsInLedger = (companyId: string, debits: readonly LedgerDebit[]): MovedPayment[] =>
  debits.flatMap(({ id, on, minor, text, isPremium }) =>
    isPremium && !paysOwnPremium(normalizeForSearch(text))
      ? {
          item: shownPayment({ id, companyId, title: text, day: on, amountMinor: minor, currency: 'TRY' }),
          from: ledgerAccount(companyId),
          isToOffice: false,
          byCode: null,
        }
      : [],
  );
