import type { CarriedVat } from '#engine/analiz/books/vat-returns.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

/** The VAT that the returns before a month carry over to it, as the VAT tool takes it. */
export const carriedVat = provided<{
  into(db: Db, companyId: string, month: string): CarriedVat | null;
}>('önceki dönemden devreden KDV');
