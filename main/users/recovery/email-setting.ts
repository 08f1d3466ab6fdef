/*
 * Tells whether passwords may be reset by e-mail, from one stored setting.
 */
import { z } from 'zod';
import type { Db } from '../../db/connection.ts';
import { getSetting } from '../../db/stores/settings.ts';

export const EMAIL_RESET_KEY = 'recovery.email';

const emailResetSetting = z.object({ emailResetEnabled: z.boolean() });

/** On unless an administrator switched it off. */
export function isEmailResetEnabled(db: Db): boolean {
  // A missing or malformed value fails the parse and counts as on; only a stored false switches it
  // off.
  const stored = emailResetSetting.safeParse(getSetting(db, EMAIL_RESET_KEY));
  return !stored.success || stored.data.emailResetEnabled;
}
