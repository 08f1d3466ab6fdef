/*
 * Polls the progress of open analyses, marks dependent queries stale when it changes, and gives
 * callers a lookup by analysis id.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useApiQuery } from '../../app/api/hooks.ts';
import { markStale } from '../../app/api/invalidation.ts';

const EVERY_MS = 1000;

/** How far the open analyses are. Lists and cards are asked for again only when a part has ended. */
export function useAnalizIlerlemesi() {
  const cache = useQueryClient();
  // Asks again each second while an analysis is open; an empty list or absent data turns the
  // interval off.
  const { data } = useApiQuery(
    'mevzuat.analizIlerleme',
    {},
    { refetchInterval: ({ state }) => Boolean(state.data?.acikAnalizler.length) && EVERY_MS },
  );
  const open = data?.acikAnalizler;
  // A comparable trace such as a1:calisiyor:3,b2:kuyrukta:0. Being a string, it stays equal across
  // refetches that bring the same progress, so the effect does not run.
  const steps = open?.map(({ id, durum, bitenParca }) => `${id}:${durum}:${bitenParca}`).join();
  const before = useRef(steps);
  useEffect(() => {
    // Undefined means no answer had come yet, so the first answer is not taken for a change. When
    // the last analysis leaves the list the trace becomes an empty string, which still differs and
    // gives the final refresh.
    if (before.current !== undefined && before.current !== steps)
      void markStale(cache, ['mevzuat.analizListe', 'mevzuat.analizDetay', 'mevzuat.bugun', 'degerlendirme']);
    before.current = steps;
  }, [cache, steps]);
  return (id: string) => open?.find((analysis) => analysis.id === id);
}
export type AnalizIlerlemesi = ReturnType<ReturnType<typeof useAnalizIlerlemesi>>;
