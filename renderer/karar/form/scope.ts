/*
 * Joins the company scope with the currency in which new forms start.
 */
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { type CompanyScope, useCompanyScope } from '#renderer/app/context/company-scope.ts';

export { NO_COMPANY_REASON } from '#renderer/app/context/company-scope.ts';

export interface KararScope extends CompanyScope {
  defaultCurrency: string;
}

/** The company for which a decision tool works. */
export function useKararScope(): KararScope {
  const { company } = useAppContext();
  // With `||` an empty currency text falls back to TRY, as a missing company does.
  return { ...useCompanyScope(), defaultCurrency: company?.defaultCurrency || 'TRY' };
}
