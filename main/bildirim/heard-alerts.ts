import { NOTIFICATION_KLASSES } from '#shared/bildirim/badge.ts';
import {
  CATEGORY_CODES,
  type CategoryCode,
  categoryCodeOf,
  NOTIFICATION_CATEGORIES,
} from '#shared/bildirim/categories.ts';
import { type AlertRow, listAlerts } from '../db/stores/bildirim/alerts.ts';
import type { HandlerContext } from '../router/context.ts';
import { noteNeed } from '../users/noted-needs.ts';
import { isForAnother, isHeardOn } from './audience.ts';
import { preferencesOf } from './preferences.ts';

/** For whoever shows alerts of these categories in a report. */
export function noteAlerts(categories: readonly string[]): void {
  for (const code of CATEGORY_CODES.filter((known) => categories.includes(known))) {
    const { namesCustomers, managersOnly } = NOTIFICATION_CATEGORIES[code];
    if (namesCustomers) noteNeed('musteri');
    if (managersOnly) noteNeed('manageUsers');
  }
}

/** The open alerts of these categories that the user may read, whether he wants to hear of them or not. */
export function openAlertsOf(
  { db, requireUser }: Pick<HandlerContext, 'db' | 'requireUser'>,
  companyScope: readonly string[] | undefined,
  categories: readonly CategoryCode[],
): AlertRow[] {
  const user = requireUser();
  const known = preferencesOf(db, user);
  return listAlerts(db, { companyScope, limit: Number.MAX_SAFE_INTEGER }).filter((alert) => {
    const code = categoryCodeOf(alert);
    return categories.includes(code) && known.get(code)?.visible && !isForAnother(alert, user);
  });
}

/** The open alerts of these companies, and of none, of which the user wants to hear in the window; the gravest first. */
export function heardAlerts(
  ctx: Pick<HandlerContext, 'db' | 'requireUser'>,
  companyScope: readonly string[] | undefined,
): AlertRow[] {
  const user = ctx.requireUser();
  const wanted = preferencesOf(ctx.db, user);
  // With a limit the newest ones would hide an older one that is urgent.
  const open = listAlerts(ctx.db, { companyScope, limit: Number.MAX_SAFE_INTEGER });
  return open
    .filter((alert) => isHeardOn('channelInapp', alert, user, wanted))
    .sort((a, b) => NOTIFICATION_KLASSES.indexOf(a.severity) - NOTIFICATION_KLASSES.indexOf(b.severity));
}
