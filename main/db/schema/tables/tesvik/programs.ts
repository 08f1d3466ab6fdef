import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { CallStatus, CompatRelation, ProgramStatus } from '#shared/tesvik/destek/catalogue.ts';
import type { VerificationState } from '#shared/tesvik/destek/support-records.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** Whether somebody has compared the row with its source. */
export const verificationColumn = () => text().$type<VerificationState>().notNull().default('dogrulanmali');

/** The catalogue of public support programmes, the same for every company. */
export const destekPrograms = table(
  'destek_programs',
  {
    id: idColumn(),
    /** By it the compatibility rules name the programme. */
    code: text().notNull(),
    name: text().notNull(),
    institution: text().notNull(),
    programStatus: text().$type<ProgramStatus>().notNull(),
    description: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('destek_programs_code_uq').on(t.code)],
);

/** The programme to which a record belongs. */
const programColumn = () =>
  text()
    .notNull()
    .references(() => destekPrograms.id);

/** What a programme gives by the document on which it rests. What the document leaves open stays empty. */
export const destekProgramVersions = table(
  'destek_program_versions',
  {
    id: idColumn(),
    programId: programColumn(),
    versionLabel: text().notNull(),
    institution: text(),
    lawRef: text(),
    articleRef: text(),
    decisionRef: text(),
    communiqueRef: text(),
    callNo: text(),
    officialUrl: text(),
    documentVersion: text(),
    documentHash: text(),
    publishedOn: text(),
    effectiveFrom: text(),
    effectiveTo: text(),
    periodText: text(),
    // Free labels with commas between them.
    beneficiaryTypes: text(),
    sectorTypes: text(),
    regionTypes: text(),
    projectTypes: text(),
    expenseTypes: text(),
    staffTypes: text(),
    /** A fraction with six places. */
    rateText: text(),
    thresholdMinor: minorColumn(),
    capMinor: minorColumn(),
    durationMonths: integer(),
    roundingRule: text(),
    /** What holds for those who applied under an earlier version. */
    transitionRule: text(),
    checkedOn: text(),
    checkedBy: text(),
    verification: verificationColumn(),
    ...recordColumns(),
  },
  (t) => [
    index('destek_program_versions_program_idx').on(t.programId, t.effectiveFrom),
    uniqueIndex('destek_program_versions_label_uq')
      .on(t.programId, t.versionLabel)
      .where(eq(t.status, 'aktif')),
  ],
);

/** Calls for applications. */
export const destekCalls = table('destek_calls', {
  id: idColumn(),
  programId: programColumn(),
  versionId: text().references(() => destekProgramVersions.id),
  callNo: text(),
  title: text().notNull(),
  callStatus: text().$type<CallStatus>().notNull(),
  opensOn: text(),
  closesOn: text(),
  resultExpectedOn: text(),
  officialUrl: text(),
  ...recordColumns(),
});

/** Whether two programmes go together. The codes stand in sorted order, so a pair has one rule. */
export const destekCompatRules = table(
  'destek_compat_rules',
  {
    id: idColumn(),
    programACode: text().notNull(),
    programBCode: text().notNull(),
    relation: text().$type<CompatRelation>().notNull().default('dogrulanmali'),
    sourceRef: text(),
    documentVersion: text(),
    checkedOn: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('destek_compat_rules_pair_uq')
      .on(t.programACode, t.programBCode)
      .where(eq(t.status, 'aktif')),
  ],
);

/** The programme, version and call under which a record was applied for. */
export const catalogueColumns = () => ({
  programId: text().references(() => destekPrograms.id),
  versionId: text().references(() => destekProgramVersions.id),
  callId: text().references(() => destekCalls.id),
});
