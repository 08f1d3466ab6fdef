/*
 * Turns ids into the names and labels shown beside records, with few reads of the database.
 * makeNameLookups loads banks and users at once, and the instalments, products and plan sizes of
 * the listed records in batches, through caches made by remembered. The instalments have to come
 * first, because the products of their plans join the product batch. An id outside the list is
 * read on its own when it is first asked for.
 */
import { installmentLabel } from '#shared/banka/kredi/product.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import {
  countInstallments,
  findInstallments,
  type InstallmentRow,
} from '../../db/stores/banka/installments.ts';
import { listProducts, type ProductRow } from '../../db/stores/banka/products.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { listColleagues, workersAmong } from '../../users/colleagues.ts';

export interface NameLookups {
  bankName(id: string | null): string;
  userName(id: string | null): string | null;
  /** Who has open work of a company; none while it lies with somebody who no longer does it. */
  workerOf(userId: string | null, companyId: string | null): string | null;
  product(id: string | null): ProductRow | undefined;
  installment(id: string | null): InstallmentRow | undefined;
  productLabel(id: string | null): string | null;
  installmentLabel(id: string | null): string | null;
}

/** Reads each id once, also one that finds nothing; those that are known beforehand all together. */
function remembered<Value>(
  ids: Iterable<string>,
  readAll: (ids: readonly string[]) => ReadonlyMap<string, Value>,
): (id: string | null) => Value | undefined {
  // undefined is stored too: has tells an id that was looked up without a result from one that was
  // never asked for, so a missing record isn't read again.
  const known = new Map<string, Value | undefined>();
  const learn = (asked: readonly string[]) => {
    const found = readAll(asked);
    for (const id of asked) known.set(id, found.get(id));
  };
  const first = [...new Set(ids)];
  if (first.length) learn(first);
  return (id) => {
    if (!id) return undefined;
    if (!known.has(id)) learn([id]);
    return known.get(id);
  };
}

const byId = <Row extends { id: string }>(rows: readonly Row[]) => new Map(rows.map((row) => [row.id, row]));

/**
 * Null, undefined and empty parts are skipped together with their separator: 'A', null and 'B'
 * give 'A · B'.
 */
export const joinLabels = (...labels: (string | null | undefined)[]): string =>
  labels.filter(Boolean).join(' · ');

interface OfProduct {
  productId?: string | null;
  installmentId?: string | null;
}

/** The names that one request shows beside its records. `shown`: a long list's records, whose names are read together. */
export function makeNameLookups(db: Db, shown: readonly OfProduct[] = []): NameLookups {
  // Archived banks keep their names here too, and an empty short name falls back to the full one.
  const bankNames = new Map(
    listBanks(db, { includeArchived: true }).map(({ id, shortName, name }) => [id, shortName || name]),
  );
  const users = userNames(db);
  // Filled by the first workerOf call that has a user, so the colleagues aren't listed for a
  // request that never asks.
  let workers: ReturnType<typeof workersAmong> | undefined;
  const installmentIds = shown.flatMap(({ installmentId }) => installmentId ?? []);
  const installment = remembered(installmentIds, (ids) => byId(findInstallments(db, ids)));
  const ofPlans = installmentIds.flatMap((id) => installment(id)?.productId ?? []);
  const productIds = [...shown.flatMap(({ productId }) => productId ?? []), ...ofPlans];
  const product = remembered(productIds, (ids) => byId(listProducts(db, { ids })));
  const planSize = remembered(ofPlans, (ids) => countInstallments(db, ids));
  // No id gives the empty mark, while an id that no bank has gives a general word.
  const bankName = (id: string | null) => (id ? (bankNames.get(id) ?? 'Banka') : EMPTY_VALUE);
  return {
    bankName,
    userName: (id) => (id ? (users.get(id) ?? 'Kullanıcı') : null),
    workerOf(userId, companyId) {
      if (!userId) return null;
      workers ??= workersAmong(listColleagues(db));
      return workers(userId, companyId);
    },
    product,
    installment,
    productLabel(id) {
      const row = product(id);
      return row ? joinLabels(bankName(row.bankId), row.productType, row.contractNo) : null;
    },
    installmentLabel(id) {
      const row = installment(id);
      // A plan size that is unknown or 0 reaches the label as null.
      return row ? installmentLabel(row.seqNo, planSize(row.productId) || null) : null;
    },
  };
}
