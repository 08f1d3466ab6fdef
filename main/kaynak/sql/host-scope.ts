// A company's books and the password to them go beyond its own network only when the user has said so.
import { isIPv4, isIPv6 } from 'node:net';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { withComma } from '#shared/kaynak/ortam/server-names.ts';

type HostScope = DataSource['addressScope'];

const THIS_COMPUTER = ['.', 'localhost', '(local)', '(localdb)'];
/** A number alone is an address on the internet: 134744072 is 8.8.8.8. */
const PRIVATE_NAME = /^(?!(?:\d+|0x[0-9a-f]*)$)[a-z0-9][a-z0-9_-]{0,62}$|\.(?:local|lan|localdomain)$/;

/** "tcp:[fd12::1]" gives "fd12::1". */
export const bareHost = (host: string): string =>
  host
    .trim()
    .replace(/^tcp:/i, '')
    .replace(/^\[|\]$/g, '');

export function classifySqlHost(text: string): HostScope {
  const host = bareHost(withComma(text).replace(/[\\,].*/s, '')).toLowerCase();
  if (THIS_COMPUTER.includes(host)) return 'yerel';
  if (isIPv4(host)) return ipv4Scope(host);
  if (isIPv6(host)) return ipv6Scope(host);
  return PRIVATE_NAME.test(host) ? 'ozel' : 'dis';
}

function ipv4Scope(address: string): HostScope {
  if (address.startsWith('127.')) return 'yerel';
  return /^(?:10|172\.(?:1[6-9]|2\d|3[01])|192\.168|169\.254)\./.test(address) ? 'ozel' : 'dis';
}

function ipv6Scope(address: string): HostScope {
  if (address === '::1') return 'yerel';
  const mapped = address.replace(/^::ffff:/, '');
  if (isIPv4(mapped)) return ipv4Scope(mapped);
  // Unique local and link-local addresses.
  return /^(?:f[cd][0-9a-f]|fe[89ab])[0-9a-f]:/.test(address) ? 'ozel' : 'dis';
}

export function assertAddressAllowed(host: string, allowExternal: boolean): void {
  if (!allowExternal && classifySqlHost(host) === 'dis')
    throw fieldError(
      'connection.host',
      'Sunucu adresi bu bilgisayarın ve yerel ağın dışında. Adresi kontrol edin; doğruysa kaynakta dış adrese bağlanmaya izin verin.',
    );
}
