/*
 * Turns a workplace's answers into findings for whatever condition isn't met or isn't known.
 * `rewriteFindings` reads the answers back, drops those whose subject is archived, lets `inForce`
 * keep one answer for a condition that several incentives share, and hands the resulting items to
 * the findings writer under one key for the workplace. The answer has to be saved before, because
 * the database and not the passed row supplies what is written.
 */
import { storedFor } from '#shared/bordro/uygunluk/answers.ts';
import { ELIGIBILITY_DEFINITIONS, findCriterion } from '#shared/bordro/uygunluk/catalog.ts';
import { bulgulariYazIzinli, type FindingItem } from '../../bulgu/write.ts';
import { listSgkAssessments, type SgkAssessmentRow } from '../../db/stores/bordro/sgk-answers.ts';
import { listSgkEmployees } from '../../db/stores/bordro/sgk-staff.ts';
import type { HandlerContext } from '../../router/context.ts';
import { ownWorkplace } from './access.ts';

/** A condition that is met is no finding. */
const FINDINGS = {
  saglanmadi: {
    severity: 'orta',
    word: 'sağlanmıyor',
    description: 'Bu şart sağlanmadığı için ilgili SGK teşvikinden yararlanılamaz.',
    action: 'Şartı sağlayacak düzeltmeyi yapın veya teşvik hakkının kullanılmayacağını kabul edin.',
  },
  bilinmiyor: {
    severity: 'dusuk',
    word: 'bilinmiyor',
    description: 'Şartın sağlanıp sağlanmadığı belirlenmedi; teşvik hakkı kesinleşmedi.',
    action: 'Şartı belgeyle teyit edin ve SGK Teşvik Uygunluğu ekranında cevabı güncelleyin.',
  },
} as const;

/** What several incentives ask for is one condition: of one subject's answers for the same months only one counts. */
const inForce = (answers: readonly SgkAssessmentRow[]): SgkAssessmentRow[] => {
  // A workplace's own answers have a null employee and form a group of their own, so they don't
  // compete with an employee's.
  const subjects = Map.groupBy(answers, ({ employeeId }) => employeeId);
  return answers.filter((row) => {
    const text = findCriterion(row.criterionId)?.text;
    // The comparison is by object identity, so the group has to hold the very rows of `answers`
    // and no copies. An answer whose criterion the catalog doesn't know has no text to compare and
    // stays.
    return !text || storedFor(subjects.get(row.employeeId) ?? [], text, row.periodKey) === row;
  });
};

/**
 * Names the legal basis by how many incentives ask for the text: none gives null, one gives its
 * law and name, several give a list of their codes, or the name where an incentive has no code.
 */
function basisOf(text: string): string | null {
  const incentives = ELIGIBILITY_DEFINITIONS.filter(({ conditions }) => conditions.includes(text));
  const [only, another] = incentives;
  if (!another) return only ? `${only.kanun} — ${only.name}` : null;
  return `Bu şartı arayan teşvikler: ${incentives.map(({ bildirgeKodu, name }) => bildirgeKodu ?? name).join(', ')}`;
}

const sgkSartBulgulari = (answers: readonly SgkAssessmentRow[]): FindingItem[] =>
  inForce(answers).flatMap(({ id, criterionId, answer, employeeId }) => {
    // Besides skipping what is met, this narrows `answer` to the keys that `FINDINGS` has.
    if (answer === 'saglandi') return [];
    const { word, ...finding } = FINDINGS[answer];
    const text = findCriterion(criterionId)?.text ?? criterionId;
    return {
      ...finding,
      anahtar: `sgk:${id}`,
      title: `SGK teşvik şartı ${word}: ${text}`,
      basis: basisOf(text),
      sourceRef: `sgk_assessments:${id}`,
      restsOn: employeeId ? [id, employeeId] : [id],
    };
  });

/** Writes the findings of the answer's whole workplace anew. The answer stands even if they can't be written. */
export function rewriteFindings(ctx: HandlerContext, { id, companyId, workplaceId }: SgkAssessmentRow): void {
  // For a workplace that isn't active the list below becomes empty. The writer is still called,
  // and that is how the open findings get resolved.
  const isOpen = ownWorkplace(ctx, workplaceId).status === 'aktif';
  const working = new Set(listSgkEmployees(ctx.db, workplaceId).map((employee) => employee.id));
  // An answer with no employee belongs to the workplace and needs no working person; the others
  // count only while their employee is on the current list.
  const answers = listSgkAssessments(ctx.db, workplaceId).filter(
    ({ employeeId }) => isOpen && (!employeeId || working.has(employeeId)),
  );
  const outcome = bulgulariYazIzinli(ctx, {
    companyId,
    periodId: null,
    runId: id,
    restsOn: [workplaceId],
    unjudged: [],
    sourceType: 'sgk',
    scopeKey: `isyeri:${workplaceId}`,
    items: sgkSartBulgulari(answers),
  });
  // A failed write is logged and not thrown, so the caller still returns the saved answer.
  if (outcome.durum === 'hata') ctx.logger.warn('SGK şart bulguları yazılamadı.', outcome.hata);
}
