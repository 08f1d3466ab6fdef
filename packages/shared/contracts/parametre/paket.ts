/*
 * Defines how parameter packages enter the register, either from a file or from the published
 * feed. Both ways run in two steps: a preview returns a token with the list of planned changes,
 * and the import takes that token instead of the package itself. The same preview and result
 * schemas serve both ways, so a screen can treat them alike. The remaining calls list imported
 * packages, show and save the feed settings, check for a newer package and open a source address.
 */
import { z } from 'zod';
import { PARAMETER_FEED_STATUSES } from '../../parametre/feed/announcement.ts';
import { isOfferedInterval } from '../../parametre/feed/schedule.ts';
import { defineProcedure } from '../define.ts';
import { nullableText } from '../fields.ts';
import { parameterRead, parameterWrite } from './defter.ts';

/**
 * The import steps accept no more than 64 characters, while the preview's own token field has no
 * limit, so whatever issues tokens must stay within this length.
 */
const tokenSchema = z.string().max(64);

/**
 * Each parameter already carries its outcome: to be added, already there, or in conflict. For
 * comparison, existingValue holds the register's value, or null where there is none. Zod does not
 * require it for a conflict, so readers must allow for null. The signature result is a plain flag,
 * which means a preview with signatureOk false is still a valid answer.
 */
const previewSchema = z.object({
  token: z.string(),
  version: z.string(),
  publishedAt: z.string(),
  notes: nullableText,
  fileName: z.string(),
  sha256: z.string(),
  signatureOk: z.boolean(),
  alreadyImported: z.boolean(),
  parameters: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      value: z.string(),
      validFrom: z.string(),
      action: z.enum(['eklenecek', 'zaten_var', 'cakisma']),
      existingValue: nullableText,
    }),
  ),
  calendar: z.object({ total: z.int(), toAdd: z.int() }),
});
export type PackagePreview = z.output<typeof previewSchema>;

/**
 * Used both for the list of packages and inside an import result, so a field added here changes
 * both answers.
 */
const packageSchema = z.object({
  id: z.string(),
  version: z.string(),
  publishedAt: z.string(),
  signatureOk: z.boolean(),
  importedAt: z.string(),
  importedByName: z.string(),
  parameterCount: z.int(),
  calendarCount: z.int(),
  notes: nullableText,
});
export type PackageRecord = z.output<typeof packageSchema>;

/**
 * Added, skipped and conflicting parameters are counted separately, so an import that adds nothing
 * is still a valid result.
 */
const importResultSchema = z.object({
  package: packageSchema,
  addedParameters: z.int(),
  skippedParameters: z.int(),
  conflicts: z.int(),
  addedCalendar: z.int(),
});
export type PackageImportResult = z.output<typeof importResultSchema>;

/**
 * Closing the file dialog is an ordinary answer and not an error: "iptal" comes without a preview,
 * and only after checking for "ok" does the type give access to one. The module and permission are
 * written out instead of spreading parameterWrite, so this step carries no audit flag.
 */
export const paketSec = defineProcedure({
  name: 'uyum.paketSec',
  description: 'Bir parametre paketi dosyası seçtirir, imzasını doğrular ve neyin ekleneceğini gösterir.',
  input: z.object({}),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({ status: z.literal('ok'), preview: previewSchema }),
  ]),
  module: 'uyum',
  permission: 'approveParameter',
});

/**
 * Takes only the token from a preview, so the user confirms what was shown and the package
 * contents are not sent again.
 */
export const paketIceAktar = defineProcedure({
  name: 'uyum.paketIceAktar',
  description:
    'Önizlenen paketin yeni sürümlerini ve takvim kalemlerini ekler; var olan hiçbir sürümü değiştirmez.',
  input: z.object({ token: tokenSchema }),
  output: importResultSchema,
  permission: 'approveParameter',
  ...parameterWrite,
});

export const paketler = defineProcedure({
  name: 'uyum.paketler',
  description: 'İçe aktarılmış parametre paketlerini en son yayımlanandan başlayarak listeler.',
  input: z.object({}),
  output: z.array(packageSchema),
  ...parameterRead,
});

/**
 * Describes a published package before it is fetched, so it has no token, signature result or
 * parameter list; those belong to previewSchema.
 */
const remotePackageSchema = z.object({
  version: z.string(),
  publishedAt: z.string(),
  parameterCount: z.int(),
  calendarCount: z.int(),
  notes: nullableText,
  sources: z.array(
    z.object({
      title: z.string(),
      url: z.string(),
      date: nullableText,
      official: z.boolean(),
      institution: nullableText,
    }),
  ),
});
export type RemotePackage = z.output<typeof remotePackageSchema>;

/**
 * The automatic flag tells an import started by the program from one started by a user.
 */
export const lastImportSchema = z.object({
  version: z.string(),
  at: z.string(),
  addedParameters: z.int(),
  addedCalendar: z.int(),
  conflicts: z.int(),
  automatic: z.boolean(),
});

/**
 * Brings settings, last check, installed package and remote package together in one answer. The
 * nullable times and versions cover a feed that was never checked and a register without a
 * package. The interval choices are sent along, so a form need not keep its own list. The version
 * inside settings belongs to the settings record and is the one to return when saving.
 */
const feedViewSchema = z.object({
  settings: z.object({ autoImport: z.boolean(), intervalDays: z.int(), version: z.int() }),
  intervalOptions: z.array(z.int()),
  defaultIntervalDays: z.int(),
  networkEnabled: z.boolean(),
  installedVersion: nullableText,
  installedAt: nullableText,
  lastCheckAt: nullableText,
  lastSuccessAt: nullableText,
  lastStatus: z.enum(PARAMETER_FEED_STATUSES).nullable(),
  lastMessage: nullableText,
  /** None while a check is due. */
  nextCheckAt: nullableText,
  remote: remotePackageSchema.nullable(),
  updateAvailable: z.boolean(),
  lastImport: lastImportSchema.nullable(),
  /** Versions of the installed package that wait for approval. */
  pendingApproval: z.int(),
});
export type FeedView = z.output<typeof feedViewSchema>;

export const parametreBeslemeDurumu = defineProcedure({
  name: 'uyum.parametreBeslemeDurumu',
  description: 'Resmî kaynak beslemesinin ayarlarını, son denetimini ve kurulu paketi verir.',
  input: z.object({}),
  output: feedViewSchema,
  ...parameterRead,
});

/**
 * Needs the edit permission and is marked for audit through parameterWrite, even though its
 * description rules out any import. When there is no package to show, pkg is null and the message
 * explains the status.
 */
export const parametreBeslemeDenetle = defineProcedure({
  name: 'uyum.parametreBeslemeDenetle',
  description: 'Yeni bir parametre paketi yayımlanıp yayımlanmadığına bakar; hiçbir şeyi içe aktarmaz.',
  input: z.object({}),
  output: z.object({
    status: z.enum(PARAMETER_FEED_STATUSES),
    message: z.string(),
    pkg: remotePackageSchema.nullable(),
  }),
  permission: 'edit',
  ...parameterWrite,
});

/**
 * Choosing "uygula" makes the token mandatory, while "onizle" has no such field. The output does
 * not depend on the step in the same way: both preview and result are optional, so the caller must
 * check for the one it expects. Only step is listed in auditFields, not the token.
 */
export const parametreBeslemeIceAktar = defineProcedure({
  name: 'uyum.parametreBeslemeIceAktar',
  description: 'Yayımlanan paketi indirip önizler (“onizle”), sonra içe aktarır (“uygula”).',
  input: z.discriminatedUnion('step', [
    z.object({ step: z.literal('onizle') }),
    z.object({ step: z.literal('uygula'), token: tokenSchema }),
  ]),
  output: z.object({ preview: previewSchema.optional(), result: importResultSchema.optional() }),
  permission: 'approveParameter',
  auditFields: ['step'],
  ...parameterWrite,
});

/**
 * The interval must be one that isOfferedInterval accepts, not just any whole number. Version may
 * be 0, and the answer is the whole feed view, so the screen needs no second request.
 */
export const parametreBeslemeAyarKaydet = defineProcedure({
  name: 'uyum.parametreBeslemeAyarKaydet',
  description:
    'Beslemenin denetim aralığını ve yeni paketlerin sormadan içe aktarılıp aktarılmayacağını kaydeder.',
  input: z.object({
    autoImport: z.boolean(),
    intervalDays: z.int().refine(isOfferedInterval, 'Denetim aralığını listeden seçin.'),
    version: z.int().min(0),
  }),
  output: feedViewSchema,
  permission: 'approveParameter',
  auditFields: ['autoImport', 'intervalDays'],
  ...parameterWrite,
});

/**
 * The schema limits only the length of the address; it does not decide whether the source is
 * official. Because ok can only be true, a refusal has to come back as an error and not as ok:
 * false.
 */
export const parametreKaynakAc = defineProcedure({
  name: 'uyum.parametreKaynakAc',
  description: 'Resmî bir kaynağın adresini varsayılan tarayıcıda açar; başka adresleri reddeder.',
  input: z.object({ url: z.string().max(1000) }),
  output: z.object({ ok: z.literal(true) }),
  ...parameterRead,
});

export const paketContracts = [
  paketSec,
  paketIceAktar,
  paketler,
  parametreBeslemeDurumu,
  parametreBeslemeDenetle,
  parametreBeslemeIceAktar,
  parametreBeslemeAyarKaydet,
  parametreKaynakAc,
] as const;
