import {
  computeScenarios,
  computeSensitivity,
  evaluateAnalysis,
} from '#shared/karar/yatirim/analysis/compute.ts';
import type { InputOfKind } from '#shared/karar/yatirim/analysis/inputs.ts';

export type Project = InputOfKind<'fizibilite'>;

/** What is asked of a project. A long one is answered on a thread of its own. */
export const projectTasks = {
  hesapla: ({ input }: { input: Project }) => evaluateAnalysis({ kind: 'fizibilite', input }),
  senaryo: ({ input }: { input: Project }) => computeScenarios(input),
  hassasiyet: ({ input, wanted }: { input: Project; wanted?: Parameters<typeof computeSensitivity>[1] }) =>
    computeSensitivity(input, wanted),
};
