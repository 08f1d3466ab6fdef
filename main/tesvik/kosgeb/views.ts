/*
 * Builds what the screens read about KOSGEB files: a list with headline, advice and cards, and the
 * full detail of one file. Both turn stored rows into KosState objects first and then only reshape
 * them for the contract, with one value of today used throughout. The list is a generator, so its
 * caller decides how the work is run; readKosFiles runs it with pauses that give the event loop a
 * turn. The detail concerns a single file and is built in one go.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  KosDetay,
  KosDosyalarView,
  KosKart,
  kosDosyaDetay,
  kosDosyalar,
} from '#shared/contracts/tesvik/kosgeb/views.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { kosFiles } from '../../db/schema/index.ts';
import { listKosFiles } from '../../db/stores/tesvik/kosgeb/records.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { shownStatuses } from '../destek/projects.ts';
import { listAdvice } from '../dosya/advice.ts';
import { cannotApply } from './advice.ts';
import { kosDosyaDto } from './records.ts';
import { type KosState, kosStateOf, kosStates } from './state.ts';

/**
 * The card carries counts where the state has whole lists. A file whose program isn't found still
 * gets a card, with null for the program's code and name.
 */
const kosCard = ({ file, program, ...state }: KosState): KosKart => ({
  ...kosDosyaDto(file),
  companyName: state.companyName,
  programCode: program?.code ?? null,
  programName: program?.name ?? null,
  callTitle: state.callTitle,
  assessment: state.assessment.status,
  attentionCount: state.attention.length,
  openLineCount: state.openLines.length,
});

/**
 * `warnings` is the length of the attention list in the same view, so the two agree. With 3 files,
 * no warnings and 1 file that can't apply, the text has three sentences: the count, the all-clear
 * and the note on that one file.
 */
function headlineOf(states: readonly KosState[], warnings: number): string {
  if (!states.length)
    return 'Kayıtlı KOSGEB dosyası yok. Program kartından uygun olanı seçerek dosya açın; ön değerlendirme, kredi ve destek kolları dosyada ayrı izlenir.';
  const waiting = states.filter(cannotApply).length;
  const outcome = warnings
    ? `${warnings} noktaya dikkat edilmesi gerekiyor.`
    : 'Kayıtlara göre açık bir uyarı yok.';
  return [
    `${states.length} KOSGEB dosyası. ${outcome}`,
    ...(waiting ? [`${waiting} dosya başvuru aşamasında ama programı yeni başvuruya açık görünmüyor.`] : []),
  ].join(' ');
}

interface ListOptions {
  /**
   * The key has to be given even when its value is undefined, so a caller can't leave out the
   * company filter by oversight.
   */
  companyIds: readonly string[] | undefined;
  includeArchived: boolean;
  today: string;
}

/**
 * The result holds the full states beside the view, for a caller that goes on working with them;
 * they have to be taken off before the view is sent.
 */
export function* buildKosList(
  db: Db,
  { companyIds, includeArchived, today }: ListOptions,
): Steps<KosDosyalarView & { states: KosState[] }> {
  const files = listKosFiles(db, { companyIds, statuses: shownStatuses(includeArchived) });
  // yield* passes the pauses of kosStates on to whoever runs this generator and then gives back
  // its final value.
  const states = yield* kosStates(db, files, today);
  const { attention, next } = listAdvice(states, ({ file }) => file.title);
  return {
    asOf: today,
    headline: headlineOf(states, attention.length),
    attention,
    next,
    files: states.map(kosCard),
    states,
  };
}

export async function readKosFiles(
  { companyId, includeArchived }: InputOf<typeof kosDosyalar>,
  { db, scope, nowDate }: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
): Promise<KosDosyalarView> {
  const options = {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    includeArchived,
    today: todayOf({ nowDate }),
  };
  // The states are removed by hand because the type wouldn't complain: an object with more keys
  // than KosDosyalarView may still be returned as one.
  const { states: _, ...view } = await withPauses(buildKosList(db, options), setImmediate);
  return view;
}

/**
 * Figures go through toFigureDto to get their wire form. A total with nothing paid keeps its empty
 * value, and of the skipped cash entries only the reasons are passed on. The advice lists are
 * copied, so the result doesn't share them with the state.
 */
function buildKosDetail(state: KosState, today: string): KosDetay {
  const { context, assessment, credits, supports, totals, cash, attention, next } = state;
  const labels = (results: readonly { label: string }[]) => results.map(({ label }) => label);
  return {
    asOf: today,
    file: kosCard(state),
    program: context,
    assessment: {
      ...assessment,
      failed: labels(assessment.failed),
      unverifiable: labels(assessment.unverifiable),
    },
    credits: credits.map(({ usable, ...credit }) => ({ ...credit, usable: toFigureDto(usable) })),
    supports,
    totals: totals.map(({ supportKind, official, paid }) => ({
      supportKind,
      official: toFigureDto(official),
      paid: paid && toFigureDto(paid),
    })),
    cash: { entries: cash.entries, skipped: cash.skipped.map(({ reason }) => reason) },
    attention: [...attention],
    next: [...next],
  };
}

export function readKosFile(
  { companyId, fileId }: InputOf<typeof kosDosyaDetay>,
  ctx: HandlerContext,
): ResultOf<typeof kosDosyaDetay> {
  // Ownership is checked before any state is worked out. The same `today` then goes into the state
  // and into asOf, so the date shown is the one that was reckoned with.
  const file = requireOwned(ctx, kosFiles, { id: fileId, companyId }, 'KOSGEB dosyası');
  const today = todayOf(ctx);
  return buildKosDetail(kosStateOf(ctx.db, file, today), today);
}
