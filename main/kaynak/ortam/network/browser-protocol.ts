// The messages of the SQL Server Resolution Protocol (MC-SQLR), which the SQL Server Browser answers.
import type { DiscoveredServer } from '#shared/contracts/kaynak/ortam.ts';
import {
  instanceHint,
  isDefaultInstance,
  isHostText,
  isInstanceName,
  portOf,
  productName,
} from '#shared/kaynak/ortam/server-names.ts';

/**
 * These are the first byte of a message and tell its kind.
 */
export const SQL_BROWSER_PROTOCOL = {
  broadcastRequest: 0x02,
  instanceRequest: 0x04,
  response: 0x05,
} as const;
/**
 * One byte for the kind and two for the length of the text that follows.
 */
export const RESPONSE_HEADER_BYTES = 3;
export const SQL_BROWSER_RESPONSE_MAX_BYTES = 16_384;

/** None for what is no instance's name; a name has at most 32 bytes. */
export const instanceRequest = (name: string): Buffer | null =>
  isInstanceName(name)
    ? Buffer.of(SQL_BROWSER_PROTOCOL.instanceRequest, ...Buffer.from(name, 'latin1'), 0)
    : null;

/**
 * Reads alternating names and values: "ServerName;ANA;InstanceName;ZRV;tcp;1450" gives host ANA,
 * instance ZRV and port 1450. Any device can answer, so a bad host or instance name drops the
 * record, while a bad version only becomes null.
 */
function serverOf(record: string, address: string): DiscoveredServer[] {
  const pairs = [...record.matchAll(/([^;]*);([^;]*);?/g)];
  const fields = new Map(pairs.map(([, key = '', value = '']) => [key.trim().toLowerCase(), value.trim()]));
  const [host = '', name = '', versionText = '', tcp] = ['servername', 'instancename', 'version', 'tcp'].map(
    (key) => fields.get(key),
  );
  if (!isHostText(host) || !isInstanceName(name)) return [];
  const instance = isDefaultInstance(name) ? null : name;
  const version = /^[\d.]{1,32}$/.test(versionText) ? versionText : null;
  const product = version && productName(version);
  return [{ host, instance, version, product, port: portOf(tcp), address, hint: instanceHint(name) }];
}

/**
 * The size is tested first, because reading the length from a shorter datagram would throw.
 */
export function parseSvrResp(datagram: Buffer, address: string): DiscoveredServer[] {
  if (datagram.length < RESPONSE_HEADER_BYTES || datagram[0] !== SQL_BROWSER_PROTOCOL.response) return [];
  // Little-endian. Bytes beyond the stated length are ignored, and a length larger than the
  // datagram just reads to its end.
  const length = datagram.readUInt16LE(1);
  if (length > SQL_BROWSER_RESPONSE_MAX_BYTES) return [];
  return datagram
    .toString('latin1', RESPONSE_HEADER_BYTES, RESPONSE_HEADER_BYTES + length)
    .split(';;')
    .flatMap((record) => serverOf(record, address));
}
