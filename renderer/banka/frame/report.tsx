import type { OzetKaynagi } from '#kit/ozet/ozet-kaydi.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { ReportParams } from '#shared/rapor/params.ts';
import { useListFilters } from './filters.ts';
import { useBankaScope } from './scope.ts';

/** The report of what the screen shows: its button, and its evaluation for the strip. */
export function useBankReport(code: string, title: string, own: ReportParams = {}) {
  const [filters] = useListFilters();
  const params = { sirket: useBankaScope().companyId ?? filters.companyId ?? null, ...own };
  const ozet: OzetKaynagi = { degerlendirme: { code, params } };
  return { ozet, button: <RaporAlDugmesi code={code} params={params} baslik={title} /> };
}

/** The bank and the currency to which the list is narrowed, as a report's parameters. */
export function useFilterParams() {
  const [{ bankId = null, currency = null }] = useListFilters();
  return { banka: bankId, paraBirimi: currency };
}
