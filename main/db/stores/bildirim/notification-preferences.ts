/*
 * Reads and saves a user's notification preference for a category and the user's quiet hours. Both
 * saves take the same path: they look up the current row by what identifies it, compare its
 * version with the one the caller last read, and only then hand the row to saveWithHistory. The
 * caller never passes an id, and the reads of a single record give undefined where nothing was
 * saved.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { assertExpectedVersion, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { notificationPreferences, notificationQuietHours } from '../../schema/index.ts';

export type NotificationPreferenceRow = typeof notificationPreferences.$inferSelect;
export type QuietHoursRow = typeof notificationQuietHours.$inferSelect;

/** `version` is null while the user has never saved the record. */
type Saved<Row, Fields extends keyof Row> = Pick<Row, Fields> & { version: number | null };

export const listNotificationPreferences = (db: Db, userId: string): NotificationPreferenceRow[] =>
  db.select().from(notificationPreferences).where(eq(notificationPreferences.userId, userId)).all();

export const getNotificationPreference = (
  db: Db,
  userId: string,
  category: NotificationPreferenceRow['category'],
): NotificationPreferenceRow | undefined =>
  db
    .select()
    .from(notificationPreferences)
    .where(and(eq(notificationPreferences.userId, userId), eq(notificationPreferences.category, category)))
    .get();

/** What every user chose for the category; users without a row keep its defaults. */
export const listCategoryPreferences = (
  db: Db,
  category: NotificationPreferenceRow['category'],
): NotificationPreferenceRow[] =>
  db.select().from(notificationPreferences).where(eq(notificationPreferences.category, category)).all();

export const getQuietHours = (db: Db, userId: string): QuietHoursRow | undefined =>
  db.select().from(notificationQuietHours).where(eq(notificationQuietHours.userId, userId)).get();

export function saveNotificationPreference(
  repo: RepoContext,
  {
    version,
    ...values
  }: Saved<NotificationPreferenceRow, 'userId' | 'category' | 'enabled' | 'channelInapp' | 'channelDesktop'>,
  reason: string | null = null,
): NotificationPreferenceRow {
  const current = getNotificationPreference(repo.db, values.userId, values.category);
  // Null fits only a missing row, a number only a row at that version. With version 1 stored, null
  // throws SURUM_CAKISMASI, while 1 passes and the save gives version 2.
  assertExpectedVersion('notification_preferences', current, version);
  // Without a current row both id and version are undefined and a new row is created; otherwise
  // they name the row to update.
  const row = { ...values, id: current?.id, version: current?.version };
  return saveWithHistory(notificationPreferences, row, repo, reason);
}

export function saveQuietHours(
  repo: RepoContext,
  { version, ...values }: Saved<QuietHoursRow, 'userId' | 'enabled' | 'startTime' | 'endTime'>,
  reason: string | null = null,
): QuietHoursRow {
  // The user id alone finds the row, as quiet hours have no category.
  const current = getQuietHours(repo.db, values.userId);
  assertExpectedVersion('notification_quiet_hours', current, version);
  const row = { ...values, id: current?.id, version: current?.version };
  return saveWithHistory(notificationQuietHours, row, repo, reason);
}
