/*
 * Offers known SQL Server addresses as a select and hands the picked one to the connection form.
 * Entries come from three sources: this computer's instances, the server in the accounting
 * program's settings and, after a click, a network scan. The selection isn't stored here but
 * derived from the form's host and instance, so typing an address by hand moves it as well.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DiscoveredServer } from '#shared/contracts/kaynak/ortam.ts';
import { sameText } from '#shared/kaynak/firms/database-names.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import type { ConnectionForm } from './connection-form.ts';

type Address = Pick<ConnectionForm, 'host' | 'instance' | 'port'>;

const SQL_INSTANCE_HINT_LABELS = { zirve: 'Zirve', gms: 'GMS.NET' };
/**
 * Stands for no entry, both when the typed address matches none and when the user picks manual
 * entry.
 */
const MANUAL = 'elle';
const FROM_CONFIG = 'ayar';
/**
 * Keeps instance names apart from the fixed values: an instance called 'ayar' becomes
 * 'yerel:ayar'.
 */
const LOCAL_PREFIX = 'yerel:';
/**
 * Spellings of the local machine that all select a local entry, so a form holding '.' matches as
 * well as one holding 'localhost'.
 */
const THIS_COMPUTER = ['localhost', '.', '(local)', '127.0.0.1'];

/**
 * Host 'PC1' with instance 'SQLEXPRESS' gives 'PC1\SQLEXPRESS'; a null or empty instance leaves
 * 'PC1'.
 */
const serverName = ({ host, instance }: Record<'host' | 'instance', string | null>) =>
  `${host}${instance ? `\\${instance}` : ''}`;

/**
 * Parts without a value are filtered out, so no empty separators remain.
 */
const networkLabel = ({ product, version, port, hint, address, ...server }: DiscoveredServer): string =>
  [
    serverName(server),
    product ?? version,
    port && `port ${port}`,
    hint && `${SQL_INSTANCE_HINT_LABELS[hint]} ipucu`,
    address,
  ]
    .filter(Boolean)
    .join(' · ');

/** This computer's instances, the server that the accounting program uses and, when asked, those of the network. */
export function LocalInstancePicker({
  host,
  instance,
  onPick,
}: Omit<Address, 'port'> & { onPick(address: Address): void }) {
  const local = useApiQuery('kaynak.ornekler', {}).data?.instances ?? [];
  const role = useApiQuery('kaynak.rolTespit', {}).data;
  // The note is shown only when the scan finds no server; otherwise the new entries speak for
  // themselves.
  const scan = useApiMutation('kaynak.agTara', {
    onSuccess: ({ servers, note }) => servers.length || notifyInfo(note),
    onError: notifyError,
  });
  const configured = role?.zirve ?? role?.gms;
  // `names` are the hosts under which the entry is recognised, while `address` is what gets filled
  // in.
  const entry = (value: string, label: string, names: readonly string[], address: Address) => ({
    value,
    label,
    names,
    address,
  });
  // MSSQLSERVER is the name of the default instance, which is addressed by host alone, so it
  // becomes an empty instance. The order counts, because the search below takes the first match.
  const entries = [
    ...local.map(({ name }) =>
      entry(LOCAL_PREFIX + name, `Bu bilgisayar · ${name}`, THIS_COMPUTER, {
        host: 'localhost',
        instance: sameText(name, 'MSSQLSERVER') ? '' : name,
        port: '',
      }),
    ),
    ...(configured?.host
      ? [
          entry(FROM_CONFIG, `Programın ayarındaki sunucu · ${serverName(configured)}`, [configured.host], {
            host: configured.host,
            instance: configured.instance ?? '',
            port: configured.port?.toString() ?? '',
          }),
        ]
      : []),
    ...(scan.data?.servers ?? []).map((server) =>
      entry(`ag:${serverName(server)}`, networkLabel(server), [server.host, server.address], {
        host: server.host,
        instance: server.instance ?? '',
        port: '',
      }),
    ),
  ];
  // Host and instance must both match; the port is left out, so changing it doesn't deselect the
  // entry.
  const chosen = entries.find(
    ({ names, address }) =>
      names.some((name) => sameText(name, host)) && sameText(address.instance, instance),
  );
  return (
    <div className="flex items-end gap-2">
      <SelectField
        className="min-w-0 grow"
        label="SQL Server örneği"
        value={chosen?.value ?? MANUAL}
        options={[{ value: MANUAL, label: 'Sunucuyu elle yazacağım' }, ...entries]}
        onChange={(picked) => {
          // Manual entry finds no address here, so the form keeps what it holds.
          const address = entries.find(({ value }) => value === picked)?.address;
          if (address) onPick(address);
        }}
      />
      <ActionButton
        permission="create"
        variant="outline"
        disabled={scan.isPending}
        onClick={() => scan.mutate({})}
      >
        {scan.isPending ? 'Aranıyor…' : 'Ağda ara'}
      </ActionButton>
    </div>
  );
}
