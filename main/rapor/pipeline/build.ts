import type { SessionUser } from '#shared/access/session-user.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument, WarningSection } from '#shared/rapor/document.ts';
import type { FileSubject } from '#shared/rapor/file-name.ts';
import { normalizeReportParams, type RawReportParams } from '#shared/rapor/normalize-params.ts';
import {
  commentsOpenOf,
  REPORT_COMMENTS_EXCLUDED_TEXT,
  type ReportParams,
  RUN_PARAM,
  raporBaglami,
} from '#shared/rapor/params.ts';
import { DEFAULT_BRAND } from '#shared/settings/default-brand.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';
import type { Db } from '../../db/connection.ts';
import { withNotedBooks } from '../../db/noted-books.ts';
import { latestRunRef, type RunOfPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { type CompanyRow, getCompany } from '../../db/stores/sirket/companies.ts';
import { type Need, withNotedNeeds } from '../../users/noted-needs.ts';
import { resolveTemplate } from '../appearance/templates.ts';
import { attachAssessment } from '../assessment/attach.ts';
import { createBuildContext } from '../definitions/build-context.ts';
import { type ReportDefinition, reportLockedReason, reportRegistry } from '../definitions/registry.ts';
import { calistirmaCoz } from '../definitions/run-choice.ts';
import { type ReportSubject, requireSubject } from '../definitions/subject.ts';
import { printedAmounts } from './amounts.ts';
import { turetilmisVeriDipnotu } from './derived-data.ts';
import { createRenderContext, type ReportEnv } from './environment.ts';
import { fileSubject } from './file-subject.ts';
import { buildKunye } from './kunye.ts';
import { withoutValuelessTables } from './valueless-tables.ts';

interface ReportWishes {
  user: SessionUser;
  now: Date;
  params: RawReportParams;
  templateId?: string | null;
  /** Only a scheduled run may say "@bugun", and means the day on which it was due. */
  relativeTo?: Date;
}

export interface ReportRequest extends ReportWishes {
  env: ReportEnv;
  /** It needn't be registered. */
  definition: ReportDefinition;
}

/** A request as another thread can take it. */
export interface ReportOrder extends ReportWishes {
  code: string;
}

/** What is recorded of how a report came about. */
export interface ReportOrigin extends ReportSubject {
  params: ReportParams;
  /** Every company of which the report tells anything. */
  companyIds: readonly string[];
  /** What its reader must have beside the report's own module. */
  needs: readonly Need[];
  templateId: string;
  /** The analysis on which the report rests. */
  runId: string | null;
  /** Further analyses and the ledgers of which it tells. */
  books: readonly string[];
}

export interface BuiltReport extends ReportOrigin {
  document: ReportDocument;
  fileSubject: FileSubject;
  rc: ReportRenderContext;
}

export function assertMayProduce(definition: ReportDefinition, user: SessionUser): void {
  const locked = reportLockedReason(definition, user);
  if (locked) throw new ZvError('YETKI_YOK', locked);
}

/** The road of every report up to its finished document. It only reads, outside any transaction. */
export async function buildReportDocument(request: ReportRequest): Promise<BuiltReport> {
  const { env, definition, ...wishes } = request;
  const { code } = definition;
  const isRegistered = reportRegistry.get(code) === definition;
  return (isRegistered && (await env.aside?.build({ ...wishes, code }))) || buildHere(request);
}

async function buildHere(request: ReportRequest): Promise<BuiltReport> {
  const { env, user, now, definition, relativeTo } = request;
  const { db } = env;
  const { code, moduleId, params: specs = [] } = definition;
  assertMayProduce(definition, user);
  const params = normalizeReportParams(specs, request.params, {
    allowRelativeDates: relativeTo !== undefined,
    today: relativeTo ?? now,
  });
  const ctx = createBuildContext(db, user, now, env.appVersion);
  const subject = requireSubject(specs, params, ctx);
  const template = resolveTemplate(db, code, request.templateId);

  const runOfRecord = definition.runOfRecord?.(params, db);
  const found = runShown(db, subject, params, runOfRecord);
  const {
    result: { result: assessed, needs },
    books,
  } = await withNotedBooks(() =>
    withNotedNeeds(async () => {
      const built = await definition.build(params, ctx);
      if (definition.isLetter) return { ...built, isLetter: true };
      const named = withCompany(built, getCompany(db, subject.companyId ?? ''));
      const whole = withoutValuelessTables(
        await attachAssessment({ code, params, ctx, document: applyCommentsOption(named, params) }),
      );
      // A saved record tells by itself what has changed since.
      const newer = runOfRecord === undefined ? newerAnalysis(db, found) : [];
      return { ...whole, sections: [...newer, ...whole.sections] };
    }),
  );

  const companyIds = ctx.touchedCompanyIds();
  // A letter may be named by its record alone, and has one sender.
  const companyId = subject.companyId ?? (definition.isLetter ? (companyIds[0] ?? null) : null);
  // A report on an analysis run shows that run's period, whichever was named beside it.
  const periodId = found?.period.id ?? subject.periodId;
  const footnote = turetilmisVeriDipnotu(db, moduleId, companyIds, periodId);
  // Books that were read before their period's end go no further.
  const dataDate = assessed.dataDate ?? found?.period.endDate;
  const kunye = buildKunye({ db, companyIds, periodId, dataDate, params, specs });
  const rc = createRenderContext(env, user, now, template.layout);
  return {
    document: definition.isLetter
      ? assessed
      : {
          ...assessed,
          ...(footnote && { footnotes: [...(assessed.footnotes ?? []), footnote] }),
          ...(kunye && { kunye }),
        },
    fileSubject: fileSubject(db, { ...subject, companyIds, periodId, params }, specs, now),
    params,
    companyId,
    companyIds,
    needs,
    periodId: subject.periodId && periodId,
    templateId: template.id,
    runId: found?.run.id ?? null,
    books: definition.restsOnRecords ? [...books, printedAmounts(assessed)] : books,
    rc: definition.isLetter ? underSender(rc, getCompany(db, companyId ?? '')) : rc,
  };
}

function runShown(
  db: Db,
  { companyId }: ReportSubject,
  params: ReportParams,
  runOfRecord: string | null | undefined,
) {
  if (!companyId || !(RUN_PARAM.key in params) || runOfRecord === null) return null;
  const choice = runOfRecord ? { runId: runOfRecord } : raporBaglami(params);
  const found = calistirmaCoz(db, companyId, choice);
  return found.ok ? found : null;
}

/** A version that its reader chose may be older than the books. */
function newerAnalysis(db: Db, found: RunOfPeriod | null): WarningSection[] {
  const latest = found && latestRunRef(db, found.run.companyId, found.run.periodId);
  return latest && latest.runNo > found.run.runNo
    ? [
        {
          type: 'warning',
          level: 'uyari',
          title: 'Daha yeni bir analiz var',
          messages: [
            `Bu rapor ${found.run.periodLabel} döneminin ${found.run.runNo}. sürümünden hazırlandı; dönemin son analizi ${latest.runNo}. sürümdür. Tutarlar o zamandan beri değişmiş olabilir.`,
          ],
        },
      ]
    : [];
}

/** Above a letter stands who writes it, not the program, unless the office has given itself a name. */
const underSender = (rc: ReportRenderContext, sender: CompanyRow | undefined): ReportRenderContext =>
  sender && rc.brand.name === DEFAULT_BRAND.name ? { ...rc, brand: { ...rc.brand, name: sender.name } } : rc;

/** A page without its company's name belongs to nobody. */
const withCompany = (document: ReportDocument, company: CompanyRow | undefined): ReportDocument =>
  !company ||
  [document.title, document.subtitle, ...document.scope.map(({ value }) => value)].some((text) =>
    text?.includes(company.name),
  )
    ? document
    : { ...document, scope: [{ label: 'Şirket', value: companyLabel(company) }, ...document.scope] };

export const applyCommentsOption = (document: ReportDocument, params: ReportParams): ReportDocument =>
  commentsOpenOf(params)
    ? document
    : {
        ...document,
        scope: [...document.scope, { label: 'Yorumlar', value: REPORT_COMMENTS_EXCLUDED_TEXT }],
        sections: document.sections.filter(({ tag }) => tag !== 'yorum'),
      };
