import type { LegacySnapshot } from '#workers/backup/legacy.ts';
import type { RepoContext } from '../../db/history/save.ts';

export type LegacyRow = LegacySnapshot['tables'][string][number];

/** What became of one row. */
export type LegacyOutcome = 'created' | 'updated' | 'existing';

export interface LegacyRun {
  repo: RepoContext;
  reason: string;
  /** Records of an earlier import are brought up to date. */
  updates: boolean;
  /** The program's banks by their ids in the former program, once those are taken over. */
  bankIds: Map<string, string>;
  isMapped(name: string): boolean;
  /** The company to which the former program's company of that name goes; raises an error for one left out. */
  companyIdOf(name: string): string;
}

/** Takes over one kind of record; a row that can't be taken is refused with a `ZvError`. */
export interface LegacyImporter {
  table: string;
  /** The rows' own kind, in a table that holds several. */
  kind?: string;
  label: string;
  importRow(row: LegacyRow, run: LegacyRun): LegacyOutcome;
}
