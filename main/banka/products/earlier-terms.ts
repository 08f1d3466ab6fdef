import type { EarlierTerms } from '#shared/banka/kredi/debt.ts';
import { isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import type { Db } from '../../db/connection.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';

/** What some products' history tells of the amounts and terms that they had. Of a repayment plan's product only costs are asked. */
export function earlierTermsOf(db: Db, products: readonly ProductRow[]): EarlierTerms {
  const changed = new Map(
    products
      .filter(
        ({ version, interestRate, commissionRate, commissionAmountMinor, ...row }) =>
          version > 1 &&
          (!isInstallmentProduct(row) || (interestRate ?? commissionRate ?? commissionAmountMinor) !== null),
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
