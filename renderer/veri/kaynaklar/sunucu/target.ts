import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';

/** Where an accounting program's SQL Server is. */
export interface Target {
  mode: 'yerel' | 'uzak';
  host: string;
  /** null: the default instance. */
  instance: string | null;
  /** null: SQL Server Browser tells it. */
  port: number | null;
  allowExternal: boolean;
  label: string;
}

/** By source id: what the user calls the firm, and the year that the source holds. */
export type SelectionMeta = Record<string, { firm: string; year: number | null }>;

/** Stands in a choice where a company's id would. */
export const NEW_COMPANY = '__yeni__';

type Address = Pick<Target, 'host' | 'instance' | 'port'>;

const isLocal = (host: string) => ['localhost', '.', '(local)', '127.0.0.1'].includes(host.toLowerCase());
const withInstance = (host: string, instance: string | null) => (instance ? `${host}\\${instance}` : host);

export function targetOfSource({
  host,
  instance,
  port,
  allowExternal,
}: Pick<DataSource, keyof Address | 'allowExternal'>): Target {
  const local = isLocal(host);
  const label = withInstance(local ? '.' : host, instance);
  return { mode: local ? 'yerel' : 'uzak', host, instance, port, allowExternal, label };
}

export const localTarget = (instance: string | null): Target =>
  targetOfSource({ host: 'localhost', instance, port: null, allowExternal: false });

export interface RemoteFields {
  host: string;
  instance: string;
  port: string;
  allowExternal: boolean;
}

export function remoteTargetOf(typed: RemoteFields): Target | null {
  const host = typed.host.trim();
  if (!host) return null;
  const instance = typed.instance.trim() || null;
  const port = typed.port.trim() ? Number(typed.port) : null;
  const label = withInstance(host, instance) + (port === null ? '' : `,${port}`);
  return { mode: 'uzak', host, instance, port, allowExternal: typed.allowExternal, label };
}
