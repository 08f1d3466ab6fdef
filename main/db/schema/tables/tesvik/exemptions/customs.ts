// Imports for research that are free of customs duties. Quantities and rates are decimal text.
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { Answer } from '#shared/tesvik/istisna/catalogue.ts';
import type {
  GumrukApprovalStage,
  GumrukEventKind,
  GumrukFileStatus,
  GumrukPathway,
  GumrukPermit,
} from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';

/**
 * The root of this group: items, declarations, their lines and events all point to a file, so it
 * is inserted first. It has two states: fileStatus tells how far the file has come, while status,
 * from the shared record columns, belongs to the record and is the one in the index. Pathway and
 * fileStatus have no default, so each insert must choose them. The document's fields can be filled
 * in before anyone has checked it, as docVerified starts as false.
 */
export const istisnaGumrukFiles = table(
  'istisna_gumruk_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    code: text().notNull(),
    title: text().notNull(),
    /** The provision under which the imports are exempt. */
    pathway: text().$type<GumrukPathway>().notNull(),
    fileStatus: text().$type<GumrukFileStatus>().notNull(),
    approvalStage: text().$type<GumrukApprovalStage>(),
    approverRole: text(),
    approvalRef: text(),
    approvalDate: text(),
    // The exemption document.
    docTypeCode: text(),
    docNo: text(),
    docDate: text(),
    docValidUntil: text(),
    docVerified: flagColumn().notNull().default(false),
    docVerifiedOn: text(),
    closedAt: text(),
    ...recordColumns(),
  },
  (t) => [index('istisna_gumruk_files_company_idx').on(t.companyId, t.status)],
);

/**
 * Declaration lines and events carry the file as well as their declaration or item, so a file's
 * rows can be read without a join. The foreign keys check each id separately and don't compare
 * them: whoever writes a line must give it the same file as its declaration and its item.
 */
const fileColumn = () =>
  text()
    .notNull()
    .references(() => istisnaGumrukFiles.id);

/** The goods and machines on the exemption document's list. */
export const istisnaGumrukItems = table('istisna_gumruk_items', {
  id: idColumn(),
  companyId: companyColumn(),
  fileId: fileColumn(),
  lineNo: integer().notNull(),
  label: text().notNull(),
  description: text(),
  gtip: text(),
  unit: text(),
  approvedQty: text(),
  approvedValueMinor: minorColumn(),
  currency: text(),
  purpose: text(),
  permitState: text().$type<GumrukPermit>().notNull().default('bilinmiyor'),
  permitNote: text(),
  ...recordColumns(),
});

/**
 * Only the head of a declaration; quantities, values, rates and taxes are on its lines, which need
 * its id and so come after it. An item can arrive in parts: with 60 on a line of one declaration
 * and 25 on a line of another, the item's total of 85 is found through itemId, not here.
 */
export const istisnaGumrukDeclarations = table('istisna_gumruk_declarations', {
  id: idColumn(),
  companyId: companyColumn(),
  fileId: fileColumn(),
  declarationNo: text().notNull(),
  declarationDate: text().notNull(),
  ...recordColumns(),
});

/**
 * Whether a tax was exempt, stored as an answer and not a flag so that unknown differs from no. It
 * can't be null, so unknown has one form. A line inserted without answers gets 'bilinmiyor' for
 * duty, fund, VAT, otv and levy, but 'hayir' for the other taxes, which pass their own default.
 * The amounts beside them stay null until entered.
 */
const exemptColumn = (usual: Answer = 'bilinmiyor') => text().$type<Answer>().notNull().default(usual);

/** The items on an import declaration. Every tax is assessed, exempt and paid on its own. */
export const istisnaGumrukDeclLines = table(
  'istisna_gumruk_decl_lines',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    declarationId: text()
      .notNull()
      .references(() => istisnaGumrukDeclarations.id),
    itemId: text()
      .notNull()
      .references(() => istisnaGumrukItems.id),
    qty: text().notNull(),
    /** In the document's currency. */
    valueMinor: minorColumn(),
    currency: text(),
    fxRate: text(),
    fxDate: text(),
    dutyAssessedMinor: minorColumn(),
    dutyExempt: exemptColumn(),
    dutyPaidMinor: minorColumn(),
    fundAssessedMinor: minorColumn(),
    fundExempt: exemptColumn(),
    fundPaidMinor: minorColumn(),
    vatAssessedMinor: minorColumn(),
    vatExempt: exemptColumn(),
    vatPaidMinor: minorColumn(),
    otvAssessedMinor: minorColumn(),
    otvExempt: exemptColumn(),
    otvPaidMinor: minorColumn(),
    levyAssessedMinor: minorColumn(),
    levyExempt: exemptColumn(),
    levyPaidMinor: minorColumn(),
    otherAssessedMinor: minorColumn(),
    otherExempt: exemptColumn('hayir'),
    otherPaidMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [
    index('istisna_gumruk_lines_decl_idx').on(t.declarationId),
    index('istisna_gumruk_lines_item_idx').on(t.itemId, t.status),
  ],
);

/** What became of imported goods; a revision holds the new approved quantity. */
export const istisnaGumrukEvents = table('istisna_gumruk_events', {
  id: idColumn(),
  companyId: companyColumn(),
  fileId: fileColumn(),
  itemId: text()
    .notNull()
    .references(() => istisnaGumrukItems.id),
  kind: text().$type<GumrukEventKind>().notNull(),
  eventDate: text().notNull(),
  qty: text(),
  evidenceRef: text(),
  ...recordColumns(),
});
