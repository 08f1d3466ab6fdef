import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { ReportViewer } from '../db/stores/rapor/generated-reports.ts';
import type { HandlerContext } from '../router/context.ts';
import { customerAccessOf } from '../users/customer-access.ts';
import type { Need } from '../users/noted-needs.ts';
import { type ReportDefinition, reportLockedReason, reportRegistry } from './definitions/registry.ts';

// One question for every stored result, be it a file, a table, a share or a schedule: might the asker produce it
// himself, today, with all that went into it? It is about rights alone, not about whether the data still exist.

/** The modules whose data the asker reads: customers' files take more than their module. */
const readableModules = (ctx: HandlerContext): ModuleId[] =>
  ctx.requireUser().modules.filter((id) => id !== 'musteri' || customerAccessOf(ctx).allowed);

export const scopeViewerOf = ({ scope, requireUser }: HandlerContext) => ({
  scope: scope.all ? null : [...scope.ids],
  viewerId: requireUser().id,
});

export function reportViewerOf(ctx: HandlerContext): ReportViewer {
  const { modules } = ctx.requireUser();
  const readable = readableModules(ctx);
  const rights: Need[] = [...readable, ...PERMISSIONS.filter(ctx.hasPermission)];
  const codesOf = (isMeant: (definition: ReportDefinition) => boolean) =>
    reportRegistry
      .list()
      .filter(isMeant)
      .map(({ code }) => code);
  return {
    ...scopeViewerOf(ctx),
    producible: {
      modules,
      rights,
      closedCodes: codesOf((definition) => closedReason(definition, ctx) !== null),
      doubtfulCodes: codesOf(({ gathers = [] }) => gathers.some((id) => !readable.includes(id))),
    },
  };
}

/**
 * Why the asker may not have the report; null when he may. `maker` is who produces it when he doesn't himself: what
 * is open to that one goes into it.
 */
export function closedReason(
  definition: ReportDefinition,
  ctx: HandlerContext,
  maker?: Pick<SessionUser, 'modules'>,
): string | null {
  const locked = reportLockedReason(definition, ctx.requireUser());
  if (locked) return locked;
  if (definition.isOpenTo?.(ctx) === false) return 'Bu raporun verisi kullanıcınıza açık değil.';
  const readable = readableModules(ctx);
  const beyond = definition.gathers?.find((id) => maker?.modules.includes(id) && !readable.includes(id));
  return beyond
    ? `Bu rapor ${MODULE_LABELS[beyond]} modülünün verisini de içerir; bu modül kullanıcınız için açık değil.`
    : null;
}
