/*
 * Lets the user pick a backup file for one company and restore it as a read-only copy. The picked
 * session decides what follows: a supported file that isn't a GMS one and wasn't restored before
 * gets RestoreForm, while a GMS one is handed by token to GmsYedekPaneli. RestoreForm reports back
 * through `setRestored`, which replaces the form with the result and, if the caller gave a
 * handler, a button to the source. Picking and restoring share one job, whose progress is shown
 * between form and result.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { BackupSessionView } from '#shared/contracts/kaynak/yedek.ts';
import { call } from '../../../app/api/call.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { LocalDbGerekli } from '../araclar/localdb-gerekli.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { BackupShareHint } from '../ortam/role-line.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { CopiesTable } from './copies-table.tsx';
import { GmsYedekPaneli } from './gms-yedek-paneli.tsx';
import { PickedFile } from './picked-file.tsx';
import { type Restored, RestoreForm } from './restore-form.tsx';

interface Props {
  /**
   * Also the React key of CompanyBackups, so a change of company mounts it afresh with no session
   * and no result.
   */
  companyId: string;
  /** Leads on to the source that reads the new copy. */
  onOpenSource?(source: DataSource): void;
}

/** What was picked for one company is forgotten with the next. */
export const BackupPanel = (props: Props) => <CompanyBackups key={props.companyId} {...props} />;

function CompanyBackups({ companyId, onOpenSource }: Props) {
  // The same job object goes to RestoreForm, so the pick button is disabled while a restore runs
  // as well as during the pick itself. GmsYedekPaneli runs a job of its own.
  const job = useKaynakJob();
  const copies = useApiQuery('kaynak.yedekler', { companyId });
  const createReason = usePermission().reasonFor('create');
  const [session, setSession] = useState<BackupSessionView | null>(null);
  const [restored, setRestored] = useState<Restored | null>(null);
  // False before the first pick, so the LocalDB notice is shown then too. A true value also tells
  // TypeScript that `session` isn't null, which the GMS branch below needs.
  const isGms = session?.format.format === 'gms_xml';

  // A cancelled pick returns before any state changes, so the earlier file and its result stay on
  // screen. A failed one also changes nothing; its error reaches the toast through the button's
  // catch.
  async function pick() {
    const picked = await job.run('yedek', (jobId) => call('kaynak.yedekSec', { companyId, jobId }));
    if (picked.status === 'iptal') return;
    setSession(picked.session);
    // RestoreForm is shown only while `restored` is null. Without this reset, the next file would
    // appear beside the previous file's result and get no form.
    setRestored(null);
  }

  return (
    <div className="grid gap-4 *:min-w-0">
      <Card
        title="Yedekten salt okunur kopya"
        description="Programın yedeğini (.bak, ZIP, RAR, 7z, .mdf ya da GMS.NET yedeği) seçin; dosya yalnız okunur."
        actions={
          <ActionButton
            permission="import"
            module="analiz"
            variant={session ? 'outline' : 'default'}
            disabled={job.active}
            onClick={() => pick().catch(notifyError)}
          >
            Yedek dosyası seç
          </ActionButton>
        }
      >
        <BackupShareHint />
        {session && (
          <div className="grid gap-1">
            <h3 className="wrap-anywhere font-medium">{session.fileName}</h3>
            <PickedFile session={session} />
          </div>
        )}
        {session?.format.supported && !isGms && !session.alreadyRestored && !restored && (
          <RestoreForm
            key={session.token}
            companyId={companyId}
            session={session}
            job={job}
            onRestored={setRestored}
          />
        )}
        <KaynakJobPanel jobId={job.jobId} active={job.active} title="Yedek dosyası işleniyor" />
        {restored && (
          <div role="status" className="wrap-anywhere grid justify-items-start gap-2 text-sm">
            <p className={restored.source.status === 'hazir' ? 'text-success' : 'text-danger'}>
              Kopya {restored.backup.databaseName}: {restored.source.lastTest?.message}
            </p>
            {restored.warnings.map(
              eachText((warning, key) => (
                <p key={key} className="text-warning">
                  {warning}
                </p>
              )),
            )}
            {onOpenSource && <Button onClick={() => onOpenSource(restored.source)}>Kaynağı aç</Button>}
          </div>
        )}
      </Card>
      {isGms ? (
        <GmsYedekPaneli
          key={session.token}
          token={session.token}
          fileName={session.fileName}
          createReason={createReason}
        />
      ) : (
        <LocalDbGerekli baglam="Yedeği bu bilgisayarda açmak" />
      )}
      <CopiesTable
        query={copies}
        emptyText="“Yedek dosyası seç” ile programın yedeğini seçip geri yükleyin."
      />
    </div>
  );
}
