import { useNavigate, useSearch } from '@tanstack/react-router';
import { useCallback, useMemo } from 'react';

export type FilterValues = Readonly<Record<string, string | boolean | undefined>>;

const filtersOf = (search: Readonly<Record<string, unknown>>): FilterValues =>
  Object.fromEntries(
    Object.entries(search).filter(
      (entry): entry is [string, string | boolean] =>
        typeof entry[1] === 'string' || typeof entry[1] === 'boolean',
    ),
  );

/**
 * A screen's filters live in its address, so that it can be linked and reloaded as it stands. The setter takes the
 * whole new set; `replace: false` makes a step to which the user can go back. Whoever narrows a list stays where he
 * reads it; `toTop` is for what is then shown above.
 */
export function useUrlFilters() {
  const search: Readonly<Record<string, unknown>> = useSearch({ strict: false });
  const navigate = useNavigate();
  const filters = useMemo(() => filtersOf(search), [search]);
  const setFilters = useCallback(
    (next: FilterValues, { replace = true, toTop = false } = {}) => {
      const set = Object.fromEntries(Object.entries(next).filter(([, value]) => value));
      void navigate({ to: '.', search: set, replace, resetScroll: toTop || !replace });
    },
    [navigate],
  );
  return [filters, setFilters] as const;
}
