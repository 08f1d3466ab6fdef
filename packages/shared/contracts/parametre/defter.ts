/*
 * Defines the calls that read and change the register of legal parameters, in which a code has
 * dated versions. Adding and editing share the same dated fields and the same date check, while
 * approving, passivating and undoing an edit point at one version by id and version number and
 * demand a reason. Reads and writes each spread a common set of options, and writes add their own
 * permission. The read calls report the history, the approval policy and the problems found in the
 * register. The exported constants, option sets and code pattern are there for other modules to
 * reuse.
 */
import { z } from 'zod';
import { parameterSchema } from '../../parametre/parameter-record.ts';
import {
  CALL_STATUSES,
  PARAMETER_DOCUMENT_TYPES,
  PARAMETER_SOURCE_KINDS,
  PARAMETER_STATUSES,
  PARAMETER_VALUE_TYPES,
  PROGRAM_STATUSES,
} from '../../parametre/record-values.ts';
import { PARAMETER_STATE_KINDS } from '../../parametre/versions.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  isoDateSchema,
  nullableText,
  optionalDate,
  optionalText,
  reasonSchema,
  requiredDate,
  versionSchema,
} from '../fields.ts';

/**
 * Unlike parameterWrite this set carries the permission too, so a read that spreads it needs
 * nothing more.
 */
export const parameterRead = { module: 'uyum', permission: 'read' } as const;
/**
 * Holds no permission on purpose of the spread order: the calls state theirs first and spread this
 * last, so a permission added here would override every one of them.
 */
export const parameterWrite = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Yasal parametreler bütün şirketler için ortak başvuru verisidir; muhasebe kaydı değildir.',
} as const;

/**
 * Upper bound for one bulk approval. A caller with 450 ids has to split them into calls of 200,
 * 200 and 50.
 */
export const BULK_APPROVE_CHUNK = 200;
export const BASIS_MAX_LENGTH = 500;

/**
 * Trimming comes before the pattern, so " KV_ORANI " is accepted as KV_ORANI. Case is not
 * converted: "kv_orani" is refused, as is a code of a single character.
 */
export const parameterCodeSchema = z
  .string()
  .trim()
  .regex(/^[A-Z0-9_]{2,80}$/, 'Parametre kodu büyük harf, rakam ve alt çizgiden oluşmalıdır (ör. KV_ORANI).');

/**
 * Names the exact version acted on. The version number goes along with the id so that a caller
 * working from an outdated record can be told apart from one that has the current one.
 */
const oneVersion = z.object({ id: idSchema, version: versionSchema, reason: reasonSchema });

/**
 * A plain map of fields rather than a schema, so that each input can spread it into its own object
 * and attach endsAfterStart afterwards. The value travels as text whatever its type is; only its
 * length is limited here.
 */
const datedValue = {
  code: parameterCodeSchema,
  value: z.string().max(2000, 'Değer en fazla 2000 karakter olabilir.'),
  validFrom: requiredDate('Yürürlük başlangıç tarihini seçin.'),
  validTo: optionalDate,
  officialSource: optionalText(500),
};

/**
 * Compares the dates as strings, which gives calendar order only for ISO dates of the same form.
 * Equal dates pass, so a version may last a single day: 2025-03-01 to 2025-03-01 is valid, and an
 * end of 2025-02-28 is not. A missing end passes as open-ended. The error is attached to validTo
 * so that a form can show it at that field.
 */
export const endsAfterStart = z.refine<{ validFrom: string; validTo: string | null }>(
  ({ validFrom, validTo }) => !validTo || validTo >= validFrom,
  { path: ['validTo'], message: 'Yürürlük bitişi başlangıç tarihinden önce olamaz.' },
);

/**
 * The date is optional, and the result is every version rather than only those in force, so
 * callers must not take an entry's presence as proof that it applies.
 */
export const parametreler = defineProcedure({
  name: 'uyum.parametreler',
  description:
    'Yasal parametre defterinin bütün sürümlerini, verilen tarihte yürürlükte olanları işaretleyerek listeler.',
  input: z.object({ asOf: isoDateSchema.optional() }),
  output: z.array(parameterSchema),
  ...parameterRead,
});

/**
 * A new version must describe itself in full: category, name, value type and a basis of 5 to 500
 * characters. These are trimmed before they are measured, so a field of spaces counts as empty and
 * is refused.
 */
export const parametreEkle = defineProcedure({
  name: 'uyum.parametreEkle',
  description:
    'Bir koda yeni sürüm ekler veya yeni bir kod tanımlar. Aynı gün başlayan ikinci bir sürümü reddeder.',
  input: z
    .object({
      ...datedValue,
      category: z.string().trim().min(1, 'Kategoriyi seçin.').max(80),
      name: z.string().trim().min(1, 'Parametrenin adını yazın.').max(200),
      valueType: z.enum(PARAMETER_VALUE_TYPES),
      unit: optionalText(20),
      basis: z
        .string()
        .trim()
        .min(5, 'Dayanağı (mevzuat maddesi, karar numarası) yazın.')
        .max(BASIS_MAX_LENGTH),
      note: optionalText(1000),
    })
    .check(endsAfterStart),
  output: parameterSchema,
  permission: 'create',
  ...parameterWrite,
});

/**
 * Takes no version id, because an edit names a code and creates a further dated version instead of
 * overwriting one. Category, name and value type cannot be sent here. The basis may be left out,
 * but a reason is required.
 */
export const parametreDuzenle = defineProcedure({
  name: 'uyum.parametreDuzenle',
  description:
    'Defterdeki bir kodun değerini yeni tarihli bir sürümle değiştirir; eski sürüm olduğu gibi kalır.',
  input: z.object({ ...datedValue, basis: optionalText(2000), reason: reasonSchema }).check(endsAfterStart),
  output: parameterSchema,
  permission: 'edit',
  ...parameterWrite,
});

/**
 * Has its own permission, apart from create and edit, so entering a value does not by itself give
 * the right to approve it.
 */
export const parametreOnayla = defineProcedure({
  name: 'uyum.parametreOnayla',
  description: 'Doğrulanmalı bir sürümü onaylar. Sürümü giren kişi onaylayamaz.',
  input: oneVersion,
  output: parameterSchema,
  permission: 'approveParameter',
  ...parameterWrite,
});

/**
 * Partial success is a normal result: the output counts what was approved and gives an id and a
 * reason for each version passed over. Callers must read skipped and not treat a returned result
 * as approval of the whole list. Only ids are sent, without version numbers, and an empty list is
 * refused.
 */
export const parametreTopluOnayla = defineProcedure({
  name: 'uyum.parametreTopluOnayla',
  description: 'Verilen sürümlerden onaylanabilenleri onaylar, ötekileri nedeniyle birlikte bildirir.',
  input: z.object({ ids: z.array(idSchema).min(1).max(BULK_APPROVE_CHUNK), reason: reasonSchema }),
  output: z.object({ approved: z.int(), skipped: z.array(z.object({ id: z.string(), reason: z.string() })) }),
  permission: 'approveParameter',
  ...parameterWrite,
});

/**
 * Declared with the edit permission, although the description asks for approval rights on approved
 * versions. That stricter condition depends on the stored record and cannot be expressed by the
 * single permission here.
 */
export const parametrePasifeAl = defineProcedure({
  name: 'uyum.parametrePasifeAl',
  description: 'Bir sürümü gerekçeyle pasife alır. Onaylı sürümü yalnız onay yetkisi olan pasife alabilir.',
  input: oneVersion,
  output: parameterSchema,
  permission: 'edit',
  ...parameterWrite,
});

/**
 * Works on one version and returns a parameter record, whereas parametreYerlesigeDon takes a code
 * and covers all its user edits at once.
 */
export const parametreDuzenlemeGeriAl = defineProcedure({
  name: 'uyum.parametreDuzenlemeGeriAl',
  description: 'Bir kullanıcı düzenlemesini pasife alır; ondan önceki sürüm yeniden uygulanır.',
  input: oneVersion,
  output: parameterSchema,
  permission: 'edit',
  ...parameterWrite,
});

/**
 * Returns a count instead of a record, since several versions may be affected. The count may also
 * be 0 as far as the schema goes.
 */
export const parametreYerlesigeDon = defineProcedure({
  name: 'uyum.parametreYerlesigeDon',
  description: 'Bir kodun bütün kullanıcı düzenlemelerini pasife alır; yerleşik veya paket değerine dönülür.',
  input: z.object({ code: parameterCodeSchema, reason: reasonSchema }),
  output: z.object({ code: z.string(), passivated: z.int() }),
  permission: 'edit',
  ...parameterWrite,
});

/** Left out, the field stays as it is; empty, it is cleared. */
const sourceText = (most: number) =>
  z
    .string()
    .trim()
    .max(most, `En fazla ${most} karakter yazılabilir.`)
    .transform((text) => text || null)
    .nullish();

/**
 * Each source field has three states: undefined leaves it alone, null clears it, and text replaces
 * it. For the fields built with sourceText, "   " is trimmed to an empty string and then becomes
 * null. The enum, date and hash fields have no such step, so an empty string fails there and
 * clearing takes an explicit null. The hash is lowercased before the pattern is tested, so
 * uppercase hexadecimal digits are accepted and come out in lowercase.
 */
export const parametreKaynakGuncelle = defineProcedure({
  name: 'uyum.parametreKaynakGuncelle',
  description: 'Bir sürümün kaynak kaydını tamamlar; değerine ve durumuna dokunmaz.',
  input: oneVersion.extend({
    documentType: z.enum(PARAMETER_DOCUMENT_TYPES).nullish(),
    article: sourceText(120),
    officialSource: sourceText(500),
    accessedAt: isoDateSchema.nullish(),
    sourceVersion: sourceText(200),
    institution: sourceText(200),
    programId: sourceText(120),
    callId: sourceText(120),
    documentVersion: sourceText(120),
    documentHash: z
      .string()
      .trim()
      .toLowerCase()
      .regex(/^[0-9a-f]{64}$/, 'SHA-256 özeti 64 onaltılık karakter olmalıdır.')
      .nullish(),
    programStatus: z.enum(PROGRAM_STATUSES).nullish(),
    callStatus: z.enum(CALL_STATUSES).nullish(),
    conditions: z
      .array(z.object({ field: z.string().min(1).max(80), value: z.string().max(200) }))
      .max(20)
      .nullish(),
  }),
  output: parameterSchema,
  permission: 'edit',
  ...parameterWrite,
});

/**
 * The code is only limited in length and not held to parameterCodeSchema, so it is neither trimmed
 * nor refused for its form.
 */
export const parametreGecmis = defineProcedure({
  name: 'uyum.parametreGecmis',
  description: 'Bir kodun bütün sürümlerinde yapılan işlemleri en yenisinden başlayarak verir.',
  input: z.object({ code: z.string().max(80) }),
  output: z.array(
    z.object({
      id: z.string(),
      at: z.string(),
      byName: z.string(),
      actionLabel: z.string(),
      version: z.int(),
      validFrom: nullableText,
      value: nullableText,
      reason: nullableText,
      status: z.enum(PARAMETER_STATUSES).nullable(),
    }),
  ),
  ...parameterRead,
});

/**
 * Shared by reading and saving the policy, so a save hands back the complete new state, including
 * the version needed for the next save.
 */
const policySchema = z.object({
  approvalRequired: z.boolean(),
  /** Of the setting; 0 while it was never written. */
  version: z.int(),
  lastOfficialCheckAt: nullableText,
  lastOfficialCheckLabel: nullableText,
  builtinVersion: z.string(),
  installedPackageVersion: nullableText,
  uncertainCount: z.int(),
  conflictCount: z.int(),
});
export type ParameterPolicy = z.output<typeof policySchema>;

export const parametreAyar = defineProcedure({
  name: 'uyum.parametreAyar',
  description: 'Onay politikasını ve defterin genel durumunu verir.',
  input: z.object({}),
  output: policySchema,
  ...parameterRead,
});

/**
 * Allows version 0, the number reported while the setting was never written, so the first save can
 * send back exactly what parametreAyar returned.
 */
export const parametreAyarKaydet = defineProcedure({
  name: 'uyum.parametreAyarKaydet',
  description:
    'Kullanıcıların girdiği sürümlerin ikinci bir yetkilinin onayını bekleyip beklemeyeceğini belirler.',
  input: z.object({ approvalRequired: z.boolean(), version: z.int().min(0), reason: reasonSchema }),
  output: policySchema,
  permission: 'approveParameter',
  ...parameterWrite,
});

/**
 * The date is required here though optional in the request, so the reader can tell which day the
 * findings refer to. A conflict is described by a code and a start date together with the versions
 * that share them. Empty lists are valid and mean that nothing of that kind is reported.
 */
const checkReportSchema = z.object({
  asOf: z.string(),
  headline: z.string(),
  level: z.enum(['engel', 'dikkat', 'temiz']),
  uncertain: z.array(
    z.object({
      id: z.string(),
      code: z.string(),
      name: z.string(),
      validFrom: z.string(),
      value: z.string(),
      stateKind: z.enum(PARAMETER_STATE_KINDS),
      sourceKind: z.enum(PARAMETER_SOURCE_KINDS),
      officialSource: nullableText,
      reason: z.string(),
    }),
  ),
  conflicts: z.array(
    z.object({
      code: z.string(),
      validFrom: z.string(),
      versions: z.array(
        z.object({ id: z.string(), value: z.string(), stateLabel: z.string(), enteredByName: z.string() }),
      ),
      message: z.string(),
    }),
  ),
  /** Codes whose last value has ended. */
  ended: z.array(z.object({ code: z.string(), name: z.string(), endedOn: z.string() })),
  /** Typed values beside which another official one came. */
  differing: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      validFrom: z.string(),
      value: z.string(),
      official: z.string(),
    }),
  ),
  missingSource: z.array(z.object({ field: z.string(), count: z.int() })),
  activeVersions: z.int(),
  nextSteps: z.array(z.string()),
});
export type ParameterCheckReport = z.output<typeof checkReportSchema>;

export const parametreKontrol = defineProcedure({
  name: 'uyum.parametreKontrol',
  description:
    'Defterde süresi dolan değerleri, resmîsinden farklı girilenleri, kaynağı belirsiz, çelişen ve kaynak kaydı eksik sürümleri bulur.',
  input: z.object({ asOf: isoDateSchema.optional() }),
  output: checkReportSchema,
  ...parameterRead,
});

/**
 * The const assertion keeps each procedure's own type in the tuple instead of widening the entries
 * to one union. A procedure left out of it does not reach parametreOperations.
 */
export const defterContracts = [
  parametreler,
  parametreEkle,
  parametreOnayla,
  parametreTopluOnayla,
  parametrePasifeAl,
  parametreGecmis,
  parametreAyar,
  parametreAyarKaydet,
  parametreDuzenle,
  parametreDuzenlemeGeriAl,
  parametreYerlesigeDon,
  parametreKontrol,
  parametreKaynakGuncelle,
] as const;
