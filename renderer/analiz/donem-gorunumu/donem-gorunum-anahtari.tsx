import { ViewButtons } from '../frame/view-buttons.tsx';
import { DONEMSEL_PUANLANMAZ_NEDENI, useDonemGorunumu, useYillikliOranlar } from './donem-gorunumu.ts';

const VIEWS = [
  { value: 'yillik', label: 'Yıllıklandırılmış' },
  { value: 'donemsel', label: 'Dönemsel' },
] as const;

/** Nothing for a run in which both views would show the same. */
export function DonemGorunumAnahtari({ runId }: { runId: string }) {
  const [view, setView] = useDonemGorunumu();
  const { size } = useYillikliOranlar(runId);
  if (!size) return null;
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-sm">
      <ViewButtons legend="Ara dönem oranları" views={VIEWS} view={view} onView={setView} />
      {view === 'donemsel' && <span className="text-muted">{DONEMSEL_PUANLANMAZ_NEDENI}</span>}
    </div>
  );
}
