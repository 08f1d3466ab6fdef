import { HourglassIcon } from 'lucide-react';
import { GECICI_SERIT_METNI } from '#shared/contracts/temporary-company.ts';
import { useAppContext } from '../context/app-context.ts';

export function GeciciSirketSeridi() {
  const { geciciSecili } = useAppContext();
  if (!geciciSecili) return null;
  return (
    <div
      role="status"
      data-gecici-serit
      className="flex items-center gap-2 border-b border-warning/40 bg-warning-soft px-4 py-1.5 text-sm"
    >
      <HourglassIcon aria-hidden className="size-4 shrink-0 text-warning" />
      {GECICI_SERIT_METNI}
    </div>
  );
}
