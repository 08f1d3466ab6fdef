import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { SetupWizardState } from '#shared/contracts/sirket/kurulum.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { isSqlProgram } from '#shared/kaynak/programs.ts';
import {
  SETUP_DATA_ORIGIN_LABELS,
  type SetupDataOrigin,
  type SetupStep,
  STEP,
} from '#shared/sirket/setup/wizard.ts';

export interface WizardData {
  step: SetupStep;
  companyId: string | null;
  periodId: string | null;
  /** In the order chosen. */
  origins: readonly SetupDataOrigin[];
}

export const EMPTY_WIZARD: WizardData = { step: STEP.welcome, companyId: null, periodId: null, origins: [] };

/** One run of the wizard connects one program. */
export const sqlProgramOf = (origins: readonly SetupDataOrigin[]) => origins.find(isSqlProgram) ?? null;

export const isProgramStep = (step: SetupStep): boolean => step > STEP.origins && step < STEP.finish;

export const stepsOf = (origins: readonly SetupDataOrigin[]): SetupStep[] =>
  Object.values(STEP).filter((step) => sqlProgramOf(origins) || !isProgramStep(step));

/** What the program's steps have to work with. */
interface Reached {
  firms: boolean;
  sources: boolean;
}

const canShow = (step: SetupStep, { firms, sources }: Reached) =>
  step === STEP.firms ? firms : sources || step < STEP.firms || step === STEP.finish;

/** The neighbouring step; the first and the last one are their own. */
export const stepAfter = ({ step, origins }: WizardData): SetupStep =>
  stepsOf(origins).find((known) => known > step) ?? step;
export const stepBefore = ({ step, origins }: WizardData, reached: Reached): SetupStep =>
  stepsOf(origins).findLast((known) => known < step && canShow(known, reached)) ?? step;

export const isResumable = ({ status }: SetupWizardState): boolean =>
  status === 'devam' || status === 'atlandi';

/**
 * Where a wizard goes on that was left or postponed; null for one that begins, also after its completion.
 * Without its company, which may be archived by now, it goes no further than to the choice of one.
 */
export function resume(saved: SetupWizardState, sources = false, hasCompany = true): WizardData | null {
  if (!isResumable(saved)) return null;
  const { companyId, periodId, origins } = saved;
  const reached = hasCompany ? saved.step : Math.min(saved.step, STEP.company);
  const step = stepsOf(origins).findLast((known) => known <= reached) ?? STEP.welcome;
  // A server's firms are not saved, and the sources may be gone.
  const isLost = sqlProgramOf(origins) && (step === STEP.firms || (step > STEP.firms && !sources));
  return { step: isLost ? STEP.program : step, companyId, periodId, origins };
}

/** Why the user can't go on from the step. */
export function nextReason({ step, companyId, periodId, origins }: WizardData): string | null {
  switch (step) {
    case STEP.company:
      if (!companyId) return 'Şirket seçin veya ekleyin.';
      return periodId ? null : 'Dönem seçin veya ekleyin.';
    case STEP.origins:
      return origins.length ? null : 'En az bir veri kaynağı seçin.';
    default:
      return null;
  }
}

export interface SummaryItem {
  title: string;
  done: boolean;
  text: string;
}

export function summaryOf(
  company: Pick<Company, 'name'> | undefined,
  period: Pick<FiscalPeriod, 'label'> | undefined,
  origins: readonly SetupDataOrigin[],
): SummaryItem[] {
  const chosen = company && [company.name, period?.label].filter(Boolean).join(' · ');
  return [
    { title: 'Şirket ve dönem', done: Boolean(company && period), text: chosen ?? 'Seçilmedi' },
    {
      title: 'Veri kaynakları',
      done: origins.length > 0,
      text: origins.map((origin) => SETUP_DATA_ORIGIN_LABELS[origin]).join(', ') || 'Seçilmedi',
    },
  ];
}
