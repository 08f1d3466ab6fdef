import type { SessionUser } from '#shared/access/session-user.ts';
import {
  CATEGORY_CODES,
  type CategoryCode,
  categoryCodeOf,
  INCENTIVE_CATEGORIES,
  NOTIFICATION_CATEGORIES,
} from '#shared/bildirim/categories.ts';
import { QUIET_HOURS_DEFAULT, type QuietHours } from '#shared/bildirim/quiet-hours.ts';
import type { Db } from '../db/connection.ts';
import type { AlertSource } from '../db/stores/bildirim/alerts.ts';
import {
  getQuietHours,
  listCategoryPreferences,
  listNotificationPreferences,
  type NotificationPreferenceRow,
} from '../db/stores/bildirim/notification-preferences.ts';
import { permissionsOf } from '../db/stores/users/user-access.ts';
import { listUsers } from '../db/stores/users/users.ts';
import { holdsPermission } from '../router/context.ts';
import { customerAccessOf } from '../users/customer-access.ts';

type Viewer = Pick<SessionUser, 'id' | 'role' | 'permissions'>;

export interface EffectivePreference {
  category: CategoryCode;
  /** false for a category whose subject is closed to the user. */
  visible: boolean;
  enabled: boolean;
  channelInapp: boolean;
  channelDesktop: boolean;
  locked: boolean;
  /** null while the user has never saved the category. */
  version: number | null;
}

/** How a user hears of a category: as he chose, else by its defaults; nobody can change a system category. */
export function effectivePreference(
  db: Db,
  category: CategoryCode,
  row: NotificationPreferenceRow | undefined,
  viewer: Viewer,
): EffectivePreference {
  const { system, managersOnly, namesCustomers, defaultEnabled, defaultInapp, defaultDesktop } =
    NOTIFICATION_CATEGORIES[category];
  const visible =
    (!managersOnly || holdsPermission(viewer, 'manageUsers')) &&
    (!namesCustomers || customerAccessOf({ db, user: viewer }).allowed);
  const version = row?.version ?? null;
  if (system || !row)
    return {
      category,
      visible,
      enabled: defaultEnabled,
      channelInapp: defaultInapp,
      channelDesktop: defaultDesktop,
      locked: system,
      version,
    };
  const { enabled, channelInapp, channelDesktop } = row;
  return { category, visible, enabled, channelInapp, channelDesktop, locked: false, version };
}

export function preferencesOf(db: Db, user: Viewer): Map<CategoryCode, EffectivePreference> {
  const rows = listNotificationPreferences(db, user.id);
  return new Map(
    CATEGORY_CODES.map((category) => {
      const row = rows.find((candidate) => candidate.category === category);
      return [category, effectivePreference(db, category, row, user)];
    }),
  );
}

/**
 * Whether anybody would see an alert of this source; one that nobody wants is not worth a record. The days of incentives
 * also stand on the home screen and in the general summary.
 */
export function shouldRecordAlert(db: Db, source: AlertSource): boolean {
  const category = categoryCodeOf(source);
  const { system, defaultEnabled, defaultInapp, defaultDesktop } = NOTIFICATION_CATEGORIES[category];
  if (system || INCENTIVE_CATEGORIES.includes(category)) return true;
  const users = listUsers(db).filter(({ status }) => status === 'aktif');
  if (!users.length) return defaultEnabled && (defaultInapp || defaultDesktop);
  const rows = new Map(listCategoryPreferences(db, category).map((row) => [row.userId, row]));
  return users.some((user) => {
    const viewer = { id: user.id, role: user.role, permissions: permissionsOf(db, user) };
    const { visible, enabled, channelInapp, channelDesktop } = effectivePreference(
      db,
      category,
      rows.get(user.id),
      viewer,
    );
    return visible && enabled && (channelInapp || channelDesktop);
  });
}

export function quietHoursOf(db: Db, userId: string): QuietHours & { version: number | null } {
  const row = getQuietHours(db, userId);
  if (!row) return { ...QUIET_HOURS_DEFAULT, version: null };
  return { enabled: row.enabled, start: row.startTime, end: row.endTime, version: row.version };
}
