import { holdsOn } from '../../dates/span.ts';
import { productSpan } from './product.ts';

/** Whose records a calculation covers; a word that is absent or "all" leaves nobody out. */
export interface BankScope {
  companyId?: string | null | undefined;
  bankId?: string | null | undefined;
}

export const inScopeWord = (word: string | null | undefined, value: string | null): boolean =>
  !word || word === 'all' || word === value;

export const inScope = (scope: BankScope, record: { companyId: string; bankId: string | null }): boolean =>
  inScopeWord(scope.companyId, record.companyId) && inScopeWord(scope.bankId, record.bankId);

type Scoped = Parameters<typeof productSpan>[0] & { companyId: string; bankId: string; currency: string };

export interface ProductScope<Product> extends BankScope {
  products: readonly Product[];
  currency?: string | undefined;
}

export const scopedProducts = <Product extends Scoped>(input: ProductScope<Product>): Product[] =>
  input.products.filter(
    (product) => inScope(input, product) && inScopeWord(input.currency, product.currency),
  );

/** Those that carry risk and are to be paid on the day: neither closed by then nor yet to be used. */
export const productsHeldOn = <Product extends Scoped>(
  input: ProductScope<Product>,
  day: string,
): Product[] => scopedProducts(input).filter((product) => holdsOn(productSpan(product), day));
