/*
 * Declares the shape in which a data source is shown to callers, with the operations that list the
 * sources of a company and that follow or stop a running source job. The source schema is the
 * centre: the neighbouring contracts import it and answer with it after a change, so a caller can
 * replace its copy as a whole. A field added or tightened here therefore affects their answers as
 * well.
 */
import { z } from 'zod';
import { ACCESS_MODES, ACCOUNTING_PROGRAMS } from '../../kaynak/programs.ts';
import { connectionTestResultSchema } from '../../kaynak/sql/permissions.ts';
import { longJobOperation } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';

/** The server under which a source was set up together with others. */
export const programGroupSchema = z.object({ server: z.string(), instance: nullableText, label: z.string() });

/** The one shape in which a source leaves the main process: it never holds a password. */
export const dataSourceSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  name: z.string(),
  program: z.enum(ACCOUNTING_PROGRAMS),
  kind: z.enum(['sql', 'dosya']),
  accessMode: z.enum(ACCESS_MODES),
  host: z.string(),
  instance: nullableText,
  port: z.int().nullable(),
  database: nullableText,
  auth: z.enum(['sql', 'windows']),
  username: nullableText,
  hasSecret: z.boolean(),
  encrypt: z.boolean(),
  trustCert: z.boolean(),
  allowExternal: z.boolean(),
  /** This computer, the private network, or beyond. */
  addressScope: z.enum(['yerel', 'ozel', 'dis']),
  /** The same for all ways of writing one SQL Server instance. */
  serverKey: z.string(),
  profileId: nullableText,
  profileName: nullableText,
  profileVerified: z.enum(['dogrulandi', 'dogrulanmali']).nullable(),
  status: z.enum(['taslak', 'hazir', 'reddedildi', 'arsiv']),
  lastTestAt: nullableText,
  lastTest: connectionTestResultSchema.nullable(),
  schedule: z.enum(['kapali', 'saatlik', 'gunluk']),
  schedulePeriodId: nullableText,
  watchFolderLabel: nullableText,
  lastSync: z
    .object({
      id: z.string(),
      at: z.string(),
      status: z.enum(['basarili', 'degisiklik_yok', 'hata']),
      rowsRead: z.int(),
      message: nullableText,
    })
    .nullable(),
  backup: z
    .object({
      id: z.string(),
      fileName: z.string(),
      backupDate: nullableText,
      databaseName: z.string(),
      status: z.enum(['geri_yuklendi', 'silindi']),
    })
    .nullable(),
  programGroup: programGroupSchema.nullable(),
  note: nullableText,
  version: versionSchema,
  createdAt: z.string(),
});
/**
 * Taken from the schema's output side, so the type can't drift from what the parse lets through.
 */
export type DataSource = z.output<typeof dataSourceSchema>;

/**
 * Archived sources are left out unless asked for, because `includeArchived` defaults to false. The
 * operation names no module, unlike many of its neighbours.
 */
export const kaynakListe = defineProcedure({
  name: 'kaynak.liste',
  description:
    'Şirketin veri kaynaklarını adlarına göre listeler; parolaları vermez. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, includeArchived: z.boolean().default(false) }),
  output: z.array(dataSourceSchema),
  permission: 'read',
});

/**
 * Asking for progress and stopping a job share their whole definition apart from name and
 * description through `longJobOperation`. A change there alters both, so they keep addressing a
 * job in the same way.
 */
export const kaynakIsDurum = defineProcedure({
  name: 'kaynakIs.durum',
  description:
    'Kullanıcının başlattığı veri kaynağı işinin ne kadar ilerlediğini verir. Hiçbir kaydı değiştirmez.',
  ...longJobOperation,
});

/**
 * Stopping is a request of its own, sent while the operation that began the job is still under
 * way. By its description a stopped job writes no records, so a caller must not count on partial
 * results.
 */
export const kaynakIsIptal = defineProcedure({
  name: 'kaynakIs.iptal',
  description: 'Kullanıcının başlattığı veri kaynağı işini durdurur; durdurulan iş kayıt yazmaz.',
  ...longJobOperation,
});

/**
 * The order has no meaning within this file. What matters is that a contract is named here, since
 * the index takes this list and not the single exports.
 */
export const kaynakContracts = [kaynakListe, kaynakIsDurum, kaynakIsIptal] as const;
