import { usePermission } from '#kit/session/permission.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/** The promissory notes that are open at the form's valuation date, for a user who may read them. */
export function usePortfolio(wanted: boolean, companyId: string | null, date: unknown) {
  const { canModule } = usePermission();
  const degerlemeTarihi = isIsoDate(date) ? date : '';
  const enabled = Boolean(wanted && companyId && degerlemeTarihi) && canModule('musteri');
  return useApiQuery(
    'senet.reeskontGirdisi',
    { companyId: companyId ?? '', degerlemeTarihi, yalnizSatirlar: true },
    { enabled },
  );
}

export type Portfolio = OperationOutput<'senet.reeskontGirdisi'>;
