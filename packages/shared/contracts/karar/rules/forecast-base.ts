import type { z } from 'zod';
import { issueAt } from '../../rules/issue-at.ts';

interface ForecastBase {
  base: string;
  /** The base period's values, typed by hand. */
  manual?: unknown;
  runId?: string | null | undefined;
}

/** A forecast starts from typed values or from an analysis run. */
export function checkForecastBase({ base, manual, runId }: ForecastBase, issues: z.RefinementCtx): void {
  if (base === 'elle' && !manual) issueAt(issues, ['manual'], 'Elle temel için baz dönem değerlerini girin.');
  if (base === 'analiz' && !runId)
    issueAt(issues, ['runId'], 'Analiz temeli için bir analiz çalıştırması seçin.');
}
