/*
 * Runs a discovery of a source's tables and opens the mapping editor on its result. The button
 * starts a job, the last stored discovery comes from a query, and the editor is shown once both
 * that discovery and the profile list have arrived. Profiles can also be brought in or written out
 * to a file here, independently of the discovery job. Failures of these actions end in a toast,
 * while failed queries are shown in the panel itself.
 */
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { MappingEditor } from './mapping-editor.tsx';

export function DiscoveryPanel({ source }: { source: DataSource }) {
  // The profileId decides which stored mapping the editor starts from; without one the export
  // stays disabled, as there is nothing stored to write.
  const { id: sourceId, profileId } = source;
  const job = useKaynakJob();
  // The data has three states: undefined until the answer is there, null when no discovery was
  // made yet, and otherwise the discovery. The empty state tests for null exactly, so it doesn't
  // flash while the query loads.
  const last = useApiQuery('kaynak.sonKesif', { sourceId });
  // The editor has to wait for this list. Opened earlier, it would get no profile and would start
  // from the proposal instead of the stored mapping.
  const profiles = useApiQuery('kaynak.profiller', {});
  const discover = useApiMutation('kaynak.kesif');
  // Only an "ok" answer is announced; an answer with another status passes without a message, and
  // a rejected call goes to onError.
  const exportProfile = useApiMutation('kaynak.profilDisaAktar', {
    onSuccess: (answer) =>
      answer.status === 'ok' && notifySuccess(`Profil ${answer.fileName} dosyasına kaydedildi.`),
    onError: notifyError,
  });
  // An added profile isn't applied to this source: the message sends the user to the connection
  // tab to choose it.
  const importProfile = useApiMutation('kaynak.profilIceAktar', {
    onSuccess: (answer) =>
      answer.status === 'ok' &&
      notifySuccess(`${answer.profile.name} profili eklendi. Kullanmak için Bağlantı sekmesinde seçin.`),
    onError: notifyError,
  });
  const discovery = last.data;

  return (
    <div className="grid gap-4 *:min-w-0">
      <div className="flex flex-wrap items-center gap-2">
        <ActionButton
          permission="create"
          variant={discovery ? 'outline' : 'default'}
          disabled={job.active}
          onClick={() =>
            job.run('kesif', (jobId) => discover.mutateAsync({ sourceId, jobId })).catch(notifyError)
          }
        >
          {discovery ? 'Keşfi yenile' : 'Keşfi başlat'}
        </ActionButton>
        <span className="grow text-muted text-sm">
          {discovery &&
            `${formatInteger(discovery.tables.length)} tablo · ${formatDateTime(discovery.fetchedAt)}`}
        </span>
        <ActionButton permission="import" variant="outline" onClick={() => importProfile.mutate({})}>
          Profili içe al
        </ActionButton>
        <ActionButton
          permission="export"
          variant="outline"
          disabledReason={profileId ? null : 'Önce eşlemeyi kaydedin.'}
          onClick={() => profileId && exportProfile.mutate({ profileId })}
        >
          Profili dışa aktar
        </ActionButton>
      </div>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Tablolar okunuyor" />
      <QueryErrorNotice error={last.error ?? profiles.error} what="Son keşif" />
      {discover.data?.truncated && (
        <Notice tone="warning">
          Veri tabanında çok fazla tablo ya da sütun var; yalnız ilk bölümü listelendi.
        </Notice>
      )}
      {discovery === null && (
        <EmptyState
          compact
          title="Henüz keşif yapılmadı"
          description="Keşif tablo ve sütun adlarını okur, ardından bir eşleme önerir."
        />
      )}
      {discovery && profiles.data && (
        <MappingEditor
          source={source}
          discovery={discovery}
          profile={profiles.data.find(({ id }) => id === profileId)}
        />
      )}
    </div>
  );
}
