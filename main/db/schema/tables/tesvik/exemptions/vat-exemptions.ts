import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { incentiveCertificates } from '../incentives.ts';
import { projectColumn } from '../projects.ts';

/** Saved results of the VAT exemption wizards. Only their status ever changes. */
export const istisnaKdvRuns = table(
  'istisna_kdv_runs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    certificateId: text().references(() => incentiveCertificates.id),
    wizard: text().$type<'gecici20' | 'm13' | 'd13' | 'hizmet_ihracati' | 'ithalat'>().notNull(),
    title: text().notNull(),
    /** The day whose legal parameters hold. */
    calcDate: text().notNull(),
    periodKey: text(),
    inputJson: text().notNull(),
    snapshotJson: text().notNull(),
    verdict: text().$type<'kapsam_ici' | 'kismen' | 'kapsam_disi' | 'dogrulanmali'>().notNull(),
    resultStatus: text().$type<'kesin' | 'kismi' | 'eksik'>().notNull(),
    exemptBaseMinor: minorColumn(),
    taxableBaseMinor: minorColumn(),
    calculatedVatMinor: minorColumn(),
    /** Paid on what the exempt transaction needed. */
    loadedVatMinor: minorColumn(),
    deductibleVatMinor: minorColumn(),
    carryForwardMinor: minorColumn(),
    refundEvalMinor: minorColumn(),
    /** The line of the return, as the user read it in the source beside it. */
    filingLineCode: text(),
    filingLineSource: text(),
    catalogVersion: text().notNull(),
    /** A VAT refund analysis, by its name. */
    iadeRef: text(),
    ...recordColumns(),
  },
  (t) => [
    index('istisna_kdv_company_idx').on(t.companyId, t.wizard, t.status),
    index('istisna_kdv_project_idx').on(t.projectId),
  ],
);
