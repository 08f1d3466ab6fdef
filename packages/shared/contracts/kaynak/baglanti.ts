/*
 * Declares how live database sources are created, changed, archived and tested, and how a
 * read-only login is set up for them. Creating and updating share one set of fields, built around
 * a connection schema that fills in defaults and normalises what was typed. Listing databases and
 * testing accept a typed connection, a saved source or both, so a connection can be tried before
 * it is stored. The procedures that change a source take its version and return the source.
 */
import { z } from 'zod';
import { ACCOUNTING_PROGRAMS } from '../../kaynak/programs.ts';
import { connectionTestResultSchema } from '../../kaynak/sql/permissions.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, optionalText, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { dataSourceSchema } from './kaynak.ts';

export const SOURCE_PERIOD_EXEMPT = 'Veri kaynağının ayarları bir muhasebe ayına ait değildir.';

/**
 * One message serves three checks: 80.5, 0 and 70000 fail for different reasons but read the same
 * to the user.
 */
const PORT_RANGE = 'Port 1 ile 65535 arasında bir tam sayı olmalıdır.';

/**
 * Shared by the source connection and the administrator's login, so a change here reaches both. An
 * empty password becomes null, while one made of spaces is kept as typed.
 */
const loginFields = {
  auth: z.enum(['sql', 'windows']).default('sql'),
  username: optionalText(128),
  /** Never trimmed. */
  password: z
    .string()
    .max(256)
    .nullish()
    .transform((text) => text || null),
};

/** A connection as it is typed; what leaves the schema is its normal form. */
export const connectionSchema = z.object({
  host: z.string().trim().min(1, 'Sunucu adını veya adresini yazın.').max(255),
  instance: optionalText(128),
  port: orNone(z.int(PORT_RANGE).min(1, PORT_RANGE).max(65_535, PORT_RANGE)),
  database: optionalText(128),
  ...loginFields,
  encrypt: z.boolean().default(true),
  trustCert: z.boolean().default(false),
  allowExternal: z.boolean().default(false),
});
export type SourceConnection = z.output<typeof connectionSchema>;
/**
 * The shape before parsing, where fields with defaults may be left out. After parsing they are
 * filled in: auth is 'sql', encrypt is true, and trustCert and allowExternal are false.
 */
export type SourceConnectionInput = z.input<typeof connectionSchema>;

/** An administrator's login, used for one task and kept nowhere. */
export const adminLoginSchema = z.object(loginFields);
export type AdminLogin = z.output<typeof adminLoginSchema>;

/**
 * Trimming comes first, so a name made of spaces is empty by the time the minimum is checked and
 * is refused.
 */
export const sourceNameSchema = z
  .string()
  .trim()
  .min(1, 'Kaynak adını yazın.')
  .max(120, 'Kaynak adı en fazla 120 karakter olabilir.');

/**
 * An update sends this whole set again, not just the changed parts: name, program and connection
 * are required each time.
 */
const sourceFields = {
  name: sourceNameSchema,
  program: z.enum(ACCOUNTING_PROGRAMS),
  connection: connectionSchema,
  profileId: orNone(idSchema),
  note: optionalText(2000),
};

/** A typed connection, a saved source, or a saved source that is being edited. */
export const connectionChoiceSchema = z.object({
  companyId: idSchema,
  connection: orNone(connectionSchema),
  sourceId: orNone(idSchema),
  jobId: jobIdSchema,
});

/**
 * Holds no permission, so each procedure that spreads it must name its own.
 */
const write = { audit: true, periodExempt: SOURCE_PERIOD_EXEMPT } as const;

export const kaynakOlustur = defineProcedure({
  name: 'kaynak.olustur',
  description:
    'Şirkete canlı bir veri tabanı kaynağı ekler; parolayı şifreli saklar. İzin verilmemiş dış adresi reddeder.',
  input: z.object({ companyId: idSchema, ...sourceFields }),
  output: dataSourceSchema,
  permission: 'create',
  ...write,
});

/**
 * A null password passes the schema. The rules for typing it again depend on what the stored
 * source held before, which can't be checked from the input alone.
 */
export const kaynakGuncelle = defineProcedure({
  name: 'kaynak.guncelle',
  description:
    'Veri kaynağını değiştirir. Bağlantısı değişen kaynak yeniden test edilmeli, sunucusu değişenin parolası yeniden yazılmalıdır. Bütün şirketleri görmeyen kullanıcı, veri tabanı ya da firma değişince de parolayı yeniden yazar.',
  input: z.object({ id: idSchema, version: versionSchema, ...sourceFields }),
  output: dataSourceSchema,
  permission: 'edit',
  ...write,
});

export const kaynakArsivle = defineProcedure({
  name: 'kaynak.arsivle',
  description: 'Veri kaynağını arşivler ve zamanlamasını kapatır. Senkron geçmişi ve okunmuş veriler kalır.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: dataSourceSchema,
  permission: 'delete',
  ...write,
});

/**
 * Does not spread write, since it changes no record, but it still asks for 'create', as the
 * connection test does.
 */
export const kaynakVeriTabanlari = defineProcedure({
  name: 'kaynak.veriTabanlari',
  description: 'Sunucuda kullanıcının açabildiği veri tabanlarını listeler. Hiçbir kaydı değiştirmez.',
  input: connectionChoiceSchema,
  output: z.object({ databases: z.array(z.string()), durationMs: z.number() }),
  permission: 'create',
});

/**
 * The audit fields name the company and the source and leave out the connection, which may carry a
 * password.
 */
export const kaynakTest = defineProcedure({
  name: 'kaynak.test',
  description:
    'Bağlantıyı dener ve kullanıcının salt okunur olduğunu denetler. Kayıtlı kaynağın sonucunu saklar.',
  input: connectionChoiceSchema,
  output: connectionTestResultSchema,
  permission: 'create',
  ...write,
  auditFields: ['companyId', 'sourceId'],
});

/**
 * Takes no connection of its own, as the server is that of the saved source. The version is
 * required because the source itself changes: it is bound to the new login and returned in its new
 * state.
 */
export const kaynakOkuyucuOlustur = defineProcedure({
  name: 'kaynak.okuyucuOlustur',
  description:
    'Yönetici kimliğiyle sunucuda yalnız okuyabilen bir kullanıcı açar ve kaynağı ona bağlar. Yönetici parolasını saklamaz.',
  input: z.object({
    sourceId: idSchema,
    version: versionSchema,
    admin: adminLoginSchema,
    jobId: jobIdSchema,
  }),
  output: z.object({ ok: z.literal(true), login: z.string(), message: z.string(), source: dataSourceSchema }),
  permission: 'create',
  ...write,
});

export const baglantiContracts = [
  kaynakOlustur,
  kaynakGuncelle,
  kaynakArsivle,
  kaynakVeriTabanlari,
  kaynakTest,
  kaynakOkuyucuOlustur,
] as const;
