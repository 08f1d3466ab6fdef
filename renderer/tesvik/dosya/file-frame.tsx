/*
 * Lays out the page of one support file from values its caller has already prepared: a header, an
 * optional summary, and then either an error notice or the tab bar. It holds no tab state, so the
 * chosen tab and its change come in through the props. The URL filters are the one thing it reads
 * and writes itself, for the way back to the list and for the archive toggle.
 */
import { ArrowLeftIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EskiOzetBloku } from '#kit/ozet/eski-ozet-bloku.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';

interface Props<Value extends string> {
  title: string;
  /** The institution, by which the summary is known. */
  prefix: string;
  /**
   * An error replaces the tabs, while the header and any given summary stay. The retry calls
   * refetch and ignores what it returns.
   */
  query: { error: Error | null; refetch(): unknown };
  /**
   * While this is absent the header shows neither name nor badges, but the way back is already
   * there.
   */
  subject?: { name: string; stage: string; tone: Tone; archived: boolean } | undefined;
  summary?: { headline: string; attention: string[]; next: string[] } | undefined;
  actions?: ReactNode;
  tabs: readonly Tab<Value>[];
  tab: Value;
  /**
   * The caller has to pass the new value back as tab, or the selection doesn't move.
   */
  onTab(tab: Value): void;
  /** What the chosen tab shows, once the file is read. */
  children: ReactNode;
}

/** One support file: which it is, what it asks for, and its tabs. */
export function FileFrame<Value extends string>({ title, subject, summary, query, ...props }: Props<Value>) {
  // The two uses differ on purpose: the back button passes arsiv alone, so the filters that name
  // the file are left out, whereas the toggle spreads the current filters and changes only arsiv,
  // which keeps the file open.
  const [filters, setFilters] = useUrlFilters();
  return (
    <>
      <PageHeader
        title={title}
        actions={props.actions}
        choice={
          <div className="flex flex-wrap items-center gap-3">
            <Button variant="ghost" size="sm" onClick={() => setFilters({ arsiv: filters.arsiv })}>
              <ArrowLeftIcon />
              Bütün dosyalar
            </Button>
            {subject && (
              <>
                <span className="min-w-0 font-medium">{subject.name}</span>
                <StatusBadge label={subject.stage} tone={subject.tone} />
                {subject.archived && <StatusBadge label="Arşivde" tone="neutral" />}
              </>
            )}
            <ArchiveToggle
              className="ml-auto"
              checked={filters.arsiv === true}
              onChange={(arsiv) => setFilters({ ...filters, arsiv })}
            />
          </div>
        }
      />
      {summary && <EskiOzetBloku eski={summary} onek={props.prefix} kimlik="dosya" />}
      {query.error ? (
        <EmptyState
          compact
          title="Dosya ayrıntısı okunamadı"
          description={
            <QueryErrorNotice error={query.error} what="Dosya" onRetry={() => void query.refetch()} />
          }
        />
      ) : (
        <TabBar tabs={props.tabs} value={props.tab} onChange={props.onTab}>
          {props.children ?? <p className="text-muted text-sm">Dosya ayrıntısı hazırlanıyor.</p>}
        </TabBar>
      )}
    </>
  );
}
