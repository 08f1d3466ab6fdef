import type { SessionUser } from '#shared/access/session-user.ts';
import { type CategoryCode, categoryCodeOf } from '#shared/bildirim/categories.ts';
import type { AlertRow, AlertSource } from '../db/stores/bildirim/alerts.ts';
import { holdsPermission } from '../router/context.ts';
import type { EffectivePreference } from './preferences.ts';

/** The only user who may read the alert: it tells of a change of his account, or of the companies that he sees. */
const readerOf = (alert: AlertSource): string | null =>
  (categoryCodeOf(alert) === 'hesap_guvenlik' ? alert.entityId : alert.userId) ?? null;

export function isForAnother(alert: AlertSource, { id }: Pick<SessionUser, 'id'>): boolean {
  const reader = readerOf(alert);
  return reader !== null && reader !== id;
}

/** What one user marks as read or closes is so for all: that takes the right to edit, but for alerts of his own. */
export const mayMark = (alert: AlertSource, user: Pick<SessionUser, 'role' | 'permissions'>): boolean =>
  readerOf(alert) !== null || holdsPermission(user, 'edit');

/** Whether the user wants to hear of the alert on that channel and may. */
export function isHeardOn(
  channel: 'channelInapp' | 'channelDesktop',
  alert: AlertRow,
  user: Pick<SessionUser, 'id'>,
  preferences: ReadonlyMap<CategoryCode, EffectivePreference>,
): boolean {
  if (isForAnother(alert, user)) return false;
  const preference = preferences.get(categoryCodeOf(alert));
  return Boolean(preference?.visible && preference.enabled && preference[channel]);
}
