import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { AccessMode, AccountingProgram } from '#shared/kaynak/programs.ts';
import { createdColumns, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';

/** How to read an accounting program's tables; shared by all companies. */
export const sourceProfiles = table(
  'source_profiles',
  {
    id: idColumn(),
    program: text().$type<AccountingProgram>().notNull(),
    versionHint: text(),
    name: text().notNull(),
    mappingJson: text().notNull(),
    verified: text().$type<'dogrulanmali' | 'dogrulandi'>().notNull().default('dogrulanmali'),
    source: text().$type<'yerlesik' | 'kullanici' | 'paket'>().notNull().default('kullanici'),
    verifiedAt: text(),
    verifiedBy: text(),
    /** The spreadsheet and period on which the verification rests; shown to users. */
    verificationNote: text(),
    ...recordColumns(),
  },
  (t) => [index('source_profiles_program_idx').on(t.program, t.status)],
);

/** Ready means that its login was found to be read-only; refused, that it could write. */
export type DataSourceStatus = 'taslak' | 'hazir' | 'reddedildi' | 'arsiv';

/** Where a company's accounting data comes from: a live database or a restored backup. */
export const dataSources = table(
  'data_sources',
  {
    id: idColumn(),
    companyId: companyColumn(),
    name: text().notNull(),
    program: text().$type<AccountingProgram>().notNull(),
    kind: text().$type<'sql' | 'dosya'>().notNull().default('sql'),
    accessMode: text().$type<AccessMode>().notNull().default('canli'),
    /** Without the instance name. */
    host: text().notNull(),
    instance: text(),
    port: integer(),
    databaseName: text(),
    auth: text().$type<'sql' | 'windows'>().notNull().default('sql'),
    username: text(),
    /** The settings key of the sealed password, which is never stored here. */
    secretRef: text(),
    /** The reader login's password reaches it by itself: who chose its database sees all companies or the server's. */
    readerShared: flagColumn().notNull().default(true),
    encrypt: flagColumn().notNull().default(true),
    trustCert: flagColumn().notNull().default(false),
    /** The user agreed to an address outside this computer and the private networks. */
    allowExternal: flagColumn().notNull().default(false),
    optionsJson: text().notNull().default('{}'),
    profileId: text().references(() => sourceProfiles.id),
    schedule: text().$type<'kapali' | 'saatlik' | 'gunluk'>().notNull().default('kapali'),
    /** The restored copy that it reads now. */
    backupId: text(),
    lastTestAt: text(),
    lastTestResult: text(),
    ...recordColumns<DataSourceStatus>('taslak'),
  },
  (t) => [
    index('data_sources_company_status_idx').on(t.companyId, t.status),
    index('data_sources_schedule_idx').on(t.schedule, t.status),
    index('data_sources_profile_idx').on(t.profileId),
  ],
);

export type SourceSyncStatus = 'basarili' | 'degisiklik_yok' | 'hata';

/** One row for each time that a source was read. */
export const sourceSyncs = table(
  'source_syncs',
  {
    id: idColumn(),
    dataSourceId: text()
      .notNull()
      .references(() => dataSources.id),
    companyId: companyColumn(),
    startedAt: text().notNull(),
    finishedAt: text(),
    status: text().$type<SourceSyncStatus>().notNull(),
    periodId: text().references(() => fiscalPeriods.id),
    periodLabel: text(),
    rowsRead: integer().notNull().default(0),
    durationMs: integer(),
    fingerprintJson: text(),
    diffJson: text(),
    profileVerified: flagColumn().notNull().default(false),
    sourceLabel: text(),
    triggeredBy: text().$type<'elle' | 'zamanlayici'>().notNull().default('elle'),
    message: text(),
    trialBalanceId: text(),
    ledgerBatchId: text(),
    ...createdColumns(),
  },
  (t) => [
    index('source_syncs_source_idx').on(t.dataSourceId, t.startedAt),
    index('source_syncs_company_idx').on(t.companyId, t.status),
    index('source_syncs_period_idx').on(t.periodId),
  ],
);

/** The tables last seen in a source's database. */
export const sourceTablesCache = table(
  'source_tables_cache',
  {
    id: idColumn(),
    dataSourceId: text()
      .notNull()
      .references(() => dataSources.id),
    schemaName: text().notNull(),
    tableName: text().notNull(),
    columnsJson: text().notNull(),
    rowEstimate: integer(),
    fetchedAt: text().notNull(),
    /** "eski": missing from the last discovery. */
    status: text().$type<'aktif' | 'eski'>().notNull().default('aktif'),
  },
  (t) => [uniqueIndex('source_tables_cache_table_uq').on(t.dataSourceId, t.schemaName, t.tableName)],
);

export type SourceBackupFormat = 'mtf_bak' | 'zip' | 'rar' | '7z' | 'mdf';

/** Backups of accounting programs that were restored as databases to read from. */
export const sourceBackups = table(
  'source_backups',
  {
    id: idColumn(),
    companyId: companyColumn(),
    dataSourceId: text().references(() => dataSources.id),
    fileName: text().notNull(),
    sha256: text().notNull(),
    sizeBytes: integer().notNull(),
    format: text().$type<SourceBackupFormat>().notNull(),
    /** In the program's own LocalDB, or beside the accounting program on its server. */
    mode: text().$type<'yerel' | 'ornek'>().notNull(),
    databaseName: text().notNull(),
    sourceDatabaseName: text(),
    backupDate: text(),
    serverLabel: text().notNull(),
    restoredAt: text().notNull(),
    droppedAt: text(),
    message: text(),
    ...recordColumns<'geri_yuklendi' | 'silindi'>('geri_yuklendi'),
  },
  (t) => [
    index('source_backups_company_idx').on(t.companyId, t.status),
    index('source_backups_source_idx').on(t.dataSourceId, t.status),
  ],
);
