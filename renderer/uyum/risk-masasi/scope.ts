import { EVERY_PERIOD } from '#shared/sirket/periods/periods.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/** A period belongs to one company, so all companies have none. The home screen counts the findings of every period. */
export function useFindingScope(): { companyId?: string; periodId?: string } {
  const { companyId, periodId } = useBaglam();
  const [{ donem }] = useUrlFilters();
  if (!companyId) return {};
  return donem === EVERY_PERIOD ? { companyId } : { companyId, periodId };
}
