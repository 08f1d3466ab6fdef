import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/** Asks for the findings of every period, as the home screen counts them. */
export const EVERY_PERIOD = 'hepsi';

/** A period belongs to one company, so all companies have none. */
export function useFindingScope(): { companyId?: string; periodId?: string } {
  const { companyId, periodId } = useBaglam();
  const [{ donem }] = useUrlFilters();
  if (!companyId) return {};
  return donem === EVERY_PERIOD ? { companyId } : { companyId, periodId };
}
