/*
 * Computes the wizard's state from three settings: the last progress, the moment of postponing and
 * the moment of completing. No status is stored; it follows from which moments exist and which is
 * later. Nothing is written here, so ids of deleted records stay in the setting and are only left
 * out of the result.
 */
import { z } from 'zod';
import { type SetupWizardState, setupWizardStateSchema } from '#shared/contracts/sirket/kurulum.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { getSetting, getSettingRow } from '../../db/stores/settings.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

export const SETUP_WIZARD_KEYS = {
  lastStep: 'kurulum.sonAdim',
  skipped: 'kurulum.ertelendi',
  completed: 'kurulum.tamamlandi',
} as const;

const storedProgress = setupWizardStateSchema
  .pick({ step: true, origins: true, companyId: true, periodId: true, sourceIds: true })
  .extend({ at: z.string() });
const storedMoment = z.object({ at: z.string() });

/** Where the wizard stands. What can't be read counts as not saved, and what was deleted since as not chosen. */
export function wizardState(db: Db): SetupWizardState {
  const { lastStep, skipped, completed } = SETUP_WIZARD_KEYS;
  // A missing or malformed setting fails to parse and gives null rather than an error.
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
  // Times are compared as text, and a tie counts as completed. Completed at 10:02 and postponed at
  // 10:03 gives 'atlandi'.
  if (completedAt && completedAt >= (skippedAt ?? '')) status = 'tamamlandi';
  else if (skippedAt) status = 'atlandi';
  const { companyId, periodId, sourceIds } = progress;
  // The ids below must follow the spread, or the unchecked stored ones would win.
  return {
    status,
    ...progress,
    companyId: companyId && (getCompany(db, companyId)?.id ?? null),
    periodId: periodId && (getFiscalPeriod(db, periodId)?.id ?? null),
    sourceIds: sourceIds.filter((id) => findById({ db }, dataSources, id)),
    completedAt,
    skippedAt,
    updatedAt,
    version: getSettingRow(db, lastStep)?.version ?? 0,
  };
}
