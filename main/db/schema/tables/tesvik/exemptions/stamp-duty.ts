import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { Answer } from '#shared/tesvik/istisna/catalogue.ts';
import type { DamgaVerdict } from '#shared/tesvik/istisna/damga/result.ts';
import type { ResultStatus } from '#shared/tesvik/istisna/kdv/result.ts';
import type { DamgaDocKind, DamgaExemptionBasis } from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';

/** Papers whose stamp duty an exemption may waive, each with the evaluation that it was saved with. */
export const istisnaDamgaItems = table(
  'istisna_damga_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    docKind: text().$type<DamgaDocKind>().notNull(),
    title: text().notNull(),
    docDate: text().notNull(),
    partyName: text(),
    /** The other party is resident in Türkiye. */
    partyDomestic: flagColumn(),
    currency: text().notNull(),
    amountMinor: minorColumn(),
    copies: integer().notNull(),
    basis: text().$type<DamgaExemptionBasis>().notNull(),
    /** Whether the proof of the exemption is at hand, and where it is kept. */
    evidenceState: text().$type<Answer>().notNull(),
    evidenceRef: text(),
    feeMinor: minorColumn(),
    feeNote: text(),
    basisVerdict: text().$type<DamgaVerdict>().notNull(),
    resultStatus: text().$type<ResultStatus>().notNull(),
    inputJson: text().notNull(),
    snapshotJson: text().notNull(),
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [index('istisna_damga_items_company_idx').on(t.companyId, t.status, t.docDate)],
);
