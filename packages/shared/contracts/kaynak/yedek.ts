/*
 * Declares the contracts that turn backup files of an accounting program into read-only database
 * copies that a data source can read. Picking a file gives a session with a token; the restore
 * takes that token in place of a path and returns the source together with a backup row. Backup
 * rows can be listed for a company or for the user, and a row's id and version are what the
 * deletion asks for. Two sets of access flags are shared among the procedures.
 */
import { z } from 'zod';
import { ACCOUNTING_PROGRAMS } from '../../kaynak/programs.ts';
import { backupFormatSchema, RESTORABLE_FORMATS } from '../../kaynak/yedek/formats.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { adminLoginSchema, connectionSchema, sourceNameSchema } from './baglanti.ts';
import { dataSourceSchema } from './kaynak.ts';

export const BACKUP_MULTI_PICK_LIMIT = 50;
/** Typed before a database is made on the accounting program's own server. */
export const INSTANCE_COPY_CONFIRM = 'KOPYA';

/** Stands for a picked file: its path never reaches the window. */
export const backupTokenSchema = z.string().regex(/^[0-9a-f]{32}$/);

/**
 * Where the copy is made; "ornek" is the program's own server, which needs the additional server,
 * admin and confirm fields of the restore.
 */
const modeSchema = z.enum(['yerel', 'ornek']);

/**
 * What is known of a file before it is restored. alreadyRestored is null unless a copy made from
 * it was found, so a window can point to that copy instead of offering a second restore.
 * innerFileName takes no value but null.
 */
const pickedBackupSchema = z.object({
  token: z.string(),
  fileName: z.string(),
  sizeBytes: z.int(),
  modifiedAt: z.string(),
  format: backupFormatSchema,
  innerFileName: z.null(),
  sha256: z.string(),
  alreadyRestored: z
    .object({ backupId: z.string(), databaseName: z.string(), restoredAt: z.string() })
    .nullable(),
  warnings: z.array(z.string()),
});
export type BackupSessionView = z.output<typeof pickedBackupSchema>;

/**
 * A restored copy as stored. Its format must be one of RESTORABLE_FORMATS, while a picked file's
 * is checked by backupFormatSchema. A deleted copy can still be described, by status "silindi" and
 * droppedAt, so a row is no proof that the database stands.
 */
export const sourceBackupSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  dataSourceId: nullableText,
  fileName: z.string(),
  sha256: z.string(),
  format: z.enum(RESTORABLE_FORMATS),
  mode: modeSchema,
  databaseName: z.string(),
  backupDate: nullableText,
  sourceDatabaseName: nullableText,
  status: z.enum(['geri_yuklendi', 'silindi']),
  restoredAt: z.string(),
  droppedAt: nullableText,
  message: nullableText,
  version: versionSchema,
});
export type SourceBackup = z.output<typeof sourceBackupSchema>;

/**
 * Shared by both pickers: closing the dialog is an ordinary answer, not an error, and it carries
 * no session.
 */
const cancelled = z.object({ status: z.literal('iptal') });
const IMPORTS = { permission: 'import', module: 'analiz' } as const;
/**
 * Kept apart from IMPORTS because the pickers change no record and so take neither an audit entry
 * nor a period exemption.
 */
const WRITES = { audit: true, periodExempt: 'Yedek kopyası bir muhasebe ayına ait değildir.' } as const;

export const kaynakYedekSec = defineProcedure({
  name: 'kaynak.yedekSec',
  description:
    'Muhasebe programının bir yedek dosyasını seçtirir, biçimini tanır ve özetini hesaplar. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, jobId: jobIdSchema }),
  output: z.discriminatedUnion('status', [
    cancelled,
    z.object({ status: z.literal('ok'), session: pickedBackupSchema }),
  ]),
  ...IMPORTS,
});

/**
 * Unlike the single picker it takes no company: the files may be assigned to companies later, as
 * the restore asks for companyId itself.
 */
export const kaynakYedeklerSec = defineProcedure({
  name: 'kaynak.yedeklerSec',
  description:
    'Birden çok yedek dosyasını seçtirir, biçimlerini tanır ve özetlerini hesaplar. Hiçbir kaydı değiştirmez.',
  input: z.object({ jobId: jobIdSchema }),
  output: z.discriminatedUnion('status', [
    cancelled,
    z.object({ status: z.literal('ok'), sessions: z.array(pickedBackupSchema) }),
  ]),
  ...IMPORTS,
});

/**
 * The schema doesn't tie mode to server, admin and confirm: "ornek" without them still parses. It
 * also only limits confirm to 40 characters and doesn't compare it with INSTANCE_COPY_CONFIRM.
 */
export const kaynakYedekGeriYukle = defineProcedure({
  name: 'kaynak.yedekGeriYukle',
  description:
    'Seçilen yedeği salt okunur bir kopya olarak geri yükler ve bir veri kaynağına bağlar. Kopyası duran yedeği ikinci kez yüklemez; yönetici parolasını saklamaz.',
  input: z.object({
    companyId: idSchema,
    token: backupTokenSchema,
    mode: modeSchema,
    name: sourceNameSchema,
    program: z.enum(ACCOUNTING_PROGRAMS),
    /** A source that read an earlier copy; none makes a new one. */
    sourceId: orNone(idSchema),
    /** The last three are for a copy on the program's own server. */
    server: orNone(connectionSchema),
    admin: orNone(adminLoginSchema),
    confirm: orNone(z.string().max(40)),
    jobId: jobIdSchema,
  }),
  output: z.object({ source: dataSourceSchema, backup: sourceBackupSchema, warnings: z.array(z.string()) }),
  ...IMPORTS,
  ...WRITES,
});

export const kaynakYedekler = defineProcedure({
  name: 'kaynak.yedekler',
  description:
    'Şirketin geri yüklenmiş yedek kopyalarını, en yenisi başta, listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.array(sourceBackupSchema),
  permission: 'read',
});

export const kaynakKopyalar = defineProcedure({
  name: 'kaynak.kopyalar',
  description: 'Kullanıcının bütün şirketlerinde duran yedek kopyalarını listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(sourceBackupSchema),
  permission: 'read',
});

/**
 * Takes WRITES but not IMPORTS, so it has its own "delete" permission and no module. admin may be
 * none. The answer is the backup row, not the source that read the copy.
 */
export const kaynakKopyaSil = defineProcedure({
  name: 'kaynak.kopyaSil',
  description:
    'Bir yedek kopyasının veri tabanını siler. Onu okuyan kaynak yeni bir yedek bekler; okunmuş veriler kalır.',
  input: z.object({
    backupId: idSchema,
    version: versionSchema,
    reason: reasonSchema,
    admin: orNone(adminLoginSchema),
    jobId: jobIdSchema,
  }),
  output: sourceBackupSchema,
  permission: 'delete',
  ...WRITES,
});

export const kopyaContracts = [
  kaynakYedekSec,
  kaynakYedeklerSec,
  kaynakYedekGeriYukle,
  kaynakYedekler,
  kaynakKopyalar,
  kaynakKopyaSil,
] as const;
