import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { useUrlFilters } from './url-filters.ts';

/** The address's switch for archived records. It stands beside the lists that follow it, never in the screen's head. */
export function ArchiveSwitch() {
  const [filters, setFilters] = useUrlFilters();
  return (
    <ArchiveToggle checked={filters.arsiv === true} onChange={(arsiv) => setFilters({ ...filters, arsiv })} />
  );
}
