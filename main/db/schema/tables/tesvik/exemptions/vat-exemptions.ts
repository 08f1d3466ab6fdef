import { index, text } from 'drizzle-orm/sqlite-core';
import type { ResultStatus, Verdict } from '#shared/tesvik/istisna/kdv/result.ts';
import type { KdvWizard, MachineEventKind, MachineKind } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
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
    wizard: text().$type<KdvWizard>().notNull(),
    title: text().notNull(),
    /** The day whose legal parameters hold. */
    calcDate: text().notNull(),
    periodKey: text(),
    inputJson: text().notNull(),
    snapshotJson: text().notNull(),
    basisJson: basisColumn(),
    verdict: text().$type<Verdict>().notNull(),
    resultStatus: text().$type<ResultStatus>().notNull(),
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

/** Machines bought under a run: a sale within the holding years lets the tax office claim their VAT. */
export const istisnaKdvMachines = table('istisna_kdv_machines', {
  id: idColumn(),
  companyId: companyColumn(),
  runId: text()
    .notNull()
    .references(() => istisnaKdvRuns.id),
  description: text().notNull(),
  kind: text().$type<MachineKind>().notNull(),
  amountMinor: minorColumn(),
  /** The day of delivery. */
  purchaseDate: text().notNull(),
  invoiceNo: text(),
  /** On the certificate's list; none when nobody looked. */
  inList: flagColumn(),
  // What became of it.
  eventKind: text().$type<MachineEventKind>(),
  eventDate: text(),
  eventNote: text(),
  ...recordColumns(),
});
