import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { TkdApplicantRole, TkdStage } from '#shared/tesvik/tubitak/codes.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { catalogueColumns, destekProgramVersions } from './programs.ts';
import { destekProjects, destekSupports } from './projects.ts';

/** The TÜBİTAK file of a support project. Rates are fractions as text. */
export const tkdFiles = table(
  'tkd_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: text()
      .notNull()
      .references(() => destekProjects.id),
    ...catalogueColumns(),
    stage: text().$type<TkdStage>().notNull().default('basvuru'),
    applicantRole: text().$type<TkdApplicantRole>().notNull().default('basvuran'),
    // Four separate facts: none stands in for another.
    preRegisteredOn: text(),
    entityPreApprovalOn: text(),
    submittedOn: text(),
    signedDocsOn: text(),
    submissionRef: text(),
    contractNo: text(),
    contractDate: text(),
    decisionRef: text(),
    decisionDate: text(),
    // The decision letter goes before every other rate and cap.
    decisionRateText: text(),
    decisionCapMinor: minorColumn(),
    // As they stood when the contract was made, whatever becomes of the catalogue.
    frozenRateText: text(),
    frozenCapMinor: minorColumn(),
    frozenVersionId: text().references(() => destekProgramVersions.id),
    frozenOn: text(),
    frozenOrigin: text().$type<'karar' | 'katalog_kademe'>(),
    /** Which of the company's counted projects it was: the rate falls with their number. */
    frozenOrdinal: integer(),
    closedOn: text(),
    followUpUntil: text(),
    /** The grant that was recorded from the file. */
    supportId: text().references(() => destekSupports.id),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('tkd_files_project_uq').on(t.projectId).where(eq(t.status, 'aktif')),
    index('tkd_files_company_idx').on(t.companyId, t.status),
  ],
);
