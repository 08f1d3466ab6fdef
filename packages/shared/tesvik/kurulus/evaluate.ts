/*
 * Works out how far a formation process has come from its phase, its control steps and its answers
 * on continuing incentives. Each step and answer first gets a verdict; the counts, headline,
 * blockers and to-do lines all follow from these verdicts, so they agree with each other. Nothing
 * is stored or changed here. The process can be completed only while its phase is running and
 * neither a step nor a question is open.
 */
import {
  DEVAM_VERDICT_LABELS,
  type DevamRecord,
  type DevamVerdict,
  devamVerdict,
  KURULUS_DEVAM_SORULARI,
} from './continuation.ts';
import {
  isRunningPhase,
  KURULUS_AREA_LABELS,
  type KurulusArea,
  type KurulusPhase,
  type KurulusStepState,
} from './vocabulary.ts';

export interface KurulusStep {
  key: string;
  /**
   * Plain text: a step whose area has no label counts in the totals but appears in no area.
   */
  area: string;
  title: string;
  state: KurulusStepState;
  doneOn: string | null;
  evidenceRef: string | null;
  note: string | null;
}

export const KURULUS_STEP_VERDICT_LABELS = {
  belgeli: 'Belgesiyle tamam',
  belge_eksik: 'Dayanak belgesi eksik',
  uygulanmaz: 'Uygulanmaz',
  neden_eksik: 'Uygulanmama nedeni eksik',
  suruyor: 'Sürüyor',
  acik: 'Açık',
} as const;
export type KurulusStepVerdict = keyof typeof KURULUS_STEP_VERDICT_LABELS;

/** A step counts as closed only with its document, or with the reason why it doesn't apply. */
export function stepVerdict({
  state,
  evidenceRef,
  note,
}: Pick<KurulusStep, 'state' | 'evidenceRef' | 'note'>): KurulusStepVerdict {
  switch (state) {
    case 'tamam':
      // Being marked done isn't enough: with a reference of null or blanks the step stays open.
      return evidenceRef?.trim() ? 'belgeli' : 'belge_eksik';
    case 'uygulanmaz':
      return note?.trim() ? 'uygulanmaz' : 'neden_eksik';
    case 'suruyor':
      return 'suruyor';
    case 'bekliyor':
      return 'acik';
  }
}

/**
 * The other four verdicts leave a step open, including the two for a missing document or reason.
 */
const isClosed = (step: KurulusStep) => ['belgeli', 'uygulanmaz'].includes(stepVerdict(step));

export interface DevamEvaluation {
  questionKey: string;
  verdict: DevamVerdict;
  verdictLabel: string;
  message: string;
  /**
   * An open question blocks completion.
   */
  open: boolean;
}

function evaluateDevam(record: DevamRecord): DevamEvaluation {
  const { questionKey, newDocRef, authorityRef } = record;
  const verdict = devamVerdict(record);
  // A recorded new document settles the question without changing its verdict, which stays
  // 'yeni_gerekli'; only the label, message and open flag differ.
  const renewed = verdict === 'yeni_gerekli' && Boolean(newDocRef?.trim());
  // All messages are built, but one is read. The null that authorityRef may put into the first
  // never shows, because 'devam_belgeli' requires a reference.
  const messages: Readonly<Record<DevamVerdict, string>> = {
    devam_belgeli: `Devam ettiği belgeli: ${authorityRef}.`,
    belge_bekliyor: 'Devam ettiğini gösteren kurum yazısı, izin ya da belge kaydedilmedi.',
    yeni_gerekli: renewed
      ? `Yeni belge kaydedildi: ${newDocRef}.`
      : 'Kuruma bildirimde bulunun ya da yeni belge alın; belge bilgisini buraya yazın.',
    sona_erer: 'Bu işlemle sona erer; iade, ceza ya da taahhüt sonuçlarını kurumdan öğrenin.',
    bilinmiyor: 'Kurumdan yazılı görüş isteyin; yanıt gelmeden teşvik devam ediyor sayılmaz.',
    yanitlanmadi: 'Soru yanıtlanmadı.',
  };
  // An incentive that ends is settled too: there is nothing left to find out, so it doesn't block
  // completion.
  const settled = verdict === 'devam_belgeli' || verdict === 'sona_erer' || renewed;
  return {
    questionKey,
    verdict,
    verdictLabel: renewed ? 'Yeni belge alındı' : DEVAM_VERDICT_LABELS[verdict],
    message: messages[verdict],
    open: !settled,
  };
}

/**
 * A record whose question is no longer in the list shows its key instead.
 */
const questionTitle = (key: string) =>
  KURULUS_DEVAM_SORULARI.find((known) => known.key === key)?.title ?? key;

function areasOf(steps: readonly KurulusStep[]) {
  const areas = Object.keys(KURULUS_AREA_LABELS) as KurulusArea[];
  // Areas follow the order of the labels, not of the steps, and one without steps is left out.
  return areas.flatMap((area) => {
    const own = steps.filter((step) => step.area === area);
    const closed = own.filter(isClosed).length;
    return own.length
      ? [{ area, title: KURULUS_AREA_LABELS[area], total: own.length, closed, open: own.length - closed }]
      : [];
  });
}

/**
 * The order of the checks matters: a finished or abandoned process reports its count even if
 * everything is closed. With 5 steps, 3 closed and 1 open question, a running one reads '5 kontrol
 * adımından 3 tanesi kapandı; 1 teşvik devamı sorusu açık.'
 */
function headlineOf(phase: KurulusPhase, total: number, closed: number, devamOpen: number): string {
  const done = `${total} kontrol adımından ${closed} tanesi kapandı`;
  if (phase === 'tamamlandi') return `Süreç tamamlandı; ${done}.`;
  if (phase === 'vazgecildi') return `Süreçten vazgeçildi; ${done}.`;
  if (closed === total && !devamOpen) return 'Bütün adımlar kapandı; süreci tamamlayabilirsiniz.';
  return devamOpen ? `${done}; ${devamOpen} teşvik devamı sorusu açık.` : `${done}.`;
}

interface KurulusState {
  phase: KurulusPhase;
  steps: readonly KurulusStep[];
  devam: readonly DevamRecord[];
}

/** How far a formation process has come, and what keeps it from being completed. */
export function evaluateKurulus({ phase, steps, devam }: KurulusState) {
  const open = steps.filter((step) => !isClosed(step));
  const questions = devam.map(evaluateDevam);
  const devamOpen = questions.filter((question) => question.open).length;
  const closed = steps.length - open.length;
  const blockers = [
    ...(open.length ? [`${open.length} kontrol adımı açık.`] : []),
    ...(devamOpen ? [`${devamOpen} teşvik devamı sorusu açık.`] : []),
  ];
  // Outside a running phase there is no advice to give, so both lists are empty and completion is
  // refused, while the blockers still tell what was left open.
  const running = isRunningPhase(phase);
  return {
    total: steps.length,
    closed,
    open: open.length,
    devamOpen,
    headline: headlineOf(phase, steps.length, closed, devamOpen),
    ...(running ? linesOf(open, questions) : { attention: [], next: [] }),
    canComplete: running && !blockers.length,
    blockers,
    areas: areasOf(steps),
    devam: questions,
  };
}
export type KurulusEvaluation = ReturnType<typeof evaluateKurulus>;

/** What was closed without proof or ends for good, and what is still to do. */
function linesOf(open: readonly KurulusStep[], questions: readonly DevamEvaluation[]) {
  const attention: string[] = [];
  const next: string[] = [];
  for (const step of open) {
    const verdict = stepVerdict(step);
    // Work not yet finished is a task; the verdicts left over are steps marked done or not
    // applicable without their proof, which need attention.
    if (verdict === 'acik' || verdict === 'suruyor') next.push(`${step.title}.`);
    else attention.push(`${step.title}: ${KURULUS_STEP_VERDICT_LABELS[verdict]}.`);
  }
  for (const question of questions) {
    const title = questionTitle(question.questionKey);
    // An ending incentive is settled but is still listed, as its message warns of repayment and
    // penalties. A documented or renewed one gives no line.
    if (question.verdict === 'yanitlanmadi') next.push(`${title} sorusunu yanıtlayın.`);
    else if (question.open || question.verdict === 'sona_erer')
      attention.push(`${title}: ${question.message}`);
  }
  return { attention, next };
}
