/*
 * Shows one source under its name and status, with the panels that fit its state and kind. An
 * archived source has just its history, one read from a file just the sync panel, and the others
 * four tabs. The record comes from the caller, and only the open tab is kept here.
 */
import { ArrowLeftIcon } from 'lucide-react';
import { useState } from 'react';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { ConnectionPanel } from '../baglanti/connection-panel.tsx';
import { DiscoveryPanel } from '../esleme/discovery-panel.tsx';
import { TrialBalancePanel } from '../esleme/trial-balance-panel.tsx';
import { ProfileBadge } from '../profile-badge.tsx';
import { SyncHistory } from '../senkron/sync-history.tsx';
import { SyncPanel } from '../senkron/sync-panel.tsx';
import { SourceStatusBadge } from './source-status.tsx';

const TABS = [
  { value: 'baglanti', label: 'Bağlantı' },
  { value: 'kesif', label: 'Keşif ve eşleme' },
  { value: 'mizan', label: 'Mizan ve doğrulama' },
  { value: 'senkron', label: 'Senkron' },
] as const;

interface Props {
  /** Every write of the tabs renews the list, and so this record. */
  source: DataSource;
  /**
   * Unknown because it is not relied on: the value is looked up in TABS before use.
   */
  initialTab: unknown;
  /** For which the sync was asked. */
  askedPeriodId?: string | undefined;
  onBack(): void;
}

export function SourceDetail({ source, initialTab, askedPeriodId, onBack }: Props) {
  // Read only on the first render, so a later change of initialTab doesn't move the user.
  // 'senkron' opens that tab; a missing or unlisted value opens 'baglanti'.
  const [tab, setTab] = useState<string>(TABS.find(({ value }) => value === initialTab)?.value ?? 'baglanti');

  function body() {
    // Comes before the test of the kind, so an archived file source shows its history too and
    // offers no sync.
    if (source.status === 'arsiv') return <SyncHistory sourceId={source.id} />;
    // A source that is read from a file has no connection and no mapping.
    if (source.kind === 'dosya') return <SyncPanel source={source} />;
    // Only the open tab's panel is mounted, so what a panel holds in its own state is gone after a
    // change of tab.
    return (
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'baglanti' && <ConnectionPanel source={source} />}
        {tab === 'kesif' && <DiscoveryPanel source={source} />}
        {tab === 'mizan' && <TrialBalancePanel source={source} />}
        {tab === 'senkron' && <SyncPanel source={source} askedPeriodId={askedPeriodId} />}
      </TabBar>
    );
  }

  return (
    <section className="grid gap-3 *:min-w-0">
      <div className="flex flex-wrap items-center gap-3">
        <Button variant="outline" size="sm" onClick={onBack}>
          <ArrowLeftIcon />
          Kaynak listesine dön
        </Button>
        <h2 className="wrap-anywhere font-semibold text-base">{source.name}</h2>
        <SourceStatusBadge status={source.status} />
        {source.kind === 'sql' && <ProfileBadge verified={source.profileVerified} />}
      </div>
      {body()}
    </section>
  );
}
