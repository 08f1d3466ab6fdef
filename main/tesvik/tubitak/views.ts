/*
 * Answers the screens of TÜBİTAK files: one list with cards, a headline, advice and projects still
 * free to choose, and one detail view. Stored files are first turned into states, and everything
 * shown is shaped from those states. The list is a generator that `readTkdFiles` runs with pauses;
 * the detail checks ownership, derives a single state and answers at once. Both go through
 * `tkdCard`, so a file's counts are reached the same way on either screen.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  TkdDosyalarView,
  TkdKart,
  tkdDosyaDetay,
  tkdDosyalar,
} from '#shared/contracts/tesvik/tubitak/views.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { RATE_ORIGIN_LABELS } from '#shared/tesvik/dosya/rate.ts';
import type { TierResolution } from '#shared/tesvik/dosya/tier.ts';
import { isContracted, isOpenClaim } from '#shared/tesvik/tubitak/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { tkdFiles } from '../../db/schema/index.ts';
import { listDestekExpenses } from '../../db/stores/tesvik/destek/entries.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { listTkdFiles } from '../../db/stores/tesvik/tubitak/records.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { shownStatuses } from '../destek/projects.ts';
import { listAdvice } from '../dosya/advice.ts';
import { type TkdState, tkdStateOf, tkdStates } from './state.ts';

/**
 * Serves files and claims alike: a claim that isn't active drops out of the card's counts, and a
 * file that isn't active doesn't keep its project taken.
 */
const isActive = ({ status }: { status: string }) => status === 'aktif';

/**
 * The stored file is spread first, so the fields written after it win where a name occurs in both.
 * A missing project shows as a dash, a missing program as null.
 */
function tkdCard({ file, project, program, rate, ...state }: TkdState): TkdKart {
  // Both claim counts start from this list, so the open ones can't outnumber the total: of three
  // claims with one archived and one of the others open, the card tells 2 and 1.
  const claims = state.claims.filter(isActive);
  return {
    ...file,
    companyName: state.companyName,
    projectCode: project?.code ?? '—',
    projectTitle: project?.title ?? '—',
    programCode: program?.code ?? null,
    programName: program?.name ?? null,
    callTitle: state.callTitle,
    rateOrigin: rate.origin,
    rateText: rate.rateText,
    attentionCount: state.attention.length,
    claimCount: claims.length,
    openClaimCount: claims.filter(isOpenClaim).length,
  };
}

/**
 * `warnings` is the number of advice lines for the whole list, not of files that have one.
 */
function headlineOf(files: readonly { stage: TkdKart['stage'] }[], warnings: number): string {
  if (!files.length)
    return 'Kayıtlı TÜBİTAK dosyası yok. Bir projeyi program kartına bağlayarak dosya açın; ön kayıt, başvuru, sözleşme, rapor dönemleri, talepler ve ödemeler dosyada izlenir.';
  // This count and the next come from separate tests; nothing here makes them add up to the total.
  const applying = files.filter(({ stage }) => stage === 'basvuru').length;
  const contracted = files.filter(isContracted).length;
  const outcome = warnings
    ? `${warnings} noktaya dikkat edilmesi gerekiyor.`
    : 'Kayıtlara göre açık bir uyarı yok.';
  return `${files.length} TÜBİTAK dosyası: ${applying} başvuru aşamasında, ${contracted} sözleşmeli. ${outcome}`;
}

/**
 * The same `companyIds` limits the files and the projects on offer. The day is handed in, so
 * states and `asOf` rest on one date.
 */
interface ListOptions {
  companyIds: readonly string[] | undefined;
  includeArchived: boolean;
  today: string;
}

/**
 * The states are returned beside the view for a caller that needs them; `readTkdFiles` takes them
 * out before it answers.
 */
export function* buildTkdList(
  db: Db,
  { companyIds, includeArchived, today }: ListOptions,
): Steps<TkdDosyalarView & { states: TkdState[] }> {
  const files = listTkdFiles(db, { companyIds, statuses: shownStatuses(includeArchived) });
  const states = yield* tkdStates(db, files, today);
  const { attention, next } = listAdvice(states, ({ project }) => project?.code ?? 'Proje');
  // A project whose only file is archived is offered again, even when the list was asked to show
  // archived files.
  const taken = new Set(files.filter(isActive).map(({ projectId }) => projectId));
  return {
    asOf: today,
    headline: headlineOf(files, attention.length),
    attention,
    next,
    files: states.map(tkdCard),
    availableProjects: listDestekProjects(db, { companyIds, statuses: ['aktif'] })
      .filter(({ id }) => !taken.has(id))
      .map(({ id, companyId, code, title }) => ({ id, companyId, code, title })),
    states,
  };
}

export async function readTkdFiles(
  { companyId, includeArchived }: InputOf<typeof tkdDosyalar>,
  { db, scope, nowDate }: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
): Promise<ResultOf<typeof tkdDosyalar>> {
  // Reach and day are settled before the first pause, so a run that passes midnight still judges
  // every file by one date.
  const options = {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    includeArchived,
    today: todayOf({ nowDate }),
  };
  // The pause is a promise that resolves on a later turn of the event loop, so other work can run
  // while a long list is built.
  const { states: _, ...view } = await withPauses(buildTkdList(db, options), setImmediate);
  return view;
}

/** Of the project, to choose from for a claim's line. */
const MOST_EXPENSES = 500;

/**
 * Fields are named one by one and list items cut down to id, label and reason, so a field added to
 * the tier isn't sent until it is named here. The rule's label comes from the caller, as the tier
 * itself doesn't supply it.
 */
const tierDto = (tier: TierResolution, ruleLabel: string | null) => ({
  status: tier.status,
  reason: tier.reason,
  ordinal: tier.ordinal,
  ordinalRange: tier.ordinalRange,
  rate: toFigureDto(tier.rate),
  cap: toFigureDto(tier.cap),
  counted: tier.counted.map(({ id, label }) => ({ id, label })),
  skipped: tier.skipped.map(({ id, label, reason }) => ({ id, label, reason })),
  unknown: tier.unknown.map(({ id, label, reason }) => ({ id, label, reason })),
  ruleLabel,
});

export function readTkdFile(
  { companyId, fileId }: InputOf<typeof tkdDosyaDetay>,
  ctx: HandlerContext,
): ResultOf<typeof tkdDosyaDetay> {
  // Stands before the other reads because the id comes from the request, and all that follows
  // works from the row this returns.
  const file = requireOwned(ctx, tkdFiles, { id: fileId, companyId }, 'TÜBİTAK dosyası');
  const today = todayOf(ctx);
  const state = tkdStateOf(ctx.db, file, today);
  const { tier, rate, amounts, cash } = state;
  const { projectId } = file;
  const newest = { companyId, projectId, statuses: ['aktif'] as const, limit: MOST_EXPENSES };
  // A line without an expense gives an empty array, which `flatMap` drops: lines with e1, null and
  // e2 leave e1 and e2.
  const claimed = state.claims.flatMap(({ lines }) => lines.flatMap(({ expenseId }) => expenseId ?? []));
  // Claimed expenses are fetched by id as well, since the limit or the status filter may leave
  // them out of the first list and their lines would then have no label. Keyed by id, an expense
  // found by both reads appears once.
  const expenses = new Map(
    [...listDestekExpenses(ctx.db, newest), ...listDestekExpenses(ctx.db, { ids: claimed })].map(
      (expense) => [expense.id, expense],
    ),
  );
  // An expense's label joins only the parts it has, so one without a document number ends with its
  // description and no stray separator.
  return {
    asOf: today,
    file: tkdCard(state),
    program: state.context,
    tier: tier && tierDto(tier, state.version?.versionLabel ?? null),
    rate: { ...rate, originLabel: RATE_ORIGIN_LABELS[rate.origin] },
    expectedSupport: toFigureDto(state.expected),
    budget: [...state.budget],
    periods: [...state.periods],
    claims: state.claims.map(({ lines, ...claim }) => ({ ...claim, lines: [...lines] })),
    payments: [...state.payments],
    amounts: amounts.rows.map((row) => ({ ...row, figure: toFigureDto(row.figure) })),
    refundedMinor: amounts.refundedMinor,
    amountWarnings: amounts.warnings,
    cash: {
      entries: cash.plan.entries,
      skipped: cash.plan.skipped.map(({ reason }) => reason),
      delays: cash.delays,
      advanceBalanceMinor: cash.advanceBalanceMinor,
      openAdvanceMinor: cash.openAdvanceMinor,
    },
    gaps: state.gaps,
    attention: state.attention,
    next: state.next,
    expenses: [...expenses.values()].map(({ id, expenseDate, description, documentNo, amountMinor }) => ({
      id,
      label: [formatDateTR(expenseDate), description, documentNo].filter(Boolean).join(' · '),
      amountMinor,
    })),
  };
}
