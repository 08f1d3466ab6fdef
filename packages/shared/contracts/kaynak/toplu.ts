/*
 * Declares the contracts that handle many firms of one accounting server at once. A scan takes a
 * connection and returns firms grouped with their years and matched to registered companies; the
 * chosen firm-years then go to the creation of sources, and those sources, with their versions, to
 * the making of a read-only login. Two smaller contracts parse database names without changing
 * records and compare a company's card with the firm card in its program. Shared access flags are
 * spread into the procedures that need them.
 */
import { z } from 'zod';
import { firmGroupSchema, parsedDatabaseNameSchema } from '../../kaynak/firms/database-names.ts';
import { ACCOUNTING_PROGRAMS } from '../../kaynak/programs.ts';
import { COMPANY_STATUSES } from '../../sirket/companies/company-types.ts';
import { COMPANY_SOURCE_FIELDS } from '../../sirket/companies/source-fields.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, versionSchema } from '../fields.ts';
import { naceSuggestionSchema } from '../sirket/nace.ts';
import { adminLoginSchema, connectionSchema, SOURCE_PERIOD_EXEMPT, sourceNameSchema } from './baglanti.ts';
import { dataSourceSchema } from './kaynak.ts';

/**
 * The upper bound for one call, used alike for sources to create, sources to give a reader and
 * names to parse. A list of 2000 passes and one of 2001 is rejected as a whole, not cut short.
 */
const MOST_DATABASES = 2000;
const program = z.enum(ACCOUNTING_PROGRAMS);
/**
 * Spread at the end of a definition, so its keys win over earlier ones. A procedure that needs
 * another permission must set it after the spread.
 */
const write = { permission: 'create', audit: true, periodExempt: SOURCE_PERIOD_EXEMPT } as const;

/**
 * A firm from the name grouping, enriched with what was read about it and with its standing among
 * the registered companies. The company fields and matchedBy are nullable because a firm may match
 * no company. connectedDatabases is a plain array, so "none" is an empty list and not null.
 */
const scannedFirmSchema = firmGroupSchema.extend({
  title: nullableText,
  titleOrigin: nullableText,
  nace: z.object({ code: z.string(), raw: z.string(), origin: z.string() }).nullable(),
  registration: z.object({
    /** "eklendi": every year has its source. */
    status: z.enum(['eklendi', 'sirket_var', 'yeni']),
    companyId: nullableText,
    companyName: nullableText,
    /** Its years join a company once that is in use. */
    companyStatus: z.enum(COMPANY_STATUSES).nullable(),
    matchedBy: z.enum(['kaynak', 'kod', 'unvan']).nullable(),
    connectedDatabases: z.array(z.string()),
  }),
});
export type ScannedFirm = z.output<typeof scannedFirmSchema>;

/**
 * unavailable holds parsed names in the same shape as databases, so a database that couldn't be
 * used is still reported with its firm and year instead of failing the scan.
 */
const firmScanSchema = z.object({
  databases: z.array(parsedDatabaseNameSchema),
  firms: z.array(scannedFirmSchema),
  unavailable: z.array(parsedDatabaseNameSchema),
  notes: z.array(z.string()),
  durationMs: z.number(),
});
export type FirmScan = z.output<typeof firmScanSchema>;

/**
 * Both companyId and program go through orNone, so a scan can run before a company or a program is
 * chosen. The creation of sources below does require a program.
 */
export const kaynakFirmalariBul = defineProcedure({
  name: 'kaynak.firmalariBul',
  description:
    'Sunucudaki firmaları yıllarıyla ve unvanlarıyla listeler, kayıtlı olanları işaretler. Yazılan kimliği saklamaz.',
  input: z.object({
    companyId: orNone(idSchema),
    program: orNone(program),
    connection: connectionSchema,
    jobId: jobIdSchema,
  }),
  output: firmScanSchema,
  ...write,
});

/**
 * The server is a pick of six connection fields, so the login fields aren't part of this input.
 * Each item names its own company, which lets one call serve several. Texts are trimmed before
 * their length is checked: a groupLabel of three blanks becomes empty and fails min(1). In the
 * answer, created tells a new source from one that already existed.
 */
export const kaynakKaynaklariOlustur = defineProcedure({
  name: 'kaynak.kaynaklariOlustur',
  description: 'Seçilen her firma-yılı için canlı bir veri kaynağı açar; kaynağı olanı yeniden açmaz.',
  input: z.object({
    companyId: orNone(idSchema),
    program,
    groupLabel: z.string().trim().min(1).max(200),
    server: connectionSchema.pick({
      host: true,
      instance: true,
      port: true,
      encrypt: true,
      trustCert: true,
      allowExternal: true,
    }),
    items: z
      .array(
        z.object({
          companyId: idSchema,
          name: sourceNameSchema,
          database: z.string().trim().min(1).max(128),
        }),
      )
      .min(1, 'En az bir firma-yılı seçin.')
      .max(MOST_DATABASES),
  }),
  output: z.array(z.object({ source: dataSourceSchema, created: z.boolean() })),
  ...write,
});

/**
 * Each source comes with its version, so the caller must send the versions it last received.
 * alsoUpdated is a count apart from the sources array.
 */
export const kaynakOkuyucuOlusturToplu = defineProcedure({
  name: 'kaynak.okuyucuOlusturToplu',
  description:
    'Bir sunucudaki kaynakların hepsi için yalnız okuyabilen kullanıcıyı açar ve parolasını şifreli saklar. Yönetici parolasını saklamaz.',
  input: z.object({
    sources: z
      .array(z.object({ sourceId: idSchema, version: versionSchema }))
      .min(1, 'En az bir kaynak seçin.')
      .max(MOST_DATABASES),
    admin: adminLoginSchema,
    /** "ekle" keeps the password that the server's sources already have. */
    mode: z.enum(['yeni', 'ekle']).default('yeni'),
    jobId: jobIdSchema,
  }),
  output: z.object({
    ok: z.literal(true),
    login: z.string(),
    message: z.string(),
    databases: z.array(z.string()),
    sources: z.array(dataSourceSchema),
    alsoUpdated: z.int(),
  }),
  ...write,
});

/**
 * Unlike the lists above, names has no lower bound: an empty array is valid input. Each name may
 * have up to 260 characters, while a database chosen for a source may have 128.
 */
export const kaynakVeritabaniAdiCoz = defineProcedure({
  name: 'kaynak.veritabaniAdiCoz',
  description: 'Veri tabanı adlarından firmayı ve yılı çözer. Hiçbir kaydı değiştirmez.',
  input: z.object({ names: z.array(z.string().max(260)).max(MOST_DATABASES), program: orNone(program) }),
  output: z.array(parsedDatabaseNameSchema),
  permission: 'read',
});

/**
 * The permission stands after the spread on purpose: it replaces "create" from the shared flags
 * with "edit", while audit and periodExempt stay. Placed before the spread it would be
 * overwritten. The answer is a preview under previewId, with both values and a status for each
 * field.
 */
export const kaynakFirmaBilgisi = defineProcedure({
  name: 'kaynak.firmaBilgisi',
  description:
    'Şirketin muhasebe programındaki firma kartını okur ve şirket kartıyla alan alan karşılaştırır. Şirket kartını değiştirmez.',
  input: z.object({ companyId: idSchema, sourceId: idSchema, jobId: jobIdSchema }),
  output: z.object({
    previewId: z.string(),
    origin: nullableText,
    fields: z.array(
      z.object({
        key: z.enum(COMPANY_SOURCE_FIELDS),
        label: z.string(),
        current: nullableText,
        source: nullableText,
        column: nullableText,
        status: z.enum(['bulunamadi', 'bos', 'gecersiz', 'ayni', 'farkli']),
        message: z.string(),
      }),
    ),
    nace: z.object({
      alanVar: z.boolean(),
      code: nullableText,
      raw: nullableText,
      column: nullableText,
      message: z.string(),
      suggestion: naceSuggestionSchema.nullable(),
    }),
  }),
  ...write,
  permission: 'edit',
});

export const topluContracts = [
  kaynakFirmalariBul,
  kaynakKaynaklariOlustur,
  kaynakOkuyucuOlusturToplu,
  kaynakVeritabaniAdiCoz,
  kaynakFirmaBilgisi,
] as const;
