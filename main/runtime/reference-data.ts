import type { DatabaseHandle } from '../db/connection.ts';
import { addBackgroundWork } from './background-work.ts';

interface Parts {
  database: DatabaseHandle;
  yonetim: { clock(): Date };
  /** false: nothing is filled in. */
  seedReferenceData: boolean;
}

/** Fills in what the program itself brings: now, and after a restore, whose backup may be older than the program. */
export function fillReferenceData(
  { database, yonetim, seedReferenceData }: Parts,
  fill: (now: string, restored: boolean) => unknown,
): void {
  if (!seedReferenceData) return;
  const fillNow = (restored: boolean) => void fill(yonetim.clock().toISOString(), restored);
  fillNow(false);
  addBackgroundWork(database.db, { stop: () => Promise.resolve(), resume: () => fillNow(true) });
}
