import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { wizardDrafts } from '../../schema/index.ts';
import { sameOrEmpty } from '../conditions.ts';

export type WizardDraftRow = typeof wizardDrafts.$inferSelect;

/** null stands for a wizard that was opened without a company or period. */
export type DraftPlace = Pick<WizardDraftRow, 'userId' | 'wizardKey' | 'companyId' | 'periodKey'>;

/** What the user saved last at this place. */
export const findActiveDraft = (
  db: Db,
  { userId, wizardKey, companyId, periodKey }: DraftPlace,
): WizardDraftRow | undefined =>
  db
    .select()
    .from(wizardDrafts)
    .where(
      and(
        eq(wizardDrafts.userId, userId),
        eq(wizardDrafts.wizardKey, wizardKey),
        eq(wizardDrafts.status, 'etkin'),
        sameOrEmpty(wizardDrafts.companyId, companyId),
        sameOrEmpty(wizardDrafts.periodKey, periodKey),
      ),
    )
    .orderBy(desc(wizardDrafts.updatedAt))
    .limit(1)
    .get();

/** Puts what stands in the wizard in place of what was saved before. It is kept too often to leave a history. */
export function keepWizardDraft(
  repo: RepoContext,
  place: DraftPlace,
  content: Pick<WizardDraftRow, 'step' | 'payloadJson'>,
): WizardDraftRow {
  const saved = findActiveDraft(repo.db, place);
  if (!saved) return saveWithHistory(wizardDrafts, { ...place, ...content }, repo);
  return repo.db
    .update(wizardDrafts)
    .set({ ...content, version: saved.version + 1, updatedAt: repo.now, updatedBy: repo.userId })
    .where(eq(wizardDrafts.id, saved.id))
    .returning()
    .get();
}

export const closeWizardDraft = (repo: RepoContext, { id, version }: WizardDraftRow): WizardDraftRow =>
  saveWithHistory(wizardDrafts, { id, version, status: 'arsiv' }, repo);
