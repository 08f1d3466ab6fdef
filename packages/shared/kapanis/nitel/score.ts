/*
 * Scores a set of qualitative answers against the question catalogue and words the outcome in
 * Turkish. Answers are matched to options by code in chosenOption; the scoring, the ranking of
 * weak answers and the weakness check all rest on that match, so an unknown code behaves like an
 * unanswered question. scoreOf takes its question list as a parameter: a group's questions for the
 * per-group sentences, the answered ones for the weakness check.
 */
import { defined } from '../../money/defined.ts';
import { RATING_DISCLAIMER } from '../../text/disclaimers.ts';
import { QUALITATIVE_QUESTIONS, type QualitativeQuestion } from './questions.ts';

/** The code of the chosen option, by the code of its question. */
export type Answers = Readonly<Record<string, string>>;

const LOWEST_ANSWER_COUNT = 3;

export const QUALITATIVE_NOTE = `Puan yalnız bilgi amaçlıdır ve banka görüşme dosyasına eklenir; derecelendirme notu üretilmez. ${RATING_DISCLAIMER}`;

const ALL_QUESTIONS = QUALITATIVE_QUESTIONS.value.flatMap((group) => group.questions);

export const chosenOption = ({ code, options }: QualitativeQuestion, answers: Answers) =>
  options.find((option) => option.code === answers[code]);

/** An answer that the catalogue doesn't know counts for nothing. */
export function scoreOf(answers: Answers, questions: readonly QualitativeQuestion[] = ALL_QUESTIONS) {
  // A question without a matching option yields [], which flatMap drops.
  const chosen = questions.flatMap((question) => chosenOption(question, answers) ?? []);
  return {
    score: chosen.length ? chosen.reduce((sum, { points }) => sum + points, 0) : null,
    answered: chosen.length,
    total: questions.length,
    maxTotal: questions.reduce((sum, { maxPoints }) => sum + maxPoints, 0),
  };
}

/** The answers that earned the fewest of their points. */
function weakestAnswers(answers: Answers): string[] {
  // Ranks by points / maxPoints, cross-multiplied to avoid dividing: 1 of 5 against 2 of 4 gives 1
  // × 4 − 2 × 5 = −6, so 1 of 5 comes first. The sort runs on the fresh array from flatMap, so the
  // catalogue keeps its order.
  return ALL_QUESTIONS.flatMap((question) => {
    const option = chosenOption(question, answers);
    // The option is spread last, so its `code` replaces the question's.
    return option && option.points < question.maxPoints ? [{ ...question, ...option }] : [];
  })
    .sort((a, b) => a.points * b.maxPoints - b.points * a.maxPoints)
    .slice(0, LOWEST_ANSWER_COUNT)
    .map(({ title, label, points, maxPoints }) => `${title} (${label}, ${points} / ${maxPoints} puan)`);
}

const WEAK_SHARES = defined(
  { yuksek: 0.25, orta: 0.5 },
  'Programın kendi eşiği: cevaplanan soruların puanından alınan pay.',
  '2026-01-01',
);

/** Whether the answered questions earned so little that the first answers to better must be named. */
export function weaknessOf(answers: Answers): { oncelik: 'yuksek' | 'orta'; metin: string } | null {
  // Scoring the answered questions alone keeps unanswered ones out of maxTotal. With 10 points
  // reachable, 5 gives null, 4 gives 'orta' and 2 (below 2.5) gives 'yuksek'.
  const answered = ALL_QUESTIONS.filter((question) => chosenOption(question, answers));
  const { score, maxTotal } = scoreOf(answers, answered);
  if (score === null || score >= maxTotal * WEAK_SHARES.value.orta) return null;
  return {
    oncelik: score < maxTotal * WEAK_SHARES.value.yuksek ? 'yuksek' : 'orta',
    metin: `Cevaplar ${maxTotal} puandan ${score} puan aldı. En düşük puanlı cevaplar: ${weakestAnswers(answers).join('; ')}.`,
  };
}

export function assessmentText(answers: Answers): string {
  const groups = QUALITATIVE_QUESTIONS.value.map(({ title, questions }) => {
    const { score, answered, total, maxTotal } = scoreOf(answers, questions);
    return `${title}: ${answered} / ${total} soru cevaplandı, ${score ?? 0} / ${maxTotal} puan.`;
  });
  const weakest = weakestAnswers(answers);
  // Stays empty when nothing is answered, so that an empty list of weak answers isn't reported as
  // full marks.
  const allBest = scoreOf(answers).answered ? ['Cevaplanan bütün sorularda en yüksek puan alındı.'] : [];
  return [
    ...groups,
    ...(weakest.length ? [`En düşük puanlı cevaplar: ${weakest.join('; ')}.`] : allBest),
  ].join(' ');
}
