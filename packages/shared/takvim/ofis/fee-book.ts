import { mayEqual, repeatedIn } from '../../data/repeated.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthOf } from '../../dates/months.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { foldChars, valueKey } from '../../text/folding.ts';
import type { FeeCycle } from './vocabulary.ts';

export interface Fee {
  id: string;
  clientId: string;
  contractId: string;
  label: string;
  amountMinor: number;
  dueOn: string;
  invoiceRef: string | null;
  periodLabel?: string | null;
}

export interface FeePayment {
  feeId: string;
  amountMinor: number;
  paidOn: string;
  methodRef: string | null;
}

/** By fee, what may be one payment that was entered twice: then less is collected, and more is owed. */
export const repeatedPayments = (payments: readonly FeePayment[]): ReadonlyMap<string, string> =>
  new Map(
    repeatedIn(payments, {
      keyOf: ({ feeId }) => feeId,
      dayOf: ({ paidOn }) => paidOn,
      amountsOf: ({ amountMinor }) => [amountMinor],
      isSame: (a, b) => mayEqual(valueKey(a.methodRef), valueKey(b.methodRef)),
    }).map(({ first, row }) => [
      row.feeId,
      `${formatMoneyMinor(row.amountMinor)} tutarındaki tahsilat ${[...new Set([first.paidOn, row.paidOn])].map(formatDateTR).join(' ve ')} tarihiyle iki kez girilmiş görünüyor. Öyleyse birini arşive alın, ayrıysa ikisine de ödeme referansını yazın.`,
    ]),
  );

const wordsOf = (label: string): string[] => valueKey(label).match(/\p{L}+/gu) ?? [];

/** "Ocak ücreti" and "Ocak 2026 muhasebe ücreti"; two people word one fee differently. */
function areAlike(one: string, other: string): boolean {
  const [few = [], many = []] = [wordsOf(one), wordsOf(other)].sort((a, b) => a.length - b.length);
  return few.every((word) => many.includes(word));
}

/** The later ones of fees that look like one fee entered again; two invoices, or two months, are two fees. */
export const repeatedFees = <OneFee extends Fee>(fees: readonly OneFee[]): OneFee[] =>
  repeatedIn(fees, {
    keyOf: ({ contractId }) => contractId,
    dayOf: ({ dueOn }) => dueOn,
    amountsOf: ({ amountMinor }) => [amountMinor],
    isSame(a, b) {
      const [invoices, periods] = [
        [a.invoiceRef, b.invoiceRef].map(valueKey),
        [a.periodLabel, b.periodLabel].map(valueKey),
      ];
      const areOne = [invoices, periods].some(([one, other]) => one && one === other);
      return (
        [invoices, periods].every(([one, other]) => mayEqual(one, other)) &&
        (areOne || areAlike(a.label, b.label))
      );
    },
  }).map(({ row }) => row);

const CYCLE_MONTHS: Readonly<Record<FeeCycle, number | null>> = {
  aylik: 1,
  uc_aylik: 3,
  yillik: 12,
  tek_seferlik: null,
};

/** An invoice is written within seven days of the service (VUK md. 231/5). */
const DAYS_TO_INVOICE = 7;

/** A reduced fee still is the period's; well below that it is one for something beside it, as for a return. */
const LEAST_SHARE_OF_FEE = 2 / 3;

/**
 * How many periods the entered fees of a contract stand for. Each is held against the one before it, since the contract names
 * only today's fee.
 */
function periodsBilled(
  fees: readonly Pick<Fee, 'amountMinor' | 'dueOn'>[],
  feeMinor: number | null,
  months: number,
): number {
  if (!feeMinor) return fees.length;
  const inOrder = fees.toSorted((a, b) => compareKeys(a.dueOn, b.dueOn));
  const [first] = inOrder;
  if (!first) return 0;
  const firstEnds = addMonthsClamped(first.dueOn, months);
  let usual = Math.max(
    ...inOrder.flatMap(({ dueOn, amountMinor }) => (dueOn <= firstEnds ? amountMinor : [])),
  );
  let periods = 0;
  for (const { amountMinor } of inOrder) {
    if (amountMinor < Math.min(usual, feeMinor) * LEAST_SHARE_OF_FEE) continue;
    // One fee may be that of several periods.
    const own = Math.max(1, Math.floor(amountMinor / feeMinor));
    usual = amountMinor / own;
    periods += own;
  }
  return periods;
}

interface FeeTerms {
  startsOn: string;
  endedOn: string | null;
  cycle: FeeCycle;
  feeMinor: number | null;
  enteredOn: string;
}

/**
 * On which days the periods began that are over. Those from before the contract was entered count only after its first fee: an
 * office notes no old ones.
 */
function periodsOver(
  { startsOn, endedOn, cycle, enteredOn }: FeeTerms,
  fees: readonly Pick<Fee, 'dueOn'>[],
  today: string,
): string[] {
  const months = CYCLE_MONTHS[cycle];
  if (!months) return [];
  const [since = enteredOn] = [enteredOn, ...fees.map(({ dueOn }) => dueOn)].sort();
  const invoicedBy = addDays(today, -DAYS_TO_INVOICE);
  const until = endedOn && endedOn < invoicedBy ? addDays(endedOn, 1) : invoicedBy;
  const over: string[] = [];
  for (let count = 1; addMonthsClamped(startsOn, count * months) <= until; count++)
    if (addMonthsClamped(startsOn, count * months) > since)
      over.push(addMonthsClamped(startsOn, (count - 1) * months));
  return over;
}

/** How many fees of a contract nobody has entered, though their periods are over. */
export function feesNotEntered(
  contract: FeeTerms,
  fees: readonly Pick<Fee, 'amountMinor' | 'dueOn'>[],
  today: string,
): number {
  const months = CYCLE_MONTHS[contract.cycle];
  if (!months) return 0;
  const entered = fees.filter(({ dueOn }) => dueOn <= addMonthsClamped(today, 1));
  const billed = periodsBilled(entered, contract.feeMinor, months);
  return Math.max(0, periodsOver(contract, fees, today).length - billed);
}

/**
 * How many of them are for periods since a newer contract began, where this one has been charged for none of those: it seems to
 * have ended then. The fee of the last month before may fall due a month later.
 */
export function feesSinceRenewal(
  contract: FeeTerms,
  fees: readonly Pick<Fee, 'amountMinor' | 'dueOn'>[],
  today: string,
  renewedOn: string,
): number {
  const lastDue = addMonthsClamped(renewedOn, CYCLE_MONTHS[contract.cycle] ?? 0);
  if (fees.some(({ dueOn }) => dueOn > lastDue)) return 0;
  const since = periodsOver(contract, fees, today).filter((day) => day >= renewedOn);
  return since.length <= feesNotEntered(contract, fees, today) ? since.length : 0;
}

/** The month that a fee names as its own, "2026-10" or "Ekim ücreti". */
function monthOfFee({ periodLabel, label, dueOn }: Pick<Fee, 'periodLabel' | 'label' | 'dueOn'>) {
  const [written] = /^20\d\d-\d\d$/.exec(periodLabel ?? '') ?? [];
  if (written) return written;
  const words = [periodLabel ?? '', label].flatMap((text) => foldChars(text).split(/[^a-z]+/));
  const months = new Set(words.map((word) => FOLDED_MONTH_NAMES.indexOf(word) + 1).filter(Boolean));
  const [month, another] = months;
  if (!month || another) return null;
  // December's may fall due in January, and January's in December.
  const near = [0, -1, 1, -2, 2, -3].map((count) => addMonths(monthOf(dueOn), count));
  return near.find((one) => Number(one.slice(5)) === month) ?? null;
}

/** Which months those are; none where the fees don't tell it. */
export function monthsNotEntered(
  contract: FeeTerms,
  fees: readonly Pick<Fee, 'amountMinor' | 'dueOn' | 'label' | 'periodLabel'>[],
  today: string,
): string[] {
  if (contract.cycle !== 'aylik') return [];
  const told = fees.map(monthOfFee);
  const months = periodsOver(contract, fees, today).map(monthOf);
  const open = months.filter((month) => !told.includes(month));
  return open.length === feesNotEntered(contract, fees, today) ? open : [];
}

export interface FeeBookRow {
  feeId: string;
  clientId: string;
  amountMinor: number;
  paidMinor: number;
  openMinor: number;
  overpaidMinor: number;
  overdue: boolean;
  daysOverdue: number;
}

export interface FeeBook extends Record<'billed' | 'collected' | 'open' | 'overdueOpen', Figure> {
  rows: FeeBookRow[];
}

export const MAX_SOURCES = 50;
const COLLECTED_NOTE =
  'Tahsilat, her ücret için tahakkuk tutarını aşmayan kısımdır; fazla tahsilat alacağı eksiltmez.';

export function computeFeeBook(
  fees: readonly Fee[],
  payments: readonly FeePayment[],
  today: string,
): FeeBook {
  if (!fees.length) {
    const none = missing(
      'Henüz ücret tahakkuku kaydı yok; Bilgi bekleniyor.',
      [],
      ['ücret tahakkuku'],
      'para',
    );
    return { rows: [], billed: none, collected: none, open: none, overdueOpen: none };
  }
  const paid = new Map<string, number>();
  for (const { feeId, amountMinor } of payments) paid.set(feeId, (paid.get(feeId) ?? 0) + amountMinor);

  const twicePaid = repeatedPayments(payments);
  const twiceBilled = new Set(repeatedFees(fees).map(({ id }) => id));

  const entries = fees.map((fee) => {
    const { id: feeId, clientId, amountMinor } = fee;
    const paidMinor = paid.get(feeId) ?? 0;
    const openMinor = Math.max(amountMinor - paidMinor, 0);
    const daysOverdue = openMinor ? Math.max(daysBetween(fee.dueOn, today) ?? 0, 0) : 0;
    const overpaidMinor = Math.max(paidMinor - amountMinor, 0);
    return {
      fee,
      row: {
        feeId,
        clientId,
        amountMinor,
        paidMinor,
        openMinor,
        overpaidMinor,
        overdue: daysOverdue > 0,
        daysOverdue,
      },
    };
  });

  const total = (
    amountOf: (row: FeeBookRow) => number,
    suffix: string,
    doubtOf: (fee: Fee) => string | undefined = ({ id }) => twicePaid.get(id),
  ) => {
    const counted = entries.filter(({ row }) => amountOf(row) > 0);
    const inDoubt = entries.filter(({ fee }) => doubtOf(fee));
    const sources = [...new Set([...inDoubt, ...counted])].slice(0, MAX_SOURCES).map(({ fee, row }) =>
      src('kayit', fee.id, fee.label + suffix, {
        amount: fromMinor(amountOf(row)),
        date: fee.dueOn,
        table: 'ofis_fees',
        doubt: doubtOf(fee),
      }),
    );
    return figure(minorToDecimal(sumMinor(counted.map(({ row }) => amountOf(row)))), sources, {
      unit: 'para',
    });
  };
  const collected = total((row) => row.amountMinor - row.openMinor, '');
  return {
    rows: entries.map(({ row }) => row),
    billed: total(
      (row) => row.amountMinor,
      '',
      (fee) =>
        twiceBilled.has(fee.id)
          ? `${fee.label}: aynı tutar ve vadeyle birden çok kez girilmiş görünüyor. Tekrarsa arşive alın.`
          : undefined,
    ),
    collected: {
      ...collected,
      sources: [],
      note: [COLLECTED_NOTE, ...(collected.note ? [collected.note] : [])].join(' '),
    },
    open: total((row) => row.openMinor, ' · bekleyen'),
    overdueOpen: total(
      (row) => (row.overdue ? row.openMinor : 0),
      ' · vadesi geçmiş',
      ({ id, dueOn }) => (dueOn < today ? twicePaid.get(id) : undefined),
    ),
  };
}

/** Fees of a contract that were entered with less than it already asked for: a raise that somebody forgot. */
export function feesBelowContract<OneFee extends Pick<Fee, 'amountMinor' | 'dueOn'> & { createdAt: string }>(
  { feeMinor, changedAt }: { feeMinor: number | null; changedAt: string },
  fees: readonly OneFee[],
): OneFee[] {
  if (!feeMinor) return [];
  const monthOfFee = ({ dueOn }: OneFee) => monthOf(dueOn);
  return [...Map.groupBy(fees, monthOfFee).values()].flatMap((ofMonth) => {
    const [fee] = ofMonth.filter(
      ({ amountMinor, dueOn, createdAt }) =>
        amountMinor >= feeMinor * LEAST_SHARE_OF_FEE &&
        createdAt >= changedAt &&
        dueOn >= changedAt.slice(0, 10),
    );
    return fee && sumMinor(ofMonth.map(({ amountMinor }) => amountMinor)) < feeMinor ? [fee] : [];
  });
}
