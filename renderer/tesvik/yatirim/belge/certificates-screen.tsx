/*
 * Draws one page with two tabs, one for incentive certificates and one for inward-processing
 * permits. The open tab and the archive filter both come from URL hooks, so the page keeps no
 * state of its own. Only the open tab's panel is mounted, and switching tabs drops the other
 * panel's local state. Both panels get the same archive flag.
 */
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { TESVIK_LIFECYCLE_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { ArchiveSwitch } from '../../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useUrlTab } from '../../../app/context/url-tab.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { CertificatesPanel } from './certificates-panel.tsx';
import { DiibPanel } from './diib-panel.tsx';

/**
 * The literal values let the comparison with 'belgeler' below be type-checked, and the tuple type
 * rules out an empty list.
 */
const TABS = [
  { value: 'belgeler', label: 'Teşvik belgeleri' },
  { value: 'diib', label: 'DİİB' },
] as const satisfies readonly [Tab, ...Tab[]];

export function TesvikBelgeleriPage() {
  const { companyId } = useTesvikScope();
  const [filters, _setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Anything but a strict true, also an absent filter, asks for the list without archived records.
  const includeArchived = filters.arsiv === true;
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Teşvik Belgeleri ve DİİB"
        description="Belgelerin gerçekleşmesi, harcamalarla hak edilen katkı ve biten süreler."
        actions={
          <RaporAlDugmesi code={TESVIK_LIFECYCLE_REPORT_CODE} params={{ sirket: companyId ?? null }} />
        }
      />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'belgeler' ? (
          <CertificatesPanel includeArchived={includeArchived} />
        ) : (
          <DiibPanel includeArchived={includeArchived} />
        )}
      </TabBar>
    </div>
  );
}
