import { setImmediate } from 'node:timers/promises';

const FRAME_MS = 16;

/** Reports are written on the main thread: a long one lets the window's requests through after every frame's worth of work. */
export async function eachWithBreaks<Item>(
  items: Iterable<Item>,
  work: (item: Item, index: number) => void,
): Promise<void> {
  let since = performance.now();
  let index = 0;
  for (const item of items) {
    work(item, index++);
    if (performance.now() - since < FRAME_MS) continue;
    await setImmediate();
    since = performance.now();
  }
}
