/*
 * Declares how managers handle user accounts and how users handle their own profile and picture.
 * The manager's changes to an account record take an id with a version and answer with the full
 * summary, which can replace the row in the list. Profile calls take no user id, so they concern
 * the signed-in user. Role, permissions, status and password each have a call of their own or a
 * fixed place in one, and the order matters where a role change resets permissions.
 */
import { z } from 'zod';
import { MODULE_IDS } from '../../access/modules.ts';
import { PERMISSIONS } from '../../access/permissions.ts';
import { ROLES } from '../../access/roles.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  optionalDate,
  optionalEmail,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { displayName, newPassword, newUsername, PASSWORDS_DIFFER } from './auth.ts';

const NO_MONTH = 'Kullanıcı kaydı muhasebe tutarını değiştirmez.';

/**
 * `as const` keeps the two words as literals; z.enum needs them for a union type instead of
 * string.
 */
export const USER_STATUSES = ['aktif', 'kapali'] as const;

const role = z.enum(ROLES, 'Rolü seçin.');
/**
 * Checks each entry but not the list as a whole: it may be empty, and a repeated permission
 * passes.
 */
const permissions = z.array(z.enum(PERMISSIONS));
/**
 * An entry can switch a module on or off, so a module that is left out isn't the same as one sent
 * with `enabled` false. Two entries for one module would both pass.
 */
const moduleOverrides = z.array(z.object({ moduleId: z.enum(MODULE_IDS), enabled: z.boolean() }));

/** What a user's form holds beside his name and password. */
const accountFields = {
  displayName,
  email: optionalEmail,
  phone: optionalText(40),
  role,
  allCompanies: z.boolean(),
  companyIds: z.array(idSchema),
};

/**
 * `moduleOverrides` are the stored deviations and `modules` is a separate list of module ids; show
 * the second, edit the first. `failedLogins` and `lockedUntil` concern waiting after wrong
 * passwords, not `status`. The shared record fields are spread last, so a field of the same name
 * above would be replaced by theirs.
 */
const userSummary = z.object({
  id: z.string(),
  username: z.string(),
  displayName: z.string(),
  email: z.string().nullable(),
  phone: z.string().nullable(),
  role,
  status: z.enum(USER_STATUSES),
  allCompanies: z.boolean(),
  companyIds: z.array(z.string()),
  permissions,
  moduleOverrides,
  modules: z.array(z.enum(MODULE_IDS)),
  mustChangePassword: z.boolean(),
  totpEnabled: z.boolean(),
  failedLogins: z.int(),
  lockedUntil: z.string().nullable(),
  lastLoginAt: z.string().nullable(),
  passwordChangedAt: z.string().nullable(),
  /** Has an open session now. */
  online: z.boolean(),
  /** Computers that sign the user in without a password. */
  rememberedDevices: z.int(),
  avatarUpdatedAt: z.string().nullable(),
  ...recordMetaSchema.shape,
});

export type UserSummary = z.infer<typeof userSummary>;

export const usersList = defineProcedure({
  name: 'users.list',
  description: 'Kullanıcıları yetkileri ve oturum durumlarıyla listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(userSummary),
  permission: 'manageUsers',
  module: 'yonetim',
});

/**
 * The manager types the first password, so it obeys the rules for new ones and is confirmed.
 * `permissions` may be left out, which is a different input from an empty list: missing leaves the
 * choice to the handler, while [] asks for none. Module overrides aren't accepted here and need a
 * later call.
 */
export const usersCreate = defineProcedure({
  name: 'users.create',
  description:
    'Geçici parolayla yeni kullanıcı ekler; kullanıcı ilk girişte parolasını değiştirir. Kimse kendinde olmayan yetkiyi veya şirketi başkasına veremez.',
  input: z
    .object({
      username: newUsername,
      password: newPassword,
      passwordConfirm: z.string(),
      ...accountFields,
      permissions: permissions.optional(),
    })
    .refine((input) => input.password === input.passwordConfirm, {
      path: ['passwordConfirm'],
      error: PASSWORDS_DIFFER,
    }),
  output: userSummary,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The account fields are sent as a full set, not as a patch. When role and permissions both
 * change, this call has to come first, since a new role puts the permissions back to its defaults
 * and would undo a list set before. The next call should then use the version from the returned
 * record.
 */
export const usersUpdate = defineProcedure({
  name: 'users.update',
  description:
    'Kullanıcının bilgilerini, rolünü ve şirket kapsamını değiştirir. Rol değişince yetkiler yeni rolün varsayılanlarına döner.',
  input: z.object({ id: idSchema, version: versionSchema, ...accountFields }),
  output: userSummary,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Both lists are required, so to change one the caller must send the other back as it was.
 */
export const usersSetPermissions = defineProcedure({
  name: 'users.setPermissions',
  description: 'Kullanıcının yetkilerini ve açık modüllerini belirler. Sahip rolünün yetkileri daraltılamaz.',
  input: z.object({ id: idSchema, version: versionSchema, permissions, moduleOverrides }),
  output: userSummary,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The reason is required for both directions, reopening an account included.
 */
export const usersSetStatus = defineProcedure({
  name: 'users.setStatus',
  description:
    'Kullanıcıyı gerekçeyle kapatır veya yeniden etkinleştirir. Son etkin sahip ve kullanıcının kendisi kapatılamaz.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(USER_STATUSES),
    reason: reasonSchema,
  }),
  output: userSummary,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Needs only 'read' because users may end their own session; the id decides whether the stronger
 * permission is called for, which this fixed field can't express. The answer separates the session
 * from the remembered computers: { revoked: false, rememberedRevoked: 2 } is a valid outcome.
 */
export const usersRevokeSessions = defineProcedure({
  name: 'users.revokeSessions',
  description:
    'Kullanıcının açık oturumunu kapatır ve onu hatırlayan bilgisayarların kaydını iptal eder. Başkasının oturumu için kullanıcı yönetimi yetkisi gerekir.',
  input: z.object({ id: idSchema, reason: reasonSchema }),
  output: z.object({ revoked: z.boolean(), rememberedRevoked: z.int() }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Unlike a user's own password change, this asks for no current password. The version ties the
 * reset to the record the manager has seen.
 */
export const usersResetPassword = defineProcedure({
  name: 'users.resetPassword',
  description:
    'Başka bir kullanıcıya geçici parola verir; bekleme süresi kalkar, kullanıcı ilk girişte parolasını değiştirir.',
  input: z
    .object({ id: idSchema, version: versionSchema, password: newPassword, passwordConfirm: z.string() })
    .refine((input) => input.password === input.passwordConfirm, {
      path: ['passwordConfirm'],
      error: PASSWORDS_DIFFER,
    }),
  output: userSummary,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Not a part of `userSummary`: it adds title, birth date and recovery address and leaves out
 * permissions, companies and status. A field added to one of the two doesn't appear in the other.
 */
const userProfile = z.object({
  id: z.string(),
  username: z.string(),
  displayName: z.string(),
  title: z.string().nullable(),
  email: z.string().nullable(),
  phone: z.string().nullable(),
  birthDate: z.string().nullable(),
  recoveryEmail: z.string().nullable(),
  role,
  lastLoginAt: z.string().nullable(),
  previousLoginAt: z.string().nullable(),
  passwordChangedAt: z.string().nullable(),
  totpEnabled: z.boolean(),
  avatarUpdatedAt: z.string().nullable(),
  version: z.int(),
  updatedAt: z.string(),
});

export type UserProfile = z.infer<typeof userProfile>;

/**
 * The empty input leaves no way to name another user, so 'read' is enough.
 */
export const usersProfil = defineProcedure({
  name: 'users.profil',
  description: 'Kullanıcının kendi profilini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: userProfile,
  permission: 'read',
});

/**
 * User name, role and recovery address are in the profile but not in this input, so they can't be
 * changed here; the address has its own call, users.setRecoveryEmail. No version is sent either.
 */
export const usersUpdateProfil = defineProcedure({
  name: 'users.updateProfil',
  description: 'Kullanıcının kendi adını ve iletişim bilgilerini kaydeder.',
  input: z.object({
    displayName,
    title: optionalText(120),
    email: optionalEmail,
    phone: optionalText(40),
    birthDate: optionalDate,
  }),
  output: userProfile,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * A null `dataUrl` is a normal answer for a user without a picture. The list and the profile carry
 * `avatarUpdatedAt`, so a client can tell whether a picture it holds is still current.
 */
export const usersAvatar = defineProcedure({
  name: 'users.avatar',
  description: 'Bir kullanıcının profil resmini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ userId: idSchema.optional() }),
  output: z.object({ dataUrl: z.string().nullable() }),
  permission: 'read',
});

/**
 * The client sends no path or image data; the file is chosen while the call runs. Closing that
 * choice without a file isn't an error, so callers must accept null and leave the present picture
 * alone.
 */
export const usersChooseAvatar = defineProcedure({
  name: 'users.chooseAvatar',
  description: 'Kullanıcının seçtiği resmi ortadan kırpıp küçültür ve profil resmi olarak kaydeder.',
  input: z.object({}),
  /** null when no file was chosen. */
  output: z.object({ dataUrl: z.string(), size: z.int(), bytes: z.int() }).nullable(),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

export const usersRemoveAvatar = defineProcedure({
  name: 'users.removeAvatar',
  description: 'Kullanıcının kendi profil resmini kaldırır.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The tuple keeps each contract's own types for the list that joins the user areas; a new contract
 * has to be entered here to get there.
 */
export const userContracts = [
  usersList,
  usersCreate,
  usersUpdate,
  usersSetPermissions,
  usersSetStatus,
  usersRevokeSessions,
  usersResetPassword,
  usersProfil,
  usersUpdateProfil,
  usersAvatar,
  usersChooseAvatar,
  usersRemoveAvatar,
] as const;
