import type { Db } from '../../db/connection.ts';
import { dataVersionOf } from '../../db/stores/history.ts';
import { veriSurumuOf } from '../../runtime/data-changed.ts';

/** The views of each database that were asked for last; any write makes them all stale. */
export function viewCache<Value>(size: number) {
  const caches = new WeakMap<Db, Map<string, { version: string; value: Value }>>();
  return (db: Db, key: string, compute: () => Value): Value => {
    const version = `${dataVersionOf(db)}|${veriSurumuOf(db)}`;
    const cache = caches.get(db) ?? new Map();
    caches.set(db, cache);
    const known = cache.get(key);
    const value: Value = known?.version === version ? known.value : compute();
    // A map keeps the order of insertion: the one used longest ago stands first.
    cache.delete(key);
    cache.set(key, { version, value });
    for (const oldest of [...cache.keys()].slice(0, -size)) cache.delete(oldest);
    return structuredClone(value);
  };
}
