import type { AnalysisRunSummary } from '../../../contracts/analiz/analiz.ts';

type Run = Pick<AnalysisRunSummary, 'periodId' | 'periodLabel' | 'runNo'>;

/** What the amount columns of a statement are called. Two runs of one period are told apart by their numbers. */
export function columnLabels({ run, compare }: { run: Run; compare: Run | null }): {
  currentLabel: string;
  previousLabel?: string;
} {
  if (!compare) return { currentLabel: run.periodLabel };
  const labelOf = (one: Run) =>
    run.periodId === compare.periodId ? `${one.periodLabel} · sürüm ${one.runNo}` : one.periodLabel;
  return { currentLabel: labelOf(run), previousLabel: labelOf(compare) };
}
