// How SQL Servers are named in settings files, in the registry and in answers from the network.

export const DEFAULT_INSTANCE = 'MSSQLSERVER';
export const DEFAULT_SQL_PORT = 1433;
export const SQL_BROWSER_UDP_PORT = 1434;
const HIGHEST_PORT = 65_535;

export const LOCAL_HOST_NAMES = ['.', '(local)', 'localhost', '127.0.0.1', '::1'];
export const isLocalHostName = (host: string): boolean => LOCAL_HOST_NAMES.includes(host.toLowerCase());

/** Windows computer names may hold underscores. */
export const isHostText = (text: string): boolean => /^[A-Za-z0-9._:-]{1,253}$/.test(text);
export const isInstanceName = (text: string): boolean => /^[A-Za-z0-9_$#-]{1,32}$/.test(text);
export const isDefaultInstance = (name: string): boolean => name.toUpperCase() === DEFAULT_INSTANCE;

export const serviceNameOf = (instance: string): string =>
  isDefaultInstance(instance) ? DEFAULT_INSTANCE : `MSSQL$${instance}`;

export function portOf(text = ''): number | null {
  const port = /^\s*\d{1,5}\s*$/.test(text) ? Number(text) : 0;
  return port >= 1 && port <= HIGHEST_PORT ? port : null;
}

export interface ServerText {
  host: string | null;
  instance: string | null;
  port: number | null;
}

/** SQL Server parts the port with a comma; many write it with a colon, as for other servers. */
export const withComma = (host: string): string => host.replace(/^(\s*(?:tcp:)?[^:]+):(\d+)\s*$/i, '$1,$2');

/** Takes "tcp:server\instance,port" apart and drops each part that isn't valid. */
export function splitServerText(text: string): ServerText {
  const [, place = '', name = '', port] =
    /^(?:tcp:)?([^\\,]*)(?:\\([^,]*))?(?:,(.*))?$/is.exec(withComma(text).trim()) ?? [];
  const [host, instance] = [place.trim(), name.trim()];
  return {
    host: isHostText(host) || isLocalHostName(host) ? host : null,
    instance: isInstanceName(instance) ? instance : null,
    port: portOf(port),
  };
}

export function isThisMachine(text: string, machineName: string, addresses: readonly string[]): boolean {
  const [host, machine] = [text.trim().toLowerCase(), machineName.toLowerCase()];
  const [label = ''] = host.split('.');
  return (
    isLocalHostName(host) ||
    host === machine ||
    (label === machine && /\D/.test(label)) ||
    addresses.includes(host)
  );
}

export const meansDefaultInstance = (name: string) => /^(?:\.|\(local\)|localhost)?$/i.test(name);

/** The instance that a text names on this computer; none when it names another computer. */
export function localInstanceName(text: string, machineName: string): string | null {
  const cut = text.indexOf('\\');
  const host = cut < 0 ? '' : text.slice(0, cut).trim().toLowerCase();
  if (host && !isLocalHostName(host) && host !== machineName.toLowerCase()) return null;
  const name = text.slice(cut + 1).trim();
  return meansDefaultInstance(name) ? DEFAULT_INSTANCE : name;
}

const RELEASES: Readonly<Record<string, string>> = {
  8: '2000',
  9: '2005',
  10: '2008',
  11: '2012',
  12: '2014',
  13: '2016',
  14: '2017',
  15: '2019',
  16: '2022',
  17: '2025',
};

export function productName(version: string): string {
  const release = version.startsWith('10.5') ? '2008 R2' : RELEASES[Number.parseInt(version, 10)];
  return release ? `SQL Server ${release}` : 'SQL Server';
}

/** The accounting program whose installer gives instances such a name. */
export function instanceHint(name: string): 'zirve' | 'gms' | null {
  if (/^zrv|zirve/i.test(name)) return 'zirve';
  return /gms|mikrokom/i.test(name) ? 'gms' : null;
}
