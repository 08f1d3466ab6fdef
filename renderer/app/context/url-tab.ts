import type { Tab } from '#kit/page/tab-bar.tsx';
import { useUrlFilters } from './url-filters.ts';

/** A tab that lives in the address. The first is the default: it isn't written there, and stands for unknown values. */
export function useUrlTab<Value extends string>(key: string, tabs: readonly [Tab<Value>, ...Tab<Value>[]]) {
  const [filters, setFilters] = useUrlFilters();
  const [first] = tabs;
  const { value } = tabs.find((tab) => tab.value === filters[key]) ?? first;
  return [
    value,
    (next: Value) => setFilters({ ...filters, [key]: next === first.value ? undefined : next }),
  ] as const;
}
