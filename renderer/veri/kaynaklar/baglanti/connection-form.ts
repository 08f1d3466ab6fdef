import type { SourceConnectionInput } from '#shared/contracts/kaynak/baglanti.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';

export type ConnectionForm = Record<
  'host' | 'instance' | 'port' | 'database' | 'username' | 'password',
  string
> &
  Pick<DataSource, 'auth' | 'encrypt' | 'trustCert' | 'allowExternal'>;

export const connectionFormOf = (source?: DataSource): ConnectionForm => ({
  host: source?.host ?? '',
  instance: source?.instance ?? '',
  port: source?.port?.toString() ?? '',
  database: source?.database ?? '',
  auth: source?.auth ?? 'sql',
  username: source?.username ?? '',
  password: '',
  encrypt: source?.encrypt ?? true,
  trustCert: source?.trustCert ?? false,
  allowExternal: source?.allowExternal ?? false,
});

/** With the Windows identity only a domain user is named; any other signs in as whoever runs the program. */
export const namesLogin = ({ auth, username }: ConnectionForm): boolean =>
  auth === 'sql' || username.includes('\\');

export const connectionInput = (form: ConnectionForm): SourceConnectionInput => ({
  ...form,
  instance: form.instance || null,
  // What is no number goes as a port that is refused in words.
  port: form.port.trim() ? Number(form.port) || 0 : null,
  database: form.database || null,
  username: (namesLogin(form) && form.username) || null,
  password: (namesLogin(form) && form.password) || null,
});
