import { useState } from 'react';
import type { JournalSelections } from '#shared/vergi/yevmiye/choices.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { usePermission } from '../session/permission.ts';

/** The company's saved choices, overlaid with what was chosen on this screen. */
export function useJournalSelections(companyId: string | null | undefined) {
  const remembers = usePermission().can('edit') && Boolean(companyId);
  const saved = useApiQuery(
    'muhasebe.tercihler',
    { companyId: companyId ?? '' },
    { enabled: Boolean(companyId) },
  );
  const save = useApiMutation('muhasebe.tercihKaydet', {
    // Someone else may have saved meanwhile; the next choice then carries that version.
    onError: () => void saved.refetch(),
  });
  const [local, setLocal] = useState<Record<string, JournalSelections>>({});
  const owner = companyId ?? '';
  return {
    selections: { ...saved.data?.secimler, ...local[owner] },
    remembers,
    busy: save.isPending || saved.isLoading,
    error: save.error ?? saved.error,
    choose(key: string, value: string) {
      setLocal({ ...local, [owner]: { ...local[owner], [key]: value } });
      if (companyId && remembers) save.mutate({ companyId, key, value, version: saved.data?.version });
    },
  };
}
