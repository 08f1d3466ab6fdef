/*
 * Shows a company's rating schedule, filled in from an uploaded template, with its total, grade
 * and warnings. BankaRatingPage settles the company and handles the template upload; CompanyRating
 * reads the state and passes it to the schedule, where inputs are edited and saved. The points and
 * grade shown here come from the loaded state and are not computed on this screen. The period may
 * be null, but without a company nothing is queried.
 */
import { UploadIcon } from 'lucide-react';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Card, Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import { BANKA_RATING_SORUMLULUK, RATING_TITLE } from '#shared/banka/rating/texts.ts';
import { BANKA_RATING_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useBankaScope } from '../frame/scope.ts';
import { EmptySchedule, Schedule } from './schedule.tsx';

/**
 * Serves the figures that are text, as the number cards beside it take a numeric value. A null
 * note leaves out the last line.
 */
const TextCard = ({ title, text, note }: { title: string; text: string; note: string | null }) => (
  <Card className="grid content-start gap-1 p-4">
    <p className="text-muted text-sm">{title}</p>
    <p className="font-semibold text-lg">{text}</p>
    {note && <p className="text-muted text-xs">{note}</p>}
  </Card>
);

function CompanyRating({ companyId, periodId }: { companyId: string; periodId: string | null }) {
  // The refetch serves two purposes: retrying after an error, and rereading the state when the
  // schedule asks for it through onStale.
  const { data, error, refetch } = useApiQuery('bankaRating.durum', { companyId, periodId });
  if (error) return <QueryErrorNotice error={error} what="Derecelendirme cetveli" onRetry={refetch} />;
  if (!data) return <Skeleton className="h-72" />;
  const { sablon, not } = data;
  // The key joins the period and the input version, so the schedule starts again from the loaded
  // inputs when either changes. The cards depend on a template being present, whereas the message
  // and the warnings are shown without one too, above the empty schedule.
  return (
    <>
      {sablon && (
        <KpiGrid>
          <KpiCard title="Toplam puan" value={data.toplam} format="number" />
          <KpiCard title="En yüksek puan" value={data.enYuksek} format="number" />
          <TextCard title="Not" text={not.etiket ?? EMPTY_VALUE} note={not.neden} />
          <TextCard title="Şablon" text={sablon.ad} note={`Yüklenme: ${formatDateTime(sablon.yuklenme)}`} />
        </KpiGrid>
      )}
      <Notice>{data.mesaj}</Notice>
      {data.uyarilar.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning">
            {warning}
          </Notice>
        )),
      )}
      {sablon ? (
        <Schedule
          key={`${periodId} ${data.girdiSurumu}`}
          companyId={companyId}
          periodId={periodId}
          state={data}
          onStale={refetch}
        />
      ) : (
        <EmptySchedule />
      )}
    </>
  );
}

export function BankaRatingPage() {
  const { companyId } = useBankaScope();
  const { periodId } = useAppContext();
  // The upload is sent without a company or period, so it also works before a company is chosen.
  // Success is announced only for the status 'ok'; any other result ends without a message here,
  // while a thrown error goes to the error toast.
  const load = useApiMutation('bankaRating.sablonYukle', {
    onSuccess(result) {
      if (result.status === 'ok')
        notifySuccess(`Şablon yüklendi: ${result.ad} (${result.satirSayisi} satır).`);
    },
    onError: notifyError,
  });
  // One object feeds both the header summary and the report button, so the two refer to the same
  // company and period. A missing company becomes null in the parameters.
  const report = { code: BANKA_RATING_REPORT_CODE, params: { sirket: companyId ?? null, donem: periodId } };
  // Without a company the summary is turned off with false and the report button is disabled with
  // a reason. The key on CompanyRating remounts everything below it when the company changes, so
  // no entries on screen pass from one company to another.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={RATING_TITLE}
        description="Bankanın derecelendirme cetveline benzer nicel ve nitel puan tablosu. Ağırlık, eşik ve puanlar programda tanımlı değildir; kaynağı belli bir şablon dosyasından gelir. Şablon yoksa cetvel boştur."
        ozet={companyId ? { degerlendirme: report } : false}
        actions={
          <>
            <RaporAlDugmesi
              {...report}
              baslik={`${RATING_TITLE} raporu`}
              disabledReason={companyId ? null : NO_COMPANY_REPORT_REASON}
            />
            <ActionButton
              permission="import"
              module="banka"
              disabled={load.isPending}
              onClick={() => load.mutate({})}
            >
              <UploadIcon />
              Şablon yükle
            </ActionButton>
          </>
        }
      />
      {companyId ? (
        <CompanyRating key={companyId} companyId={companyId} periodId={periodId} />
      ) : (
        <ScopeNeeded description="Derecelendirme cetveli tek şirket için değerlendirilir. Üst çubuktan şirketi seçin." />
      )}
      <p className="text-muted text-xs">{BANKA_RATING_SORUMLULUK}</p>
    </div>
  );
}
