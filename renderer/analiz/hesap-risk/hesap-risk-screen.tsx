/*
 * Puts together the account risk page for the run that `AnalysisPage` supplies: report and
 * catalogue buttons on top, then the overview, the account list and the state of the rules. Header
 * and content each read the scan through the same hook. The open account is kept in the URL
 * filters as `hesap`, so opening a row, closing the sheet and arriving by link all work through
 * that one value.
 */
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { HesapRiskScan } from '#shared/contracts/denetim/hesap-risk.ts';
import { HESAPRISK_DISCLAIMER } from '#shared/denetim/hesap-risk/scoring.ts';
import { HESAP_RISK_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { Answered } from '../frame/answered.tsx';
import { AccountDetail } from './account-detail.tsx';
import { AccountList } from './account-list.tsx';
import { KuralKataloguPenceresi } from './catalog-window.tsx';
import { ScanOverview } from './overview.tsx';

/**
 * Both callers go through this, which keeps the query name and parameters identical; a difference
 * between them would make the header and the content ask for different things.
 */
const useScan = (runId: string) => useApiQuery('hesapRisk.tarama', { runId });

/**
 * The content is keyed by run, so switching runs mounts it afresh and drops local state such as
 * the list's page offset, which would make no sense for another trial balance.
 */
export function HesapRiskPage() {
  return (
    <AnalysisPage
      title="Hesap Risk Taraması"
      description="Mizandaki her hesap kural tabanlı taranır; puan, teşhis ve tedavi adımları gösterilir. Resmî derecelendirme değildir."
      actions={(run) => <HeaderActions run={run} />}
      degerlendirme={HESAP_RISK_REPORT_CODE}
      disclaimer={<Disclaimer text={HESAPRISK_DISCLAIMER} />}
    >
      {(run) => <ScanContent key={run.id} run={run} />}
    </AnalysisPage>
  );
}

function HeaderActions({ run }: { run: AnalysisRunSummary }) {
  // `scan` is undefined until the answer arrives, and the report button is disabled with a loading
  // text meanwhile. After that `emptyReason` decides: a text blocks the report and explains why,
  // null leaves it available.
  const { data: scan } = useScan(run.id);
  return (
    <>
      <RaporAlDugmesi
        code={HESAP_RISK_REPORT_CODE}
        params={{ ...runReportParams(run), bant: 'tumu' }}
        baslik="Hesap Risk Taraması raporu"
        disabledReason={scan ? scan.emptyReason : 'Tarama yükleniyor.'}
      />
      <KuralKataloguPenceresi />
      <Button
        variant="outline"
        onClick={() => openScreen('/uyum/denetim-riski', { sekme: 'gostergeler', calistirma: run.id })}
      >
        Vergi İnceleme Riski
      </Button>
    </>
  );
}

function ScanContent({ run }: { run: AnalysisRunSummary }) {
  const query = useScan(run.id);
  const [filters, setFilters] = useUrlFilters();
  // Called with a code it opens that account; called without one it sets `hesap` to undefined,
  // which closes the sheet. The other filters are spread in first so that the list behind stays as
  // it was.
  const open = (hesap?: string) => setFilters({ ...filters, hesap });
  // A scan without a summary has nothing to list, so the reason takes the place of the whole
  // content. The detail sheet needs `hesap` to be a string, because URL filter values can have
  // other types.
  return (
    <Answered query={query} what="Hesap risk taraması">
      {(scan) =>
        scan.summary ? (
          <>
            <ScanOverview scan={scan} summary={scan.summary} onOpen={open} />
            <AccountList key={run.id} scan={scan} summary={scan.summary} onOpen={open} />
            <RuleStatuses scan={scan} />
            {typeof filters.hesap === 'string' && (
              <AccountDetail run={run} code={filters.hesap} onClose={() => open()} />
            )}
          </>
        ) : (
          <EmptyState
            title="Bu çalıştırma için tarama yapılamadı"
            description={scan.emptyReason ?? undefined}
          />
        )
      }
    </Answered>
  );
}

/**
 * The third column sets hits against scope, so 2 / 14 means 2 hits in a scope of 14. A rule
 * without a reason gets the empty-value sign, not a blank cell.
 */
function RuleStatuses({ scan }: { scan: HesapRiskScan }) {
  return (
    <Ayrinti baslik="Kuralların durumu ve kullanılan parametreler">
      <div className="grid gap-3 text-sm">
        <PlainTable caption="Kuralların durumu" headers={['Kural', 'Durum', 'İsabet / kapsam', 'Açıklama']}>
          {scan.rules.map(({ code, name, statusLabel, hitCount, scopeCount, reason }) => (
            <tr key={code}>
              <th scope="row">{name}</th>
              <td>{statusLabel}</td>
              <td className="tabular-nums">
                {hitCount} / {scopeCount}
              </td>
              <td>{reason ?? EMPTY_VALUE}</td>
            </tr>
          ))}
        </PlainTable>
        <p>{scan.parameterNote}</p>
        <p className="text-muted text-xs">{scan.formulaText}</p>
      </div>
    </Ayrinti>
  );
}
