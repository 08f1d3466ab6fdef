import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { VerificationState } from '#shared/tesvik/destek/support-records.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** The catalogue of public support programmes, the same for every company. */
export const destekPrograms = table('destek_programs', {
  id: idColumn(),
  code: text().notNull(),
  name: text().notNull(),
  institution: text().notNull(),
  programStatus: text().$type<'yururlukte' | 'yeni_basvuruya_kapali' | 'kaldirildi'>().notNull(),
  description: text(),
  ...recordColumns(),
});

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
    verification: text().$type<VerificationState>().notNull().default('dogrulanmali'),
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
  callStatus: text().notNull(),
  opensOn: text(),
  closesOn: text(),
  resultExpectedOn: text(),
  officialUrl: text(),
  ...recordColumns(),
});

/** The programme, version and call under which a record was applied for. */
export const catalogueColumns = () => ({
  programId: text().references(() => destekPrograms.id),
  versionId: text().references(() => destekProgramVersions.id),
  callId: text().references(() => destekCalls.id),
});
