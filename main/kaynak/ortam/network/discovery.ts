/*
 * Finds SQL Server instances on the local networks by a UDP broadcast and merges the answers into
 * one sorted list. Interface addresses become broadcast targets, one request goes to them through
 * the transport, and the parsed replies are deduplicated by host and instance. Remote diagnosis
 * shares the transport and the clock, but its work is done by diagnoseRemote. Transport,
 * interfaces and clock can be replaced through the options, so both operations can run without a
 * real network.
 */
import { isIPv4 } from 'node:net';
import { networkInterfaces } from 'node:os';
import type {
  DiagnosisTarget,
  DiscoveredServer,
  NetworkScan,
  RemoteDiagnosis,
} from '#shared/contracts/kaynak/ortam.ts';
import { SQL_BROWSER_UDP_PORT } from '#shared/kaynak/ortam/server-names.ts';
import { classifySqlHost } from '../../sql/host-scope.ts';
import { parseSvrResp, SQL_BROWSER_PROTOCOL } from './browser-protocol.ts';
import { diagnoseRemote } from './diagnosis.ts';
import { dgramExchange, type Transport } from './sockets.ts';

const SQL_BROWSER_DISCOVERY_TIMEOUT_MS = 2500;

type Interfaces = NodeJS.Dict<{ address: string; netmask: string; internal: boolean }[]>;

function ipv4Broadcast(address: string, mask: string): string | null {
  if (!isIPv4(address) || !isIPv4(mask)) return null;
  const maskOctets = mask.split('.');
  return address
    .split('.')
    .map((octet, index) => Number(octet) | (255 - Number(maskOctets[index])))
    .join('.');
}

/** Only the office's own networks are asked. */
function broadcastTargets(interfaces: Interfaces) {
  const networks = Object.entries(interfaces).flatMap(([name, addresses = []]) =>
    addresses.flatMap(({ address, netmask, internal }) => {
      // Ends as false or null for an internal interface, an address classed as 'dis' or a non-IPv4
      // one, and the next line turns these into no entry.
      const target = !internal && classifySqlHost(address) !== 'dis' && ipv4Broadcast(address, netmask);
      return target ? [{ target, label: `${name} · ${address} → ${target}` }] : [];
    }),
  );
  // Two interfaces on one subnet share a broadcast address, so the Set asks there once while both
  // labels stay. The general broadcast address is added even if no interface qualified, so the
  // list is not empty.
  return {
    targets: [...new Set([...networks.map(({ target }) => target), '255.255.255.255'])],
    labels: networks.map(({ label }) => label),
  };
}

/**
 * Upper case lets srv1 and SRV1 merge into one server; a missing instance becomes an empty part
 * after the backslash.
 */
const keyOf = ({ host, instance }: DiscoveredServer) => `${host}\\${instance ?? ''}`.toUpperCase();
const isLoopback = ({ address }: DiscoveredServer) => address.startsWith('127.');

/** Those of accounting programs first. */
const sortServers = (servers: DiscoveredServer[]) =>
  servers.sort((a, b) => Number(!a.hint) - Number(!b.hint) || keyOf(a).localeCompare(keyOf(b), 'en'));

async function discoverSqlServers(timeoutMs: number, interfaces: Interfaces, transport: Transport) {
  const { targets, labels } = broadcastTargets(interfaces);
  const request = Buffer.of(SQL_BROWSER_PROTOCOL.broadcastRequest);
  // A failed transport counts as silence, so the scan ends with timedOut instead of an error.
  const replies = await transport(targets, request, { timeoutMs, broadcast: true }).catch(() => []);
  const found = new Map<string, DiscoveredServer>();
  for (const server of replies.flatMap(({ bytes, address }) => parseSvrResp(bytes, address))) {
    // The first reply for a key stays, unless it came from a 127. address and a later one did not.
    // The non-loopback address thus wins in whichever order the two arrive.
    const known = found.get(keyOf(server));
    // This computer answers its own question twice.
    if (!known || (isLoopback(known) && !isLoopback(server))) found.set(keyOf(server), server);
  }
  return {
    servers: sortServers([...found.values()]),
    interfaces: labels,
    timedOut: !found.size,
    note: found.size
      ? `${found.size} SQL Server örneği SQL Server Browser üzerinden yanıt verdi (UDP ${SQL_BROWSER_UDP_PORT}; yalnız yerel ağ tarandı, hiçbir sunucuya bağlanılmadı).`
      : 'Ağda SQL Server Browser yanıtı alınamadı; ana makinede Browser hizmeti kapalı olabilir veya güvenlik duvarı UDP 1434’ü engelliyor olabilir. Makine adını elle yazın.',
  };
}

export interface NetworkDiscovery {
  discover(timeoutMs?: number): Promise<NetworkScan>;
  diagnose(target: DiagnosisTarget): Promise<RemoteDiagnosis>;
}

interface Options {
  transport?: Transport;
  interfaces?: () => Interfaces;
  now?: () => Date;
}

export const createNetworkDiscovery = ({
  transport = (...exchange) => dgramExchange(SQL_BROWSER_UDP_PORT, ...exchange),
  interfaces = networkInterfaces,
  now = () => new Date(),
}: Options = {}): NetworkDiscovery => ({
  // Interfaces are read anew for each scan, so a network joined after creation is included. The
  // spread awaits the scan first, which makes scannedAt the time of its end.
  discover: async (timeoutMs = SQL_BROWSER_DISCOVERY_TIMEOUT_MS) => ({
    ...(await discoverSqlServers(timeoutMs, interfaces(), transport)),
    scannedAt: now().toISOString(),
  }),
  diagnose: async (target) => ({
    ...(await diagnoseRemote(target, transport)),
    checkedAt: now().toISOString(),
  }),
});
