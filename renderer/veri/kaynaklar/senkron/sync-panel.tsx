/*
 * Brings together everything done with one connected source: syncing a period, analysing the
 * result, scheduling, history and the cross-check. A sync runs as a job, its result is kept in
 * state, and the trial balance in it unlocks the analysis, which ends on the ratios screen. The
 * selected period is shared by manual syncs and the schedule card. Sources that are not read over
 * SQL get a notice in place of the controls, but keep history and cross-check.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { kaynakSenkron } from '#shared/contracts/kaynak/senkron.ts';
import { yearsNamed } from '#shared/kaynak/firms/database-names.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatInteger } from '#shared/text/display.ts';
import { newJobId } from '../../../analiz/jobs/job-id.ts';
import { JobPanel } from '../../../analiz/jobs/job-panel.tsx';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { useGoTo } from '../../../app/links/use-links.ts';
import { periodFor } from '../ilk-mizan/first-reading.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { CrossCheckPanel } from './cross-check-panel.tsx';
import { useEntryRules } from './entry-rules.tsx';
import { ScheduleCard } from './schedule-card.tsx';
import { SyncHistory } from './sync-history.tsx';

interface Props {
  /**
   * Its id is the key of the whole panel, so another source remounts it and drops choices, results
   * and open forms.
   */
  source: DataSource;
  /** For which the screen was opened. */
  askedPeriodId?: string | undefined;
  /** After a sync with nothing, after a change of the source with its new record. */
  onChanged?(source?: DataSource): void;
}

/** What was chosen for one source is forgotten with the next. */
export const SyncPanel = (props: Props) => (
  <div key={props.source.id} className="grid gap-4 *:min-w-0">
    {props.source.kind === 'sql' ? (
      <SyncControls {...props} />
    ) : (
      <Notice>
        Bu kaynak yedek dosyasından aktarılır; yenilemek için yeni yedeği “Yedek dosyası” sekmesinden seçin.
      </Notice>
    )}
    <SyncHistory sourceId={props.source.id} />
    <CrossCheckPanel {...props} />
  </div>
);

function SyncControls({ source, askedPeriodId = '', onChanged }: Props) {
  const job = useKaynakJob();
  const goTo = useGoTo();
  const context = useAppContext();
  const { data: periods = [], error } = useApiQuery('periods.list', { companyId: source.companyId });
  // The asked period is just the starting value; a later change of the prop for the same source is
  // not picked up. An id that is not in the list falls through to the other candidates below.
  const [chosenId, setChosenId] = useState<string | null>(askedPeriodId);
  /** Kept when a later sync fails: its trial balance stands. */
  const [last, setLast] = useState<ResultOf<typeof kaynakSenkron> | null>(null);
  const entries = useEntryRules();
  const sync = useApiMutation('kaynak.senkron');
  // Success leaves this screen for the ratios of the source's company, which need not be the one
  // currently open.
  const analysis = useApiMutation('analiz.baslat', {
    onSuccess() {
      notifySuccess('Analiz tamamlandı.');
      void goTo({ path: '/analiz/oranlar' }, source.companyId);
    },
    onError: notifyError,
  });

  const byId = (id: string | null) => periods.find((period) => period.id === id);
  // Takes the years that the source's name mentions, drops those without a period and keeps the
  // last. If it names 2024 and 2025 but a period exists just for 2024, the result is 2024.
  const named = yearsNamed(source.name)
    .flatMap((year) => periodFor(year, periods) ?? [])
    .at(-1);
  const scheduled = byId(source.schedulePeriodId);
  // First match wins: the user's choice, the scheduled period, the one named by the source, the
  // one open in the app, then the first in the list. It is worked out on each render, so it
  // settles by itself once the periods load, and is null when there are none.
  const periodId = (byId(chosenId) ?? scheduled ?? named ?? byId(context.periodId) ?? periods[0])?.id ?? null;
  // Before the first finished sync both fall back to empty, which keeps the analysis button
  // disabled.
  const { trialBalanceId = null, warnings = [] } = last ?? {};
  // Sync and analysis block each other, so an analysis does not start from a trial balance while a
  // new one is being written.
  const busy = job.active || analysis.isPending;

  // Errors are not caught here; the button's handler turns them into a toast.
  async function syncNow() {
    if (!periodId) return;
    // The forced flag is sent with each manual sync, along with the voucher rules chosen in the
    // fields.
    const order = { sourceId: source.id, periodId, ...entries.rules, force: true };
    // The runner supplies the job id, so the call and the progress panel follow the same job.
    const done = await job.run('senkron', (jobId) => sync.mutateAsync({ ...order, jobId }));
    // Skipped when the run throws, so the earlier result stays usable. A sync that finishes
    // without a trial balance does replace it, and analysis is then disabled again.
    setLast(done);
    if (done.trialBalanceId)
      notifySuccess(`Yeni taslak mizan oluşturuldu (${formatInteger(done.sync.rowsRead)} satır okundu).`);
    else notifyInfo(done.sync.message ?? 'Mizan üretilmedi.');
    // Called without a source, since a sync hands over no changed record; it also runs when no
    // trial balance came out.
    onChanged?.();
  }

  // The analysis panel reads its job id from the variables of the last mutate call, so no extra
  // state is needed for it.
  return (
    <>
      <Card title="Senkron" description="Dönemin fişleri okunur; taslak mizan, yevmiye ve muavin yazılır.">
        <QueryErrorNotice error={error} what="Dönem listesi" />
        <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] gap-3">
          <SelectField
            label="Mali dönem"
            value={periodId ?? ''}
            onChange={setChosenId}
            options={periods.map((period) => ({ value: period.id, label: formatPeriod(period) }))}
          />
          {entries.fields}
        </div>
        <div className="flex gap-2">
          <ActionButton
            permission="import"
            disabled={busy}
            disabledReason={periodId ? null : 'Önce Veri > Şirketler ekranından dönem ekleyin.'}
            onClick={() => syncNow().catch(notifyError)}
          >
            Şimdi senkronla
          </ActionButton>
          <ActionButton
            permission="create"
            module="analiz"
            variant="outline"
            disabled={busy}
            disabledReason={trialBalanceId ? null : 'Önce senkronla bir mizan üretin.'}
            onClick={() =>
              trialBalanceId &&
              analysis.mutate({ trialBalanceId, jobId: newJobId('analiz'), acceptWarnings: false })
            }
          >
            Analiz et
          </ActionButton>
        </div>
        <KaynakJobPanel jobId={job.jobId} active={job.active} title="Senkron sürüyor" />
        <JobPanel
          jobId={analysis.variables?.jobId ?? null}
          active={analysis.isPending}
          title="Analiz sürüyor"
        />
        {warnings.map(
          eachText((warning, key) => (
            <Notice key={key} tone="warning">
              {warning}
            </Notice>
          )),
        )}
      </Card>
      <ScheduleCard
        source={source}
        periodId={periodId}
        scheduledPeriod={scheduled && formatPeriod(scheduled)}
        onChanged={onChanged}
      />
    </>
  );
}
