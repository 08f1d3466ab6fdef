/*
 * Puts the risk chain, the company's own rules and the reconciliation tests on one page, behind
 * tabs. The rules depend on the company alone, while the other two tabs read a single query for
 * the selected analysis run. The page therefore hands the run selection to a helper that deals
 * with loading, errors and a missing run before it draws either view. With all companies in scope,
 * a request to pick one takes the place of the tabs.
 */
import { OptionSelect } from '#kit/form/option-select.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import { RISK_CHAIN_NOTE } from '#shared/denetim/risk-zinciri/labels.ts';
import { RISK_KURALLARI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { Answered } from '../frame/answered.tsx';
import { DefterTuruUyarisi } from '../frame/book-type-warning.tsx';
import { DonemdeAnalizYok } from '../frame/no-analysis.tsx';
import { type RunSelection, runOptions, useAnalizScope, useRunSelection } from '../frame/run-selection.ts';
import { RuleSection } from './rule-section.tsx';
import { ChainTab, ReconciliationTab } from './run-tabs.tsx';

const TABS = [
  { value: 'zincir', label: 'Risk zinciri' },
  { value: 'kurallar', label: 'Kullanıcı kuralları' },
  { value: 'mutabakat', label: 'Mutabakat testleri' },
] as const;

export function RiskKurallariPage() {
  const { companyId, allCompanies } = useAnalizScope();
  const selection = useRunSelection();
  // The chosen tab is kept in the URL under `sekme`, so the values in TABS are part of the
  // address.
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Without a run the report is asked for by company alone; the summary note needs a run and is
  // left out. The rule section is keyed by company, so a switch of company mounts it afresh and
  // drops its local state.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        eyebrow="Risk ve Uyum"
        title="Risk Kuralları"
        description="Açıklanabilir risk zinciri, şirket bazında kullanıcı tanımlı risk kuralları ve mizan ↔ bilanço ↔ gelir tablosu ↔ beyanname mutabakat testleri. Oran adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır."
        actions={
          <RaporAlDugmesi
            code={RISK_KURALLARI_REPORT_CODE}
            params={selection.run ? runReportParams(selection.run) : { sirket: companyId }}
            baslik="Risk Kuralları raporu"
            disabledReason={allCompanies ? NO_COMPANY_REPORT_REASON : null}
          />
        }
      />
      {selection.run && (
        <GenelDegerlendirmeNotu code={RISK_KURALLARI_REPORT_CODE} params={runReportParams(selection.run)} />
      )}
      <DefterTuruUyarisi />
      {allCompanies ? (
        <ScopeNeeded description="Risk kuralları ve risk zinciri şirket bazındadır. Üst çubuktan şirketi seçin." />
      ) : (
        <>
          <TabBar tabs={TABS} value={tab} onChange={setTab} />
          {tab === 'kurallar' ? (
            <RuleSection key={companyId} companyId={companyId} />
          ) : (
            <OfRun selection={selection} View={tab === 'zincir' ? ChainTab : ReconciliationTab} />
          )}
          <p className="text-muted text-xs">{RISK_CHAIN_NOTE}</p>
          <Disclaimer text={RATING_DISCLAIMER} />
        </>
      )}
    </div>
  );
}

/**
 * `View` is typed after ChainTab, but ReconciliationTab fits too because both take the same `view`
 * prop.
 */
function OfRun({ selection, View }: { selection: RunSelection; View: typeof ChainTab }) {
  const { run, runs, loading, error, retry, neden, mevcutDonemler, setRunId } = selection;
  // The hook stands above the early returns because React needs the same hooks on each render.
  // `enabled` holds the request back while there is no run, so the empty id is not sent.
  const query = useApiQuery(
    'analizGelismis.riskZinciri',
    { runId: run?.id ?? '' },
    { enabled: run !== null },
  );
  if (loading) return <LoadingContent />;
  if (error) return <QueryErrorNotice error={error} what="Çalıştırma listesi" onRetry={retry} />;
  // Reached once loading and errors are ruled out. Without a `neden` to explain the gap, nothing
  // is drawn.
  if (!run)
    return (
      neden && (
        <DonemdeAnalizYok
          neden={neden}
          mevcutDonemler={mevcutDonemler}
          aciklama="Risk zinciri ve mutabakat testleri analiz çalıştırması üzerinden yapılır. Kullanıcı kurallarını yine de tanımlayabilirsiniz."
        />
      )
    );
  // Keying the view by run id resets its local state, such as opened details, when another run is
  // picked.
  return (
    <>
      <div className="w-68">
        <OptionSelect
          id="analiz-calistirmasi"
          label="Analiz çalıştırması"
          size="sm"
          value={run.id}
          onChange={setRunId}
          options={runOptions(runs)}
        />
      </div>
      <Answered query={query} what="Risk zinciri">
        {(view) => <View key={run.id} view={view} />}
      </Answered>
    </>
  );
}
