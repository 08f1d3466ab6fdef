/*
 * Turns the loaded impacts into one card for each change of the law, under a toggle kept in the
 * URL filters. The impacts are grouped first, the task states of all groups are then looked up
 * together, and each card gets its own by task key. It filters nothing itself: it shows the list
 * it is given.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import type { EtkiDto } from '#shared/contracts/mevzuat/esleme.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useGorevDurumu } from '../../nakit/gorev/gorev-durumu.ts';
import { etkileriGrupla } from './gruplar.ts';
import { ImpactGroup } from './impact-group.tsx';

interface Props {
  etkiler: readonly EtkiDto[];
  /** Of those that the filter lets through. */
  toplam: number;
}

export function ImpactsTab({ etkiler, toplam }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const { companyId } = useAppContext();
  const groups = etkileriGrupla(etkiler);
  // Asked once for all groups, because a hook may not be called inside the loop that draws the
  // cards.
  const tasks = useGorevDurumu(
    'mevzuat-etki',
    companyId,
    groups.map(({ ilk }) => ilk.gorevAnahtari),
  );
  // Only chooses the wording of the empty state.
  const all = filters.hepsi === true;
  // With 260 in total and 200 loaded, the note speaks of 60 older ones.
  const hidden = toplam - etkiler.length;
  // The key of a card contains the sum of its versions. Versions 1 and 2 give 3; once one of them
  // rises, the sum differs and React mounts a fresh card without the old ticks, status and date.
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-4">
        <FilterBar
          values={filters}
          onChange={setFilters}
          filters={[{ kind: 'toggle', key: 'hepsi', label: 'Sonuçlananları da göster' }]}
        />
        {hidden > 0 && (
          <p className="text-muted text-sm">
            En yeni {etkiler.length} etki gösteriliyor; {hidden} eski kayıt daha var.
          </p>
        )}
      </div>
      {groups.map((grup) => (
        <ImpactGroup
          // What was saved begins a new choice.
          key={`${grup.anahtar}:${grup.etkiler.reduce((sum, { surum }) => sum + surum, 0)}`}
          grup={grup}
          companyId={companyId}
          gorev={tasks.get(grup.ilk.gorevAnahtari)}
        />
      ))}
      {!groups.length && (
        <EmptyState
          title={all ? 'Henüz etki yok' : 'Bekleyen etki yok'}
          description="Gazete analizinde ya da indirilen metinlerde eşlenmiş bir madde değişirse, etkilediği değer ve hesaplar burada çıkar."
        />
      )}
    </div>
  );
}
