import { useApiQuery } from '../../app/api/hooks.ts';
import { degerlendirmeOzetiKoda } from './degerlendirme-ozeti.ts';
import type { OzetGirdisi } from './ozet-girdisi.ts';
import type { DegerlendirmeIstegi } from './ozet-kaydi.ts';

/** An evaluation that can't be had is no error of the screen: there is just none. */
export function useDegerlendirme(
  { code, params = {}, enabled = true }: DegerlendirmeIstegi,
  staleTime: number,
): { girdi: OzetGirdisi | null; waiting: boolean } {
  const { data, isPending, isError } = useApiQuery(
    'degerlendirme.getir',
    { code, params },
    { enabled, staleTime, retry: false },
  );
  // The cache keeps its last answer also for a query that is off or has failed since.
  const summary = enabled && !isError && data?.degerlendirme;
  return { girdi: summary ? degerlendirmeOzetiKoda(summary, code) : null, waiting: enabled && isPending };
}
