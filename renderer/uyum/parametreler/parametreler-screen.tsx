/*
 * Frames the parameter page: a header with two actions, a feed status line and four tabs, of which
 * only the chosen one is mounted. The chosen tab comes from the URL filters, so a link can lead to
 * it, whereas the open dialog is local state. Both dialogs get the same close function, which sets
 * that state back to null.
 */
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { KontrolBolumu } from './defter/kontrol-bolumu.tsx';
import { VersionList } from './defter/version-list.tsx';
import { BeslemeDiyalogu } from './paketler/besleme-diyalogu.tsx';
import { BeslemeDurumSatiri } from './paketler/besleme-durum-satiri.tsx';
import { PackageHistory } from './paketler/package-history.tsx';
import { PackageImportDialog } from './paketler/package-import-dialog.tsx';
import { SektorVerisiBolumu } from './sektor/sektor-verisi-bolumu.tsx';

/**
 * Each value is also what the address carries as sekme, so renaming one breaks the links that hold
 * it, and the comparisons in the page must follow.
 */
const TABS = [
  { value: 'defter', label: 'Yasal parametreler' },
  { value: 'kontrol', label: 'Kontrol ve onay politikası' },
  { value: 'paketler', label: 'Paketler' },
  { value: 'sektor', label: 'Sektör verisi' },
] as const;

/** The reference data that holds for every company. */
export function YasalParametrelerPage() {
  const [filters, setFilters] = useUrlFilters();
  // One state for both dialogs means that they can't be open together.
  const [dialog, setDialog] = useState<'besleme' | 'dosya' | null>(null);
  // Looking the filter up in TABS narrows it to a known tab: sekme=paketler gives paketler, while
  // a missing or unknown value falls back to defter.
  const tab = TABS.find(({ value }) => value === filters.sekme)?.value ?? 'defter';
  // The header button and the status line share this, so both lead to the same dialog.
  const openFeed = () => setDialog('besleme');
  const close = () => setDialog(null);
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Parametreler"
        description="Hesapların kullandığı yasal oran, tutar ve hadler; dayanakları ve yürürlük tarihleriyle. Bütün şirketler için ortaktır."
        ozet={false}
        actions={
          <>
            <Button variant="outline" onClick={openFeed}>
              Resmî kaynaklardan güncelle
            </Button>
            <ActionButton
              variant="outline"
              permission="approveParameter"
              module="uyum"
              onClick={() => setDialog('dosya')}
            >
              Paket içe aktar
            </ActionButton>
          </>
        }
      />
      <BeslemeDurumSatiri onOpen={openFeed} />
      <TabBar tabs={TABS} value={tab} onChange={(sekme) => setFilters({ sekme })}>
        {tab === 'defter' && <VersionList />}
        {tab === 'kontrol' && <KontrolBolumu />}
        {tab === 'paketler' && <PackageHistory />}
        {tab === 'sektor' && <SektorVerisiBolumu />}
      </TabBar>
      {dialog === 'besleme' && <BeslemeDiyalogu onClose={close} />}
      {dialog === 'dosya' && <PackageImportDialog onClose={close} />}
    </div>
  );
}
