/*
 * Holds rights such as patents with the incomes they bring and the tasks they call for. An asset
 * has to be stored first, because each income and each task must carry the id of one. What nobody
 * has settled yet starts from a default such as 'belirsiz', while dates and notes that are not
 * known stay null. The indexes follow the reading: assets by company and status, incomes and tasks
 * by asset and day.
 */
import { index, text } from 'drizzle-orm/sqlite-core';
import type { ArgeSide } from '#shared/tesvik/arge/records.ts';
import type {
  IpHolder,
  IpIncomeKind,
  IpStage,
  IpSupport,
  IpTaskKind,
  IpType,
  TriState,
} from '#shared/tesvik/girisim/ip-values.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';

/** Patents, utility models and other rights whose income may be exempt. */
export const girisIpAssets = table(
  'giris_ip_assets',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    title: text().notNull(),
    ipType: text().$type<IpType>().notNull(),
    stage: text().$type<IpStage>().notNull().default('hazirlaniyor'),
    holder: text().$type<IpHolder>().notNull().default('belirsiz'),
    officeRef: text(),
    applicationOn: text(),
    registeredOn: text(),
    protectionEndsOn: text(),
    argeInTurkey: text().$type<TriState>().notNull().default('belirsiz'),
    supportState: text().$type<IpSupport>().notNull().default('bilinmiyor'),
    /** Whether a technopark exemption covers the same income. */
    tgbOverlap: text().$type<TriState>().notNull().default('belirsiz'),
    /** From the technology transfer office. */
    ttoNote: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_ip_assets_company_idx').on(t.companyId, t.status)],
);

/**
 * A function, so that each table gets a column builder of its own. The arrow inside references
 * puts off the lookup of the asset's id until the schema is resolved.
 */
const assetColumn = () =>
  text()
    .notNull()
    .references(() => girisIpAssets.id);

/**
 * The full amount is required, but attributedMinor may stay null: null says that no share has been
 * recorded, whereas 0 would say that none of the income is owed to the invention.
 */
export const girisIpIncomes = table(
  'giris_ip_incomes',
  {
    id: idColumn(),
    companyId: companyColumn(),
    assetId: assetColumn(),
    incomeOn: text().notNull(),
    kind: text().$type<IpIncomeKind>().notNull(),
    counterpartySide: text().$type<ArgeSide>().notNull().default('belirsiz'),
    counterpartyName: text(),
    amountMinor: minorColumn().notNull(),
    /** The part that is owed to the invention. */
    attributedMinor: minorColumn(),
    attributionBasis: text(),
    documentRef: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_ip_incomes_asset_idx').on(t.assetId, t.incomeOn)],
);

/**
 * A task needs no due day or fee when it is entered. It starts with done as false, and doneOn is a
 * separate column that stays null unless it is written too.
 */
export const girisIpTasks = table(
  'giris_ip_tasks',
  {
    id: idColumn(),
    companyId: companyColumn(),
    assetId: assetColumn(),
    kind: text().$type<IpTaskKind>().notNull(),
    title: text().notNull(),
    dueOn: text(),
    done: flagColumn().notNull().default(false),
    doneOn: text(),
    feeMinor: minorColumn(),
    reference: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_ip_tasks_asset_idx').on(t.assetId, t.dueOn)],
);
