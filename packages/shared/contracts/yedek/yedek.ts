/*
 * Declares the procedures that take, set up, open and restore backups. A restore goes through
 * steps joined by tokens: picking a file gives a file token, opening takes that token or the id of
 * a log entry and gives a second token, and restoring or closing takes the second one. Two shared
 * sets of permission fields are spread into the administrative procedures, and the one for writing
 * adds the audit mark.
 */
import { z } from 'zod';
import { BACKUP_KINDS, KEY_WRAPS } from '../../yedek/kinds.ts';
import { backupSettingsSchema } from '../../yedek/settings.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, reasonSchema } from '../fields.ts';
import { newPassword, PASSWORDS_DIFFER, typedPassword } from '../users/auth.ts';

const NO_MONTH = 'Yedekleme muhasebe tutarını değiştirmez.';

/**
 * Backups and restores share one log, so a reader who wants backups alone has to leave out the
 * kind 'geri_yukleme'. A failed entry can lack a file name, size and key wrap, so these need a
 * null check even where an entry exists.
 */
const backupEntry = z.object({
  id: z.string(),
  at: z.string(),
  kind: z.enum([...BACKUP_KINDS, 'geri_yukleme']),
  fileName: z.string().nullable(),
  sizeBytes: z.number().nullable(),
  keyWrap: z.enum(KEY_WRAPS).nullable(),
  status: z.enum(['tamam', 'hata']),
  message: z.string().nullable(),
  /** When the data was last found to be still that of this backup. */
  unchangedAt: z.string().nullable(),
  /** The file is where it was written. */
  available: z.boolean(),
});
export type BackupEntry = z.infer<typeof backupEntry>;

/**
 * Asks for the read permission and names no module, unlike the overview below, which belongs to
 * 'yonetim'. last is null while there is no successful backup.
 */
export const yedekStatus = defineProcedure({
  name: 'yedek.status',
  description:
    'Son başarılı yedeği ve parolalı yedek zamanının gelip gelmediğini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    last: backupEntry.nullable(),
    autoEnabled: z.boolean(),
    reminderDue: z.boolean(),
  }),
  permission: 'read',
});

/**
 * For the recovery password there is just the time it was set, null when there is none. The
 * password itself isn't stored, so it can't be given.
 */
export const yedekOverview = defineProcedure({
  name: 'yedek.overview',
  description: 'Yedek ayarlarını ve yedek günlüğünün son satırlarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    settings: backupSettingsSchema,
    /** How often an automatic backup is taken. */
    intervalMinutes: z.int(),
    backupDir: z.string(),
    recoveryPasswordSetAt: z.string().nullable(),
    /** The system doesn't open this computer's key any more: no backup is encrypted until there is a new one. */
    keyLost: z.boolean(),
    entries: z.array(backupEntry),
  }),
  permission: 'read',
  module: 'yonetim',
});
export type BackupOverview = z.infer<(typeof yedekOverview)['output']>;

/**
 * The entry's schema also allows the status 'hata', so an answer alone doesn't prove that a backup
 * was made: the caller has to look at entry.status and message.
 */
export const yedekCreateNow = defineProcedure({
  name: 'yedek.createNow',
  description: 'Şifreli yedek alır ve yazılan dosyayı okuyup doğrular.',
  input: z.object({}),
  output: z.object({ entry: backupEntry }),
  permission: 'create',
  audit: true,
  periodExempt: NO_MONTH,
});

const managed = { permission: 'manageUsers', module: 'yonetim' } as const;
/**
 * Spread last into a procedure, these fields replace any permission, module or audit mark written
 * above the spread. A procedure that needs another permission must therefore not use it, as
 * yedekCreateNow doesn't.
 */
const writing = { ...managed, audit: true, periodExempt: NO_MONTH } as const;

/**
 * The rules for a new password apply to the first field; the second is a plain string that is
 * merely compared. The path puts the error on the second field: 'abc' with 'abd' is reported at
 * passwordConfirm and not on the form as a whole.
 */
const newPasswordPair = z
  .object({ password: newPassword, passwordConfirm: z.string() })
  .refine(({ password, passwordConfirm }) => password === passwordConfirm, {
    path: ['passwordConfirm'],
    error: PASSWORDS_DIFFER,
  });

/**
 * A null entry keeps a cancelled file choice apart from a backup that failed, which the schema can
 * express as an entry with status 'hata'.
 */
export const yedekCreatePortable = defineProcedure({
  name: 'yedek.createPortable',
  description:
    'Seçilen dosyaya, verilen parolayla her bilgisayarda açılan bir yedek alır. Bütün şirketlere erişim ister.',
  input: newPasswordPair,
  /** null when no file was chosen. */
  output: z.object({ entry: backupEntry.nullable() }),
  ...writing,
});

export const yedekSaveSettings = defineProcedure({
  name: 'yedek.saveSettings',
  description:
    'Otomatik yedek, ikinci konum, saklama ve hatırlatma ayarlarını kaydeder. Bütün şirketlere erişim ister.',
  input: backupSettingsSchema,
  output: backupSettingsSchema,
  ...writing,
});

/**
 * This merely returns the choice. The folder takes effect once it is sent with the settings
 * through yedekSaveSettings.
 */
export const yedekPickFolder = defineProcedure({
  name: 'yedek.pickFolder',
  description: 'Yedeklerin ikinci konumu için klasör seçtirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ folder: z.string().nullable() }),
  ...managed,
});

export const yedekOpenFolder = defineProcedure({
  name: 'yedek.openFolder',
  description: 'Yedek klasörünü dosya gezgininde açar. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
  module: 'yonetim',
});

/**
 * It works for backups taken from now on; earlier ones aren't changed. Removing the password is
 * just as one-sided: backups made with it still need it elsewhere.
 */
export const yedekSetRecoveryPassword = defineProcedure({
  name: 'yedek.setRecoveryPassword',
  description:
    'Bundan sonraki yedeklerin başka bilgisayarda da açılmasını sağlayan kurtarma parolasını belirler. Parola saklanmaz. Bütün şirketlere erişim ister.',
  input: newPasswordPair,
  output: z.object({ enabled: z.literal(true), setAt: z.string() }),
  ...writing,
});

export const yedekClearRecoveryPassword = defineProcedure({
  name: 'yedek.clearRecoveryPassword',
  description:
    'Kurtarma parolasını kaldırır; önceki yedekler onunla açılmaya devam eder. Bütün şirketlere erişim ister.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  ...writing,
});

/**
 * The way out when the overview reports keyLost, since no backup is encrypted until there is a new
 * key.
 */
export const yedekRenewKey = defineProcedure({
  name: 'yedek.renewKey',
  description:
    'Windows parolası sıfırlandığı için açılmayan anahtarın yerine yenisini oluşturur. Yalnız sahip kullanabilir.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  ...writing,
});

/**
 * The answer holds a token and a name but no path. The token goes to yedekOpen as fileToken; file
 * is null when nothing was chosen.
 */
export const yedekPickFile = defineProcedure({
  name: 'yedek.pickFile',
  description: 'Geri yüklenecek yedek dosyasını seçtirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ file: z.object({ token: z.string(), name: z.string() }).nullable() }),
  ...managed,
});

/**
 * The password is optional because the caller may not know that one is needed: he first opens
 * without it, and on 'parola_gerekli' asks the user and calls again with the same source. The
 * union tries entryId first, so a source with both a valid entryId and a fileToken is read as the
 * log entry and the other field is dropped. The token exists in the 'ok' answer alone.
 */
export const yedekOpen = defineProcedure({
  name: 'yedek.open',
  description:
    'Yedek günlüğündeki ya da seçilen yedeği açar, baştan sona doğrular ve içindekileri özetler. Hiçbir kaydı değiştirmez.',
  input: z.object({
    source: z.union([z.object({ entryId: idSchema }), z.object({ fileToken: z.string() })]),
    password: typedPassword.optional(),
  }),
  output: z.discriminatedUnion('status', [
    z.object({
      status: z.literal('ok'),
      token: z.string(),
      createdAt: z.string(),
      appVersion: z.string(),
      companies: z.array(z.string()),
      totalRows: z.int(),
      fileCount: z.int(),
      /** Who can sign in once the backup is restored. */
      users: z.array(
        z.object({
          username: z.string(),
          displayName: z.string(),
          /** His second factor was set up on another computer: here only recovery codes work. */
          needsRecoveryCode: z.boolean(),
          recoveryCodesLeft: z.int(),
        }),
      ),
    }),
    z.object({ status: z.literal('parola_gerekli'), message: z.string() }),
  ]),
  ...managed,
});
export type OpenedBackupSummary = Extract<z.infer<(typeof yedekOpen)['output']>, { status: 'ok' }>;

/**
 * Takes the token from yedekOpen, not the fileToken of the picked file. It is for an opened backup
 * that the user decides not to restore, whose temporary copy would otherwise remain.
 */
export const yedekClose = defineProcedure({
  name: 'yedek.close',
  description: 'Açılan yedeğin geçici kopyasını siler. Hiçbir kaydı değiştirmez.',
  input: z.object({ token: z.string() }),
  output: z.object({ ok: z.literal(true) }),
  ...managed,
});

/**
 * Because it takes the token of an opened backup and not a file, a restore has to follow
 * yedekOpen, which verifies the backup from end to end. safetyCopy isn't nullable: a successful
 * answer has to name the copy taken beforehand.
 */
export const yedekRestore = defineProcedure({
  name: 'yedek.restore',
  description:
    'Açılan yedeği bütün verinin yerine koyar; önce güvenlik kopyası alır. Başarısız olursa veri olduğu gibi kalır. Bütün şirketlere erişim ister ve oturumu kapatır.',
  input: z.object({ token: z.string(), reason: reasonSchema }),
  output: z.object({ createdAt: z.string(), safetyCopy: z.string() }),
  ...writing,
});

/**
 * The list is kept by hand, so a new procedure has to be added here to reach yedekOperations.
 */
export const yedekContracts = [
  yedekStatus,
  yedekOverview,
  yedekCreateNow,
  yedekCreatePortable,
  yedekSaveSettings,
  yedekPickFolder,
  yedekOpenFolder,
  yedekSetRecoveryPassword,
  yedekClearRecoveryPassword,
  yedekRenewKey,
  yedekPickFile,
  yedekOpen,
  yedekClose,
  yedekRestore,
] as const;
