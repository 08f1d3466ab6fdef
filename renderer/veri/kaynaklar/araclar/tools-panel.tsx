/*
 * Shows which tools this computer has, lists the manual steps and installs missing tools one at a
 * time. All cards are fed by one status query, and both the recheck button and a successful
 * install refetch it, so rows of tools found since then drop out. Unlike the LocalDB dialog, this
 * panel asks for a typed confirmation, and each tool has its own button. It shares the install
 * call and the row list with that dialog.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, TextField } from '#kit/fields/controlled-fields.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { isPinned, TOOL_INSTALL_CONFIRM, type ToolStatus } from '#shared/contracts/kaynak/araclar.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { ResultLine } from '../ortam/result-line.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { KaynakSatiri } from './download-rows.tsx';
import { eksikAraclar, LICENSE_CONSENT, type MissingTool } from './missing-tools.ts';
import { installTool, sayfaAc } from './use-localdb-kurulum.ts';

/**
 * Keyed by tool, so a row finds its button text through `row.tool`.
 */
const INSTALL_LABELS = { localdb: 'LocalDB’yi indir ve kur', sqlcmd: 'go-sqlcmd’yi indir' };

/** The programs that backup copies need on this computer. */
export function ToolsPanel() {
  const { data: status, error, isFetching, refetch } = useApiQuery('kaynak.araclar', {});
  // Drops the promise of `refetch`, so it fits handlers that expect no return value.
  const recheck = () => void refetch();
  if (error) return <QueryErrorNotice error={error} what="Araçların durumu" onRetry={recheck} />;
  if (!status) return <Skeleton className="h-48" />;
  return (
    <div className="grid gap-4">
      <Card
        title="Araçlar"
        description="Yedek dosyalarını ve program klasörlerini okumak için gerekir; canlı bağlantı için gerekmez."
      >
        <ToolStates status={status} />
        <LocalDbDurumSatiri busy={isFetching} onCheck={recheck} />
      </Card>
      <Card
        title="Kurulum adımları"
        actions={
          !status.localdb.installed && (
            <Button variant="outline" onClick={sayfaAc}>
              Microsoft indirme sayfasını aç
            </Button>
          )
        }
      >
        <ol className="wrap-anywhere grid list-decimal gap-1 pl-5 text-sm">
          {status.steps.map(eachText((step, key) => <li key={key}>{step}</li>))}
        </ol>
      </Card>
      <Downloads rows={eksikAraclar(status)} onInstalled={recheck} />
    </div>
  );
}

/**
 * A null or empty version leaves the bare name, as for a tool that isn't installed.
 */
const named = (name: string, version: string | null) => (version ? `${name} ${version}` : name);

/**
 * A missing LocalDB is shown as danger, while the other two are merely muted: go-sqlcmd is
 * optional and 7-Zip matters just for RAR and 7z archives.
 */
const ToolStates = ({ status: { localdb, sqlcmd, sevenZip } }: { status: ToolStatus }) => (
  <ul className="divide-y">
    <ResultLine
      title={named('SQL Server Express LocalDB', localdb.version)}
      status={localdb.installed ? 'Kurulu' : 'Kurulu değil'}
      tone={localdb.installed ? 'success' : 'danger'}
    >
      {localdb.note}
    </ResultLine>
    <ResultLine
      title={named('go-sqlcmd', sqlcmd.version)}
      status={sqlcmd.found ? 'Bulundu' : 'Bulunamadı'}
      tone={sqlcmd.found ? 'success' : 'muted'}
    >
      {sqlcmd.note}
    </ResultLine>
    <ResultLine
      title="7-Zip"
      status={sevenZip.found ? 'Bulundu' : 'Bulunamadı'}
      tone={sevenZip.found ? 'success' : 'muted'}
    >
      Yalnız RAR ve 7z arşivleri için gerekir; ZIP arşivlerini Zevra kendisi açar.
    </ResultLine>
  </ul>
);

/**
 * Disabled while the query is fetching, so repeated clicks don't pile up; the label changes with
 * it to show that the check is running.
 */
const LocalDbDurumSatiri = ({ busy, onCheck }: { busy: boolean; onCheck(): void }) => (
  <div className="flex items-center gap-3">
    <Button variant="outline" disabled={busy} onClick={onCheck}>
      {busy ? 'Denetleniyor…' : 'Yeniden denetle'}
    </Button>
    <p className="text-muted text-sm">
      LocalDB, go-sqlcmd ve 7-Zip durumunu bu bilgisayarda yeniden okur (kurulumu elle yaptıysanız kullanın).
    </p>
  </div>
);

/**
 * Holds one job, one typed confirmation and one consent for all rows. While any tool installs,
 * `obstacle` therefore blocks every button.
 */
function Downloads({ rows, onInstalled }: { rows: readonly MissingTool[]; onInstalled(): void }) {
  const job = useKaynakJob();
  const [typed, setTyped] = useState('');
  const [consent, setConsent] = useState(false);
  // Has to come after the hooks, because React needs the same hooks on each render, and `rows`
  // becomes empty once the last tool is installed.
  if (!rows.length) return null;

  async function install({ tool }: MissingTool) {
    // Can fail in two ways: the call rejects, or it answers with `ok` false.
    const { ok, message } = await installTool(job, tool, consent);
    // Turns a refusal into an exception, so both kinds of failure reach the `catch(notifyError)`
    // of the button and show as an error toast. The lines below run on success only, so after a
    // failure the typed word and the consent remain for another try.
    if (!ok) throw new ZvError('DOGRULAMA', message);
    notifySuccess(message);
    // Clearing both makes the next tool ask for a fresh confirmation.
    setTyped('');
    setConsent(false);
    onInstalled();
  }

  // Gives the first reason that blocks the row's button, or null if it may be pressed. Order
  // matters: a running job comes before the typed word, and that before the licence, so the user
  // is told one thing at a time.
  function obstacle({ tool }: MissingTool) {
    if (job.active) return 'İşlem sürüyor…';
    // Ignores surrounding spaces and letter case: ' kur ' becomes 'KUR' before it is compared.
    if (typed.trim().toUpperCase() !== TOOL_INSTALL_CONFIRM)
      return `Onay alanına ${TOOL_INSTALL_CONFIRM} yazın.`;
    // The licence box belongs to LocalDB, so go-sqlcmd needs just the typed word.
    return tool === 'localdb' && !consent ? 'Önce lisans koşullarını onaylayın.' : null;
  }

  return (
    <Card title="Eksik araçlar">
      {rows.some(isPinned) && (
        <TextField
          className="max-w-xs"
          label="Onay"
          hint={`İndirip kurmak için ${TOOL_INSTALL_CONFIRM} yazın.`}
          value={typed}
          onChange={setTyped}
        />
      )}
      {rows.map((row) => (
        <div key={row.tool} className="grid justify-items-start gap-2">
          <KaynakSatiri row={row} />
          {isPinned(row) && row.tool === 'localdb' && (
            <CheckField label={LICENSE_CONSENT} checked={consent} onChange={setConsent} />
          )}
          {isPinned(row) && (
            <ActionButton
              permission="import"
              module="analiz"
              disabledReason={obstacle(row)}
              onClick={() => install(row).catch(notifyError)}
            >
              {INSTALL_LABELS[row.tool]}
            </ActionButton>
          )}
        </div>
      ))}
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Araç kurulumu" />
    </Card>
  );
}
