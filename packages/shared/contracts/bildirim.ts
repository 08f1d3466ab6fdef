import { z } from 'zod';
import { NOTIFICATION_KLASSES } from '../notifications/badge.ts';

/** A notification or a suggestion as the bell shows it. */
export const notificationItemSchema = z.object({
  id: z.string(),
  kind: z.string(),
  category: z.string(),
  categoryLabel: z.string(),
  klass: z.enum(NOTIFICATION_KLASSES),
  severity: z.enum(['kritik', 'uyari', 'bilgi']),
  status: z.enum(['acik', 'okundu', 'kapandi']),
  title: z.string(),
  body: z.string().nullable(),
  createdAt: z.string(),
  companyId: z.string().nullable(),
  dueDate: z.string().nullable(),
  version: z.int(),
  /** Stays until its cause is gone. */
  pinned: z.boolean(),
  closable: z.boolean(),
  /** Computed for the moment, never stored. */
  suggestion: z.boolean(),
  /** The screen where something can be done about it. */
  link: z.string().nullable(),
  linkSearch: z.record(z.string(), z.string()).nullable(),
  actionLabel: z.string().nullable(),
  /** How the window follows the link. */
  action: z.string().nullable(),
});
export type NotificationItem = z.output<typeof notificationItemSchema>;
