/*
 * Lays out the page for a company's data sources: either one opened source in detail, or tabs for
 * listing sources and adding new ones. Which of the two appears depends on the URL filters,
 * matched against the loaded list, so opening a source means writing its id there and going back
 * means clearing the filters. Only the archive switch is kept in local state.
 */
import { useState } from 'react';
import { eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { openAddFromSourceAs } from '../../app/links/company-actions.tsx';
import { ToolsPanel } from './araclar/tools-panel.tsx';
import { NewSourceWizard } from './baglanti/new-source.tsx';
import { ZirveKlasorPaneli } from './klasor/zirve-klasor-paneli.tsx';
import { SourceDetail } from './liste/source-detail.tsx';
import { CategoryCards, SourceTable } from './liste/source-list.tsx';
import { kaynaklarOzeti } from './liste/source-summary.ts';
import { SecurityNote } from './security-note.tsx';
import { BackupPanel } from './yedek/backup-panel.tsx';

/**
 * The values are compared one by one in the page below, so a new tab also needs its own branch
 * there.
 */
const TABS = [
  { value: 'liste', label: 'Kaynak listesi' },
  { value: 'yeni', label: 'Canlı bağlantı' },
  { value: 'yedek', label: 'Yedek dosyası' },
  { value: 'klasor', label: 'Program klasörü' },
  { value: 'araclar', label: 'Araçlar' },
] as const;

const NoCompany = () => (
  <ScopeNeeded compact description="Kaynak bir şirkete bağlanır; üst çubuktan şirketi seçin." />
);

export function KaynaklarPage() {
  const { company } = useAppContext();
  const [{ kaynak, detay, donem }, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const [includeArchived, setIncludeArchived] = useState(false);
  // Does not run until a company is chosen. The archive switch is part of the request, so turning
  // it asks for a different list.
  const list = useApiQuery(
    'kaynak.liste',
    { companyId: company?.id ?? '', includeArchived },
    { enabled: Boolean(company) },
  );
  // Leaves archived sources out of the summary and the category cards even when the switch is on;
  // the table gets the whole list instead.
  const sources = list.data?.filter(({ status }) => status !== 'arsiv') ?? [];
  // Searched in the full list, so an archived source can be opened while it is included. An id
  // that is not found leads to the tabs.
  const opened = list.data?.find(({ id }) => id === kaynak);
  // The wizard and the backup panel pass "kesif" as the detail, so a source just added opens
  // there.
  const open = ({ id }: DataSource, detail?: string) =>
    setFilters({ kaynak: id, detay: detail }, { replace: false });

  // With a company chosen, the summary waits for the list to succeed; otherwise a list still
  // loading would count as having no sources. The detail's key joins source, tab and period, so a
  // change in one of them mounts it anew and the initial values apply again. The wizard's key
  // drops what was entered when the company changes.
  return (
    <div className="grid gap-4 *:min-w-0">
      <PageHeader
        title="Kaynaklar"
        description="Şirketin mizanını ve yevmiyesini muhasebe programından salt okunur alın."
        ozet={
          !opened &&
          (!company || list.isSuccess) &&
          eskiOzetKaynagi(kaynaklarOzeti(company?.name, sources), 'kaynaklar')
        }
      />
      {opened ? (
        <SourceDetail
          key={`${opened.id} ${detay} ${donem}`}
          source={opened}
          initialTab={detay}
          askedPeriodId={donem ? String(donem) : undefined}
          onBack={() => setFilters({}, { replace: false })}
        />
      ) : (
        <TabBar tabs={TABS} value={tab} onChange={setTab}>
          {tab === 'liste' && (
            <div className="grid gap-4 *:min-w-0">
              {company && (
                <SourceTable
                  list={list}
                  onOpen={open}
                  toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
                />
              )}
              <CategoryCards sources={sources} onAdd={openAddFromSourceAs} />
              <SecurityNote />
            </div>
          )}
          {tab === 'yeni' &&
            (company ? (
              <NewSourceWizard
                key={company.id}
                companyId={company.id}
                onDone={(source) => open(source, 'kesif')}
              />
            ) : (
              <NoCompany />
            ))}
          {tab === 'yedek' &&
            (company ? (
              <BackupPanel companyId={company.id} onOpenSource={(source) => open(source, 'kesif')} />
            ) : (
              <NoCompany />
            ))}
          {tab === 'klasor' && <ZirveKlasorPaneli />}
          {tab === 'araclar' && <ToolsPanel />}
        </TabBar>
      )}
    </div>
  );
}
