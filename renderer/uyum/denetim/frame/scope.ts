/*
 * Joins the chosen company and period, the selected analysis run and the URL filters into one
 * scope that the audit screens pass around, and turns that scope into report parameters. The open
 * record and the open tab live in the URL filters, so both setters here spread the present filters
 * and change only what they must. The table of form kinds per view also gives the form kind its
 * type.
 */
import type { AuditView } from '#shared/denetim/audit/labels.ts';
import { useBaglam } from '../../../app/context/screen-context.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useUyumRunSelection } from '../../frame/run-page.tsx';

export function useAuditScope() {
  const { companyId = '', periodId = null } = useBaglam();
  const selection = useUyumRunSelection();
  const [filters, setFilters] = useUrlFilters();
  return {
    selection,
    /** Goes with every read and write, so that what is saved is what was shown. */
    target: { companyId, analysisRunId: selection.run?.id ?? null, periodId },
    ready: companyId !== '' && !selection.loading,
    kayitId: (typeof filters.kayit === 'string' && filters.kayit) || null,
    // An empty id reads back as null through `kayitId`, and null stands for the live result.
    setKayitId: (id: string) => setFilters({ ...filters, kayit: id }, { toTop: true }),
  };
}
export type AuditScope = ReturnType<typeof useAuditScope>;

export const auditReportParams = (
  { target, kayitId }: AuditScope,
  bakis: AuditView | 'hepsi',
  rehber = false,
) => ({
  sirket: target.companyId,
  calistirma: target.analysisRunId,
  donem: target.periodId,
  kayit: kayitId,
  bakis,
  rehber,
});

export const VIEW_KINDS = {
  VDK: ['beyan_uyum', 'banka_pos', 'iliskili'],
  GIB: ['kdv_beyan', 'tedarikci', 'sgk', 'profil', 'kurgan_anket', 'uyum_sartlari'],
} as const;
export type FormKind = (typeof VIEW_KINDS)[AuditView][number];

/** Opens another tab on the same analysis and saved record. */
export function useOpenTab() {
  // These four filters are dropped on a change of tab, while others such as `kayit` go along.
  // `inner` is spread after the kept ones, so a caller can set one of the four anew.
  const [{ alt: _alt, tur: _tur, seviye: _seviye, aile: _aile, ...kept }, setFilters] = useUrlFilters();
  return (sekme: string, inner: Readonly<Record<string, string>> = {}) =>
    setFilters({ ...kept, ...inner, sekme: sekme === 'ozet' ? undefined : sekme }, { replace: false });
}
