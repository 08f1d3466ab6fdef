import {
  type UseMutationResult,
  type UseQueryOptions,
  type UseQueryResult,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call, isRecordId } from './call.ts';
import { gecersizKilinacaklar, markStale } from './invalidation.ts';
import type { Operations } from './stale.ts';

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

/** Which records a read is about: its company, period, analysis and whatever else it names by an id. */
const recordsOf = (input: unknown): string =>
  (JSON.stringify(input) ?? '').split('"').filter(isRecordId).join(' ');

const lastAbout =
  (input: unknown) =>
  <Data>(last: Data | undefined, lastQuery?: { queryKey: readonly unknown[] }): Data | undefined =>
    recordsOf(lastQuery?.queryKey[1]) === recordsOf(input) ? last : undefined;

interface ReadOptions<Name extends OperationName> extends QueryOptions<Name> {
  /**
   * The last answer stays in sight until the next one comes: that to another filter or page, never another company's,
   * whose figures would stand under this one's name.
   */
  keepsLast?: boolean;
}

/** One cached read: the operation's name gives the types of its input and its data. */
export function useApiQuery<Name extends OperationName>(
  name: Name,
  input: OperationInput<Name>,
  { keepsLast, ...options }: ReadOptions<Name> = {},
): UseQueryResult<OperationOutput<Name>> {
  return useQuery({
    ...options,
    ...(keepsLast && { placeholderData: lastAbout(input) }),
    ...queryOf(name, input),
  });
}

type Complete<Input> = 'version' extends keyof Input
  ? Input & { [Field in Exclude<keyof Input, 'id' | 'version' | 'reason'>]: Input[Field] }
  : Input;
/** What a correction leaves out is emptied: whoever writes a record with a version names every field. */
export type WriteInput<Name extends OperationName> = Complete<OperationInput<Name>>;

interface MutationOptions<Name extends OperationName> {
  /** Reads of other namespaces that the write makes stale on this screen only. */
  invalidate?: readonly Operations[];
  onSuccess?(data: OperationOutput<Name>, input: WriteInput<Name>): void;
  onError?(error: Error, input: WriteInput<Name>): void;
}

export function useApiMutation<Name extends OperationName>(
  name: Name,
  { invalidate, onSuccess, onError }: MutationOptions<Name> = {},
): UseMutationResult<OperationOutput<Name>, Error, WriteInput<Name>> {
  const cache = useQueryClient();
  const [underWay] = useState(() => new Map<WriteInput<Name>, Promise<OperationOutput<Name>>>());
  const begun = (input: WriteInput<Name>) =>
    [...underWay].find(([other]) => JSON.stringify(other) === JSON.stringify(input))?.[1];
  const refresh = () => markStale(cache, gecersizKilinacaklar(name, invalidate));
  return useMutation({
    // A double click's second press comes before its button is drawn anew: it means the same write, not one more.
    onMutate: (input) => ({ isRepeated: begun(input) !== undefined }),
    mutationFn(input: WriteInput<Name>) {
      const repeated = begun(input);
      if (repeated) return repeated;
      const answer = call<Name>(name, input).finally(() => underWay.delete(input));
      underWay.set(input, answer);
      return answer;
    },
    onSuccess: async (data, input, { isRepeated }) => {
      if (isRepeated) return;
      await refresh();
      onSuccess?.(data, input);
    },
    onError: async (error, input, start) => {
      if (start?.isRepeated) return;
      // Someone else has written: what is cached would run into the same conflict again.
      if (error instanceof ZvError && error.code === 'SURUM_CAKISMASI') await refresh();
      onError?.(error, input);
    },
  });
}

/** Calls the handler for every event of that name while the calling element exists. */
export function useZvEvent(event: string, handler: (payload: unknown) => void): void {
  const onEvent = useEffectEvent(handler);
  useEffect(() => window.zv.on(event, (payload) => onEvent(payload)), [event]);
}
