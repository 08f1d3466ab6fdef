import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { sourceProfiles } from '../../schema/index.ts';

export type SourceProfileRow = typeof sourceProfiles.$inferSelect;

export const getSourceProfile = (db: Db, id: string): SourceProfileRow | undefined =>
  findById({ db }, sourceProfiles, id);
