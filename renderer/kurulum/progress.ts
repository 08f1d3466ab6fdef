import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { SetupWizardState } from '#shared/contracts/sirket/kurulum.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import {
  SETUP_DATA_ORIGIN_LABELS,
  type SetupDataOrigin,
  type SetupStep,
  STEP,
} from '#shared/sirket/setup/wizard.ts';

const STEPS = Object.values(STEP);

export interface WizardData {
  step: SetupStep;
  companyId: string | null;
  periodId: string | null;
  /** In the order chosen. */
  origins: readonly SetupDataOrigin[];
}

export const EMPTY_WIZARD: WizardData = { step: STEP.welcome, companyId: null, periodId: null, origins: [] };

/** The neighbouring step; the first and the last one are their own. */
export const stepAfter = (step: SetupStep): SetupStep => STEPS.find((known) => known > step) ?? step;
export const stepBefore = (step: SetupStep): SetupStep => STEPS.findLast((known) => known < step) ?? step;

/** Where a wizard goes on that was left or postponed; null for one that begins, also after its completion. */
export function resume({ status, step, companyId, periodId, origins }: SetupWizardState): WizardData | null {
  if (status !== 'devam' && status !== 'atlandi') return null;
  return { step: STEPS.findLast((known) => known <= step) ?? STEP.welcome, companyId, periodId, origins };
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
