/*
 * Reads the catalogue of support programmes: the programmes themselves, their versions and calls,
 * what belongs to a version or a call, and the rules on how programmes go together. The lists
 * build their conditions with one helper, from a status filter and, where the table has a parent,
 * the parent's id. Nothing is filtered by status unless the caller asks, so whoever wants only
 * what is in use must name 'aktif'. Lists of child rows sort by the parent first, which keeps the
 * rows of each parent together.
 */
import { and, asc, desc, eq } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../../connection.ts';
import {
  destekCallDeadlines,
  destekCalls,
  destekCompatRules,
  destekProgramCriteria,
  destekProgramDocs,
  destekPrograms,
  destekProgramTerms,
  destekProgramTiers,
  destekProgramVersions,
  destekTierRules,
} from '../../../schema/index.ts';
import { ofKinds, same } from '../../conditions.ts';

/**
 * These types follow the schema's columns, so a change there reaches the callers through the
 * compiler.
 */
export type DestekProgramRow = typeof destekPrograms.$inferSelect;
export type DestekProgramVersionRow = typeof destekProgramVersions.$inferSelect;
export type DestekCallRow = typeof destekCalls.$inferSelect;
export type DestekCompatRuleRow = typeof destekCompatRules.$inferSelect;
export type DestekTierRuleRow = typeof destekTierRules.$inferSelect;
export type DestekProgramTierRow = typeof destekProgramTiers.$inferSelect;
export type DestekProgramDocRow = typeof destekProgramDocs.$inferSelect;
export type DestekProgramCriterionRow = typeof destekProgramCriteria.$inferSelect;
export type DestekProgramTermRow = typeof destekProgramTerms.$inferSelect;
export type DestekCallDeadlineRow = typeof destekCallDeadlines.$inferSelect;

interface ByStatus {
  /** Without any named, rows of every status. */
  statuses?: readonly ('aktif' | 'arsiv')[];
}
/**
 * For rows that hang directly on a programme: its versions and its calls.
 */
interface OfProgram extends ByStatus {
  programId?: string;
}
/**
 * For rows that hang on one version of a programme, not on the programme: tier rules, tiers,
 * documents, criteria and terms. To get those of a programme, its versions have to be found first.
 */
interface OfVersion extends ByStatus {
  versionId?: string;
}
interface OfCall extends ByStatus {
  callId?: string;
}

/**
 * Takes columns instead of a table, so one function serves tables with different parents. Both
 * columns must belong to the table being selected from, which the types don't check. Without a
 * parent column the first part is undefined and and() drops it, leaving the status alone.
 */
const matching = (status: SQLiteColumn, { statuses }: ByStatus, parent?: SQLiteColumn, parentId?: string) =>
  and(parent && same(parent, parentId), ofKinds(status, statuses));

export const listDestekPrograms = (db: Db, filter: ByStatus = {}): DestekProgramRow[] =>
  db
    .select()
    .from(destekPrograms)
    .where(matching(destekPrograms.status, filter))
    .orderBy(asc(destekPrograms.code))
    .all();

/**
 * Doesn't look at the status, so an archived programme is found by its code too.
 */
export const findDestekProgramByCode = (db: Db, code: string): DestekProgramRow | undefined =>
  db.select().from(destekPrograms).where(eq(destekPrograms.code, code)).get();

/** The newest first; those without a date last. */
export const listDestekProgramVersions = (db: Db, filter: OfProgram = {}): DestekProgramVersionRow[] =>
  db
    .select()
    .from(destekProgramVersions)
    .where(matching(destekProgramVersions.status, filter, destekProgramVersions.programId, filter.programId))
    .orderBy(
      asc(destekProgramVersions.programId),
      desc(destekProgramVersions.effectiveFrom),
      desc(destekProgramVersions.createdAt),
      desc(destekProgramVersions.id),
    )
    .all();

/**
 * Within a programme the calls go by callNo, and the id settles equal ones.
 */
export const listDestekCalls = (db: Db, filter: OfProgram = {}): DestekCallRow[] =>
  db
    .select()
    .from(destekCalls)
    .where(matching(destekCalls.status, filter, destekCalls.programId, filter.programId))
    .orderBy(asc(destekCalls.programId), asc(destekCalls.callNo), asc(destekCalls.id))
    .all();

/**
 * A rule names its two programmes by code, not by id, and has no single parent to filter by.
 * Whoever looks for one programme's rules has to compare both codes.
 */
export const listDestekCompatRules = (db: Db, filter: ByStatus = {}): DestekCompatRuleRow[] =>
  db
    .select()
    .from(destekCompatRules)
    .where(matching(destekCompatRules.status, filter))
    .orderBy(
      asc(destekCompatRules.programACode),
      asc(destekCompatRules.programBCode),
      asc(destekCompatRules.id),
    )
    .all();

/**
 * findTierRuleByVersion takes the first row of this list, so the sort by id decides which one it
 * gets if a version has several active rules: the lowest id.
 */
export const listDestekTierRules = (db: Db, filter: OfVersion = {}): DestekTierRuleRow[] =>
  db
    .select()
    .from(destekTierRules)
    .where(matching(destekTierRules.status, filter, destekTierRules.versionId, filter.versionId))
    .orderBy(asc(destekTierRules.versionId), asc(destekTierRules.id))
    .all();

/** The rule in use; an archived one counts nowhere. */
export const findTierRuleByVersion = (db: Db, versionId: string): DestekTierRuleRow | undefined =>
  listDestekTierRules(db, { versionId, statuses: ['aktif'] })[0];

/**
 * The tiers of a version come in ascending tierNo, whatever order they were entered in: 3, 1, 2 is
 * returned as 1, 2, 3.
 */
export const listDestekProgramTiers = (db: Db, filter: OfVersion = {}): DestekProgramTierRow[] =>
  db
    .select()
    .from(destekProgramTiers)
    .where(matching(destekProgramTiers.status, filter, destekProgramTiers.versionId, filter.versionId))
    .orderBy(asc(destekProgramTiers.versionId), asc(destekProgramTiers.tierNo), asc(destekProgramTiers.id))
    .all();

/**
 * Phases are ordered as their stored values compare, which needn't be the order in which a project
 * passes through them.
 */
export const listDestekProgramDocs = (db: Db, filter: OfVersion = {}): DestekProgramDocRow[] =>
  db
    .select()
    .from(destekProgramDocs)
    .where(matching(destekProgramDocs.status, filter, destekProgramDocs.versionId, filter.versionId))
    .orderBy(
      asc(destekProgramDocs.versionId),
      asc(destekProgramDocs.phase),
      asc(destekProgramDocs.code),
      asc(destekProgramDocs.id),
    )
    .all();

/**
 * Criteria of one kind stand together, sorted by label within it.
 */
export const listDestekProgramCriteria = (db: Db, filter: OfVersion = {}): DestekProgramCriterionRow[] =>
  db
    .select()
    .from(destekProgramCriteria)
    .where(matching(destekProgramCriteria.status, filter, destekProgramCriteria.versionId, filter.versionId))
    .orderBy(
      asc(destekProgramCriteria.versionId),
      asc(destekProgramCriteria.kind),
      asc(destekProgramCriteria.label),
      asc(destekProgramCriteria.id),
    )
    .all();

/**
 * Terms on the same element of a version are neighbours, with the id deciding between them.
 */
export const listDestekProgramTerms = (db: Db, filter: OfVersion = {}): DestekProgramTermRow[] =>
  db
    .select()
    .from(destekProgramTerms)
    .where(matching(destekProgramTerms.status, filter, destekProgramTerms.versionId, filter.versionId))
    .orderBy(asc(destekProgramTerms.versionId), asc(destekProgramTerms.element), asc(destekProgramTerms.id))
    .all();

/**
 * The earliest deadline of each call comes first. SQLite sorts NULL before other values in
 * ascending order, so a row without a day would lead its call.
 */
export const listDestekCallDeadlines = (db: Db, filter: OfCall = {}): DestekCallDeadlineRow[] =>
  db
    .select()
    .from(destekCallDeadlines)
    .where(matching(destekCallDeadlines.status, filter, destekCallDeadlines.callId, filter.callId))
    .orderBy(asc(destekCallDeadlines.callId), asc(destekCallDeadlines.dueOn), asc(destekCallDeadlines.id))
    .all();
