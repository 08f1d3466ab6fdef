/*
 * Answers the notification operations: listing, reading and closing alerts, the categories, each
 * user's preferences and quiet hours, and the common settings. The list joins stored alerts that
 * the user hears with suggestions made afresh for each call. Reading and closing both pass through
 * requireAlert, which checks reach, visibility, right and version in turn, before setStatus saves
 * the change and writes the audit record. System categories can be neither closed nor switched
 * off, and both refusals give the same reason.
 */
import { PERMISSION_LABELS } from '#shared/access/permissions.ts';
import {
  CATEGORY_CODES,
  type CategoryCode,
  categoryCodeOf,
  NOTIFICATION_CATEGORIES,
  SYSTEM_CATEGORY_LOCK_REASON,
} from '#shared/bildirim/categories.ts';
import {
  bildirimClose,
  bildirimKategoriler,
  bildirimList,
  bildirimMarkRead,
  bildirimSessizSaatlerGuncelle,
  bildirimSettings,
  bildirimTercihGuncelle,
  bildirimTercihler,
  bildirimUpdateSettings,
  type NotificationCategoryDto,
  type NotificationItem,
} from '#shared/contracts/bildirim/bildirim.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { assertExpectedVersion, findById, saveWithHistory } from '../db/history/save.ts';
import { alerts } from '../db/schema/index.ts';
import type { AlertRow } from '../db/stores/bildirim/alerts.ts';
import {
  saveNotificationPreference,
  saveQuietHours,
} from '../db/stores/bildirim/notification-preferences.ts';
import { putSetting } from '../db/stores/settings.ts';
import { getUser } from '../db/stores/users/users.ts';
import { companyIdsInReach, type HandlerContext } from '../router/context.ts';
import { auditRecord } from '../router/guards.ts';
import type { Router } from '../router/router.ts';
import { isForAnother, mayMark } from './audience.ts';
import { heardAlerts } from './heard-alerts.ts';
import { byUrgency, toNotificationItem, twoFactorSuggestion } from './items.ts';
import { effectivePreference, preferencesOf, quietHoursOf } from './preferences.ts';
import { notificationSettingsOf } from './settings.ts';

const NOTIFICATION_LIST_LIMIT = 100;

export function registerBildirimService(router: Router): void {
  router.handle(bildirimList, list);
  router.handle(bildirimMarkRead, markRead);
  router.handle(bildirimClose, close);
  router.handle(bildirimKategoriler, () => ({ categories: CATEGORY_CODES.map(toCategoryDto) }));
  router.handle(bildirimTercihler, preferences);
  router.handle(bildirimTercihGuncelle, savePreference);
  router.handle(bildirimSessizSaatlerGuncelle, saveHours);
  router.handle(bildirimSettings, (_input, ctx) => notificationSettingsOf(ctx.db));
  router.handle(bildirimUpdateSettings, (input, ctx) => {
    putSetting(ctx.repo, YONETIM_SETTING_KEYS.notifications, input);
    return input;
  });
}

function list(_input: unknown, ctx: HandlerContext) {
  const items = heardAlerts(ctx, companyIdsInReach(ctx)).map((alert) => toNotificationItem(alert, ctx.user));
  // Sorting comes before cutting, so the limit drops the least urgent. Of 130 alerts and one
  // suggestion, the last 31 in order are left out.
  return { items: [...items, ...suggestions(ctx)].sort(byUrgency).slice(0, NOTIFICATION_LIST_LIMIT) };
}

function suggestions(ctx: HandlerContext): NotificationItem[] {
  const { id, role } = ctx.requireUser();
  // Advises only the role 'sahip'. A user without a record counts as not yet protected.
  return role === 'sahip' && !getUser(ctx.db, id)?.totpEnabled ? [twoFactorSuggestion(ctx.now)] : [];
}

/** The alert as the user saw it, when he may act on it. */
function requireAlert(ctx: HandlerContext, { id, version }: InputOf<typeof bildirimClose>): AlertRow {
  const alert = findById(ctx, alerts, id);
  // An alert that belongs to no company skips this check.
  if (alert?.companyId) ctx.assertCompanyAccess(alert.companyId);
  const user = ctx.requireUser();
  // A category that is missing from the preferences counts as hidden, just like one that is not
  // visible.
  const hidden =
    alert && (isForAnother(alert, user) || !preferencesOf(ctx.db, user).get(categoryCodeOf(alert))?.visible);
  if (!alert || hidden) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Uyarı'));
  // Comes after the check for visibility, so only someone who may see the alert learns which right
  // he lacks.
  if (!mayMark(alert, user))
    throw new ZvError(
      'YETKI_YOK',
      `Uyarı herkes için okundu sayılır ya da kapanır; bunun için '${PERMISSION_LABELS.edit}' yetkisi gerekir.`,
      { permission: 'edit' },
    );
  // Comes last, so a stale version is reported only to someone who could otherwise have acted.
  assertExpectedVersion('alerts', alert, version);
  return alert;
}

function markRead(input: InputOf<typeof bildirimMarkRead>, ctx: HandlerContext) {
  // An alert that is no longer 'acik' is returned unchanged, without a new version or audit
  // record. The version must match even then.
  const alert = requireAlert(ctx, input);
  return {
    item:
      alert.status === 'acik'
        ? setStatus(ctx, alert, { status: 'okundu' })
        : toNotificationItem(alert, ctx.user),
  };
}

function close(input: InputOf<typeof bildirimClose>, ctx: HandlerContext) {
  const alert = requireAlert(ctx, input);
  if (NOTIFICATION_CATEGORIES[categoryCodeOf(alert)].system)
    throw new ZvError('DOGRULAMA', SYSTEM_CATEGORY_LOCK_REASON);
  return { item: setStatus(ctx, alert, { status: 'kapandi', resolvedAt: ctx.now, dismissed: true }) };
}

function setStatus(
  ctx: HandlerContext,
  { id, version, companyId }: AlertRow,
  change: Pick<AlertRow, 'status'> & Partial<Pick<AlertRow, 'resolvedAt' | 'dismissed'>>,
): NotificationItem {
  // The answer is built from the saved row, so it carries the new version, which the client must
  // send with its next change.
  const saved = saveWithHistory(alerts, { id, version, ...change }, ctx.repo, null, { action: 'status' });
  auditRecord(ctx, { table: 'alerts', id, companyId, after: { status: saved.status } });
  return toNotificationItem(saved, ctx.user);
}

function toCategoryDto(code: CategoryCode): NotificationCategoryDto {
  // Whatever is not taken out by name here goes to the client through the rest. The link is taken
  // out for that reason, and a field added to the categories would be sent along.
  const { system, severities, link: _, ...category } = NOTIFICATION_CATEGORIES[code];
  return {
    ...category,
    code,
    klasses: system ? ['sistem'] : [...severities],
    locked: system,
    lockReason: system ? SYSTEM_CATEGORY_LOCK_REASON : null,
  };
}

function preferences(_input: unknown, ctx: HandlerContext) {
  const user = ctx.requireUser();
  return {
    quietHours: quietHoursOf(ctx.db, user.id),
    preferences: [...preferencesOf(ctx.db, user).values()],
  };
}

function savePreference(input: InputOf<typeof bildirimTercihGuncelle>, ctx: HandlerContext) {
  const user = ctx.requireUser();
  if (NOTIFICATION_CATEGORIES[input.category].system)
    throw new ZvError('DOGRULAMA', SYSTEM_CATEGORY_LOCK_REASON);
  // The userId stands after the input, so the preference is filed under the signed-in user
  // whatever the input holds.
  const saved = saveNotificationPreference(ctx.repo, { ...input, userId: user.id });
  return effectivePreference(ctx.db, input.category, saved, user);
}

function saveHours(
  { enabled, start, end, version }: InputOf<typeof bildirimSessizSaatlerGuncelle>,
  ctx: HandlerContext,
) {
  const { id: userId } = ctx.requireUser();
  saveQuietHours(ctx.repo, { userId, enabled, startTime: start, endTime: end, version });
  // Reads the hours anew after saving, so the reply has the same form as in the preferences.
  return quietHoursOf(ctx.db, userId);
}
