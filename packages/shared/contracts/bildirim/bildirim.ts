/*
 * Describes the notifications of the bell, each user's preferences and the desktop switch of the
 * computer. Listing gives items with an id and a version, and marking or closing one sends both
 * back. Preferences work alike: they are read together with the quiet hours, and each is saved
 * with the version that came along. The desktop switch stands apart, has no version and needs a
 * stronger permission to change.
 */
import { z } from 'zod';
import { NOTIFICATION_KLASSES } from '../../bildirim/badge.ts';
import { CATEGORY_CODES } from '../../bildirim/categories.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, versionSchema } from '../fields.ts';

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
  /** It counts as read for everybody, so not all may say so. */
  markable: z.boolean(),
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

/**
 * `visible` and `locked` are told to the user but can't be set: the update picks its input from
 * this schema without them.
 */
const preferenceSchema = z.object({
  category: z.enum(CATEGORY_CODES),
  /** false for a category that only managers see. */
  visible: z.boolean(),
  enabled: z.boolean(),
  channelInapp: z.boolean(),
  channelDesktop: z.boolean(),
  /** A system category, which nobody can change. */
  locked: z.boolean(),
  /** null while the user has never saved the category. */
  version: z.int().nullable(),
});
export type NotificationPreference = z.output<typeof preferenceSchema>;

/**
 * Both digits of the hour are required: '09:05' passes, '9:05' and '24:00' fail, and 23:59 is the
 * latest time.
 */
const timeOfDay = z
  .string()
  .regex(/^([01]\d|2[0-3]):[0-5]\d$/, 'Saati SS:DD biçiminde yazın, örneğin 18:00.');

/**
 * No order is demanded between the times, so 22:00 to 07:00 is valid and runs past midnight. Both
 * are required even while the quiet hours are switched off.
 */
const quietHoursSchema = z.object({
  enabled: z.boolean(),
  start: timeOfDay,
  end: timeOfDay,
  version: z.int().nullable(),
});

/**
 * Belongs to the computer and not to a user, and unlike the preferences it carries no version.
 */
const settingsSchema = z.object({
  /** Desktop notifications for everybody who uses this computer. */
  windows: z.boolean(),
});

/**
 * Shared by every writing procedure below as its reason for not being bound to an accounting
 * period.
 */
const NO_MONTH = 'Bildirimler muhasebe tutarını değiştirmez.';
/**
 * Identifies a notification for marking and closing; both values come from a listed item.
 */
const alertVersion = z.object({ id: idSchema, version: versionSchema });

/**
 * The input doesn't name the user, so the handler must learn from the call itself whose
 * notifications to give. Stored notifications and suggestions share one array; `suggestion` tells
 * them apart.
 */
export const bildirimList = defineProcedure({
  name: 'bildirim.list',
  description:
    'Kullanıcının görebileceği açık bildirimleri ve önerileri önem sırasıyla verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ items: z.array(notificationItemSchema) }),
  permission: 'read',
});

/**
 * Writes, yet asks only for 'read', so the permission alone doesn't decide who may mark an item:
 * `markable` tells that. The item comes back with the version to use for a next step, such as
 * closing it.
 */
export const bildirimMarkRead = defineProcedure({
  name: 'bildirim.markRead',
  description: 'Bir bildirimi okundu olarak işaretler; bildirim listede kalır.',
  input: alertVersion,
  output: z.object({ item: notificationItemSchema }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Check `closable` before offering this. The closed item is still returned, although the list no
 * longer gives it.
 */
export const bildirimClose = defineProcedure({
  name: 'bildirim.close',
  description:
    'Bir bildirimi kapatır ve listeden kaldırır. Sistem bildirimleri kapatılamaz; nedenleri giderilince kalkar.',
  input: alertVersion,
  output: z.object({ item: notificationItemSchema }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Gives the categories with their defaults, independent of what a user has saved; the saved
 * choices come from `bildirimTercihler`.
 */
export const bildirimKategoriler = defineProcedure({
  name: 'bildirim.kategoriler',
  description: 'Bildirim kategorilerini ve varsayılan tercihlerini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    categories: z.array(
      z.object({
        code: z.enum(CATEGORY_CODES),
        label: z.string(),
        description: z.string(),
        klasses: z.array(z.enum(NOTIFICATION_KLASSES)),
        locked: z.boolean(),
        lockReason: z.string().nullable(),
        defaultEnabled: z.boolean(),
        defaultInapp: z.boolean(),
        defaultDesktop: z.boolean(),
        managersOnly: z.boolean(),
      }),
    ),
  }),
  permission: 'read',
});
/**
 * One element of the `categories` array, taken from the procedure's output schema so that the type
 * follows every change made there.
 */
export type NotificationCategoryDto = z.output<(typeof bildirimKategoriler)['output']>['categories'][number];

/**
 * Gives both halves of the preferences at once, each with the version that its own update call
 * expects.
 */
export const bildirimTercihler = defineProcedure({
  name: 'bildirim.tercihler',
  description: 'Kullanıcının bildirim tercihlerini ve sessiz saatlerini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ quietHours: quietHoursSchema, preferences: z.array(preferenceSchema) }),
  permission: 'read',
});

/**
 * Picks the fields a user may change; zod drops other keys, so a `locked` or `visible` sent along
 * has no effect. `version` is null for a category that was never saved.
 */
export const bildirimTercihGuncelle = defineProcedure({
  name: 'bildirim.tercihGuncelle',
  description:
    'Kullanıcının bir bildirim kategorisi için tercihini kaydeder. Sistem kategorileri değiştirilemez.',
  input: preferenceSchema.pick({
    category: true,
    enabled: true,
    channelInapp: true,
    channelDesktop: true,
    version: true,
  }),
  output: preferenceSchema,
  permission: 'read',
  audit: true,
  auditFields: ['category', 'enabled', 'channelInapp', 'channelDesktop'],
  periodExempt: NO_MONTH,
});

/**
 * Equal times are refused only while the quiet hours are on, as 18:00 to 18:00 could mean no time
 * or the whole day. With `enabled` false the first condition already holds and the same times
 * pass. The check sits on the input alone; the output uses the plain schema.
 */
export const bildirimSessizSaatlerGuncelle = defineProcedure({
  name: 'bildirim.sessizSaatlerGuncelle',
  description: 'Kullanıcının masaüstü bildirimi almadığı saatleri kaydeder.',
  input: quietHoursSchema.refine(({ enabled, start, end }) => !enabled || start !== end, {
    path: ['end'],
    error: 'Bitiş saati başlangıçla aynı olamaz; bütün gün için 00:00–23:59 yazın.',
  }),
  output: quietHoursSchema,
  permission: 'read',
  audit: true,
  auditFields: ['enabled', 'start', 'end'],
  periodExempt: NO_MONTH,
});

/**
 * Anyone who may read can see the switch; changing it takes more.
 */
export const bildirimSettings = defineProcedure({
  name: 'bildirim.settings',
  description:
    'Bu bilgisayarda masaüstü bildirimlerinin açık olup olmadığını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: settingsSchema,
  permission: 'read',
});

/**
 * Asks for 'edit' in 'yonetim', where the other writing calls here ask for 'read', because the
 * change affects all users of the computer.
 */
export const bildirimUpdateSettings = defineProcedure({
  name: 'bildirim.updateSettings',
  description: 'Masaüstü bildirimlerini bu bilgisayarın bütün kullanıcıları için açar ya da kapatır.',
  input: settingsSchema,
  output: settingsSchema,
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  auditFields: ['windows'],
  periodExempt: NO_MONTH,
});

/**
 * A new procedure must be added here too, or `bildirimOperations` won't contain it.
 */
export const bildirimContracts = [
  bildirimList,
  bildirimMarkRead,
  bildirimClose,
  bildirimKategoriler,
  bildirimTercihler,
  bildirimTercihGuncelle,
  bildirimSessizSaatlerGuncelle,
  bildirimSettings,
  bildirimUpdateSettings,
] as const;
