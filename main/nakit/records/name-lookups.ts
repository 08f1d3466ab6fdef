import { installmentLabel } from '#shared/banka/kredi/product.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { installments, products } from '../../db/schema/index.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { countInstallments, type InstallmentRow } from '../../db/stores/banka/installments.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { userNames } from '../../db/stores/users/users.ts';

export interface NameLookups {
  bankName(id: string | null): string;
  userName(id: string | null): string | null;
  product(id: string | null): ProductRow | undefined;
  installment(id: string | null): InstallmentRow | undefined;
  productLabel(id: string | null): string | null;
  installmentLabel(id: string | null): string | null;
}

/** Reads each id once, also one that finds nothing. */
function remembered<Value>(read: (id: string) => Value): (id: string | null) => Value | undefined {
  const known = new Map<string, Value>();
  return (id) => {
    if (!id) return undefined;
    if (!known.has(id)) known.set(id, read(id));
    return known.get(id);
  };
}

export const joinLabels = (...labels: (string | null | undefined)[]): string =>
  labels.filter(Boolean).join(' · ');

/** The names that one request shows beside its records. */
export function makeNameLookups(db: Db): NameLookups {
  const bankNames = new Map(
    listBanks(db, { includeArchived: true }).map(({ id, shortName, name }) => [id, shortName || name]),
  );
  const users = userNames(db);
  const product = remembered((id) => findById({ db }, products, id));
  const installment = remembered((id) => findById({ db }, installments, id));
  const planSize = remembered((id) => countInstallments(db, [id]).get(id) ?? 0);
  const bankName = (id: string | null) => (id ? (bankNames.get(id) ?? 'Banka') : EMPTY_VALUE);
  return {
    bankName,
    userName: (id) => (id ? (users.get(id) ?? 'Kullanıcı') : null),
    product,
    installment,
    productLabel(id) {
      const row = product(id);
      return row ? joinLabels(bankName(row.bankId), row.productType, row.contractNo) : null;
    },
    installmentLabel(id) {
      const row = installment(id);
      return row ? installmentLabel(row.seqNo, planSize(row.productId) || null) : null;
    },
  };
}
