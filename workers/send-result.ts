import type { MessagePort } from 'node:worker_threads';

export interface ListPiece {
  /** Position among the long lists. */
  list: number;
  items: unknown[];
}

/** A longer list goes in pieces. */
const LONG_LIST = 500;
/** Reading so many items takes the main thread a few milliseconds, also when each holds lists of its own. */
const ITEMS_AT_ONCE = 100;
/** From this size on, byte arrays are handed over instead of being copied. */
const MANY_BYTES = 1_000_000;

export interface SentResult {
  result: unknown;
  /** The lists within the result whose items come as pieces. */
  longLists: unknown[][];
}

/**
 * Makes a result ready for the main process, which would stand still while it reads a large one at once: the items of
 * long lists go ahead through the port, in pieces. `buffers` are to be transferred.
 */
export function packResult(value: unknown, port: MessagePort): SentResult & { buffers: ArrayBuffer[] } {
  const longLists: unknown[][] = [];
  const buffers: ArrayBuffer[] = [];

  function pack(part: unknown): unknown {
    if (Array.isArray(part)) return part.length > LONG_LIST ? sendItems(part) : part.map(pack);
    if (part instanceof Uint8Array) return part.length > MANY_BYTES ? handOver(part) : part;
    if (typeof part !== 'object' || part === null || Object.getPrototypeOf(part) !== Object.prototype)
      return part;
    return Object.fromEntries(Object.entries(part).map(([name, field]) => [name, pack(field)]));
  }

  function sendItems(items: unknown[]): unknown[] {
    const rest: unknown[] = [];
    const list = longLists.push(rest) - 1;
    for (let from = 0; from < items.length; from += ITEMS_AT_ONCE)
      port.postMessage({ list, items: items.slice(from, from + ITEMS_AT_ONCE) } satisfies ListPiece);
    return rest;
  }

  /** A copy, since the memory of some libraries can't be given away. */
  function handOver(bytes: Uint8Array): Uint8Array {
    const copy = new Uint8Array(bytes);
    buffers.push(copy.buffer);
    return copy;
  }

  return { result: pack(value), longLists, buffers };
}
