import type { ReactNode } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { LoadingContent } from './analysis-page.tsx';

interface Props<Data> {
  query: { data: Data | undefined; error: Error | null; refetch(): unknown };
  /** What is being read: "Oran listesi". */
  what: string;
  children(data: Data): ReactNode;
}

/** Shows a read once it has arrived; until then its placeholder, or why it failed. */
export function Answered<Data>({ query: { data, error, refetch }, what, children }: Props<Data>) {
  if (error) return <QueryErrorNotice error={error} what={what} onRetry={() => void refetch()} />;
  return data === undefined ? <LoadingContent /> : children(data);
}
