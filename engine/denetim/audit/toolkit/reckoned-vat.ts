// The VAT of a trial balance's sales.
import { vatNotCollected } from '#shared/vergi/kdv/not-collected.ts';
import {
  type Amount,
  type Books,
  movement,
  netSales,
  type OpenBooks,
  sourcesOf,
  toldMovement,
  toldMovementOn,
  under,
} from './books.ts';

const VAT_ACCOUNTS = ['136', '190', '191', '192', '360', '391'];

const notCollected = (books: Books) =>
  vatNotCollected(
    under(books, ...VAT_ACCOUNTS),
    (isMeant, side) => toldMovementOn(books, (of) => under(of, ...VAT_ACCOUNTS).filter(isMeant), side)?.value,
  );

/** What buyers pay of the reckoned VAT; none where the movement totals lack months. */
export function collectedVat(books: Books): Amount | null {
  const booked = movement(books, '391', 'creditTotal');
  return booked && { ...booked, value: booked.value.minus(notCollected(books)) };
}

/**
 * What returns may declare of the reckoned VAT: all that was booked, with that of deliveries for export where it stands on
 * 392, or what buyers pay.
 */
export function declarableVat(books: Books): Amount[] {
  const booked = toldMovement(books, '391', 'creditTotal');
  const deferred = toldMovement(books, '392', 'creditTotal');
  if (!booked) return [];
  return [
    booked,
    ...(deferred ? [{ value: booked.value.plus(deferred.value), sources: sourcesOf(booked, deferred) }] : []),
    { ...booked, value: booked.value.minus(notCollected(books)) },
  ];
}

/** What money received is compared with. */
export function vatInclusiveSales(books: OpenBooks): { sales: Amount; note: string } {
  const sales = netSales(books);
  const vat = collectedVat(books);
  if (vat)
    return {
      sales: { value: sales.value.plus(vat.value), sources: sourcesOf(sales, vat) },
      note: 'KDV dahil: net satış ve 391 hesaplanan KDV',
    };
  return {
    sales: {
      ...sales,
      estimated: true,
      note: '391 hareket toplamı olmadığı için KDV hariç net satışla karşılaştırıldı.',
    },
    note: 'KDV hariç net satış; 391 hareket toplamı yok',
  };
}
