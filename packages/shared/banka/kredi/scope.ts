/** Whose records a calculation covers; a word that is absent or "all" leaves nobody out. */
export interface BankScope {
  companyId?: string | null | undefined;
  bankId?: string | null | undefined;
}

export const inScopeWord = (word: string | null | undefined, value: string | null): boolean =>
  !word || word === 'all' || word === value;

export const inScope = (scope: BankScope, record: { companyId: string; bankId: string | null }): boolean =>
  inScopeWord(scope.companyId, record.companyId) && inScopeWord(scope.bankId, record.bankId);

/** A closed or archived product carries no risk and costs nothing. */
export const scopedActiveProducts = <
  Product extends { companyId: string; bankId: string; currency: string; status: string },
>(
  input: BankScope & { products: readonly Product[]; currency?: string | undefined },
): Product[] =>
  input.products.filter(
    (product) =>
      product.status === 'aktif' && inScope(input, product) && inScopeWord(input.currency, product.currency),
  );
