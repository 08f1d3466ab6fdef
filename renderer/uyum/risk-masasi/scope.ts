import { useBaglam } from '../../app/context/screen-context.ts';

/** A period belongs to one company, so all companies have none. */
export function useFindingScope(): { companyId?: string; periodId?: string } {
  const { companyId, periodId } = useBaglam();
  return companyId ? { companyId, periodId } : {};
}
