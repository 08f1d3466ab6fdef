// What users load becomes a draft: first its lines, between the window's calls, then all else in one transaction.
import { lastDayOfBooks } from '#shared/belge/taninma/last-day.ts';
import { namedMonthEnd } from '#shared/belge/taninma/named-month.ts';
import type { ParseHints } from '#shared/belge/taninma/outcome.ts';
import type { yuklemeTaslakOlustur } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { periodInUse, requirePeriod } from '../../analiz/context/records.ts';
import { trialBalanceSummary } from '../../analiz/context/summaries.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { readAgain } from '../uploads/read-upload.ts';
import type { AnalizRuntime } from '../uploads/runtime.ts';
import type { UploadSession } from '../uploads/sessions.ts';
import { addsUpSince } from './adds-up-since.ts';
import {
  createDraft,
  type DraftLines,
  type DraftPlace,
  type DraftSource,
  writeLinesAhead,
} from './create.ts';
import { withOtherStatement } from './other-statement.ts';
import { storedFileOf, uploadedSource } from './uploaded.ts';
import { dropPrevious, keepInWizard } from './wizards.ts';

/**
 * With a null wizardId, storeDraft neither drops an earlier draft nor keeps the new one in a
 * wizard.
 */
type LoadOrder = DraftPlace & { wizardId: string | null };

/**
 * Handed from the first step to storeDraft. By then `lines` is already written, and carries the
 * totals and the trial balance id that the second step needs.
 */
export interface ReadDraft {
  source: DraftSource;
  lines: DraftLines;
}
export interface ReadUploadedDraft extends ReadDraft {
  /**
   * Taken along so that storeUploaded can save the file without looking up the token again.
   */
  session: UploadSession;
}
/** As it comes from `writingAhead`. */
export type Ahead<Draft extends ReadDraft> = Draft & { rows: RowsAhead };

/**
 * Runs in both steps, in readDraft and again in storeDraft, because the company or the period may
 * change while lines are written between other calls. requirePeriod and periodInUse are called for
 * their checks alone, so their results are dropped.
 */
function companyOf({ companyId, periodId }: LoadOrder, ctx: HandlerContext): CompanyRow {
  const company = requireActiveCompany(ctx, companyId, 'mizan');
  requirePeriod(ctx, periodId, companyId);
  periodInUse(ctx.db, periodId);
  return company;
}

/**
 * The scale is text, hence the comparison with '1' and not with a number.
 */
const isMultiplied = ({ scale }: LoadOrder) => scale !== '1';

/**
 * The checks of companyOf come first, so nothing is read or written for a company or period that
 * they refuse. `read` is a callback because its hints need the company type, which is known only
 * after those checks.
 */
export async function readDraft(
  order: LoadOrder,
  ctx: HandlerContext,
  rows: RowsAhead,
  read: (hints: ParseHints) => DraftSource,
): Promise<ReadDraft> {
  const { companyType } = companyOf(order, ctx);
  const source = read({ companyType, exact: isMultiplied(order) });
  return { source, lines: await writeLinesAhead(rows, ctx.repo, order.scale, source) };
}

/** Each month's trial balance may be loaded into the year's period: it tells of no more than the months that it holds. */
function withLastDay(source: DraftSource, period: FiscalPeriodRow, ctx: HandlerContext): DraftSource {
  const { outcome } = source;
  const closesYear = companyYears(ctx.db, period.companyId).closesYear(period);
  const today = todayOf(ctx);
  const { name } = requireCompany(ctx.db, period.companyId);
  const named = source.fileName && namedMonthEnd(source.fileName, name, today);
  const told = outcome.titleDates?.to;
  // On 10 February 2026, a title that runs until 31 December gives 31 January with a note, while a
  // title that runs until 31 January gives the same day without one.
  const { endsOn, note } = lastDayOfBooks({ ...period, closesYear }, { told, named }, today);
  // Books that reach the end of the period keep their source as it is, without endsOn.
  if (endsOn === period.endDate) return source;
  // A last day that comes without a note is stored as endsOn alone, and no check is added for it.
  const sourceInfo = { ...outcome.sourceInfo, endsOn, ...(note && { isEndAssumed: true as const }) };
  const check = { checkCode: 'SON_GUN', severity: 'INFO', passed: true, message: note ?? '' } as const;
  return {
    ...source,
    outcome: { ...outcome, sourceInfo, checks: note ? [...outcome.checks, check] : outcome.checks },
  };
}

export function storeDraft(
  runtime: AnalizRuntime,
  order: LoadOrder,
  ctx: HandlerContext,
  { source, lines }: ReadDraft,
  saveFile?: () => string,
) {
  const { companyId, periodId, scale, wizardId } = order;
  companyOf(order, ctx);
  // Saved first, since its id goes to dropPrevious and into the draft. Typed rows come without
  // saveFile and so have no file id.
  const fileId = saveFile?.();
  // Before its successor exists, so that a declaration which the two share ends up with the later one.
  if (wizardId) dropPrevious(runtime, ctx, wizardId, { periodId, fileId: fileId ?? null, ...lines.totals });
  const dated = withLastDay(source, requirePeriod(ctx, periodId, companyId), ctx);
  const { sourceInfo } = dated.outcome;
  // Works on the dated sourceInfo, so withLastDay has to come before it.
  const span = addsUpSince(ctx.db, order, sourceInfo, lines.trialBalanceId);
  const outcome = { ...dated.outcome, sourceInfo: { ...sourceInfo, ...span } };
  // Spreading `source` instead of `dated` loses nothing: withLastDay changes only the outcome,
  // which is given here anew.
  const draft = createDraft(ctx, { companyId, periodId, scale }, { ...source, outcome, fileId }, lines);
  if (wizardId) keepInWizard(runtime, ctx, wizardId, draft.id);
  return trialBalanceSummary(ctx.db, draft);
}

type UploadOrder = InputOf<typeof yuklemeTaslakOlustur>;

export async function readUploaded(
  runtime: AnalizRuntime,
  order: UploadOrder,
  ctx: HandlerContext,
  rows: RowsAhead,
): Promise<ReadUploadedDraft> {
  const session = runtime.sessions.get(order.token, ctx.requireUser().id, ctx.nowDate.getTime());
  if (session.companyId !== order.companyId)
    throw new ZvError('DOGRULAMA', 'Yükleme oturumu başka bir şirket için açıldı. Dosyayı yeniden seçin.');
  const outcome = await provenOutcome(runtime, session, order, ctx);
  // withOtherStatement works inside the callback, so that lines taken over from an earlier upload
  // are in the source before writeLinesAhead writes it.
  const draft = await readDraft(order, ctx, rows, (hints) =>
    withOtherStatement(ctx.db, order, uploadedSource({ ...session, outcome }, order.spreadColumn, hints)),
  );
  return { ...draft, session };
}

/** The reading for the chosen period, once the user has answered what the file's figures leave open. */
async function provenOutcome(
  runtime: AnalizRuntime,
  session: UploadSession,
  order: UploadOrder,
  ctx: HandlerContext,
): Promise<UploadSession['outcome']> {
  const opened = session.outcome;
  // A scale enlarges what rounding cuts off. In millions, 1.23456789 and 5.55444411 make 6.789012,
  // but rounded first they make 6.78 against 6.79, which is 10,000 lira apart once multiplied. A
  // pdf is not read again for this reason.
  const exact = isMultiplied(order) && session.fileFormat !== 'pdf';
  // The first reading will do if it left no question and the file has fewer than two sheets. With
  // more sheets, the chosen period has a say in the reading.
  if (!exact && !opened?.questions.length && (opened?.sheetNames.length ?? 0) < 2) return opened;
  const period = requirePeriod(ctx, order.periodId, order.companyId);
  const outcome = await readAgain(runtime, session, companyOf(order, ctx), {
    answers: order.answers,
    period,
    exact,
  });
  // A question that the given answers did not settle stops the load, and its key leads the window
  // to the field. Further questions wait for the next try.
  const [question] = outcome?.questions ?? [];
  if (question) throw fieldError(`answers.${question.key}`, question.text);
  return outcome;
}

/** The file stays open: it may hold a further period, or be read again with another scale. */
export const storeUploaded = (
  runtime: AnalizRuntime,
  order: UploadOrder,
  ctx: HandlerContext,
  { session, ...draft }: ReadUploadedDraft,
) =>
  storeDraft(runtime, order, ctx, draft, () => {
    const { companyId, periodId } = order;
    return runtime.deps.files.save(ctx.repo, { ...storedFileOf(session), companyId, periodId }).id;
  });
