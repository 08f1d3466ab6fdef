/*
 * Draws the overview page from one summary query. GenelBakisPage reads the chosen company, loads
 * 'genelbakis.ozet' for it and loads it again when an alert is raised or a backup completes. The
 * same answer feeds the strip in the page header and Layers, which deals its cards out to five
 * titled layers. Before there is an answer the page shows a skeleton, and after a failure a notice
 * with a retry.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { GENELBAKIS_GUNLUK_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useApiQuery, useZvEvent } from '../app/api/hooks.ts';
import { ALL_COMPANIES, useAppContext } from '../app/context/app-context.ts';
import { OnboardingCard } from './onboarding-card.tsx';
import { overviewStrip } from './overview-strip.ts';
import { Katman } from './panel.tsx';
import { AnalysisPanel } from './panels/analysis.tsx';
import { CovenantsPanel, LimitsPanel, TeminatPanel } from './panels/bank.tsx';
import { CashPanel, ForecastPanel, MizandanNakitPanel, PaymentsPanel } from './panels/cash.tsx';
import { MevzuatBugunKarti } from './panels/legislation.tsx';
import { MaturitiesPanel } from './panels/maturities.tsx';
import { BackupPanel, FxPanel, VeriSagligiKarti } from './panels/system.tsx';
import {
  AlertsPanel,
  ApprovalsPanel,
  BugunDikkatSeridi,
  TasksPanel,
  TesvikKarti,
  VergiTakvimiKarti,
} from './panels/work.tsx';

export function GenelBakisPage() {
  const { companyId: selected } = useAppContext();
  // The marker for all companies is not a company id, so it becomes undefined for the query. The
  // report button turns that undefined into null for its own parameter.
  const companyId = selected === ALL_COMPANIES ? undefined : selected;
  const { data, error, refetch } = useApiQuery('genelbakis.ozet', { companyId });
  // Shared by both events and the retry button. The void drops the promise, so callers get nothing
  // to wait for.
  const refresh = () => void refetch();
  useZvEvent('alert.raised', refresh);
  useZvEvent('backup.completed', refresh);
  // Data is tested before the error. If both are present, the notice stands above the layers and
  // the cards remain; the skeleton needs both to be absent. The header strip follows the same
  // order: figures, then nothing on an error, then the loading mark.
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Genel Bakış"
        description="Bugün dikkat isteyenler, son analizler, nakit, vadeler ve limitler. Kayıt girilmeyen kart, onu dolduracak ilk adımı gösterir."
        ornek="genel-bakis"
        ozet={data ? { girdi: overviewStrip(data) } : error ? undefined : { yukleniyor: true }}
        actions={
          <RaporAlDugmesi
            code={GENELBAKIS_GUNLUK_OZET_REPORT_CODE}
            baslik="Genel Bakış günlük özeti"
            params={{ sirket: companyId ?? null }}
          />
        }
      />
      <QueryErrorNotice error={error} what="Genel bakış" onRetry={refresh} />
      {data ? <Layers ozet={data} /> : !error && <Skeleton aria-busy className="h-96" />}
    </div>
  );
}

/**
 * Places the onboarding card once at most: on top while starting is true, otherwise at the bottom.
 * With 'analiz' done but 'defter_ozeti' open it stays on top, as one open step of the two is
 * enough. A dismissed card goes to the bottom, where it shrinks to a button that brings it back.
 * Without onboarding data neither place shows it.
 */
function Layers({ ozet }: { ozet: OverviewSummary }) {
  const { onboarding, kartGorunur, cash } = ozet;
  // Until the first analysis stands, setting up is all there is to do.
  const starting =
    onboarding &&
    !onboarding.dismissed &&
    onboarding.steps.some(({ id, done }) => (id === 'analiz' || id === 'defter_ozeti') && !done);
  // The kartGorunur flags decide whether five of the cards are drawn at all; the others are drawn
  // in each case and get their state through the card. The cash place holds one of two panels: the
  // one based on mizandan needs both the state 'bekliyor' and that data, and CashPanel covers the
  // remaining cases. TeminatPanel takes nothing from the summary.
  return (
    <>
      {starting && <OnboardingCard card={onboarding} />}
      <Katman baslik="Bugün" testId="katman-bugun">
        {kartGorunur.bugunDikkat && <BugunDikkatSeridi dikkat={ozet.bugunDikkat} />}
        <AlertsPanel card={ozet.alerts} />
        <TasksPanel card={ozet.tasks} />
        {kartGorunur.mevzuatBugun && <MevzuatBugunKarti card={ozet.mevzuatBugun} />}
        {kartGorunur.vergiTakvimi && <VergiTakvimiKarti card={ozet.vergiTakvimi} />}
        <ApprovalsPanel card={ozet.approvals} />
      </Katman>
      <Katman baslik="Analiz" testId="katman-analiz">
        <AnalysisPanel card={ozet.analysis} />
      </Katman>
      <Katman baslik="Nakit ve vadeler" testId="katman-nakit">
        {cash.state === 'bekliyor' && cash.mizandan ? (
          <MizandanNakitPanel card={cash} mizandan={cash.mizandan} />
        ) : (
          <CashPanel card={cash} />
        )}
        <PaymentsPanel card={ozet.payments} />
        <ForecastPanel card={ozet.forecast} />
        <MaturitiesPanel card={ozet.maturities} asOf={ozet.asOf} />
        {kartGorunur.tesvik && <TesvikKarti card={ozet.tesvik} />}
      </Katman>
      <Katman baslik="Bankalar" testId="katman-banka">
        <LimitsPanel card={ozet.limits} />
        <CovenantsPanel card={ozet.covenants} />
        <TeminatPanel />
      </Katman>
      <Katman baslik="Veri ve sistem" testId="katman-sistem">
        {kartGorunur.veriSagligi && <VeriSagligiKarti card={ozet.veriSagligi} />}
        <BackupPanel card={ozet.backup} />
        <FxPanel card={ozet.fx} />
      </Katman>
      {onboarding && !starting && <OnboardingCard card={onboarding} />}
    </>
  );
}
