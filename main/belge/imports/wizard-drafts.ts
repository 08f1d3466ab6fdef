/*
 * Stores how far a user got in a wizard, so that he can go on later. A draft is found by its
 * place, meaning the wizard, company and period of the input, together with the signed-in user;
 * closing goes by id and therefore tests ownership first.
 */
import type {
  veriAkisiTaslakBul,
  veriAkisiTaslakKapat,
  veriAkisiTaslakSakla,
} from '#shared/contracts/belge/veri-akisi.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { wizardDrafts } from '../../db/schema/index.ts';
import {
  closeWizardDraft,
  findActiveDraft,
  keepWizardDraft,
  type WizardDraftRow,
} from '../../db/stores/belge/wizard-drafts.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

const userOf = ({ repo: { userId } }: HandlerContext): string => {
  if (!userId) throw new ZvError('OTURUM_YOK');
  return userId;
};

export function findDraft(place: InputOf<typeof veriAkisiTaslakBul>, ctx: HandlerContext) {
  // `userId` comes after the spread, so the session decides whose draft is sought, whatever the
  // input holds.
  return findActiveDraft(ctx.db, { ...place, userId: userOf(ctx) }) ?? null;
}

export function keepDraft(
  { step, payloadJson, ...place }: InputOf<typeof veriAkisiTaslakSakla>,
  ctx: HandlerContext,
) {
  // The company is optional, and only a given one must exist.
  if (place.companyId) requireCompany(ctx.db, place.companyId);
  return keepWizardDraft(ctx.repo, { ...place, userId: userOf(ctx) }, { step, payloadJson });
}

export function closeDraft({ id }: InputOf<typeof veriAkisiTaslakKapat>, ctx: HandlerContext) {
  return closeWizardDraft(ctx.repo, ownDraft(ctx, id));
}

/** A draft opens only to who saved it, and only while he may see its company. */
export function ownDraft(ctx: HandlerContext, id: string): WizardDraftRow {
  const draft = findById(ctx, wizardDrafts, id);
  // A missing draft has no `userId` and fails the same comparison, so nobody learns whether a
  // foreign id exists.
  if (draft?.userId !== userOf(ctx)) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Taslak'));
  if (draft.companyId) ctx.assertCompanyAccess(draft.companyId);
  return draft;
}
