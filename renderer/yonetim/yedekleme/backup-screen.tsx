/*
 * Puts together the backup page: the last backup's state, the list of entries, the settings cards
 * and the restore dialogs. The overview query feeds the list, the cards, the lost key notice and
 * the warning in the header, and it is fetched again whenever a backup completes. Both ways into a
 * restore, a row's action and the header's file button, drive the one `useRestore` state that the
 * dialogs at the end of the page draw. The sentence about the last successful backup comes from a
 * status query of its own.
 */
import { FolderOpenIcon } from 'lucide-react';
import { useContext } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelOzetContext } from '#kit/ozet/ozet-tanimi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiMutation, useApiQuery, useZvEvent } from '#renderer/app/api/hooks.ts';
import type { BackupEntry } from '#shared/contracts/yedek/yedek.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { SourceCopiesSection } from '../../veri/kaynaklar/yedek/source-copies-section.tsx';
import { CardColumns } from '../settings/card-columns.tsx';
import { AutomaticBackupCard } from './automatic-card.tsx';
import { BACKUP_COLUMNS } from './backup-columns.tsx';
import { BackupProgressLine } from './backup-progress.tsx';
import { LostKeyNotice } from './lost-key-notice.tsx';
import { PortableBackupCard, RecoveryPasswordCard } from './password-cards.tsx';
import { RestoreDialogs } from './restore-dialogs.tsx';
import { useRestore } from './use-restore.ts';

export function BackupScreen() {
  // The cards are drawn only once this has data, so the settings form never starts without
  // settings. The table is drawn at once and shows loading and errors itself.
  const { data: overview, error, isPending, refetch } = useApiQuery('yedek.overview', {});
  const { reasonFor } = usePermission();
  // Held here, above both the table and the dialogs, because the buttons start the steps and the
  // dialogs show them.
  const restore = useRestore();
  // While this is pending, the button is disabled and the progress line is shown.
  const createNow = useApiMutation('yedek.createNow', {
    onSuccess: ({ entry }) => notifySuccess(`Şifreli yedek alındı ve doğrulandı: ${entry.fileName}.`),
    onError: notifyError,
  });
  const openFolder = useApiMutation('yedek.openFolder', { onError: notifyError });
  // Automatic backups come while the screen is open.
  useZvEvent('backup.completed', () => refetch());

  // The header gets a summary only when this context has a value and there is something to warn
  // about; the warning is added to a copy of that value.
  const shown = useContext(GenelOzetContext);
  // Relies on the entries coming newest first. With an empty list this is undefined, and no
  // warning follows.
  const newest = overview?.entries[0];
  // Only the newest entry counts, so an older failure raises no warning once a later entry has
  // succeeded.
  const dikkat =
    newest?.status === 'hata'
      ? [{ onem: 'kritik' as const, metin: `Son yedek alınamadı: ${newest.message ?? 'nedeni yazılmadı.'}` }]
      : [];

  // Null when the user may restore; otherwise the reason shown on the disabled row action.
  const refusal = reasonFor('manageUsers', 'yonetim');
  // Built for each row that has a file name; other rows get no action. A missing permission is
  // named before a missing file: a user without the right sees that reason even if the file is
  // gone too.
  const restoreAction = ({ available }: BackupEntry) => ({
    label: 'Geri yükle…',
    // Passes only the entry's id as the source, whereas the header's button leads to a source with
    // a file token.
    onSelect: ({ id }: BackupEntry) => restore.open({ entryId: id }),
    disabled: !available || refusal !== null,
    disabledReason: refusal ?? (available ? null : 'Yedek dosyası yerinde değil.'),
  });
  return (
    <div className="grid max-w-6xl gap-5">
      <PageHeader
        title="Yedekleme"
        ozet={shown && dikkat.length ? { girdi: { ...shown, dikkat } } : undefined}
        description="Yedekler bütün şirketleri ve yüklenen dosyaları içerir; şifrelenir ve yazıldıktan sonra okunup doğrulanır."
        actions={
          <>
            <ActionButton
              variant="outline"
              permission="manageUsers"
              module="yonetim"
              onClick={restore.pickFile}
            >
              Dosyadan geri yükle…
            </ActionButton>
            <ActionButton
              permission="create"
              disabled={createNow.isPending}
              onClick={() => createNow.mutate({})}
            >
              Şimdi yedekle
            </ActionButton>
          </>
        }
      />
      {overview?.keyLost && <LostKeyNotice />}
      <LastBackup />
      {createNow.isPending && <BackupProgressLine />}
      <DataTable
        caption="Yedekler"
        storageKey="yonetim.yedekler"
        data={overview?.entries}
        columns={BACKUP_COLUMNS}
        getRowId={({ id }) => id}
        loading={isPending}
        error={error}
        onRetry={refetch}
        maxHeight="22rem"
        exportable={false}
        rowActions={(entry) => (entry.fileName ? [restoreAction(entry)] : [])}
        toolbar={
          <Button variant="ghost" size="sm" onClick={() => openFolder.mutate({})}>
            <FolderOpenIcon /> Yedek klasörünü aç
          </Button>
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz yedek yok"
            description="“Şimdi yedekle” ile ilk yedeği alın; sonrakileri program kendisi alır."
          />
        }
      />
      {overview && (
        <CardColumns>
          <AutomaticBackupCard overview={overview} />
          <PortableBackupCard />
          <RecoveryPasswordCard setAt={overview.recoveryPasswordSetAt} />
        </CardColumns>
      )}
      <SourceCopiesSection />
      <RestoreDialogs restore={restore} />
    </div>
  );
}

/** Whether the data is safe, in a sentence. */
function LastBackup() {
  // Asked separately from the overview, so this part can appear before the table has its rows.
  // `autoEnabled` here is the status's value, not an unsaved change of the switch in the card.
  const { data: status } = useApiQuery('yedek.status', {});
  // Nothing is drawn without data, so loading never looks like a warning that backups are off.
  if (!status) return null;
  // The three are independent: `last` may be empty when no successful backup is known, and both
  // warnings can stand together. `unchangedAt` adds the later check that found the data the same.
  const { last, autoEnabled, reminderDue } = status;
  return (
    <div className="grid gap-2">
      {last && (
        <p className="font-medium">
          Son başarılı yedek {formatDateTime(last.at)} tarihinde alındı ({formatFileSize(last.sizeBytes)}).
          {last.unchangedAt &&
            ` ${formatDateTime(last.unchangedAt)} denetiminde veriler hâlâ aynıydı; yeni yedek gerekmedi.`}
        </p>
      )}
      {!autoEnabled && (
        <Notice tone="warning">Otomatik yedek kapalı; yalnız elle aldığınız yedekler var.</Notice>
      )}
      {reminderDue && (
        <Notice tone="warning">
          Parolalı yedek zamanı geldi. Bilgisayar arızasına karşı aşağıdan parolalı yedek alıp harici diskte
          saklayın.
        </Notice>
      )}
    </div>
  );
}
