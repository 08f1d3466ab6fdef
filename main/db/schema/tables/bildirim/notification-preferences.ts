import { text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** How a user wants to hear of one category of notifications; without a row the category's defaults hold. */
export const notificationPreferences = table(
  'notification_preferences',
  {
    id: idColumn(),
    userId: text().notNull(),
    category: text().notNull(),
    enabled: flagColumn().notNull(),
    channelInapp: flagColumn().notNull(),
    channelDesktop: flagColumn().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('notification_preferences_user_category_uq').on(t.userId, t.category)],
);

/** The hours in which a user gets no desktop notifications. */
export const notificationQuietHours = table(
  'notification_quiet_hours',
  {
    id: idColumn(),
    userId: text().notNull(),
    enabled: flagColumn().notNull(),
    /** "18:00" */
    startTime: text().notNull(),
    endTime: text().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('notification_quiet_hours_user_uq').on(t.userId)],
);
