/*
 * Shows the VAT exemption page with two tabs, the wizard and the saved results. Tab, wizard and
 * archive switch are read from the URL filters, while the result being corrected is held in
 * component state. Reopening a saved result hands it from the records to the runner. Without a
 * company both tabs show only why one is needed.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { KDV_WIZARD_LABELS, KDV_WIZARDS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { useTesvikScope } from '../../kit/scope.ts';
import { IstisnaHeader } from '../frame.tsx';
import { KdvRecords } from './records.tsx';
import { KdvRunner } from './runner.tsx';

const TABS = [
  { value: 'sihirbaz', label: 'Sihirbaz' },
  { value: 'kayitlar', label: 'Kayıtlı sonuçlar' },
] as const;

export function KdvIstisnaPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  // Kept here and not in the runner, which is unmounted whenever the other tab is shown.
  const [opened, setOpened] = useState<KdvRun | null>(null);
  const tab = filters.sekme === 'kayitlar' ? 'kayitlar' : 'sihirbaz';
  // An unknown or missing name in the URL falls back to the first wizard.
  const wizard = chosenOf(KDV_WIZARDS, filters.sihirbaz) ?? 'gecici20';

  // Leaves out `sekme`, and a missing one is read as 'sihirbaz', so the user lands on the wizard
  // of that result.
  const reopen = (run: KdvRun) => {
    setOpened(run);
    setFilters({ sihirbaz: run.wizard });
  };
  // The opened result belongs to its own wizard, so it is dropped before another one is chosen.
  const choose = (next: string) => {
    setOpened(null);
    setFilters({ ...filters, sihirbaz: next });
  };

  // The runner's key joins company, wizard and opened result; a change in any of them mounts a new
  // runner, so no entries are carried over.
  return (
    <div data-istisna-sayfa="kdv" className="grid grid-cols-1 gap-4">
      <IstisnaHeader
        family="kdv"
        title="KDV İstisna Sihirbazları"
        description="Teknokent yazılım satışı (geçici md. 20), yeni makine (13/m), yatırım teşvik belgeli alım (13/d), hizmet ihracı ve ithalat ayrı sihirbazlardır. Sonuç dayanağı, istisna işlem bedelini, hesaplanacak, yüklenilen, indirilecek ve iadesi değerlendirilecek KDV'yi ayrı gösterir."
        companyId={companyId}
      />
      <TabBar tabs={TABS} value={tab} onChange={(sekme) => setFilters({ ...filters, sekme })}>
        {!companyId ? (
          <ScopeNeeded description={companyReason} />
        ) : tab === 'kayitlar' ? (
          <KdvRecords
            companyId={companyId}
            archived={filters.arsiv === true}
            onArchivedChange={(arsiv) => setFilters({ ...filters, arsiv })}
            onReopen={reopen}
          />
        ) : (
          <KdvRunner
            key={`${companyId} ${wizard} ${opened?.id}`}
            wizard={wizard}
            companyId={companyId}
            opened={opened}
            choice={
              <SelectField
                className="w-96"
                label="Sihirbaz"
                hint="Her sihirbaz ayrı bir işlemdir; sonuçlar birbirine karıştırılmaz."
                value={wizard}
                onChange={choose}
                options={labelOptions(KDV_WIZARD_LABELS)}
              />
            }
          />
        )}
      </TabBar>
    </div>
  );
}
