import type { Db } from '../../db/connection.ts';
import { dataVersionOf } from '../../db/stores/history.ts';
import { veriSurumuOf } from '../../runtime/data-changed.ts';

/** Changes with any write. */
export const dataStateOf = (db: Db): string => `${dataVersionOf(db)}|${veriSurumuOf(db)}`;

/** The views of each database that were asked for last; any write makes them all stale. */
export class ViewCache<Value> {
  readonly #size: number;
  readonly #caches = new WeakMap<Db, Map<string, { state: string; value: Value }>>();

  constructor(size: number) {
    this.#size = size;
  }

  get(db: Db, key: string): Value | undefined {
    const known = this.#caches.get(db)?.get(key);
    return known?.state === dataStateOf(db) ? this.keep(db, key, known.state, known.value) : undefined;
  }

  /** `state` is the data's from before the value was computed. */
  keep(db: Db, key: string, state: string, value: Value): Value {
    const cache = this.#caches.get(db) ?? new Map();
    this.#caches.set(db, cache);
    // A map keeps the order of insertion: the one used longest ago stands first.
    cache.delete(key);
    cache.set(key, { state, value });
    for (const oldest of [...cache.keys()].slice(0, -this.#size)) cache.delete(oldest);
    return structuredClone(value);
  }
}
