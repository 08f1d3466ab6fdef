import { errorMessage } from '#kit/messages/error-text.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { YatirimKind } from '#shared/karar/yatirim/kinds.ts';

/** The saved case that the address names. */
export function useOpenedCase(kind: YatirimKind) {
  const [{ dosya, eski }, setAddress] = useUrlFilters();
  const source = typeof dosya === 'string' ? 'dosya' : 'eski';
  const id = [dosya, eski].find((value) => typeof value === 'string');
  const query = useApiQuery('yatirim.ayrinti', { id: id ?? '', source }, { enabled: Boolean(id) });
  const found = id ? query.data?.case : undefined;
  const caseData = found?.kind === kind ? found : null;
  let error = query.error && errorMessage(query.error);
  if (found && !caseData) error = 'Bu dosya başka bir araca aittir.';
  else if (caseData && !caseData.analysis)
    error = 'Dosyanın girdileri okunamadı; formu yeniden doldurup kaydedin.';
  return {
    caseData,
    loading: Boolean(id) && query.isPending,
    error,
    /** Changes with the case and with its version. */
    key: id ? `${source}:${id}:${found?.version ?? 0}` : null,
    open: (caseId?: string) => setAddress({ dosya: caseId }),
  };
}
export type OpenedCase = ReturnType<typeof useOpenedCase>;
