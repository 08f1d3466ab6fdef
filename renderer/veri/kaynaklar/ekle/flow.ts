import type { ReactNode } from 'react';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { SelectionMeta } from '../sunucu/target.ts';
import type { KaynakJob } from '../use-kaynak-job.ts';

export const STEP = { source: 0, firms: 1, reader: 2, result: 3 } as const;
export const STEPS = ['Kaynak', 'Firmalar ve yıllar', 'Hazırlık', 'Sonuç'];

export interface Added {
  sources: readonly DataSource[];
  meta: SelectionMeta;
  createdCompanies: readonly string[];
  createdPeriods: number;
}

/** What the window gives each kind of source. */
export interface Host {
  job: KaynakJob;
  busy: boolean;
  /** Why the user may not open a company. */
  createReason: string | null;
  /** Runs work with the window busy; its failure is shown there. */
  attempt(work: () => Promise<unknown>): Promise<void>;
}

interface FlowStep {
  content: ReactNode;
  /** Why the user can't go on. */
  reason: string | null;
}

/** One kind of source's way through the window's first three steps. */
export interface Flow {
  steps: readonly [source: FlowStep, firms: FlowStep, reader: FlowStep];
  applyLabel: string;
  /** None when the second step's panels do the importing themselves. */
  apply: (() => Promise<void>) | null;
  /** Something is chosen that closing the window would lose. */
  dirty: boolean;
  added: Added | null;
  /** The sources still lack their first trial balance. */
  needsTrialBalance: boolean;
}
