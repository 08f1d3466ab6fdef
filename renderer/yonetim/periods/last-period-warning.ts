import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';

/** Warns before an action that leaves a company without any period in use. */
export function lastPeriodWarning(
  periods: readonly Pick<FiscalPeriod, 'id' | 'status'>[],
  selectedIds: ReadonlySet<string>,
): string | null {
  const remains = periods.some(({ id, status }) => status !== 'arsiv' && !selectedIds.has(id));
  return remains || !selectedIds.size
    ? null
    : 'Dikkat: bu işlemden sonra şirketin hiç dönemi kalmayacak. Mizan ve analiz yükleyebilmek için sonradan yeni dönem eklemeniz gerekir.';
}
