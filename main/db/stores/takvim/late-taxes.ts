// Taxes that companies have paid late without the surcharge.
import { addMonthsClamped } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { namesSurcharge } from '#shared/parametre/payment-title.ts';
import { lateTaxText } from '#shared/takvim/vergi/late-tax.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { costsInLedgers, type LedgerSum } from '../belge/taxes-paid.ts';
import { fixedDutiesOnSlips, surchargesOn } from '../beyanname/slip-duties.ts';
import { unexplainedMovements } from '../nakit/bank-statement-lines.ts';
import { listCashflowItems } from '../nakit/cashflow-items.ts';
import type { CompanyRow } from '../sirket/companies.ts';
import { taxRecords } from './filed-taxes.ts';
import { monthsIn } from './overpaid-returned.ts';
import type { OverpaidTax } from './overpaid-taxes.ts';
import { namesStampDuty } from './paid/payments/deadline-words.ts';
import { companiesByDeadlines, owesTax, taxDeadlinesBetween } from './tax-calendar.ts';

const MONTHS_TOLD = 12;
/** What is lacking may be the rounding of who reckoned it himself. */
const LEAST_MINOR = 100_00;
const LEAST_SHARE = 0.1;

interface PaidSurcharge {
  text: string;
  on: string;
  minor: number;
  /** The deadline whose payment held more than it asked for: of two months that were paid on one day either may hold the surcharge. */
  heldBy?: string;
}

/** What was paid, or is planned, for surcharges alone. */
function surchargesPaid(
  db: Db,
  companyId: string,
  from: string,
  costs: readonly LedgerSum[],
): PaidSurcharge[] {
  const items = listCashflowItems(db, { companyIds: [companyId], from }).flatMap(
    ({ kind, status, title, note, amountMinor, settledOn, dueDate }) => {
      const text = `${title} ${note ?? ''}`;
      return kind === 'odeme' && status !== 'iptal' && namesSurcharge(text)
        ? { text: foldText(text), on: settledOn ?? dueDate, minor: amountMinor }
        : [];
    },
  );
  const moved = unexplainedMovements(db, [companyId], from).flatMap(({ text, txDate, amountMinor }) =>
    amountMinor < 0 && namesSurcharge(text) ? { text: foldText(text), on: txDate, minor: -amountMinor } : [],
  );
  // A ledger mostly tells of the same money.
  const booked = items.length || moved.length ? [] : costs;
  return [
    ...items,
    ...moved,
    ...booked.flatMap(({ text, on, minor }) =>
      namesSurcharge(text) ? { text: foldText(text), on, minor } : [],
    ),
  ];
}

interface LateOnDay {
  missingMinor: number;
  /** What of it would be owed on the stamp duties as well. */
  onSlipMinor: number;
}

/** Where a bank shows the surcharge as a debt of its own: those of a day for which just as much went to the tax office. */
function borneBy<Late extends LateOnDay>(late: readonly Late[], left: readonly number[]): ReadonlySet<Late> {
  const borne = new Set<Late>();
  for (const minor of left) {
    const open = late.filter((one) => !borne.has(one));
    const [own] = [...selectionsBySum(open.map((one) => ({ one, amountMinor: BigInt(one.missingMinor) })))]
      .filter(([leastMinor, some]) => {
        const mostMinor = some.reduce((sum, { one }) => sum + one.onSlipMinor, 0);
        // Each is rounded.
        return (
          some.length > 0 && Number(leastMinor) - some.length <= minor && minor <= mostMinor + some.length
        );
      })
      .sort(([, a], [, b]) => a.length - b.length);
    for (const { one } of own?.[1] ?? []) borne.add(one);
  }
  return borne;
}

export interface UnpaidSurcharge extends OverpaidTax {
  missingMinor: number;
  isInAnnualTax: boolean;
}

/** Taxes whose whole sum was paid after their last day, but without the surcharge: a part of them stays open. */
export function lateTaxes(db: Db, companies: readonly CompanyRow[], today: string): UnpaidSurcharge[] {
  const from = addMonthsClamped(today, -MONTHS_TOLD);
  const byId = new Map(companies.map((company) => [company.id, company]));
  const dutiesOf = fixedDutiesOnSlips(db);
  const surcharges = surchargesOn(db);
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    // With a late tax that of the month now due may have been paid.
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, from, addMonthsClamped(today, 1), years);
    const { lateOf, stateOf, leftInOfficeOn, kindOf } = taxRecords(db, deadlines, companyIds);
    /** A ledger may have the surcharge with the stamp duties of all that was paid on the day as one cost. */
    const dutiesOn = (companyId: string, day: string): bigint[] => {
      const duties = deadlines.flatMap((deadline) => {
        const kind = kindOf(deadline);
        const isPaid = stateOf(companyId, deadline).payments.some(({ item }) => item.settledOn === day);
        const [duty] = kind && isPaid ? dutiesOf({ kind, otherTax: null }, deadline.dueDate) : [];
        return duty ? { amountMinor: BigInt(duty) } : [];
      });
      return [...selectionsBySum(duties).keys()];
    };
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      if (!company) return [];
      const allLate = deadlines.flatMap((deadline) => {
        const found = lateOf(companyId, deadline);
        if (!found?.missingMinor || found.paidOn > today || !owesTax(db, company, deadline)) return [];
        const { slipMinor, toPayMinor, payments } = stateOf(companyId, deadline);
        const dutiesMinor = Math.max(0, (slipMinor ?? 0) - (toPayMinor ?? 0));
        const kind = kindOf(deadline);
        const [dutyMinor = 0] = kind ? dutiesOf({ kind, otherTax: null }, deadline.dueDate) : [];
        return {
          deadline,
          ...found,
          onSlipMinor: found.missingMinor + surcharges.owed(found.dueDate, dutiesMinor, found.paidOn),
          wagesMinor: Math.max(0, dutiesMinor - dutyMinor),
          titles: payments.map(({ item }) => item.title),
        };
      });
      const costs = allLate.length ? costsInLedgers(db, companyId, from) : [];
      const late = [...Map.groupBy(allLate, ({ paidOn }) => paidOn)].flatMap(([day, ofDay]) => {
        const ofDayCosts = costs.filter(({ on }) => on === day);
        const duties = ofDayCosts.length ? dutiesOn(companyId, day) : [];
        const booked = ofDayCosts.flatMap(({ minor }) =>
          duties.flatMap((duty) => (minor > Number(duty) ? minor - Number(duty) : [])),
        );
        const borne = borneBy(ofDay, [...leftInOfficeOn(companyId, day), ...booked]);
        // Beside withheld tax the same cost may hold the duty of the wages, whose sum nobody knows.
        const isWithWages = ({ missingMinor, onSlipMinor, wagesMinor, titles }: (typeof ofDay)[number]) =>
          ofDayCosts.some(
            ({ minor, description, text }) =>
              (namesStampDuty(text) ||
                (description !== '' && titles.some((title) => title.includes(description)))) &&
              duties.some((duty) => {
                const leftMinor = minor - Number(duty);
                return duty > 0n && missingMinor <= leftMinor && leftMinor <= onSlipMinor + wagesMinor;
              }),
          );
        return ofDay.filter((one) => !borne.has(one) && !isWithWages(one));
      });
      const days = new Set(late.map(({ paidOn }) => paidOn));
      const besideOthers = (days.size ? deadlines : []).flatMap((deadline): PaidSurcharge | [] => {
        const { payments, slipMinor } = stateOf(companyId, deadline);
        const on = payments.find(({ item }) => days.has(item.settledOn ?? ''))?.item.settledOn;
        const minor = payments.reduce((sum, payment) => sum + payment.minor, 0) - (slipMinor ?? Infinity);
        return on && minor > 0 ? { text: '', on, minor, heldBy: deadline.id } : [];
      });
      const paid = late.length ? [...surchargesPaid(db, companyId, from, costs), ...besideOthers] : [];
      return late.flatMap(({ deadline, ...found }): UnpaidSurcharge | [] => {
        const months = monthsIn(deadline.title);
        const isOwn = ({ text }: PaidSurcharge) => months.some((month) => text.includes(month));
        const fitting = paid
          .filter(({ heldBy, on }) => !heldBy || (heldBy !== deadline.id && on === found.paidOn))
          .filter((one) => one.on > deadline.dueDate && (isOwn(one) || !monthsIn(one.text).length))
          .sort((a, b) => Number(isOwn(b)) - Number(isOwn(a)));
        let { missingMinor } = found;
        for (const one of fitting) {
          const part = Math.min(one.minor, missingMinor);
          one.minor -= part;
          missingMinor -= part;
        }
        if (missingMinor < Math.max(LEAST_MINOR, found.surchargeMinor * LEAST_SHARE)) return [];
        const text = lateTaxText(deadline.title, { ...found, missingMinor });
        const { isInAnnualTax = false } = found;
        return { company, deadline, rowIds: rowIdsOf(deadline.id), text, missingMinor, isInAnnualTax };
      });
    });
  });
}
