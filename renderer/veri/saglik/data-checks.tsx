/*
 * Lists open findings and, for users with the 'nakit' module, the warnings on the records. The two
 * cards rest on separate queries with an error notice each, so a failure in one leaves the other
 * usable. Opening a finding passes through recordOf, which picks the screen, and goTo, which takes
 * the finding's company along.
 */
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { WarningList } from '#kit/steps/warning-list.tsx';
import type { Bulgu } from '#shared/contracts/denetim/bulgu.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useGoTo } from '../../app/links/use-links.ts';
import { IssueList } from '../../nakit/common/issue-list.tsx';

/**
 * Upper bound sent with the query; findings beyond it do not reach this list.
 */
const MOST_FINDINGS = 200;

/** Other screens send these findings here, so from here they lead on to the figures themselves. */
const recordOf = ({ sourceType, runId }: Bulgu) =>
  sourceType === 'nakit_kontrol'
    ? { path: '/analiz/yevmiye-kasa' }
    : { path: '/analiz/mali-tablolar', ...(runId && { search: { calistirma: runId } }) };

/** What is wrong with the data, each with the way to its record; nothing is corrected here. */
export function DataChecks() {
  // The company may be absent. The period is then left out as well, since the two go into the
  // findings query together or not at all.
  const { companyId, periodId } = useBaglam();
  const goTo = useGoTo();
  // Guards both the second query and its card, so without the module no request is sent and no
  // empty card is left standing.
  const withCash = usePermission().canModule('nakit');
  const findings = useApiQuery('bulgu.liste', {
    ...(companyId && { companyId, periodId }),
    sourceTypes: ['veri_kalitesi', 'nakit_kontrol'],
    limit: MOST_FINDINGS,
  });
  // Takes the company but not the period, so these warnings are not narrowed when another period
  // is chosen.
  const warnings = useApiQuery('attention.issues', { companyId }, { enabled: withCash });
  return (
    <div className="grid gap-4 *:min-w-0">
      <Card
        title="Temel kontroller ve veri kalitesi"
        description="Analizde geçmeyen denklik kontrolleri ile açık veri kalitesi ve kasa bulguları."
      >
        <QueryErrorNotice error={findings.error} what="Veri kalitesi bulguları" />
        {findings.data && (
          <WarningList
            emptyText="Açık veri kalitesi bulgusu yok."
            items={findings.data.items.map((finding) => ({
              id: finding.id,
              code: finding.kaynakEtiketi ?? '',
              severity: finding.severity === 'kritik' ? 'kritik' : 'uyari',
              message: `${finding.title}: ${finding.description}`,
              // Passes the finding's own company instead of the one on screen, because the list
              // can also be fetched without a company filter.
              onOpenSource: () => void goTo(recordOf(finding), finding.companyId),
            }))}
          />
        )}
      </Card>
      {withCash && (
        <Card
          title="Kayıtlardaki veri uyarıları"
          description="Eksik vade, eksik ödeme planı, eski bakiye ve bulunamayan kur."
        >
          <QueryErrorNotice error={warnings.error} what="Veri uyarıları" />
          {warnings.data && <IssueList issues={warnings.data} emptyText="Veri uyarısı yok." />}
        </Card>
      )}
    </div>
  );
}
