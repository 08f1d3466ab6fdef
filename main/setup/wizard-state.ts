/*
 * Works out how far the setup wizard has got from three saved settings: the last step, the moment
 * it was put off and the moment it was completed. Each is parsed on its own, so an unreadable one
 * doesn't spoil the others.
 */
import { z } from 'zod';
import { type SetupWizardState, setupWizardStateSchema } from '#shared/contracts/kurulum.ts';
import type { Db } from '../db/connection.ts';
import { getSetting, getSettingRow } from '../db/stores/settings.ts';

export const SETUP_WIZARD_KEYS = {
  lastStep: 'kurulum.sonAdim',
  skipped: 'kurulum.ertelendi',
  completed: 'kurulum.tamamlandi',
} as const;

/**
 * Parsed as a whole: one bad field discards all the saved progress, and the wizard stands at step
 * 0 again.
 */
const storedProgress = setupWizardStateSchema
  .pick({ step: true, origins: true, companyId: true, periodId: true, sourceIds: true })
  .extend({ at: z.string() });
const storedMoment = z.object({ at: z.string() });

/** Where the wizard stands. What can't be read counts as not saved. */
export function wizardState(db: Db): SetupWizardState {
  const { lastStep, skipped, completed } = SETUP_WIZARD_KEYS;
  // A missing or malformed setting fails the parse and gives null instead of throwing.
  const momentOf = (key: string) => storedMoment.safeParse(getSetting(db, key)).data?.at ?? null;
  const completedAt = momentOf(completed);
  const skippedAt = momentOf(skipped);
  const { at: updatedAt = null, ...progress } = storedProgress.safeParse(getSetting(db, lastStep)).data ?? {
    step: 0,
    origins: [],
    companyId: null,
    periodId: null,
    sourceIds: [],
  };
  let status: SetupWizardState['status'] = updatedAt ? 'devam' : 'yeni';
  // The later of the two moments decides, and completion wins a tie: completed on 2026-01-10 and
  // put off on 2026-01-12 gives 'atlandi'. The moments are compared as text, so both must be saved
  // in one format that sorts by time.
  if (completedAt && completedAt >= (skippedAt ?? '')) status = 'tamamlandi';
  else if (skippedAt) status = 'atlandi';
  return {
    status,
    ...progress,
    completedAt,
    skippedAt,
    updatedAt,
    version: getSettingRow(db, lastStep)?.version ?? 0,
  };
}
