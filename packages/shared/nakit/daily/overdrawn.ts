// An overdraft's debt is its account's balance: an opening that holds that balance needs no payment for it.
import {
  findProductType,
  isRevolvingProduct,
  OVERDRAFT_PRODUCT_TYPE,
} from '../../banka/kredi/product-types.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import type { AccountView } from './balances.ts';
import type { DuePayment } from './due-payments.ts';

const isOverdraft = ({ productType }: { productType: string }): boolean =>
  findProductType(productType) === findProductType(OVERDRAFT_PRODUCT_TYPE.value);

/** No sum pays once more what an account's balance holds. The account is that of the bank's overdraft which is nearest in amount. */
export function withoutOverdrawn(
  items: readonly DuePayment[],
  accounts: readonly AccountView[],
  products: readonly EngineProduct[],
): DuePayment[] {
  const knownOn = new Map(products.map(({ id, riskDate, usedDate }) => [id, riskDate ?? usedDate ?? '']));
  /** An account for overdrafts is repaid, too, once it is no longer below zero. Other revolving loans have an account only where it once held just their debt. */
  const tellsDebt = ({ row, history }: AccountView, item: DuePayment) =>
    isOverdraft(item)
      ? row.totalMinor < 0n ||
        (row.accountType === 'kredili' && row.balanceDate >= (knownOn.get(item.productId) ?? ''))
      : history.some(({ totalMinor }) => totalMinor < 0n && fromMinor(-totalMinor).equals(item.amount));
  const pairs = items
    .filter(isRevolvingProduct)
    .flatMap((item) =>
      accounts
        .filter(
          (account) =>
            account.companyId === item.companyId &&
            account.bankId === item.bankId &&
            account.currency === item.currency &&
            tellsDebt(account, item),
        )
        .map((account) => ({
          item,
          account,
          apart: item.amount.plus(account.total.value ?? ZERO).abs(),
        })),
    )
    .sort((a, b) => a.apart.comparedTo(b.apart));
  const held = new Set<DuePayment>();
  const taken = new Set<AccountView>();
  for (const { item, account } of pairs) {
    if (held.has(item) || taken.has(account)) continue;
    held.add(item);
    taken.add(account);
  }
  return items.map((item) =>
    held.has(item) ? { ...item, amount: ZERO, amountKnown: true, isInBalance: true as const } : item,
  );
}
