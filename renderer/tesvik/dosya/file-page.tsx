/*
 * Renders the page of one support file from a single query and hands the chosen tab everything it
 * needs. The view yields the header texts, the summary and the archived state, and from that state
 * comes the one frozen reason that both the page buttons and the tab content receive. The tab
 * itself lives in the URL under "sekme". A query error replaces the tabs, and until the view
 * arrives a waiting text stands in the tab's place.
 */
import { ArrowLeftIcon } from 'lucide-react';
import type { ComponentType, ReactNode } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EskiOzetBloku } from '#kit/ozet/eski-ozet-bloku.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { ARCHIVED_FILE, type FileTab } from './tab.ts';

/**
 * The caller's describe maps its own view to these texts, which keeps this page free of
 * institution-specific fields.
 */
interface Described {
  name: string;
  stage: string;
  tone: Tone;
  headline: string;
}

/**
 * The least a view must carry for this page: status decides on freezing, the two lists go to the
 * summary. Everything else in a view is used only by the caller's callbacks and tabs.
 */
interface FileView {
  file: { status: 'aktif' | 'arsiv' };
  attention: string[];
  next: string[];
}

interface Props<View extends FileView, Target extends string, Value extends string> {
  title: string;
  /** The institution, by which the summary is known. */
  prefix: string;
  /**
   * The tab's query type is widened with data, error and refetch, so the same object can be passed
   * on to the tab unchanged.
   */
  query: FileTab<View, Target>['query'] & {
    data: View | undefined;
    error: Error | null;
    refetch(): unknown;
  };
  actions: RecordActions<Target>;
  describe(view: View): Described;
  /** What can be done with the file as a whole. */
  buttons(view: View, frozen: string | null): ReactNode;
  /**
   * The tuple type demands at least one tab, so an empty list doesn't compile.
   */
  tabs: readonly [Tab<Value>, ...Tab<Value>[]];
  /**
   * Each tab value needs a component here; that is why the lookup by tab below has no fallback.
   * Adding a value to the tabs means adding its component too.
   */
  content: Readonly<Record<Value, ComponentType<FileTab<View, Target>>>>;
}

/** One support file: which it is, what it asks for, and its tabs. */
export function FilePage<View extends FileView, Target extends string, Value extends string>({
  title,
  prefix,
  query,
  actions,
  describe,
  buttons,
  tabs,
  content,
}: Props<View, Target, Value>) {
  // Going back passes only arsiv, which leaves out the filters that point to the file; the same
  // flag tells the tab whether to include archived records.
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', tabs);
  const { data: view } = query;
  // Without a view this is false and frozen is null, but neither reaches a button or a tab then,
  // as both wait for the view.
  const archived = view?.file.status === 'arsiv';
  // A string means blocked and doubles as the text shown to the user; null means the file can be
  // changed.
  const frozen = archived ? ARCHIVED_FILE : null;
  const subject = view && describe(view);
  // When two tabs have different components, switching between them makes React unmount the old
  // one, so its local state is lost.
  const Content: ComponentType<FileTab<View, Target>> = content[tab];
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={title}
        actions={view && buttons(view, frozen)}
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
                {archived && <StatusBadge label="Arşivde" tone="neutral" />}
              </>
            )}
          </div>
        }
      />
      {view && subject && (
        <EskiOzetBloku
          eski={{ headline: subject.headline, attention: view.attention, next: view.next }}
          onek={prefix}
          kimlik="dosya"
        />
      )}
      {query.error ? (
        <EmptyState
          compact
          title="Dosya ayrıntısı okunamadı"
          description={
            <QueryErrorNotice error={query.error} what="Dosya" onRetry={() => void query.refetch()} />
          }
        />
      ) : (
        <TabBar tabs={tabs} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
          {view ? (
            <Content
              view={view}
              query={query}
              actions={actions}
              frozen={frozen}
              includeArchived={filters.arsiv === true}
            />
          ) : (
            <p className="text-muted text-sm">Dosya ayrıntısı hazırlanıyor.</p>
          )}
        </TabBar>
      )}
      {actions.dialogs}
    </div>
  );
}
