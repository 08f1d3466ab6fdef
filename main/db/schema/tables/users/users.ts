import { blob, index, integer, primaryKey, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import type { Role } from '#shared/access/roles.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';

export type UserStatus = 'aktif' | 'kapali';

export const users = table(
  'users',
  {
    id: idColumn(),
    /** Always lower case; stays taken when the user is closed. */
    username: text().notNull(),
    displayName: text().notNull(),
    title: text(),
    email: text(),
    phone: text(),
    birthDate: text(),
    recoveryEmail: text(),
    role: text().$type<Role>().notNull(),
    allCompanies: flagColumn().notNull().default(false),
    passwordHash: text().notNull(),
    passwordChangedAt: text(),
    mustChangePassword: flagColumn().notNull().default(false),
    failedLogins: integer().notNull().default(0),
    lockedUntil: text(),
    lastLoginAt: text(),
    /** Sealed by this computer's key store; unreadable on any other. */
    totpSecretEnc: text(),
    totpEnabled: flagColumn().notNull().default(false),
    recoveryCodesJson: text(),
    avatarPng: blob({ mode: 'buffer' }),
    avatarUpdatedAt: text(),
    ...recordColumns<UserStatus>(),
  },
  (t) => [uniqueIndex('users_username_uq').on(t.username)],
);

/** What a new user of each role is granted. */
export const rolePermissions = table(
  'role_permissions',
  { role: text().$type<Role>().notNull(), permission: text().$type<Permission>().notNull() },
  (t) => [primaryKey({ columns: [t.role, t.permission] })],
);

export const userPermissions = removableTable(
  'user_permissions',
  { userId: text().notNull(), permission: text().$type<Permission>().notNull() },
  (t) => [primaryKey({ columns: [t.userId, t.permission] })],
);

/** The companies of a user who may not see all of them. */
export const userCompanyScope = removableTable(
  'user_company_scope',
  { userId: text().notNull(), companyId: text().notNull() },
  (t) => [
    primaryKey({ columns: [t.userId, t.companyId] }),
    index('user_company_scope_company_idx').on(t.companyId),
  ],
);

/** Modules switched on or off for one user against the role's default. */
export const userModuleAccess = removableTable(
  'user_module_access',
  {
    userId: text().notNull(),
    moduleId: text().$type<ModuleId>().notNull(),
    enabled: flagColumn().notNull(),
  },
  (t) => [primaryKey({ columns: [t.userId, t.moduleId] })],
);
