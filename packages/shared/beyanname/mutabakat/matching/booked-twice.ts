// An invoice that came twice, by post and by e-mail, is booked again a month later.
import { numberOf } from '../../../belge/muavin/entry.ts';
import type { MutabakatSatiri } from '../../../contracts/beyanname/mutabakat-sonucu.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { formatDate } from '../../../text/dates.ts';
import { numaraKatla } from '../../efatura/merge.ts';
import { bookedOf } from '../invoice-list.ts';
import type { Invoice, LedgerLine, Movement } from './documents.ts';

interface Bookings {
  movements: readonly Movement[];
  /** Those of the VAT account; none where a single account's invoices are compared. */
  vatLines: readonly LedgerLine[];
}

/** How often the books hold a number with an amount, less how often they took it back. */
type TimesOf = (number: string, minor: number) => number;

function* timesBooked(bookings: readonly { number: string; minor: number }[]): Steps<TimesOf> {
  const times = new Map<string, number>();
  yield* forEachInSteps(bookings, ({ number, minor }) => {
    const key = `${number}|${Math.abs(minor)}`;
    times.set(key, (times.get(key) ?? 0) + Math.sign(minor));
  });
  return (number, minor) => times.get(`${number}|${Math.abs(minor)}`) ?? 0;
}

/** An invoice's VAT may stand on an account for each of its rates. */
function* vatVouchers(lines: readonly LedgerLine[], isSales: boolean) {
  const vouchers = new Map<string, { number: string; minor: number }>();
  yield* forEachInSteps(lines, (line) => {
    const number = numaraKatla(numberOf(line));
    const debit = line.debitMinor - line.creditMinor;
    const minor = isSales ? -debit : debit;
    const key = `${number}|${line.txDate}|${minor > 0}`;
    const known = vouchers.get(key);
    if (known) known.minor += minor;
    else vouchers.set(key, { number, minor });
  });
  return [...vouchers.values()];
}

/** The invoices that stood in the books before some days and were booked once more in them. */
export function* bookedTwice(
  invoices: readonly Invoice[],
  before: Bookings,
  now: Bookings,
  isSales: boolean,
): Steps<ReadonlySet<Invoice>> {
  const movements = [yield* timesBooked(before.movements), yield* timesBooked(now.movements)] as const;
  const vat = [
    yield* timesBooked(yield* vatVouchers(before.vatLines, isSales)),
    yield* timesBooked(yield* vatVouchers(now.vatLines, isSales)),
  ] as const;
  const isTwice = ([earlier, later]: readonly [TimesOf, TimesOf], number: string, minor: number | null) =>
    Boolean(minor) &&
    earlier(number, minor ?? 0) > 0 &&
    earlier(number, minor ?? 0) + later(number, minor ?? 0) > 1;
  return new Set(
    invoices.filter(
      ({ number, minor, rows }) =>
        isTwice(movements, number, minor) || isTwice(vat, number, bookedOf(rows, isSales).vatMinor),
    ),
  );
}

/** The rows of a reconciliation, where those of second bookings say so. */
export function withSecondBookings(
  rows: readonly MutabakatSatiri[],
  twice: ReadonlySet<Invoice>,
): MutabakatSatiri[] {
  const dayOf = new Map([...twice].map(({ number, tarih }) => [number, tarih]));
  return rows.map((row) => {
    const day = row.durum === 'yalniz_muavin' ? dayOf.get(numaraKatla(row.belgeNo)) : undefined;
    return day
      ? {
          ...row,
          aciklama: `${formatDate(day)} tarihli bu fatura önceki bir ayda da kaydedilmiş; bu ikinci kaydı.`,
        }
      : row;
  });
}
