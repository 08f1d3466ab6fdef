/*
 * Puts together the page for receivables aging, adat, reconciliation and uploads of one company.
 * CompanyGate supplies the companyId, and LedgerContent then shows either the import wizard or the
 * tabs, never both. The upload button is built once and used both in the header and as the first
 * step handed to the views.
 */
import { UploadIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { CompanyGate, CustomerHeader } from '../common/access-gate.tsx';
import { AdatView } from './adat-view.tsx';
import { AgingView } from './aging-view.tsx';
import { LedgerBatchesPanel } from './batches-panel.tsx';
import { LedgerImportWizard } from './import-wizard.tsx';
import { ReconcileView } from './reconcile-view.tsx';

const TITLE = 'Cari Yaşlandırma ve Adat';

/**
 * The literal values are compared in LedgerContent; 'yaslandirma' has no test of its own there and
 * is what remains after the others.
 */
const TABS = [
  { value: 'yaslandirma', label: 'Yaşlandırma' },
  { value: 'adat', label: 'Adat' },
  { value: 'mutabakat', label: 'Defter – fatura mutabakatı' },
  { value: 'yuklemeler', label: 'Yüklemeler' },
] as const;

function LedgerContent({ companyId }: { companyId: string }) {
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Turning this off unmounts the wizard, so giving up an upload also discards its file, mapping
  // and consent. A finished import ends the same way and brings the tabs back.
  const [importing, setImporting] = useState(false);
  const { periods } = useAppContext();
  const upload = (
    <ActionButton permission="import" module="musteri" onClick={() => setImporting(true)}>
      <UploadIcon />
      Muavin yükle
    </ActionButton>
  );
  // Props common to the four views, spread into whichever one the tab selects.
  const view = { companyId, firstStep: upload };
  // The uploads tab is tested before the period count, so batches can be listed even without a
  // fiscal period; the other three tabs ask for one first. Only the selected view is mounted, so
  // the others run no queries in the meantime.
  return (
    <>
      <CustomerHeader
        title={TITLE}
        description="Kimin ne zamandır ne kadar borçlu olduğu, ortak carilerinin adatı ve belge mutabakatı."
        ozet={importing ? false : undefined}
        actions={
          importing ? (
            <Button variant="outline" onClick={() => setImporting(false)}>
              Yüklemeden vazgeç
            </Button>
          ) : (
            upload
          )
        }
      />
      {importing ? (
        <LedgerImportWizard companyId={companyId} onFinish={() => setImporting(false)} />
      ) : (
        <TabBar tabs={TABS} value={tab} onChange={setTab}>
          {tab === 'yuklemeler' ? (
            <LedgerBatchesPanel {...view} />
          ) : periods.length === 0 ? (
            <ScopeNeeded description="Muavin bir mali dönem için okunur." />
          ) : tab === 'adat' ? (
            <AdatView {...view} />
          ) : tab === 'mutabakat' ? (
            <ReconcileView {...view} />
          ) : (
            <AgingView {...view} />
          )}
        </TabBar>
      )}
    </>
  );
}

/**
 * The content is a function of the company, so it is rendered only with a companyId that the gate
 * provides.
 */
export const LedgerPage = () => (
  <CompanyGate title={TITLE}>{(companyId) => <LedgerContent companyId={companyId} />}</CompanyGate>
);
