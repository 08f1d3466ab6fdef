/*
 * Turns a picked instance or a typed address into a target and lists the firms found there. The
 * parent owns the target and the scan; this step keeps the raw choice, the typed fields and the
 * login. Each pick or keystroke reports a new target at once, and the listing then runs as a job
 * against the target that the parent passes back. A server found by the network search goes the
 * same way as typed text.
 */
import { useState } from 'react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { DiscoveredServer } from '#shared/contracts/kaynak/ortam.ts';
import type { FirmScan } from '#shared/contracts/kaynak/toplu.ts';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { loginOf, WINDOWS_LOGIN } from '../okuyucu/login-fields.tsx';
import { RemoteDiagnosisPanel } from '../ortam/remote-diagnosis-panel.tsx';
import { ISLEM_SURUYOR, type KaynakJob } from '../use-kaynak-job.ts';
import { FirmListing } from './firm-listing.tsx';
import { localTarget, type RemoteFields, remoteTargetOf, type Target } from './target.ts';

/**
 * Shares the select's value space with the local instance names, so it must not equal one of them.
 */
const REMOTE = '__uzak__';
/**
 * SQL Server's own name for the default instance. The select needs a name, while a target holds
 * null for it, so `choose` and `choiceOf` translate in opposite directions.
 */
const DEFAULT_INSTANCE = 'MSSQLSERVER';

interface Props {
  program: AccountingProgram;
  job: KaynakJob;
  target: Target | null;
  scan: FirmScan | null;
  /** The firms of the former target no longer hold. */
  onTargetChange(target: Target | null): void;
  onFirmScan(scan: FirmScan): void;
}

/**
 * The inverse of `choose`: no target gives the empty option, a remote one gives `REMOTE`, and a
 * local one with a null instance gives MSSQLSERVER.
 */
function choiceOf(target: Target | null): string {
  if (!target) return '';
  return target.mode === 'uzak' ? REMOTE : (target.instance ?? DEFAULT_INSTANCE);
}

/**
 * Text fields need strings, so a null instance or port becomes empty and port 1433 becomes '1433'.
 * `remoteTargetOf` turns them back.
 */
const fieldsOf = (target: Target | null): RemoteFields =>
  target?.mode === 'uzak'
    ? { ...target, instance: target.instance ?? '', port: String(target.port ?? '') }
    : { host: '', instance: '', port: '', allowExternal: false };

/** Finds the accounting program's SQL Server, here or on another computer, and lists its firms. */
export function ProgramStep({ program, job, target, scan, onTargetChange, onFirmScan }: Props) {
  const local = useApiQuery('kaynak.ornekler', {});
  // Only the first render reads `target` here. The choice can't be derived from it later: a remote
  // server with no host typed yet has a null target, which would read as nothing chosen and hide
  // the very fields to fill in.
  const [choice, setChoice] = useState(() => choiceOf(target));
  const [fields, setFields] = useState(() => fieldsOf(target));
  const [login, setLogin] = useState(WINDOWS_LOGIN);
  const options = [
    ...(local.data?.instances ?? []).map(({ name, running }) => ({
      value: name,
      label: `${name} · ${running ? 'Çalışıyor' : 'Durmuş'}`,
    })),
    { value: REMOTE, label: 'Başka bilgisayarda' },
  ];

  // Going back to the remote option builds the target from the fields typed earlier, so they
  // aren't lost by a look at a local instance.
  function choose(name: string) {
    setChoice(name);
    if (name === REMOTE) onTargetChange(remoteTargetOf(fields));
    else onTargetChange(name ? localTarget(name === DEFAULT_INSTANCE ? null : name) : null);
  }
  // The target is built from the merged values and not from `fields`, which still holds the old
  // ones until the next render. Changes that belong together must come in one call, or the later
  // call would overwrite the earlier.
  function type(changes: Partial<RemoteFields>) {
    setFields({ ...fields, ...changes });
    onTargetChange(remoteTargetOf({ ...fields, ...changes }));
  }
  async function list() {
    if (!target) return;
    const { host, instance, port, allowExternal } = target;
    const connection = {
      host,
      instance,
      port,
      allowExternal,
      ...loginOf(login),
      encrypt: true,
      trustCert: true,
    };
    // Empties the password field before the wait, so it is blank after a failure too and has to be
    // typed again. `connection` has already taken the login by then, so this line can't move above
    // it.
    setLogin({ ...login, password: '' });
    // A rejected job skips `onFirmScan` and passes through to `FirmListing`, which shows the
    // message.
    onFirmScan(
      await job.run('kurulum-firma', (jobId) => call('kaynak.firmalariBul', { program, connection, jobId })),
    );
  }

  // `FirmListing` is keyed by the target's label, so another target mounts it anew and its old
  // failure disappears. The login survives that because it is held here. The fieldset is closed
  // while the job runs, which keeps the target from being changed in it meanwhile.
  return (
    <div className="grid gap-3">
      <QueryErrorNotice
        error={local.error}
        what="Bu bilgisayardaki SQL Server örnekleri"
        onRetry={local.refetch}
      />
      <fieldset disabled={job.active} className="grid gap-3">
        <SelectField
          label="SQL Server örneği"
          emptyLabel="Örnek seçin"
          hint={local.data?.note}
          options={options}
          value={choice}
          onChange={choose}
        />
        {choice === REMOTE && (
          <>
            <div className="grid grid-cols-[1fr_1fr_7rem] gap-3">
              <TextField
                label="Sunucu adı veya adresi"
                value={fields.host}
                onChange={(host) => type({ host })}
              />
              <TextField
                label="Örnek adı"
                value={fields.instance}
                onChange={(instance) => type({ instance })}
              />
              <TextField
                label="Port"
                maxLength={5}
                value={fields.port}
                onChange={(port) => type({ port: port.replace(/\D/g, '') })}
              />
            </div>
            <CheckField
              label="Yerel ağın dışındaki bir adrese bağlanmaya izin ver"
              checked={fields.allowExternal}
              onChange={(allowExternal) => type({ allowExternal })}
            />
            <NetworkServers onTake={type} />
          </>
        )}
      </fieldset>
      <FirmListing
        key={target?.label}
        job={job}
        login={login}
        onLogin={setLogin}
        disabledReason={target ? null : 'SQL Server örneğini seçin.'}
        scan={scan}
        list={list}
      />
      {target?.mode === 'uzak' && !scan && (
        <RemoteDiagnosisPanel key={`tani ${target.label}`} target={target} />
      )}
    </div>
  );
}

/**
 * Also serves as the key of a row in the search result.
 */
const serverLabel = ({ host, instance, address }: DiscoveredServer) =>
  `${host}${instance ? `\\${instance}` : ''} · ${address}`;

function NetworkServers({ onTake }: { onTake(fields: Partial<RemoteFields>): void }) {
  const scan = useApiMutation('kaynak.agTara', { onError: notifyError });
  const [taken, setTaken] = useState<DiscoveredServer | null>(null);
  // `host` is the server's name or its address, as the user chose; the instance is the same for
  // both. The port is emptied so that one typed for another server doesn't stay, and
  // `allowExternal` keeps its value since it isn't among the changes.
  function take(server: DiscoveredServer, host: string) {
    setTaken(server);
    onTake({ host, instance: server.instance ?? '', port: '' });
  }
  return (
    <div className="grid justify-items-start gap-2 text-sm">
      <ActionButton
        variant="outline"
        size="sm"
        disabledReason={scan.isPending ? ISLEM_SURUYOR : null}
        onClick={() => scan.mutate({})}
      >
        Ağda ara
      </ActionButton>
      {scan.data && <p className="text-muted">{scan.data.note}</p>}
      {scan.data?.servers.map((server) => (
        <div key={serverLabel(server)} className="flex items-center gap-2">
          {serverLabel(server)}
          <Button variant="link" size="sm" onClick={() => take(server, server.host)}>
            Adıyla kullan
          </Button>
          <Button variant="link" size="sm" onClick={() => take(server, server.address)}>
            Adresiyle kullan
          </Button>
        </div>
      ))}
      {taken && (
        <p role="status">{`Ağ taramasından seçildi (${serverLabel(taken)}); port boş bırakıldı, SQL Server Browser bildirir.`}</p>
      )}
    </div>
  );
}
