import type { Db } from '../db/connection.ts';
import { settledWithin } from './settled-within.ts';

/** Work that goes on between calls, such as a download of some hours. */
export interface BackgroundWork {
  /** Resolves when it has ended, with everything stored that it needs to go on later. */
  stop(): Promise<unknown>;
  /** After a restore: the data may be other than before. */
  resume?(): void;
}

const works = new WeakMap<Db, BackgroundWork[]>();
const worksOf = (db: Db): readonly BackgroundWork[] => works.get(db) ?? [];

/** From now on the work stops when its data is closed or replaced. */
export const addBackgroundWork = (db: Db, work: BackgroundWork): void =>
  void works.set(db, [...worksOf(db), work]);

export const stopBackgroundWork = (db: Db, waitMs: number): Promise<boolean> =>
  settledWithin(
    worksOf(db).map((work) => work.stop()),
    waitMs,
  );

export function resumeBackgroundWork(db: Db): void {
  for (const work of worksOf(db)) work.resume?.();
}
