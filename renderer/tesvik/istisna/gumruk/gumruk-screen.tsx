/*
 * Shows either the list of customs files or one open file, depending on the URL filters. Those
 * filters hold the open file, its section, the layout and the archive toggle, so both views get
 * their state from here and report changes back. One set of record actions serves both, and its
 * dialogs are rendered once below them. Without a company in scope, neither view is mounted.
 */
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import { istisnaDurumDegistir } from '#shared/contracts/tesvik/istisna/operations.ts';
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { useTesvikScope } from '../../kit/scope.ts';
import { IstisnaHeader } from '../frame.tsx';
import { FileDetail } from './file-detail.tsx';
import { FileList } from './file-list.tsx';
import { GUMRUK_BOLUMLERI } from './sections.ts';

export function GumrukPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const actions = useRecordActions<IstisnaTarget>('tesvik', istisnaDurumDegistir);
  const fileId = typeof filters.dosya === 'string' ? filters.dosya : null;
  // An unknown or missing section in the filters finds no match and falls back to the stages.
  const bolum = GUMRUK_BOLUMLERI.find(({ value }) => value === filters.bolum)?.value ?? 'asamalar';
  // The key joins company and file, so moving to another file mounts a fresh detail view instead
  // of carrying over local state. Opening a file drops the other filters, and closing it clears
  // them all.
  return (
    <div data-istisna-sayfa="gumruk" className="grid grid-cols-1 gap-4">
      <IstisnaHeader
        family="gumruk"
        title="Gümrük Sihirbazı"
        description="Araştırma projeleri için muafiyetle ithal edilen eşyanın belgesi, beyannameleri, vergileri ve kullanımı."
        companyId={companyId}
      />
      {!companyId ? (
        <ScopeNeeded description={companyReason} />
      ) : fileId ? (
        <FileDetail
          key={`${companyId} ${fileId}`}
          companyId={companyId}
          fileId={fileId}
          bolum={bolum}
          onBolumChange={(next) => setFilters({ ...filters, bolum: next })}
          tekSayfa={filters.tek === true}
          onTekSayfaChange={(tek) => setFilters({ ...filters, tek })}
          onClose={() => setFilters({})}
          actions={actions}
        />
      ) : (
        <FileList
          companyId={companyId}
          archived={filters.arsiv === true}
          onArchivedChange={(arsiv) => setFilters({ ...filters, arsiv })}
          onOpen={(dosya) => setFilters({ dosya }, { replace: false })}
          actions={actions}
        />
      )}
      {actions.dialogs}
    </div>
  );
}
