import { z } from 'zod';

/** Automatic backups that stay in each folder however old they are. */
export const BACKUP_KEEP_MINIMUM = 5;

const days = z.int().min(1, 'En az 1 gün olmalıdır.').max(3650, 'En çok 3650 gün olabilir.');

export const backupSettingsSchema = z.object({
  autoEnabled: z.boolean(),
  /** A second folder that receives a copy of each automatic backup. */
  secondaryDir: z.string().nullable(),
  retentionLocalDays: days,
  retentionSecondaryDays: days,
  /** After how many days without a password-protected backup the user is reminded of one. */
  reminderDays: days,
});
export type BackupSettings = z.infer<typeof backupSettingsSchema>;

export const BACKUP_DEFAULTS: BackupSettings = {
  autoEnabled: true,
  secondaryDir: null,
  retentionLocalDays: 30,
  retentionSecondaryDays: 90,
  reminderDays: 30,
};
