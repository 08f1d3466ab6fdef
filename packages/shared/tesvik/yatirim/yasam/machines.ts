/*
 * Turns the machines of an investment into totals, counts and lists of what is still open on a
 * given day. `summarizeMachines` is the entry: it groups the machines by origin, sends each group
 * through `moneyFigure` for a lira total, and collects descriptions by tests such as `isPaid` and
 * `isOverdue`. `isOverdue` rests on `isPaid`, which rests on `priceOf`, so a change to how a price
 * is read moves the paid count and both payment lists. Nothing is stored between calls, and dates
 * are compared as ISO text, which sorts as the calendar does. `droppedText` stands apart and words
 * the warning for a machine that has left the list.
 */
import { daysBetween } from '../../../dates/iso-date.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../../money/figure.ts';
import { decimalToMinor } from '../../../money/minor.ts';
import { src } from '../../../money/source-ref.ts';
import { formatMoneyMinor } from '../../../text/display.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { copiesNote, type InvoiceCopy } from '../../invoice-copies.ts';
import { LIFECYCLE_UNPAID_INVOICE_DAYS } from '../definitions.ts';
import { MACHINE_ORIGIN_LABELS, type MachineOrigin, type PaidIn } from '../records.ts';

export interface Machine {
  id: string;
  origin: MachineOrigin;
  description: string;
  /** In the machine's own currency. */
  amount: Decimal;
  currency: string;
  /**
   * Stays null until somebody converts the price. The totals then leave the machine out and call
   * themselves incomplete; for a machine priced in TRY they read `amount` instead.
   */
  amountTry: Decimal | null;
  invoiceNo: string | null;
  invoiceDate: string | null;
  paymentDate: string | null;
  /**
   * Null doesn't mean unpaid: with a payment date that has come, `isPaid` takes the machine as
   * paid in full.
   */
  paid: Decimal | null;
  /**
   * Decides which price `paid` is measured against; when null, `priceOf` infers it from the size
   * of the payment.
   */
  paidIn: PaidIn | null;
  /** Where else its invoice stands. */
  copies?: readonly InvoiceCopy[];
  /** What the outlay of which it was made says by now; none while the two agree. */
  outlay?: { amount: Decimal; currency: string } | 'arsivde' | null;
}

/** A machine that was taken off the list while the supports still count what it cost. */
export interface DroppedMachine {
  description: string;
  outlay: { amount: Decimal; currency: string };
  /** Bought without VAT, which is due once the machine is no part of the investment. */
  freeOfVat?: boolean;
}

/**
 * The VAT sentence is added only when `freeOfVat` is true, so an unset flag reads as an ordinary
 * purchase.
 */
export const droppedText = ({ description, outlay, freeOfVat }: DroppedMachine): string =>
  `${description}: listeden çıkarıldı, ama ${moneyOf(outlay.amount, outlay.currency)} harcaması hâlâ desteklere esas alınıyor. Makine yatırımdan çıktıysa harcamasını da arşive alın, yoksa katkı fazla hesaplanır.${freeOfVat ? ' İstisnayla alındıysa alınmayan KDV’si de istenebilir (KDVK md. 13/d).' : ''}`;

export interface MachineSummary {
  count: number;
  yerliCount: number;
  ithalCount: number;
  total: Figure;
  yerliTotal: Figure;
  ithalTotal: Figure;
  /**
   * The complement of `withoutInvoice`, so the two add up to `count`; `paidCount` and
   * `withoutPayment` do the same.
   */
  invoicedCount: number;
  paidCount: number;
  // The machines with something open, by their descriptions.
  withoutInvoice: string[];
  /**
   * Includes machines whose payment date is still to come and those paid only in part.
   */
  withoutPayment: string[];
  /**
   * A subset of `withoutPayment`: being overdue requires being unpaid.
   */
  overduePayment: string[];
  beforeApplication: string[];
  /** What has become of the outlays of which machines were made. */
  changedOutlays: string[];
}

const moneyOf = (amount: Decimal, currency: string) => formatMoneyMinor(decimalToMinor(amount), currency);

/**
 * Doesn't compare the two amounts itself. It trusts that `outlay` is filled only where they
 * differ, so an `outlay` with the same amount would still give a message. The array of none or one
 * lets `flatMap` drop the silent machines.
 */
function changedOutlay({ description, amount, amountTry, currency, outlay }: Machine): string[] {
  if (!outlay) return [];
  if (outlay === 'arsivde')
    return [`${description}: listeye alındığı harcama arşivde; makineyi ya da harcamayı düzeltin.`];
  // Shows the lira value when the currencies differ, so that the two amounts can be compared. A
  // machine of 1,000 EUR converted to 35,000 TRY, with an outlay of 36,000 TRY, is shown as 35,000
  // TRY against 36,000 TRY. Without a conversion its own currency has to do.
  const listed =
    amountTry && currency !== outlay.currency ? moneyOf(amountTry, 'TRY') : moneyOf(amount, currency);
  return [
    `${description}: makine listesinde ${listed}, listeye alındığı harcamada ${moneyOf(outlay.amount, outlay.currency)} yazıyor; doğru olmayanı düzeltin.`,
  ];
}

/**
 * One addend of a total, with what is needed to name it as a source.
 */
interface Part {
  /** In lira; none for an amount in another currency that nobody has converted. */
  value: Decimal | null;
  id: string;
  name: string;
  /**
   * Travels with the source as a remark; the amount is still added in full.
   */
  doubt?: string | undefined;
}

const LIRA_VALUE = 'TL karşılığı';

/**
 * Has four outcomes: zero for no parts, missing when no part has a lira value, partial when some
 * lack it, and a full figure otherwise. Parts of 100, 250 and null give a partial 350 whose note
 * speaks of 1 item.
 */
export function moneyFigure(label: string, parts: readonly Part[]): Figure {
  // An empty list is a known zero, unlike a list whose values are all unknown, which must not pass
  // for zero.
  if (!parts.length) return figure(0, [src('hesap', label, `${label}: kayıt yok`)], { unit: 'para' });
  // A `Decimal` is an object and so truthy even at zero: a part worth 0 counts as known, and only
  // null is left out.
  const known = parts.flatMap(({ value, id, name, doubt }) =>
    value ? [src('kayit', id, name, { amount: value, table: 'incentive_machines', doubt })] : [],
  );
  const unknown = parts.length - known.length;
  if (!known.length)
    return missing(`${label} hesaplanamadı: kalemlerin TL karşılığı girilmemiş.`, [], [LIRA_VALUE], 'para');
  const total = topla(known.flatMap(({ amount }) => amount ?? []));
  return unknown
    ? partial(
        total,
        known,
        [LIRA_VALUE],
        'para',
        `${unknown} kalemin TL karşılığı girilmediği için toplam eksiktir.`,
      )
    : figure(total, known, { unit: 'para' });
}

/** What had to be paid, in the currency of what was. Where nobody has named that, more than the price can only be lira. */
function priceOf({ paid, paidIn, amount, amountTry }: Machine): Decimal {
  // A named currency decides. Without one, 35,000 paid on a price of 1,000 EUR is taken as lira
  // and measured against `amountTry`, while 900 paid is measured against the 1,000. If the lira
  // value is absent, the price in its own currency is used.
  const inLira = paidIn ? paidIn === 'tl' : paid?.greaterThan(amount);
  return (inLira && amountTry) || amount;
}

/** Paid in full by now. */
const isPaid = (machine: Machine, asOf: string) =>
  machine.paymentDate !== null && machine.paymentDate <= asOf && !machine.paid?.lessThan(priceOf(machine));

/**
 * The limit itself is not yet overdue, since the comparison is strict. Where `daysBetween` gives
 * no number, the machine counts as 0 days old and isn't reported.
 */
const isOverdue = (machine: Machine, asOf: string) =>
  !isPaid(machine, asOf) &&
  machine.invoiceDate !== null &&
  (daysBetween(machine.invoiceDate, asOf) ?? 0) > LIFECYCLE_UNPAID_INVOICE_DAYS.value;

export function summarizeMachines(
  machines: readonly Machine[],
  asOf: string,
  applicationDate: string | null,
): MachineSummary {
  const ofOrigin = (wanted: MachineOrigin) => machines.filter(({ origin }) => origin === wanted);
  const totalOf = (label: string, some: readonly Machine[]) =>
    moneyFigure(
      label,
      some.map(({ id, description, origin, currency, amount, amountTry, invoiceNo, copies = [] }) => ({
        id,
        doubt: copies.some(({ sameAmount }) => sameAmount)
          ? copiesNote(`${description} (${invoiceNo})`, copies)
          : undefined,
        name: `${description} (${MACHINE_ORIGIN_LABELS[origin].toLocaleLowerCase('tr')})`,
        value: currency === 'TRY' ? amount : amountTry,
      })),
    );
  const those = (isOpen: (machine: Machine) => boolean) =>
    machines.filter(isOpen).map(({ description }) => description);
  const [yerli, ithal] = [ofOrigin('yerli'), ofOrigin('ithal')];
  // Number and date are both required; with one of them the machine still counts as not invoiced.
  const withoutInvoice = those(({ invoiceNo, invoiceDate }) => !invoiceNo || !invoiceDate);
  const withoutPayment = those((machine) => !isPaid(machine, asOf));
  return {
    count: machines.length,
    yerliCount: yerli.length,
    ithalCount: ithal.length,
    total: totalOf('Makine toplamı', machines),
    yerliTotal: totalOf('Yerli makine toplamı', yerli),
    ithalTotal: totalOf('İthal makine toplamı', ithal),
    invoicedCount: machines.length - withoutInvoice.length,
    paidCount: machines.length - withoutPayment.length,
    withoutInvoice,
    withoutPayment,
    overduePayment: those((machine) => isOverdue(machine, asOf)),
    beforeApplication: those(
      ({ invoiceDate }) => applicationDate !== null && invoiceDate !== null && invoiceDate < applicationDate,
    ),
    changedOutlays: machines.flatMap(changedOutlay),
  };
}
