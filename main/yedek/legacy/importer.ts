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
  /** Chosen by the user, by the same ids. */
  chosenBanks: Readonly<Record<string, string>>;
  /** Sign-in names by the users' ids in the former program. */
  logins: ReadonlyMap<string, string>;
  /** The last version that the former program's history tells of a record; its count goes on from there. */
  lastVersionOf(legacyId: string): number;
  /** Notes where the records of a company or a bank went. */
  maps(label: string, from: string, to: string): void;
  /** Notes that a record of an earlier import stays in another company than the one that is chosen now. */
  staysIn(companyId: string): void;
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
