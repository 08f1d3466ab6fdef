// Payments of which nobody knows for sure whether they paid a tax.
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { monthsOfLabel, ofisTaxKey, returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { foldText } from '#shared/text/folding.ts';
import type { CashflowItemRow } from '../../nakit/cashflow-items.ts';
import type { Deadline } from '../asked-deadlines.ts';
import type { taxesMoved } from '../moved-taxes.ts';
import type { TaxCalendarRow } from '../tax-calendar.ts';
import type { OpenTaxes } from './open/open-taxes.ts';
import { isMade, type PaidTaxes } from './state/paid-taxes.ts';

type Moved = ReturnType<typeof taxesMoved>;

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);

export const isOfPremium = (row: TaxCalendarRow): boolean => returnKey(row) === PREMIUM;

/** Restructured taxes are older ones. */
const IS_DEFERRED = /\b(?:tecil|ertelen)/;

/** What went to the tax office for nobody knows what on the days on which a tax is paid, and may have paid it or a part of it. */
export function perhapsPaidBy(
  open: OpenTaxes,
  perhaps: readonly CashflowItemRow[],
  deadline: Deadline,
  periodLabel: string,
): readonly CashflowItemRow[] {
  const months = monthsOfLabel(periodLabel);
  const from = addDays(deadline.dueDate, -UNPAID_TAX_TOLD_DAYS.value);
  const to = addDays(deadline.dueDate, UNPAID_TAX_TOLD_DAYS.value);
  const { companyId } = open.payments.returns;
  return [
    ...open.leftToOffice.map(({ item }) => item),
    ...perhaps.filter((item) => item.companyId === companyId && !open.isExplained(item)),
    ...[...open.perhapsHeld].flatMap(([{ id }, item]) => (id === deadline.id ? item : [])),
  ].filter(({ dueDate }) => dueDate >= from && dueDate <= to && (!months || monthOf(dueDate) > months.last));
}

/** The instalments of a deferred tax, which name it or, as a bank writes them, none: the first one came after the deadline. */
export function deferredFor(
  paid: PaidTaxes,
  { payments }: Moved,
  deadline: Deadline,
): readonly CashflowItemRow[] {
  const isDeferred = ({ title }: CashflowItemRow) => IS_DEFERRED.test(foldText(title));
  const own = paid
    .paymentsFor(deadline)
    .flatMap((payment) => (isMade(payment) && isDeferred(payment.item) ? payment.item : []));
  if (own.length) return own;
  const { companyId } = paid.payments.returns;
  const unnamed = payments.flatMap(({ item }) =>
    item.companyId === companyId && !taxesNamedIn(item.title).size && isDeferred(item) ? item : [],
  );
  return unnamed.some((item) => item.dueDate <= deadline.dueDate) ? [] : unnamed;
}

/** What was paid on a day beside the taxes and stamp duties, and went to the tax office or with them. */
export function leftInOfficeOn(open: OpenTaxes, day: string): readonly number[] {
  const left = open.ofSlip.flatMap(({ item }) =>
    item.dueDate === day && open.payments.namesNoTax(item) ? item.amountMinor : [],
  );
  const asked = left.length ? open.payments.deadlines : [];
  const duties = new Set(asked.flatMap((deadline) => open.dutiesLeftOn(deadline)));
  return left.filter((minor) => !duties.has(minor));
}
