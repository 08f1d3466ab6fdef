/*
 * Gives a screen a function that opens the details of a run and the side sheet to draw them in.
 * The screen must render the returned sheet, or show has no visible effect. The detail component
 * is loaded only when the sheet first renders it, with a skeleton in its place until then.
 */
import { lazy, type ReactNode, Suspense, useState } from 'react';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { runLabel } from '../../frame/run-selection.ts';

export const RUN_DETAIL_TITLE = 'Bulgular ve kontroller';

/**
 * React's lazy wants a module with a default export, so the named one is wrapped.
 */
const RunDetail = lazy(async () => ({ default: (await import('./run-detail.tsx')).RunDetail }));

/** Opens what a run found beside the screen, which draws the sheet. */
export function useRunDetail(): { show(run: AnalysisRunSummary): void; sheet: ReactNode } {
  // The run stays while the sheet slides away.
  const [shown, setShown] = useState<{ run: AnalysisRunSummary; open: boolean } | null>(null);
  // Null until the first show. Closing flips only the open flag and keeps the run.
  const sheet = shown && (
    <SideSheet
      open={shown.open}
      onOpenChange={(open) => setShown({ ...shown, open })}
      title={RUN_DETAIL_TITLE}
      description={runLabel(shown.run)}
      width={640}
    >
      <Suspense fallback={<Skeleton className="h-96" />}>
        <RunDetail runId={shown.run.id} />
      </Suspense>
    </SideSheet>
  );
  // Calling show while a sheet is open replaces the run in it.
  return { show: (run) => setShown({ run, open: true }), sheet };
}
