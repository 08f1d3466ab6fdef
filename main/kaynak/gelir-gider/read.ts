import { gelirGiderPlanla } from '#shared/kaynak/gelir-gider/plan.ts';
import { stepsOf } from '#shared/kaynak/gelir-gider/queries.ts';
import { type GelirGiderOkumasi, readingOf } from '#shared/kaynak/gelir-gider/reading.ts';
import { kopyaKatalogu } from '../sql/discovery.ts';
import { type ReadContext, runRead, sqlError } from '../sql/read.ts';
import type { SqlConnectionSpec } from '../sql/target.ts';

/** One of the reading's two tasks, each of which fills half of the progress bar. */
const half = (read: ReadContext, from: number): ReadContext => ({
  ...read,
  onProgress(step, progress) {
    if (progress !== 1 || from > 0) read.onProgress?.(step, progress === null ? null : from + progress / 2);
  },
});

/** Finds the book's tables in a restored copy and has the server add them up. */
export async function gelirGiderOku(
  read: ReadContext,
  copy: SqlConnectionSpec,
  now: string,
): Promise<GelirGiderOkumasi> {
  const { katalog } = await kopyaKatalogu(half(read, 0), copy, now);
  const plan = gelirGiderPlanla(katalog);
  try {
    const steps = stepsOf(plan);
    return readingOf(plan, steps.length ? (await runRead(half(read, 0.5), copy, steps)).results : {});
  } catch (error) {
    // A name from the copy is refused while the statements are built.
    throw sqlError(error);
  }
}
