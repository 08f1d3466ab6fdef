import {
  type UseMutationResult,
  type UseQueryOptions,
  type UseQueryResult,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { call } from './call.ts';
import { gecersizKilinacaklar } from './invalidation.ts';

type QueryOptions<Name extends OperationName> = Omit<
  UseQueryOptions<OperationOutput<Name>>,
  'queryKey' | 'queryFn'
>;

export const queryKeyOf = (name: OperationName, input: unknown) => [name, input] as const;

/** A read for the cache's own steps, such as `fetchQuery`. */
export const queryOf = <Name extends OperationName>(name: Name, input: OperationInput<Name>) => ({
  queryKey: queryKeyOf(name, input),
  queryFn: () => call(name, input),
});

/** One cached read: the operation's name gives the types of its input and its data. */
export function useApiQuery<Name extends OperationName>(
  name: Name,
  input: OperationInput<Name>,
  options: QueryOptions<Name> = {},
): UseQueryResult<OperationOutput<Name>> {
  return useQuery({ ...options, ...queryOf(name, input) });
}

interface MutationOptions<Name extends OperationName> {
  /** The reads whose cached results the write makes stale. */
  invalidate?: readonly OperationName[];
  onSuccess?(data: OperationOutput<Name>, input: OperationInput<Name>): void;
  onError?(error: Error, input: OperationInput<Name>): void;
}

export function useApiMutation<Name extends OperationName>(
  name: Name,
  { invalidate, onSuccess, onError }: MutationOptions<Name> = {},
): UseMutationResult<OperationOutput<Name>, Error, OperationInput<Name>> {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: (input: OperationInput<Name>) => call(name, input),
    onSuccess: async (data, input) => {
      const stale = gecersizKilinacaklar(name, invalidate);
      await Promise.all(stale.map((read) => cache.invalidateQueries({ queryKey: [read] })));
      onSuccess?.(data, input);
    },
    onError,
  });
}

/** Calls the handler for every event of that name while the calling element exists. */
export function useZvEvent(event: string, handler: (payload: unknown) => void): void {
  const onEvent = useEffectEvent(handler);
  useEffect(() => window.zv.on(event, (payload) => onEvent(payload)), [event]);
}
