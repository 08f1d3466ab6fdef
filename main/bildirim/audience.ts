import type { SessionUser } from '#shared/access/session-user.ts';
import { type CategoryCode, categoryCodeOf } from '#shared/bildirim/categories.ts';
import type { AlertRow, AlertSource } from '../db/stores/bildirim/alerts.ts';
import { holdsPermission } from '../router/context.ts';
import type { EffectivePreference } from './preferences.ts';

/** An alert about a change of a user's own account, which nobody else may read. */
export const isPersonal = (alert: AlertSource): boolean => categoryCodeOf(alert) === 'hesap_guvenlik';

/** What one user marks as read or closes is so for all: that takes the right to edit, but for his own account's alerts. */
export const mayMark = (alert: AlertSource, user: Pick<SessionUser, 'role' | 'permissions'>): boolean =>
  isPersonal(alert) || holdsPermission(user, 'edit');

/** Whether the user wants to hear of the alert on that channel and may. */
export function isHeardOn(
  channel: 'channelInapp' | 'channelDesktop',
  alert: AlertRow,
  user: Pick<SessionUser, 'id'>,
  preferences: ReadonlyMap<CategoryCode, EffectivePreference>,
): boolean {
  if (isPersonal(alert) && alert.entityId !== user.id) return false;
  const preference = preferences.get(categoryCodeOf(alert));
  return Boolean(preference?.visible && preference.enabled && preference[channel]);
}
