import type { Query, QueryClient } from '@tanstack/react-query';
import type { OperationName } from '#shared/contracts/registry.ts';
import type { VeriTuru } from '#shared/data/data-kinds.ts';
import { operationOf } from './query-cache.ts';
import { ASSESSED_WRITES, type Namespace, type Operations, STALE_READS } from './stale.ts';

const namespaceOf = (name: string) => name.split('.', 1)[0] ?? '';

/** The reads that a write makes stale: those of its own namespace, those listed for it, and the caller's. */
export function gecersizKilinacaklar(name: OperationName, invalidate: readonly Operations[] = []): string[] {
  const own = namespaceOf(name);
  const named = (write: string) => write === name || write === own;
  const listed = Object.entries(STALE_READS).flatMap(([write, reads]) => (named(write) ? reads : []));
  const assessment = ASSESSED_WRITES.some(named) ? ['degerlendirme'] : [];
  return [...new Set([own, ...invalidate, ...listed, ...assessment])];
}

/** Asks anew for the named operations and namespaces. */
export const markStale = (cache: QueryClient, reads: readonly string[]): Promise<void> =>
  cache.invalidateQueries({
    predicate: (query) => {
      const name = operationOf(query);
      return name !== undefined && (reads.includes(name) || reads.includes(namespaceOf(name)));
    },
  });

/**
 * The kinds of data on which a namespace's reads depend. One that isn't listed depends on all of them: an answer
 * fetched once too often does less harm than a stale figure.
 */
const KINDS_READ: Readonly<Partial<Record<Namespace, readonly VeriTuru[]>>> = {
  auth: [],
  bildirim: [],
  companies: [],
  gecici: [],
  guncelleme: [],
  ikifaktor: [],
  isler: [],
  kripto: [],
  kur: [],
  menu: [],
  periods: [],
  settings: [],
  surum: [],
  system: [],
  users: [],
  yedek: [],
};

export function sorguVeriTurunde(name: string, kinds: readonly unknown[]): boolean {
  const read = new Map<string, readonly unknown[]>(Object.entries(KINDS_READ)).get(namespaceOf(name));
  return read ? read.some((kind) => kinds.includes(kind)) : kinds.length > 0;
}

interface DataChange {
  companyId: unknown;
  turler: readonly unknown[];
}

function parseVeriDegisti(payload: unknown): DataChange | null {
  if (typeof payload !== 'object' || payload === null || !('turler' in payload)) return null;
  const { turler } = payload;
  return Array.isArray(turler)
    ? { turler, companyId: 'companyId' in payload ? payload.companyId : null }
    : null;
}

/** A query that names no company may show the changed one's figures too. */
function baskaSirketinSorgusu(input: unknown, companyId: unknown): boolean {
  if (!companyId || typeof input !== 'object' || input === null || !('companyId' in input)) return false;
  return Boolean(input.companyId) && input.companyId !== companyId;
}

/** Makes stale what a change of data concerns, everything when the change can't be read; gives the number. */
export function veriDegistiGecersizKil(cache: QueryClient, payload: unknown): number {
  const change = parseVeriDegisti(payload);
  const concerned = {
    predicate: (query: Query) => {
      const name = operationOf(query);
      if (!name || !change) return name !== undefined;
      return (
        sorguVeriTurunde(name, change.turler) && !baskaSirketinSorgusu(query.queryKey[1], change.companyId)
      );
    },
  };
  const { length } = cache.getQueryCache().findAll(concerned);
  void cache.invalidateQueries(concerned);
  return length;
}
