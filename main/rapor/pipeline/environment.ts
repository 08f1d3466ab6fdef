import type { SessionUser } from '#shared/access/session-user.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import type { TemplateLayout } from '#shared/rapor/appearance.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';
import type { Db } from '../../db/connection.ts';
import type { FileStore } from '../../files/file-store.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { readReportBrand } from '../appearance/brand.ts';
import { readReportSettings } from '../appearance/settings.ts';
import { resolveTemplate } from '../appearance/templates.ts';
import type { ReportsAside } from './aside.ts';

/** What building and rendering need of the running program. */
export interface ReportEnv {
  db: Db;
  files: FileStore;
  appVersion: string;
  fontsDir?: string;
  aside?: ReportsAside;
}

/** The database is the call's: the temporary company has one of its own. */
export const envOf = (
  { db }: { db: Db },
  { files, app, database, reportsAside }: Pick<ServiceDeps, 'files' | 'app' | 'database' | 'reportsAside'>,
): ReportEnv => ({
  db,
  files,
  appVersion: app.appVersion,
  ...(reportsAside && db === database.db && { aside: reportsAside }),
});

export function createRenderContext(
  { db, files, appVersion, fontsDir }: ReportEnv,
  user: SessionUser,
  now: Date,
  layout: TemplateLayout,
): ReportRenderContext {
  const { excelFormulas, signatureBlock } = readReportSettings(db);
  return {
    brand: readReportBrand(db, files),
    layout,
    generatedAt: now,
    generatedBy: user.displayName,
    appVersion,
    engineVersion: ENGINE_VERSION,
    excelFormulas,
    signature: signatureBlock,
    ...(fontsDir && { fontsDir }),
  };
}

/** For a document that no definition builds: the default template of its code, and what its writer needs. */
export function defaultLook(env: ReportEnv, ctx: HandlerContext, code: string) {
  const { id: templateId, layout } = resolveTemplate(env.db, code);
  return { templateId, rc: createRenderContext(env, ctx.requireUser(), ctx.nowDate, layout) };
}
