/*
 * Lists restored backup copies and deletes one on request. The row action puts its copy into
 * `dropping`, which opens the reason dialog; confirming sends the delete with that copy's id and
 * version, then closes the dialog. Copies on the program's server additionally ask for an
 * administrator login. The caller owns the query and may place columns of its own before the
 * shared ones.
 */
import { useState } from 'react';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { SourceBackup } from '#shared/contracts/kaynak/yedek.ts';
import { newJobId } from '../../../analiz/jobs/job-id.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { LoginFields, loginOf, WINDOWS_LOGIN } from '../okuyucu/login-fields.tsx';

export const COPY_MODE_LABELS = { yerel: 'Bu bilgisayarda (Kip A)', ornek: 'Programın sunucusunda (Kip B)' };

const { text, date, status } = columnsOf<SourceBackup>();
const COLUMNS = [
  text('Yedek dosyası', (copy) => copy.fileName),
  text('Kopya', (copy) => copy.databaseName, { givesWay: true }),
  text('Yeri', (copy) => COPY_MODE_LABELS[copy.mode], { givesWay: true }),
  date('Yedek tarihi', (copy) => copy.backupDate),
  date('Geri yükleme', (copy) => copy.restoredAt),
  status({ geri_yuklendi: 'Duruyor', silindi: 'Silindi' }, (copy) => copy.status, 'Durum', {
    geri_yuklendi: 'success',
  }),
  text('Not', (copy) => copy.message, { givesWay: true }),
];

interface Props {
  /**
   * Whatever tabloDurumu needs to tell the table's state, plus the rows themselves, which may be
   * undefined.
   */
  query: Parameters<typeof tabloDurumu>[0] & { data: readonly SourceBackup[] | undefined };
  firstColumns?: readonly DataColumn<SourceBackup>[];
  emptyText: string;
}

/** Restored copies, each with the way to drop it. */
export function CopiesTable({ query, firstColumns = [], emptyText }: Props) {
  // The copy being deleted, and at the same time the dialog's open flag: null means closed.
  const [dropping, setDropping] = useState<SourceBackup | null>(null);
  const [admin, setAdmin] = useState(WINDOWS_LOGIN);
  const drop = useApiMutation('kaynak.kopyaSil');
  const refusal = usePermission().reasonFor('delete');
  const onServer = dropping?.mode === 'ornek';
  // Resets the login together with the copy, so that details typed for one copy aren't carried
  // over to the next. Runs on cancel as well as after a successful delete.
  function close() {
    setDropping(null);
    setAdmin(WINDOWS_LOGIN);
  }
  // If the mutation fails, the lines after it don't run: the dialog stays open with the copy and
  // login kept, and no success toast appears.
  async function confirm(reason: string) {
    if (!dropping) return;
    // The version is the one held by the row when the dialog was opened, not one read again at
    // confirmation.
    const { id: backupId, version } = dropping;
    await drop.mutateAsync({
      backupId,
      version,
      reason,
      admin: onServer ? loginOf(admin) : null,
      jobId: newJobId('sil'),
    });
    notifySuccess('Kopya silindi.');
    close();
  }
  // Shared by all rows that offer it, namely those with status 'geri_yuklendi'; deleted copies get
  // no action. Without the permission it stays visible but disabled, with the reason.
  const dropAction = {
    label: 'Kopyayı sil…',
    onSelect: setDropping,
    disabled: refusal !== null,
    disabledReason: refusal,
  };
  return (
    <>
      <DataTable
        caption="Kaynak kopyaları"
        data={query.data}
        {...tabloDurumu(query)}
        columns={[...firstColumns, ...COLUMNS]}
        getRowId={({ id }) => id}
        exportable={false}
        maxHeight="22rem"
        rowActions={(copy) => (copy.status === 'geri_yuklendi' ? [dropAction] : [])}
        emptyState={<EmptyState compact title="Henüz yedek kopyası yok" description={emptyText} />}
      />
      <ReasonDialog
        open={dropping !== null}
        onOpenChange={close}
        title="Kopya silinsin mi?"
        description={`${dropping?.fileName ?? ''} dosyasından açılan kopya silinir; onu okuyan kaynak yeni bir yedek bekler. Yedek dosyası ve okunmuş mizanlar kalır.`}
        confirmLabel="Kopyayı sil"
        destructive
        onConfirm={confirm}
      >
        {onServer && <LoginFields whose="Yönetici" value={admin} onChange={setAdmin} />}
      </ReasonDialog>
    </>
  );
}
