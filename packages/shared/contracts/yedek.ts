/*
 * Declares two backup procedures: a plain read of the backup state, and an audited one that takes
 * a backup and needs the create permission. Both answer with entries of one schema.
 */
import { z } from 'zod';
import { BACKUP_KINDS, KEY_WRAPS } from '../backup/kinds.ts';
import { defineProcedure } from './define.ts';

const NO_MONTH = 'Yedekleme muhasebe tutarını değiştirmez.';

/**
 * A restore is logged in the same shape as a backup, hence the extra kind. The file name, size and
 * key wrap may be null, which leaves room for an entry with status 'hata' that has none of them.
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
  /** The file is where it was written. */
  available: z.boolean(),
});
export type BackupEntry = z.infer<typeof backupEntry>;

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

export const yedekCreateNow = defineProcedure({
  name: 'yedek.createNow',
  description: 'Şifreli yedek alır ve yazılan dosyayı okuyup doğrular.',
  input: z.object({}),
  output: z.object({ entry: backupEntry }),
  permission: 'create',
  audit: true,
  periodExempt: NO_MONTH,
});

export const yedekContracts = [yedekStatus, yedekCreateNow] as const;
