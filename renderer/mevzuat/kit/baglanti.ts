import type { CardLink } from '#shared/ozet/overview/card-state.ts';

/** An operation names a screen by its path and search parameters in one text. */
export function baglantiOf(rota: string): CardLink {
  const [path = '', query] = rota.split('?', 2);
  return { path, search: Object.fromEntries(new URLSearchParams(query)) };
}
