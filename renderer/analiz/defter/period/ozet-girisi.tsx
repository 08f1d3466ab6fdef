/*
 * Puts the span selector above the form for the period's summary, both fed by one query of the
 * book. An error is shown before anything else, even if older data is there. The parent owns the
 * span: choosing another goes up through onSpanChange.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { LoadingContent } from '../../frame/analysis-page.tsx';
import { SpanSelect } from '../span-select.tsx';
import { SummaryForm } from './summary-form.tsx';

interface Props {
  view: UseQueryResult<BookView>;
  onSpanChange(span: string): void;
}

export function OzetGirisi({ view: { data: view, error, refetch }, onSpanChange }: Props) {
  if (error) return <QueryErrorNotice error={error} what="Dönem özeti" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  // Without a record the key ends in "undefined", so the first save gives a new key too.
  return (
    <div className="grid gap-4">
      <SpanSelect view={view} onChange={onSpanChange} />
      {/* Another span or a saved version starts the form anew. */}
      <SummaryForm key={`${view.span}:${view.record?.version}`} view={view} />
    </div>
  );
}
