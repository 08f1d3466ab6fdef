import { useMemo } from 'react';
import { useApiQuery } from '../../app/api/hooks.ts';

/** The name of every ratio by its code; empty while they load. */
export function useOranKatalogu(): ReadonlyMap<string, string> {
  const { data } = useApiQuery('analiz.oranKatalog', {}, { staleTime: Number.POSITIVE_INFINITY });
  return useMemo(() => new Map(data?.map(({ code, name }) => [code, name])), [data]);
}
