/*
 * Gathers what can be done with a saved data source: test it, edit its login and, for live
 * sources, have a read-only user created on the server. The test and reader cards each run their
 * request as a job of their own, whose id links it to the progress panel below. Errors end in a
 * toast; a failed test also opens the remote diagnosis.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { LoginFields, loginOf, WINDOWS_LOGIN } from '../okuyucu/login-fields.tsx';
import { RemoteDiagnosisPanel } from '../ortam/remote-diagnosis-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { loginKey, SourceForm } from './source-form.tsx';
import { TestResultView } from './test-result-view.tsx';

interface Props {
  source: DataSource;
}

/**
 * Tests the stored connection, not unsaved edits in the form, since it sends nothing but ids. The
 * result shown is `lastTest` of the source, so it is hidden after a failed request, where it would
 * pass for the outcome of that attempt. Sources with access mode `yedek_yerel` get no remote
 * diagnosis.
 */
export function TestCard({ source }: Props) {
  const job = useKaynakJob();
  const test = useApiMutation('kaynak.test');
  const { id: sourceId, companyId, lastTest, host, instance, port, allowExternal } = source;
  return (
    <Card
      title="Bağlantı testi"
      description={
        lastTest
          ? `Son test: ${formatDateTime(lastTest.testedAt)}`
          : 'Kayıtlı bağlantıyı dener ve kullanıcının yazma yetkisi olmadığını denetler.'
      }
      actions={
        <ActionButton
          permission="create"
          disabled={job.active}
          onClick={() =>
            job.run('test', (jobId) => test.mutateAsync({ companyId, sourceId, jobId })).catch(notifyError)
          }
        >
          Bağlantıyı test et
        </ActionButton>
      }
    >
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Bağlantı test ediliyor" />
      {lastTest && !test.isError && <TestResultView result={lastTest} />}
      {test.isError && source.accessMode !== 'yedek_yerel' && (
        <RemoteDiagnosisPanel target={{ host, instance, port, allowExternal }} />
      )}
    </Card>
  );
}

/**
 * Asks for an administrator's login, used for this one request, and starts with the Windows login
 * as preset.
 */
export function ReaderCard({ source }: Props) {
  const job = useKaynakJob();
  const create = useApiMutation('kaynak.okuyucuOlustur');
  const [admin, setAdmin] = useState(WINDOWS_LOGIN);

  async function createReader() {
    // Sends the version of the source along with its id, so the request names the state of the
    // record that the user was looking at.
    const order = { sourceId: source.id, version: source.version, admin: loginOf(admin) };
    const { message } = await job.run('okuyucu', (jobId) => create.mutateAsync({ ...order, jobId }));
    // Wipes the administrator's password from the component state once the user exists. After a
    // failure this line isn't reached, and the entry stays for another try.
    setAdmin({ ...admin, password: '' });
    notifySuccess(message);
  }

  return (
    <Card
      title="Okuyucu kullanıcı"
      description="Salt okunur bir kullanıcınız yoksa Zevra sunucuda yalnız okuma izinli bir kullanıcı açar. Yönetici kimliği bir kez kullanılır, saklanmaz."
    >
      <LoginFields whose="Yönetici" value={admin} onChange={setAdmin} />
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Okuyucu kullanıcı oluşturuluyor" />
      <div>
        <ActionButton
          permission="create"
          variant="outline"
          disabled={job.active}
          onClick={() => createReader().catch(notifyError)}
        >
          Okuyucu kullanıcı oluştur
        </ActionButton>
      </div>
    </Card>
  );
}

/**
 * The key ties the form's state to the login: when `loginKey` gives a new value, React mounts a
 * fresh form instead of keeping the old field values.
 */
export const ConnectionPanel = ({ source }: Props) => (
  <div className="grid gap-4 *:min-w-0">
    <TestCard source={source} />
    <SourceForm key={loginKey(source)} companyId={source.companyId} source={source} />
    {source.accessMode === 'canli' && <ReaderCard source={source} />}
  </div>
);
