// Answers and entitlements are saved by what they are about: a second save updates the first.
import { storedFor } from '#shared/bordro/uygunluk/answers.ts';
import { findCriterion } from '#shared/bordro/uygunluk/catalog.ts';
import type { sgkHakKaydet, sgkSartKaydet } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { sgkAssessments, sgkEntitlements } from '../../db/schema/index.ts';
import { findActiveSgkEntitlement, listSgkAssessments } from '../../db/stores/bordro/sgk-answers.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { inUse, ownEmployee, ownWorkplace, requireIncentiveKey } from './access.ts';
import { rewriteFindings } from './findings.ts';

/**
 * Refuses an answer that doesn't fit its criterion. The order decides which message the user sees:
 * an unknown id first, then the wrong kind of subject, then a foreign employee, and last a
 * criterion that is judged automatically.
 */
function assertAnswerable(
  ctx: HandlerContext,
  { workplaceId, criterionId, employeeId }: InputOf<typeof sgkSartKaydet>,
): void {
  const criterion = findCriterion(criterionId);
  if (!criterion) throw fieldError('criterionId', 'Bu şart kimliği katalogda yok.');
  // `scope` tells whose condition it is. '06111#3' without an employee is refused here, and
  // '05510#1' with one is refused by the next check.
  if (criterion.scope === 'calisan' && !employeeId)
    throw fieldError('employeeId', 'Bu şart çalışana aittir; çalışan seçin.');
  if (criterion.scope === 'isyeri' && employeeId)
    throw fieldError('employeeId', 'Bu şart işyerine aittir; çalışan seçmeyin.');
  // `ownEmployee` already refuses an id that doesn't exist or is another company's. What is left
  // to catch is an employee of another workplace.
  if (employeeId && ownEmployee(ctx, employeeId).workplaceId !== workplaceId)
    throw fieldError('employeeId', 'Çalışan bu işyerine ait değil.');
  if (criterion.auto)
    throw fieldError(
      'criterionId',
      'Bu şart işyeri ya da çalışan kaydındaki bilgiden otomatik değerlendirilir; ilgili kaydı düzeltin.',
    );
}

export function saveAnswer(input: InputOf<typeof sgkSartKaydet>, ctx: HandlerContext) {
  // The company comes from the stored workplace and not from the input, so the row can't be filed
  // under another company.
  const { companyId } = inUse(ctx, ownWorkplace(ctx, input.workplaceId));
  assertAnswerable(ctx, input);
  const { criterionId, employeeId, periodKey } = input;
  const answers = listSgkAssessments(ctx.db, input.workplaceId).filter(
    (row) => row.employeeId === employeeId,
  );
  // The lookup goes by the condition's text and not by its id, so an answer that was given under
  // another incentive is found too. After '05510#2', an answer to '06111#6' updates that same row.
  const before = storedFor(answers, findCriterion(criterionId)?.text ?? '', periodKey);
  // A version that the caller sends goes before the stored one. The criterion id of the first save
  // is kept, so the row doesn't change its identity when the same condition is answered through
  // another incentive.
  const row = saveWithHistory(
    sgkAssessments,
    {
      ...input,
      companyId,
      id: before?.id,
      version: input.version ?? before?.version,
      criterionId: before?.criterionId ?? criterionId,
    },
    ctx.repo,
    before ? 'Şart değerlendirmesi güncellendi' : 'Şart değerlendirmesi eklendi',
  );
  auditRecord(ctx, {
    table: 'sgk_assessments',
    id: row.id,
    companyId,
    before: before && { answer: before.answer, evidenceDoc: before.evidenceDoc },
    after: { criterionId: row.criterionId, answer: row.answer, evidenceDoc: row.evidenceDoc },
  });
  // Has to follow the save, since the findings are built from the answers as they are read back
  // from the database.
  rewriteFindings(ctx, row);
  return row;
}

export function saveEntitlement(input: InputOf<typeof sgkHakKaydet>, ctx: HandlerContext) {
  const { employeeId, incentiveKey, entitledMonths, usedBeforeMonths } = input;
  const { companyId } = inUse(ctx, ownEmployee(ctx, employeeId));
  requireIncentiveKey(incentiveKey, 'incentiveKey');
  // Equal numbers pass: 12 of 12 months used is a right that is spent, 13 of 12 is refused.
  if (usedBeforeMonths > entitledMonths)
    throw fieldError('usedBeforeMonths', 'Önceden kullanılan ay, hak edilen toplam aydan fazla olamaz.');
  // An employee's right to one incentive is one active record, so a second save carries that
  // record's id and updates it instead of adding another.
  const before = findActiveSgkEntitlement(ctx.db, employeeId, incentiveKey);
  const row = saveWithHistory(
    sgkEntitlements,
    { ...input, companyId, id: before?.id, version: input.version ?? before?.version },
    ctx.repo,
    before ? 'Hak edilen süre güncellendi' : 'Hak edilen süre eklendi',
  );
  auditRecord(ctx, {
    table: 'sgk_entitlements',
    id: row.id,
    companyId,
    after: { incentiveKey, entitledMonths },
  });
  return row;
}
