/*
 * Shapes loaded formation processes for the screens: a list with headline and advice, and the
 * detail of one process. Rows and evaluations come from processes.ts; what is added here is
 * labels, company names and limits on how much advice is shown. Stored keys are looked up in the
 * shared vocabularies, with a fallback for nearly every lookup, so an old row still shows when its
 * key has no entry. The report builds on the same two views, so a change here changes it too.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import type { kurulusDetay, kurulusSurecler } from '#shared/contracts/tesvik/kurulus/processes.ts';
import { COMPANY_TYPE_CODES, COMPANY_TYPE_LABELS } from '#shared/sirket/companies/company-types.ts';
import { KURULUS_DEVAM_SORULARI } from '#shared/tesvik/kurulus/continuation.ts';
import { KURULUS_STEP_VERDICT_LABELS, stepVerdict } from '#shared/tesvik/kurulus/evaluate.ts';
import { KURULUS_FIELDS } from '#shared/tesvik/kurulus/fields.ts';
import { kurulusStepTemplate } from '#shared/tesvik/kurulus/steps.ts';
import {
  isRunningPhase,
  KURULUS_AREA_LABELS,
  KURULUS_DEVAM_ANSWER_LABELS,
  KURULUS_DISCLAIMER,
  KURULUS_KIND_LABELS,
  KURULUS_PHASE_LABELS,
} from '#shared/tesvik/kurulus/vocabulary.ts';
import type { Db } from '../../db/connection.ts';
import { type CompanyRow, getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import type { KurulusProcessRow } from '../../db/stores/tesvik/kurulus.ts';
import { type LoadedProcess, loadProcesses, type ProcessOptions, parseAnswers } from './processes.ts';

/**
 * The limits work in two stages, first per process and then for the list. With 5 running processes
 * of 3 next steps each, 2 are taken from each, and of these 10 the first 8 are shown.
 */
const MOST = { attention: 12, next: 8, attentionOfOne: 3, nextOfOne: 2 };

/**
 * The raw JSON is swapped for the parsed answers. The save functions return this form too, so a
 * saved process looks like a loaded one.
 */
export const processDto = ({ answersJson, ...process }: KurulusProcessRow) => ({
  ...process,
  answers: parseAnswers(answersJson),
});

/**
 * The part that list and detail share. The name is passed in because the list takes it from a map
 * and the detail from a single lookup.
 */
const frameOf = ({ process, evaluation }: LoadedProcess, companyName: string) => ({
  process: processDto(process),
  companyName,
  kindLabel: KURULUS_KIND_LABELS[process.kind],
  phaseLabel: KURULUS_PHASE_LABELS[process.phase],
  headline: evaluation.headline,
});

/**
 * The order of the cases matters: no process at all is told apart from processes that have all
 * ended, and the sums are made only when something is running.
 */
function headlineOf(loaded: readonly LoadedProcess[], running: readonly LoadedProcess[]): string {
  if (!loaded.length)
    return 'Henüz kuruluş ya da yapılandırma süreci yok. Bir sihirbaz seçip süreci başlatırsanız kontrol listesi burada görünür.';
  if (!running.length) return 'Açık süreç yok; kayıtlı süreçlerin hepsi tamamlandı ya da vazgeçildi.';
  const sum = (key: 'open' | 'devamOpen') =>
    running.reduce((all, { evaluation }) => all + evaluation[key], 0);
  return `${running.length} süreç sürüyor; ${sum('open')} kontrol adımı ve ${sum('devamOpen')} teşvik devamı sorusu açık.`;
}

/** A company that has changed its type is taxed by its card, which its user changes himself. */
function outdatedCards(loaded: readonly LoadedProcess[], companies: readonly CompanyRow[]): string[] {
  // Sorted from the oldest change to the newest, which the map below relies on. filter has made a
  // new array, so the sort leaves the caller's rows alone.
  const changes = loaded
    .map(({ process }) => process)
    .filter(
      ({ kind, phase, status }) => kind === 'tur_degisikligi' && phase === 'tamamlandi' && status === 'aktif',
    )
    .sort((a, b) => a.updatedAt.localeCompare(b.updatedAt));
  // A later entry replaces an earlier one with the same key, so each company keeps its latest
  // change. After LTD to AS and then AS to LTD, only the second is compared with the card.
  const last = new Map(changes.map((process) => [process.companyId, process]));
  return companies.flatMap(({ id, companyType }) => {
    const process = last.get(id);
    const answers = process ? parseAnswers(process.answersJson) : {};
    // The stored answer is a free text; the search turns it into a known type code, or into
    // undefined, which drops the notice.
    const next = COMPANY_TYPE_CODES.find((code) => code === answers.toType);
    // The notice appears only while the card still has the type the process started from. A card
    // with the new type or with any third type gives none.
    return process && next && answers.fromType === companyType
      ? `${process.title}: süreç tamamlandı, ama şirket kartındaki tür hâlâ ${COMPANY_TYPE_LABELS[companyType]}. Şirketler ekranında ${COMPANY_TYPE_LABELS[next]} seçin; vergiler ve takvim karttaki türe göre hesaplanır.`
      : [];
  });
}

export function buildSureclerView(db: Db, options: ProcessOptions): ResultOf<typeof kurulusSurecler> {
  const loaded = loadProcesses(db, options);
  // Archived companies are read as well, so that their processes still get a name.
  const companies = listCompanies(db, { includeArchived: true });
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  const nameOf = ({ process }: LoadedProcess) => names.get(process.companyId) ?? 'Şirket';
  // Counted over all loaded processes and not only the running ones, so an ended process of a
  // second company is enough to bring the names in.
  const several = new Set(loaded.map(({ process }) => process.companyId)).size > 1;
  // Archived processes appear in the list when asked for, but they add nothing to the advice or
  // the counts in the headline.
  const running = loaded.filter(({ process }) => process.status === 'aktif' && isRunningPhase(process.phase));
  const told = (key: 'attention' | 'next', most: number) =>
    running.flatMap((one) => {
      const prefix = several ? `${nameOf(one)} · ${one.process.title}` : one.process.title;
      // Cut per process, so that one with much to say can't crowd out the others.
      return one.evaluation[key].slice(0, most).map((text) => `${prefix}: ${text}`);
    });
  // Notices on outdated cards stand first, so when the list is cut they outlast the advice from
  // the processes.
  return {
    headline: headlineOf(loaded, running),
    attention: [...outdatedCards(loaded, companies), ...told('attention', MOST.attentionOfOne)].slice(
      0,
      MOST.attention,
    ),
    next: told('next', MOST.nextOfOne).slice(0, MOST.next),
    processes: loaded.map((one) => {
      const { total, closed, open, devamOpen } = one.evaluation;
      return { ...frameOf(one, nameOf(one)), total, closed, open, devamOpen };
    }),
    disclaimer: KURULUS_DISCLAIMER,
  };
}

const YES_OR_NO: Readonly<Record<string, string>> = { evet: 'Evet', hayir: 'Hayır' };

/** The wizard's questions and answers, as the user reads them. */
export const answerRows = ({ kind, answersJson }: KurulusProcessRow) => {
  const answers = parseAnswers(answersJson);
  return KURULUS_FIELDS[kind].flatMap(({ key, label, choices }) => {
    const answer = answers[key];
    // Unanswered questions are left out, and so is the title, which the process itself already
    // carries.
    if (!answer || key === 'title') return [];
    // The label of the chosen option comes first, then Evet or Hayır, and last the answer as it
    // was typed.
    const value = choices?.find((choice) => choice.value === answer)?.label ?? YES_OR_NO[answer] ?? answer;
    return [{ label, value }];
  });
};

/**
 * Joins each stored row with its template or question and its verdict, so that the screen needs no
 * lookups of its own.
 */
export function buildDetayView(db: Db, loaded: LoadedProcess): ResultOf<typeof kurulusDetay> {
  const { process, steps, devam, evaluation } = loaded;
  // The wider type lets any stored area be looked up; one without a label is shown by its key.
  const areaLabels: Readonly<Record<string, string>> = KURULUS_AREA_LABELS;
  // The order of the spreads matters: the evaluation has a `devam` list of its own, which the
  // fuller rows further down must replace.
  return {
    ...frameOf(loaded, getCompany(db, process.companyId)?.name ?? 'Şirket'),
    ...evaluation,
    steps: steps.map((record) => {
      // A step whose template is gone still shows, with empty help texts.
      const template = kurulusStepTemplate(record.stepKey);
      const verdict = stepVerdict(record);
      return {
        record,
        areaTitle: areaLabels[record.area] ?? record.area,
        detail: template?.detail ?? '',
        evidenceHint: template?.evidenceHint ?? '',
        verdict,
        verdictLabel: KURULUS_STEP_VERDICT_LABELS[verdict],
      };
    }),
    devam: devam.map((record) => {
      const question = KURULUS_DEVAM_SORULARI.find(({ key }) => key === record.questionKey);
      // Matched by question key and not by position. A row that the evaluation doesn't cover
      // counts as not answered.
      const evaluated = evaluation.devam.find(({ questionKey }) => questionKey === record.questionKey);
      return {
        record,
        title: question?.title ?? record.questionKey,
        question: question?.question ?? '',
        route: question?.route ?? '/tesvik/destek/projeler',
        carriesAmount: question?.carriesAmount ?? false,
        answerLabel: KURULUS_DEVAM_ANSWER_LABELS[record.answer],
        verdict: evaluated?.verdict ?? 'yanitlanmadi',
        verdictLabel: evaluated?.verdictLabel ?? 'Yanıtlanmadı',
        message: evaluated?.message ?? '',
      };
    }),
    answers: answerRows(process),
    disclaimer: KURULUS_DISCLAIMER,
  };
}
