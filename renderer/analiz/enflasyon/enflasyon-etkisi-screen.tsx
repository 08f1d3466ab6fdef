import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import {
  ALREADY_ADJUSTED_TEXT,
  INFLATION_FIGURE_LABELS,
  type InflationCheckStatus,
  missingIndexText,
  unverifiedClassesText,
} from '#shared/kapanis/inflation-effect.ts';
import { ENFLASYON_ETKI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { AnalysisPage, LoadingContent } from '../frame/analysis-page.tsx';
import { CheckRow } from '../kapanis/check-row.tsx';
import { KAPANIS_STATUS_TONE } from '../kapanis/status-tone.ts';
import { AccountTable } from './account-table.tsx';
import { KeyFigures, RatiosAndGroups } from './key-figures.tsx';

const DESCRIPTION =
  'Enflasyon düzeltmesinin (VUK mük. 298/A, geçici 33 ve 37) mizandaki izleri ve etkisi: parasal / parasal olmayan kalemler, 698 / 648 / 658 ve 502 kontrolleri, Yİ-ÜFE katsayısı, tahmini etki ve düzeltilmiş oranlar.';

const CHECK_TONE: Readonly<Record<InflationCheckStatus, Tone>> = { ...KAPANIS_STATUS_TONE, uyari: 'warning' };

export function EnflasyonEtkisiPage() {
  return (
    <AnalysisPage
      title="Enflasyon Muhasebesi Etkisi"
      description={DESCRIPTION}
      actions={(run) => (
        <RaporAlDugmesi
          code={ENFLASYON_ETKI_REPORT_CODE}
          params={runReportParams(run)}
          baslik="Enflasyon Muhasebesi Etki raporu"
        />
      )}
    >
      {(run) => <EnflasyonContent key={run.id} runId={run.id} />}
    </AnalysisPage>
  );
}

function EnflasyonContent({ runId }: { runId: string }) {
  const { data: view, error, refetch } = useApiQuery('analiz.enflasyonEtkisi', { runId });
  if (error) return <QueryErrorNotice error={error} what="Enflasyon etkisi" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  const { application, alreadyAdjusted, unverifiedCount } = view;
  const indexGap = missingIndexText(view);
  return (
    <>
      <Card
        title="Uygulama durumu"
        className="gap-2"
        actions={
          <StatusBadge
            tone={application.status === 'uygulama' ? 'info' : 'neutral'}
            label={application.label}
          />
        }
      >
        <p className="text-sm">{application.message}</p>
        <p className="text-muted text-xs">Dayanak: {application.basis}</p>
      </Card>
      {alreadyAdjusted && <Notice>{ALREADY_ADJUSTED_TEXT}</Notice>}
      {indexGap && <Notice tone="warning">{indexGap}</Notice>}
      <KeyFigures view={view} />
      <Card title="Düzeltmenin mizandaki izleri">
        <ul className="divide-y">
          {view.checks.map((check) => (
            <CheckRow
              key={check.code}
              check={check}
              tone={CHECK_TONE[check.status]}
              amounts={[{ label: INFLATION_FIGURE_LABELS.checkBalance, value: check.figure }]}
            />
          ))}
        </ul>
      </Card>
      <RatiosAndGroups view={view} />
      {unverifiedCount > 0 && <Notice>{unverifiedClassesText(unverifiedCount)}</Notice>}
      <AccountTable view={view} />
      <p className="text-muted text-xs">{view.note}</p>
      <p className="text-muted text-xs">{view.disclaimer}</p>
    </>
  );
}
