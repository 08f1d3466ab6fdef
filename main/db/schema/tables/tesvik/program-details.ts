// What a programme version says in detail: rates by the number of projects, papers, criteria, terms, deadlines.
import { integer, text } from 'drizzle-orm/sqlite-core';
import type {
  CriterionKind,
  DeadlineKind,
  DocPhase,
  DocRequirement,
} from '#shared/tesvik/destek/catalogue.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { destekCalls, destekProgramVersions, verificationColumn } from './programs.ts';

/**
 * Five of the tables below hang on one programme version through this column, while call deadlines
 * hang on a call. Because a version is required, rates, papers and criteria are stored per version
 * and not per programme, so a new version needs rows of its own. It is a function so that each
 * table gets a fresh column builder. Rates, dates and multipliers are kept as text, which leaves
 * parsing and checking them to the reader.
 */
const versionColumn = () =>
  text()
    .notNull()
    .references(() => destekProgramVersions.id);

/** Which of a company's earlier projects count when its tier is chosen. */
export const destekTierRules = table('destek_tier_rules', {
  id: idColumn(),
  versionId: versionColumn(),
  appliesFrom: text(),
  countFromDate: text(),
  // Programme codes with commas between them.
  excludedProgramCodes: text(),
  supplierOnlyProgramCodes: text(),
  sourceRef: text(),
  documentVersion: text(),
  accessedOn: text(),
  verification: verificationColumn(),
  ...recordColumns(),
});

/**
 * A tier runs from `fromCount` to `toCount`, and a null `toCount` must be read as no upper end,
 * not as zero. No index declared here stops two tiers of a version from overlapping, so the writer
 * keeps the ranges apart.
 */
export const destekProgramTiers = table('destek_program_tiers', {
  id: idColumn(),
  versionId: versionColumn(),
  tierNo: integer().notNull(),
  fromCount: integer().notNull(),
  /** Open-ended without it. */
  toCount: integer(),
  rateText: text().notNull(),
  capMinor: minorColumn(),
  ...recordColumns(),
});

/**
 * A paper saved without a requirement counts as 'zorunlu', so a softer one has to be set
 * explicitly. `conditionText` may be empty whatever the requirement is.
 */
export const destekProgramDocs = table('destek_program_docs', {
  id: idColumn(),
  versionId: versionColumn(),
  phase: text().$type<DocPhase>().notNull(),
  code: text().notNull(),
  label: text().notNull(),
  requirement: text().$type<DocRequirement>().notNull().default('zorunlu'),
  conditionText: text(),
  templateVersion: text(),
  officialUrl: text(),
  sourceRef: text(),
  accessedOn: text(),
  ...recordColumns(),
});

/**
 * With `exceptionFact` empty, no fact lifts the criterion. A row inserted without a verification
 * state starts as 'dogrulanmali'.
 */
export const destekProgramCriteria = table('destek_program_criteria', {
  id: idColumn(),
  versionId: versionColumn(),
  /** Chooses the criterion's evaluator. */
  code: text().notNull(),
  kind: text().$type<CriterionKind>().notNull(),
  label: text().notNull(),
  paramText: text(),
  /** The fact that frees an applicant from the criterion when it is true. */
  exceptionFact: text(),
  exceptionText: text(),
  sourceRef: text(),
  verification: verificationColumn(),
  ...recordColumns(),
});

/**
 * Only the element and the support kind are required; rate, multiplier, term and duration may each
 * be null, which means not stated and not zero. `capCurrency` can be empty too, so check it before
 * using the cap.
 */
export const destekProgramTerms = table('destek_program_terms', {
  id: idColumn(),
  versionId: versionColumn(),
  element: text().notNull(),
  supportKind: text().notNull(),
  rateText: text(),
  multiplierText: text(),
  capMinor: minorColumn(),
  capCurrency: text(),
  lowerLimitMinor: minorColumn(),
  termMonths: integer(),
  durationMonths: integer(),
  scoreText: text(),
  noteText: text(),
  sourceRef: text(),
  verification: verificationColumn(),
  ...recordColumns(),
});

/**
 * The programme is reached through the call's `programId`. The call's own `versionId` may be null,
 * so a join from here to the version can lose rows.
 */
export const destekCallDeadlines = table('destek_call_deadlines', {
  id: idColumn(),
  callId: text()
    .notNull()
    .references(() => destekCalls.id),
  kind: text().$type<DeadlineKind>().notNull(),
  dueOn: text().notNull(),
  label: text(),
  sourceRef: text(),
  ...recordColumns(),
});
