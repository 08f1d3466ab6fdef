/*
 * Puts what falls due at banks and in the company's other records on one calendar. Payments of
 * bank products and the records of cheques, insurances, renewals and collaterals are each turned
 * into the same kind of event. The events are then narrowed to the chosen company and bank, cut to
 * the range of days and sorted. Whether money really leaves is marked on the event, since many of
 * these dates are only to be watched.
 */
import { COLLATERAL_TYPE_LABELS, isOpenRenewal } from '../../banka/kayit/vocabulary.ts';
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { installmentLabel } from '../../banka/kredi/product.ts';
import { isSeparatePaymentProduct } from '../../banka/kredi/product-types.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { addDays, DATE_RANGE } from '../../dates/iso-date.ts';
import { type Figure, figure } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { type DueInput, type DuePayment, isDueWithin, openPayments } from '../daily/due-payments.ts';
import { inCashScope } from '../daily/scope.ts';
import { isOpenCheque } from '../records/cheques.ts';
import type {
  EngineCheque,
  EngineCollateral,
  EngineInsurance,
  EngineRenewal,
} from '../records/engine-records.ts';
import { chequeTitle, paperTable } from '../records/sources.ts';
import type { MaturityKind, MaturityRange } from './maturity-kinds.ts';

/**
 * The due date orders the calendar, while the range is tested with both the due date and the pay
 * day. A null amount means that the record has none to show, not that zero is due.
 */
export interface MaturityEvent {
  id: string;
  kind: MaturityKind;
  dueDate: string;
  /** The day on which it is paid or cashed: banks do neither on a weekend. */
  payDay: string;
  title: string;
  companyId: string;
  bankId: string | null;
  currency: string | null;
  amount: Figure | null;
  /** Money leaves on that day. */
  cashOutflow: boolean;
  note: string | null;
  /** The first one is the record itself. */
  sources: readonly SourceRef[];
}

/**
 * Besides what the payments of products are worked out from, this holds the records that have
 * dates of their own. Those come in unfiltered: closed cheques and inactive collaterals are
 * dropped while events are made.
 */
export interface MaturityInput extends DueInput {
  cheques: readonly EngineCheque[];
  insurances: readonly EngineInsurance[];
  renewals: readonly EngineRenewal[];
  collaterals: readonly EngineCollateral[];
  range: MaturityRange;
  labeler: Labeler;
}

/** "Ziraat · Spot kredi · 3. taksit / 12" */
export const dueDescription = (item: DuePayment, labeler: Labeler): string =>
  `${labeler.bank(item.bankId)} · ${item.productType}${item.installmentId ? ` · ${installmentLabel(item.seqNo, item.installmentCount)}` : ' vadesi'}`;

/**
 * The filter given to openPayments lets everything through, because range and scope are applied
 * later to all events together. Amounts are what remains, not what was first agreed.
 */
function productEvents(input: MaturityInput): MaturityEvent[] {
  // Ids are gathered once, so that each payment can be looked up by its product without searching
  // the products again.
  const cashless = new Set(input.products.filter(isSeparatePaymentProduct).map(({ id }) => id));
  return openPayments(input, () => true).flatMap((item) => {
    const { id, dueDate, payDay, companyId, bankId, currency, sources } = item;
    // A payment without a due date or pay day has no place on a calendar and is left out.
    if (!dueDate || !payDay) return [];
    const cashOutflow = !cashless.has(item.productId);
    return {
      id,
      dueDate,
      payDay,
      companyId,
      bankId,
      currency,
      sources,
      cashOutflow,
      kind: item.installmentId ? 'taksit' : 'urun_vade',
      title: dueDescription(item, input.labeler),
      amount: item.remaining,
      note: cashOutflow
        ? null
        : 'Teminat mektubunun ya da çek kredisinin vadesi kesin nakit çıkışı değildir.',
    };
  });
}

/**
 * What differs from one sort of record to another. Without a payDay the due date stands for it;
 * without an amountMinor the event has no amount.
 */
interface Dated extends Pick<MaturityEvent, 'kind' | 'dueDate' | 'title' | 'note'> {
  payDay?: string;
  table: string;
  amountMinor?: bigint;
}

/**
 * The order of the spread matters: payDay is first set to the due date, and a payDay in the event
 * then replaces it. A cheque due on a Saturday thus keeps both its own date and its bank day. The
 * outflow mark follows from the kind alone, so a new kind that costs money must be added to that
 * test.
 */
function recordEvent(
  {
    id,
    companyId,
    bankId = null,
    currency = null,
  }: { id: string; companyId: string; bankId?: string | null; currency?: string | null },
  { table, amountMinor, ...event }: Dated,
): MaturityEvent {
  const amount = amountMinor === undefined ? undefined : fromMinor(amountMinor);
  // The record itself is the only source, and the amount's figure refers to the same list, so the
  // event and its amount lead back to one record.
  const sources = [src('kayit', id, event.title, { table, date: event.dueDate, amount })];
  return {
    payDay: event.dueDate,
    ...event,
    id,
    companyId,
    bankId,
    currency,
    sources,
    amount: amount ? figure(amount, sources, { unit: 'para' }) : null,
    cashOutflow: event.kind === 'cek_yazilan' || event.kind === 'borc_senedi',
  };
}

/** Only a plan counts on it, where a sister company pays it. */
const isReceivedNote = ({ isNote, direction }: EngineCheque) => isNote && direction === 'alinan';

/**
 * Received notes are taken out before the kinds are given. Every note that is left is one the
 * company owes, which is why "borc_senedi" can count as an outflow without a look at its
 * direction. For cheques the kind is put together from the direction, so the directions' names and
 * the kinds must stay in step.
 */
const recordEvents = ({
  cheques,
  insurances,
  renewals,
  collaterals,
  labeler,
}: MaturityInput): MaturityEvent[] => [
  ...cheques
    .filter((cheque) => isOpenCheque(cheque) && !isReceivedNote(cheque))
    .map((cheque) =>
      recordEvent(cheque, {
        table: paperTable(cheque),
        kind: cheque.isNote ? 'borc_senedi' : `cek_${cheque.direction}`,
        payDay: payDayOf(cheque.dueDate),
        dueDate: cheque.dueDate,
        title: chequeTitle(cheque),
        amountMinor: cheque.amountMinor,
        note:
          cheque.direction === 'alinan'
            ? 'Tahsilat beklentisidir; tahsil edilene kadar bakiye değildir.'
            : null,
      }),
    ),
  ...insurances.map((policy) =>
    recordEvent(policy, {
      table: 'insurances',
      kind: 'sigorta',
      dueDate: policy.endDate,
      title: `${policy.insurer} · poliçe ${policy.policyNo}`,
      amountMinor: policy.premiumMinor,
      note: 'Tutar biten poliçenin primidir; poliçenin bitmesi nakit çıkışı değildir.',
    }),
  ),
  ...renewals.filter(isOpenRenewal).map((renewal) =>
    recordEvent(renewal, {
      table: 'renewals',
      kind: 'yenileme',
      dueDate: renewal.renewalDate,
      title: renewal.title,
      note: 'Takip tarihidir; tutarı yoktur.',
    }),
  ),
  ...collaterals.flatMap((collateral) => {
    const { status, maturityDate, bankId, bankNameText, documentNo, counterparty, amountMinor } = collateral;
    // An empty list drops the collateral from the flatMap: one that isn't active, or has no
    // maturity, is nothing to follow by date.
    if (status !== 'aktif' || !maturityDate) return [];
    // A bank that isn't among the registered ones is named by the text entered for it. Empty parts
    // are filtered out of the title, so no separator is left hanging.
    const bank = bankId ? labeler.bank(bankId) : bankNameText;
    return recordEvent(collateral, {
      table: 'collaterals',
      kind: 'teminat',
      dueDate: maturityDate,
      title: [bank, COLLATERAL_TYPE_LABELS[collateral.collateralType], documentNo, counterparty]
        .filter(Boolean)
        .join(' · '),
      amountMinor,
      note: 'Teminatın vadesi nakit çıkışı değildir; iadesi ya da uzatılması izlenir.',
    });
  }),
];

/** Those of the range's days, in their order. */
export function maturitiesWithin<Event extends Pick<MaturityEvent, 'dueDate' | 'payDay'>>(
  events: readonly Event[],
  range: MaturityRange,
  asOf: string,
): Event[] {
  // The empty string sorts before every date, so "all" also takes in what is overdue; the other
  // ranges begin with asOf itself.
  const first = range === 'all' ? '' : asOf;
  // Today is one of the thirty days, hence the minus one: from 2025-03-01 the last day is
  // 2025-03-30. The other ranges run to the latest date allowed.
  const last = range === '30' ? addDays(asOf, Number(range) - 1) : DATE_RANGE.value.to;
  return events.filter((event) => isDueWithin(event, first, last));
}

/** Everything that falls due, by date, at what remains of it. With a bank chosen, records of no bank stay out. */
export function maturityCalendar(input: MaturityInput): MaturityEvent[] {
  const { asOf, range, companyId, bankId } = input;
  // Scope is tested on finished events, so products and records follow one rule for company and
  // bank.
  const events = [...productEvents(input), ...recordEvents(input)].filter((event) =>
    inCashScope({ companyId, bankId }, event),
  );
  // Company and id settle equal due dates, so the order doesn't depend on how the records were
  // loaded. The sort works on the array made by filtering, not on the caller's.
  return maturitiesWithin(events, range, asOf).sort(
    (a, b) =>
      compareKeys(a.dueDate, b.dueDate) || compareKeys(a.companyId, b.companyId) || compareKeys(a.id, b.id),
  );
}
