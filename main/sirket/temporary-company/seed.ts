/*
 * Fills the database of a newly opened temporary company in two steps. The first copies the shared
 * reference rows, the users without their secrets, the users' rights and a few settings out of the
 * main database. The second writes the company itself and a period for the year. The store runs
 * them in that order: the copy goes by file name, while the company is written through the area's
 * own connection within a transaction. The table and key lists behind the copy also tell the store
 * what may only be read there.
 */
import type { SQLInputValue } from 'node:sqlite';
import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import {
  GECICI_SIRKET_AD,
  GECICI_SIRKET_ID,
  GECICI_SIRKET_KOD,
} from '#shared/contracts/temporary-company.ts';
import { REPORT_SETTINGS_KEY, SETTING_KEYS, YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { FULL_YEAR_MONTHS, formatPeriod, periodRange } from '#shared/sirket/periods/periods.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import {
  banks,
  companies,
  destekCallDeadlines,
  destekCalls,
  destekCompatRules,
  destekProgramCriteria,
  destekProgramDocs,
  destekPrograms,
  destekProgramTerms,
  destekProgramTiers,
  destekProgramVersions,
  destekTierRules,
  fiscalPeriods,
  legalParameters,
  parameterPackages,
  ratioThresholds,
  reportTemplates,
  rolePermissions,
  sectorDatasets,
  settings,
  sourceProfiles,
  taxCalendar,
  tgbReportTemplates,
  userModuleAccess,
  userPermissions,
  users,
} from '../../db/schema/index.ts';
import { FEED_SETTINGS_KEY, FEED_STATE_KEY } from '../../parametre/feed/state.ts';
import { PARAMETER_POLICY_SETTING_KEY } from '../../parametre/ledger/policy.ts';
import { copyTablesInto } from './copy-table.ts';

/** Reference data on which a company's screens rest; none of it belongs to a company. */
const REFERENCE_TABLES: readonly SQLiteTable[] = [
  rolePermissions,
  banks,
  legalParameters,
  parameterPackages,
  taxCalendar,
  ratioThresholds,
  sectorDatasets,
  reportTemplates,
  // The catalogue of supports, each table after those that it refers to.
  destekPrograms,
  destekProgramVersions,
  destekCalls,
  destekCompatRules,
  destekTierRules,
  destekProgramTiers,
  destekProgramDocs,
  destekProgramCriteria,
  destekProgramTerms,
  destekCallDeadlines,
  tgbReportTemplates,
];

/** A source of the temporary company gets its profile there. */
const GECICI_KOPYALANAN_TABLOLAR: readonly SQLiteTable[] = [sourceProfiles, ...REFERENCE_TABLES];

/** The rights of the users, who are copied without their secrets. */
const GECICI_KULLANICI_TABLOLARI: readonly SQLiteTable[] = [userPermissions, userModuleAccess];

/** Settings that shape figures and reports. */
const GECICI_KOPYALANAN_AYARLAR: readonly string[] = [
  SETTING_KEYS.brand,
  SETTING_KEYS.ratingTemplate,
  REPORT_SETTINGS_KEY,
  YONETIM_SETTING_KEYS.fx,
  PARAMETER_POLICY_SETTING_KEY,
  FEED_SETTINGS_KEY,
  FEED_STATE_KEY,
];

/**
 * Tables and setting keys in one set, which the store hands to setSharedData. Source profiles,
 * users and their rights are copied too but are not listed here.
 */
export const READ_ONLY_COPIES: ReadonlySet<SQLiteTable | string> = new Set([
  ...REFERENCE_TABLES,
  ...GECICI_KOPYALANAN_AYARLAR,
]);

/**
 * Keyed by field, not by column name: for each field here the copy binds this value instead of
 * selecting the stored one. Partial does not ask for a new secret column, so one that is not added
 * here is copied as it stands.
 */
const USER_WITHOUT_SECRETS = {
  // No password has this hash.
  passwordHash: '!',
  totpSecretEnc: null,
  totpEnabled: 0,
  recoveryCodesJson: null,
  email: null,
  phone: null,
  recoveryEmail: null,
  birthDate: null,
  avatarPng: null,
  avatarUpdatedAt: null,
  failedLogins: 0,
  lockedUntil: null,
} satisfies Partial<Record<keyof typeof users.$inferSelect, SQLInputValue>>;

export function copyReferenceData(main: DatabaseHandle, file: string): void {
  copyTablesInto(main, file, (tabloyuKopyala) => {
    for (const table of GECICI_KOPYALANAN_TABLOLAR) tabloyuKopyala(table);
    tabloyuKopyala(users, { degistir: USER_WITHOUT_SECRETS });
    for (const table of GECICI_KULLANICI_TABLOLARI) tabloyuKopyala(table);
    // A listed key that the main database does not hold simply yields no row; settings outside the
    // list are not carried over.
    tabloyuKopyala(settings, { where: { column: settings.key, values: GECICI_KOPYALANAN_AYARLAR } });
  });
}

/** Writes the company with a period for the current year; gives the period's id. */
export function createTemporaryCompany(db: Db, userId: string, openedAt: string): string {
  // The user comes after the spread so that it replaces whatever user the system context names.
  const repo = { ...systemContext(db, openedAt), userId };
  saveWithHistory(
    companies,
    {
      code: GECICI_SIRKET_KOD,
      name: GECICI_SIRKET_AD,
      companyType: 'DIGER',
      groupRole: 'bagimsiz',
      defaultCurrency: 'TRY',
      sortOrder: 0,
      bookType: 'bilanco',
      note: 'Geçici şirket: hızlı analiz alanı; kayıt tutmaz.',
    },
    repo,
    'Geçici şirket açıldı',
    { createId: GECICI_SIRKET_ID },
  );
  // The store passes an ISO time, so the first four characters are the year in UTC:
  // '2026-01-15T09:00:00.000Z' gives 2026.
  const length = { year: Number(openedAt.slice(0, 4)), interimMonths: FULL_YEAR_MONTHS };
  // Bounds and label come from the same length and so cannot disagree; the full year 2026 is
  // labelled '2026'.
  const period = { ...length, ...periodRange(length), label: formatPeriod(length) };
  return saveWithHistory(
    fiscalPeriods,
    { ...period, companyId: GECICI_SIRKET_ID },
    repo,
    'Geçici şirket için bulunulan yıl dönemi açıldı',
  ).id;
}
