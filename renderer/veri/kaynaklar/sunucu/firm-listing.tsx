/*
 * Takes a login, starts the firm listing and shows how it went. The login, the scan and the job
 * come from the parent; only the last failure is kept here. A click runs the parent's `list`,
 * whose result comes back through the `scan` prop and whose rejection becomes the message.
 */
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { FirmScan } from '#shared/contracts/kaynak/toplu.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { LoginFields, type TypedLogin } from '../okuyucu/login-fields.tsx';
import { ISLEM_SURUYOR, type KaynakJob } from '../use-kaynak-job.ts';

interface Props {
  job: KaynakJob;
  login: TypedLogin;
  onLogin(login: TypedLogin): void;
  /** Why there is no server to ask yet. */
  disabledReason: string | null;
  scan: FirmScan | null;
  /**
   * Has to reject when the listing fails, since the message is made from the rejection.
   */
  list(): Promise<void>;
}

/** Asks a server for its firms, under a login that is kept nowhere. */
export function FirmListing({ job, login, onLogin, disabledReason, scan, list }: Props) {
  const [error, setError] = useState<string | null>(null);
  async function run() {
    setError(null);
    try {
      await list();
    } catch (failure) {
      // Any failure under the Windows login, not just a refused one, turns the fields to an SQL
      // login for the next try.
      setError(errorMessage(failure));
      if (login.auth === 'windows') onLogin({ ...login, auth: 'sql' });
    }
  }
  // A failure goes before the scan and hides the count of an earlier one. Databases without firms
  // are no problem here: the status line then says 0 firms.
  const problem =
    error ??
    (scan && !scan.databases.length ? 'Bu kimliğin erişebildiği kullanıcı veri tabanı bulunamadı.' : null);
  return (
    <div className="grid gap-3">
      <LoginFields whose="Bağlantı" value={login} onChange={onLogin} />
      <ActionButton
        permission="create"
        module="analiz"
        variant="outline"
        className="justify-self-start"
        disabledReason={job.active ? ISLEM_SURUYOR : disabledReason}
        onClick={run}
      >
        Firmaları listele
      </ActionButton>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Firmalar listeleniyor" />
      {problem && <Notice tone="warning">{problem}</Notice>}
      {scan && !problem && (
        <p role="status">{`${scan.firms.length} firma ve ${scan.firms.flatMap(({ years }) => years).length} firma-yılı veri tabanı bulundu.`}</p>
      )}
    </div>
  );
}
