/*
 * Shows the page for founding and restructuring a company: a header with the report button, a
 * general assessment note and two tabs, one for processes and one for wizards. The URL filters
 * hold the tab, the wizard, the archive switch and the open process, so the content keeps no state
 * of its own and each change is written back to them. Starting a process from a wizard moves the
 * user to the process tab with that process open.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import {
  KURULUS_KIND_LABELS,
  KURULUS_KINDS,
  KURULUS_REPORT_CODE,
} from '#shared/tesvik/kurulus/vocabulary.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { ProcessDetail } from './process-detail.tsx';
import { ProcessList } from './process-list.tsx';
import { KurulusRunner } from './runner.tsx';

/**
 * KurulusContent tests the sekme filter against these values, so renaming one here means changing
 * it there too.
 */
const TABS = [
  { value: 'surecler', label: 'Süreçler' },
  { value: 'sihirbaz', label: 'Sihirbazlar' },
] as const;

/**
 * A filter may also hold a boolean, which cannot be an id, so it is treated as absent.
 */
const textOf = (value: string | boolean | undefined) => (typeof value === 'string' ? value : undefined);

export function KurulusPage() {
  const { companyId } = useTesvikScope();
  const { reasonFor } = usePermission();
  // The report and the note share these parameters and so speak of the same company; null stands
  // for no company in scope.
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Şirket Kuruluşu ve Yapılandırma"
        description="Şahıs, limited / anonim şirket, şube, merkez nakli, tür değişikliği, birleşme / bölünme ve sermaye artışı için kontrol listeleri. Hiçbir kuruma başvuru göndermez, süre ya da ücret bildirmez; her adımı dayanak belge bilgisiyle siz kaydedersiniz."
        actions={
          <RaporAlDugmesi
            code={KURULUS_REPORT_CODE}
            params={params}
            baslik="Kuruluş ve yapılandırma raporu"
            disabledReason={reasonFor('export', 'tesvik')}
          />
        }
      />
      <GenelDegerlendirmeNotu code={KURULUS_REPORT_CODE} params={params} />
      <KurulusContent />
    </div>
  );
}

function KurulusContent() {
  const { companyId } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  // Looking the value up in the known kinds guards against an unknown one in the address, which
  // falls back to 'sermaye_sirketi', and narrows the type as well.
  const kind = KURULUS_KINDS.find((known) => known === filters.sihirbaz) ?? 'sermaye_sirketi';
  // Any value other than 'sihirbaz', including none, shows the processes.
  const tab = filters.sekme === 'sihirbaz' ? 'sihirbaz' : 'surecler';
  const openId = textOf(filters.surec);
  // The opened process brings its own company, which may differ from the one in scope; the scope
  // is used only when the address names none.
  const openCompany = textOf(filters.surecSirket) ?? companyId;
  // Each handler spreads the current filters first, since setting one alone would drop the others.
  // The runner's key joins kind and company, so changing either mounts a fresh runner and answers
  // given for one are not carried into another. The detail is keyed by process id for the same
  // reason.
  return (
    <TabBar tabs={TABS} value={tab} onChange={(sekme) => setFilters({ ...filters, sekme })}>
      {tab === 'sihirbaz' ? (
        <div className="grid gap-4">
          <SelectField
            className="max-w-md"
            label="Sihirbaz"
            hint="Her sihirbaz ayrı bir süreçtir; şirket türü yalnız vergi oranına göre seçilemez."
            options={labelOptions(KURULUS_KIND_LABELS)}
            value={kind}
            onChange={(sihirbaz) => setFilters({ ...filters, sihirbaz })}
          />
          <KurulusRunner
            key={`${kind}:${companyId}`}
            kind={kind}
            onStarted={(surec) =>
              setFilters({ ...filters, sekme: 'surecler', surec, surecSirket: companyId ?? '' })
            }
          />
        </div>
      ) : (
        <div className="grid grid-cols-1 gap-4">
          <ArchiveToggle
            checked={filters.arsiv === true}
            onChange={(arsiv) => setFilters({ ...filters, arsiv })}
          />
          <ProcessList
            companyId={companyId}
            includeArchived={filters.arsiv === true}
            openId={openId}
            onOpen={({ process }) =>
              setFilters({ ...filters, surec: process.id, surecSirket: process.companyId })
            }
          />
          {openId && openCompany && <ProcessDetail key={openId} id={openId} companyId={openCompany} />}
        </div>
      )}
    </TabBar>
  );
}
