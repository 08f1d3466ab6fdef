import { type AlertRow, listAlerts } from '../db/stores/bildirim/alerts.ts';
import type { HandlerContext } from '../router/context.ts';
import { isHeardOn } from './audience.ts';
import { preferencesOf } from './preferences.ts';

const FETCH_LIMIT = 500;

/** The open alerts of these companies, and of none, of which the user wants to hear in the window. */
export function heardAlerts(
  ctx: Pick<HandlerContext, 'db' | 'requireUser'>,
  companyScope: readonly string[] | undefined,
): AlertRow[] {
  const user = ctx.requireUser();
  const wanted = preferencesOf(ctx.db, user);
  return listAlerts(ctx.db, { companyScope, limit: FETCH_LIMIT }).filter((alert) =>
    isHeardOn('channelInapp', alert, user, wanted),
  );
}
