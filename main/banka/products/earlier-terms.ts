import type { EarlierTerms } from '#shared/banka/kredi/debt.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import type { Db } from '../../db/connection.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';

/** What some products' history tells of the terms that they had: only of those that cost something and were ever changed. */
export function earlierTermsOf(db: Db, products: readonly ProductRow[]): EarlierTerms {
  const changed = new Map(
    products
      .filter(
        ({ version, interestRate, commissionRate, commissionAmountMinor }) =>
          version > 1 && (interestRate ?? commissionRate ?? commissionAmountMinor) !== null,
      )
      .map((row) => [row.id, row]),
  );
  const versions = listHistoryOfTable(db, 'products', [...changed.keys()]).flatMap(
    ({ recordId, version, payloadJson }) => {
      const row = changed.get(recordId);
      // A version that was taken over from elsewhere may hold only some of the fields.
      const then: Partial<ProductRow> = row && version < row.version ? JSON.parse(payloadJson) : {};
      return row && version < row.version ? toEngineProduct({ ...row, ...then }) : [];
    },
  );
  return Map.groupBy(versions, ({ id }) => id);
}
