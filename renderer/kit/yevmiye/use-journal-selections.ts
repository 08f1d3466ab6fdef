import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { JournalSelections } from '#shared/vergi/yevmiye/choices.ts';
import { call } from '../../app/api/call.ts';
import { queryOf, useApiQuery } from '../../app/api/hooks.ts';
import { usePermission } from '../session/permission.ts';

interface Choice {
  companyId: string;
  key: string;
  value: string;
}

/** The company's saved choices, overlaid with what was chosen on this screen. */
export function useJournalSelections(companyId: string | null | undefined) {
  const cache = useQueryClient();
  const remembers = usePermission().can('edit') && Boolean(companyId);
  const saved = useApiQuery(
    'muhasebe.tercihler',
    { companyId: companyId ?? '' },
    { enabled: Boolean(companyId) },
  );
  const save = useMutation({
    // One after the other: each choice is saved on the version that the one before it has left.
    scope: { id: 'muhasebe.tercihKaydet' },
    async mutationFn(choice: Choice) {
      const held = queryOf('muhasebe.tercihler', { companyId: choice.companyId });
      const { version } = await cache.ensureQueryData(held);
      cache.setQueryData(held.queryKey, await call('muhasebe.tercihKaydet', { ...choice, version }));
    },
    // Someone else may have saved meanwhile; the next choice then carries that version.
    onError: () => saved.refetch(),
  });
  const [local, setLocal] = useState<Record<string, JournalSelections>>({});
  const owner = companyId ?? '';
  return {
    selections: { ...saved.data?.secimler, ...local[owner] },
    remembers,
    error: save.error ?? saved.error,
    choose(key: string, value: string) {
      setLocal((before) => ({ ...before, [owner]: { ...before[owner], [key]: value } }));
      if (companyId && remembers) save.mutate({ companyId, key, value });
    },
  };
}
