/*
 * Loads the journal summary of a company's period and spreads it over key figures and four tabs.
 * The summary already holds the cash and consistency records, so those tabs only display it, while
 * the ledger and journal tabs fetch their lines themselves. An error, a pending answer and a
 * period without a stored journal each end the rendering early, in that order.
 */
import { useState } from 'react';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { JournalRecord } from '#shared/contracts/belge/yevmiye.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { KasaSekmesi } from './kasa-sekmesi.tsx';
import { SatirListesi } from './satir-listesi.tsx';
import { TutarlilikSekmesi } from './tutarlilik-sekmesi.tsx';

type JournalTab = 'kasa' | 'kebir' | 'yevmiye' | 'tutarlilik';

/**
 * The values come from JournalTab, and each needs a matching branch in the tab bar below; a tab
 * without one would stay empty.
 */
const TABS: readonly Tab<JournalTab>[] = [
  { value: 'kasa', label: 'Kasa Analizi' },
  { value: 'kebir', label: 'Defteri Kebir' },
  { value: 'yevmiye', label: 'Yevmiye' },
  { value: 'tutarlilik', label: 'Tutarlılık' },
];

interface Props {
  companyId: string;
  periodId: string;
}

/** The stored journal of a run's period. */
export function YevmiyeIcerik({ companyId, periodId }: Props) {
  // Only the chosen tab is rendered. Leaving the ledger or the journal unmounts its list, so its
  // filters and page start afresh on return.
  const [tab, setTab] = useState<JournalTab>('kasa');
  // Needed before any tab can show, so the early returns below stand after all hooks; a hook added
  // beneath them would break React's rule of a fixed order.
  const { data, error, refetch } = useApiQuery('yevmiye.ozet', { companyId, periodId });
  if (error) return <QueryErrorNotice error={error} what="Yevmiye özeti" onRetry={() => void refetch()} />;
  if (!data) return <LoadingContent />;
  // The records for consistency and cash may be missing even if the journal is there; their tabs
  // then stay empty. The warning above the tabs appears only for 'fark_var', so a check that
  // couldn't be made shows up in its own tab alone.
  const { kayit, tutarlilik, kasa, mesaj } = data;
  if (!kayit)
    return (
      <Notice tone="warning">
        {mesaj} Bu çalıştırma dosyadan yüklenen bir mizandan geldiyse yevmiye saklanmaz.
      </Notice>
    );
  return (
    <div className="grid min-w-0 gap-4">
      <KeyFigures journal={kayit} />
      {tutarlilik?.durum === 'fark_var' && (
        <Notice tone="warning">
          Yevmiye ile mizan arasında fark var. Ayrıntı için Tutarlılık sekmesine bakın.
        </Notice>
      )}
      <TabBar tabs={TABS} value={tab} onChange={(next) => setTab(next)}>
        {tab === 'kasa' && kasa && <KasaSekmesi kasa={kasa} />}
        {tab === 'kebir' && <SatirListesi key={tab} mode="kebir" {...{ companyId, periodId }} />}
        {tab === 'yevmiye' && <SatirListesi key={tab} mode="yevmiye" {...{ companyId, periodId }} />}
        {tab === 'tutarlilik' && tutarlilik && <TutarlilikSekmesi tutarlilik={tutarlilik} />}
      </TabBar>
    </div>
  );
}

/**
 * Counts go through exactCount to become figures for the card, while the date range is text and
 * has to be wrapped as a figure by hand. The name of the source is added to the subtitle only if
 * there is one.
 */
function KeyFigures({ journal }: { journal: JournalRecord }) {
  const { ilkTarih, sonTarih, kaynakAdi } = journal;
  // The first date decides for both: without it the range is the empty value, and the last date
  // isn't formatted.
  const range = ilkTarih ? `${formatDate(ilkTarih)} – ${formatDate(sonTarih)}` : EMPTY_VALUE;
  return (
    <KpiGrid className="grid-cols-[1fr_1fr_minmax(19rem,1fr)]">
      <KpiCard
        title="Yevmiye satırı"
        value={exactCount(journal.satir)}
        subtitle={`${formatInteger(journal.fis)} fiş`}
      />
      <KpiCard
        title="Mizana giren satır"
        value={exactCount(journal.mizanSatiri)}
        subtitle={`${formatInteger(journal.acilisSatiri)} açılış, ${formatInteger(journal.kapanisSatiri)} kapanış satırı`}
      />
      <KpiCard
        title="Tarih aralığı"
        value={{ value: range, status: 'kesin', sources: [], unit: 'metin' }}
        subtitle={`Aktarım: ${formatDate(journal.aktarildi)}${kaynakAdi ? ` · ${kaynakAdi}` : ''}`}
      />
    </KpiGrid>
  );
}
