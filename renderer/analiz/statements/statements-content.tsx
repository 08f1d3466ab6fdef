/*
 * Shows the statements of one run in tabs and keeps three sources of state in step: the address
 * holds the tab and the comparison, the stored preferences hold the view and the switches, and two
 * queries bring the figures. `viewOf` settles which view applies, and from that the content goes
 * either to the published tables or to the plain lines. `CompareChoice` is drawn elsewhere on the
 * page and reaches this content through the address alone.
 */
import { useState } from 'react';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { StatementsView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { DonemBilgisi } from '../frame/period-basis-notice.tsx';
import { runOptions } from '../frame/run-selection.ts';
import { StatementTrace } from '../frame/statement-trace.tsx';
import {
  initialPrefs,
  STATEMENT_TABS,
  STATEMENT_VIEWS,
  type StatementPrefs,
  type StatementTab,
  storePrefs,
  withView,
} from './preferences.ts';
import { StatementsReportButton } from './report-button.tsx';
import { BalanceNotices, FormalPart, FormalTab, PlainTab } from './statement-tabs.tsx';
import { TabloGorunumSecici } from './view-bar.tsx';

/**
 * Typed over every `StatementTab`, so a new tab doesn't compile until it has a label.
 */
const TAB_LABELS: Readonly<Record<StatementTab, string>> = {
  bilanco: 'Bilanço',
  gelir: 'Gelir tablosu',
  nakit: 'Nakit akım',
  diger: 'Diğer tablolar',
  spread: 'Spread',
};

interface Props {
  run: AnalysisRunSummary;
  /**
   * The runs that may be compared with; an id that isn't among them counts as no comparison.
   */
  runs: readonly AnalysisRunSummary[];
}

/** The run that the address asks to compare with, if it is another one of the company's. */
export const comparedId = ({ run, runs }: Props, asked: unknown) =>
  runs.find(({ id }) => id === asked && id !== run.id)?.id ?? null;

/** The statements of a run, tab by tab. */
export function StatementsContent({ run, runs }: Props) {
  const [filters, setFilters] = useUrlFilters();
  // An unknown or missing tab in the address falls back to the balance sheet.
  const tab = STATEMENT_TABS.find((one) => one === filters.sekme) ?? 'bilanco';
  // The address's view is read once, when the component mounts. It is not stored at that moment,
  // but the next change stores the whole object and the view along with it.
  const [prefs, setPrefs] = useState(() => initialPrefs(tab, filters.gorunum));
  // The checked id goes into both queries and the report button, so all three compare with the
  // same run.
  const compareRunId = comparedId({ run, runs }, filters.karsilastir);
  const input = { runId: run.id, compareRunId };
  // Both queries stand above the early returns below, as hooks must run in the same order on every
  // render. So the published tables are asked for even on a tab that shows plain lines.
  const plain = useApiQuery('analiz.tablolar', input, { keepsLast: true });
  const formal = useApiQuery('analiz.resmiTablolar', input, { keepsLast: true });

  // Screen and storage are updated together; calling `setPrefs` alone would lose the choice at the
  // next visit.
  const change = (next: StatementPrefs) => {
    setPrefs(next);
    storePrefs(next);
  };
  // `withView` drops a view that the tab doesn't offer and keeps the present one.
  const changeView = (chosen: string) => change(withView(prefs, tab, chosen));
  // A failure here replaces the whole screen, since the notices, the view and the trace all depend
  // on this data. A failure of the published tables is shown in their own place by `FormalPart`.
  if (plain.error)
    return <QueryErrorNotice error={plain.error} what="Mali tablolar" onRetry={() => void plain.refetch()} />;
  if (!plain.data) return <LoadingContent />;

  const view = viewOf(tab, prefs, plain.data);
  // The other tables exist in the published form alone, so that tab counts although its view is
  // null. `rapor`, `dolayli` and the spread tab lead to the plain lines.
  const showsFormal =
    tab === 'diger' || view === 't-bilanco' || view === 'tekduzen-gelir' || view === 'msugt';
  // Changing the tab clears `gorunum`, which names a view of the tab being left, and keeps the
  // other filters, the comparison among them.
  return (
    <div className="grid min-w-0 gap-4">
      {plain.data.periodBasis.notes.length > 0 && <DonemBilgisi basis={plain.data.periodBasis} />}
      <TabBar
        tabs={STATEMENT_TABS.map((value) => ({ value, label: TAB_LABELS[value] }))}
        value={tab}
        onChange={(sekme) => setFilters({ ...filters, sekme, gorunum: undefined })}
      >
        <div className="grid min-w-0 gap-3">
          <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
            {STATEMENT_VIEWS[tab].length > 0 && (
              <TabloGorunumSecici
                views={STATEMENT_VIEWS[tab]}
                view={view}
                onView={changeView}
                switches={view === 't-bilanco' || view === 'tekduzen-gelir'}
                prefs={prefs}
                onPrefs={(changed) => change({ ...prefs, ...changed })}
              />
            )}
            <div className="ml-auto flex items-center gap-2">
              <StatementsReportButton run={run} compareRunId={compareRunId} tab={tab} prefs={prefs} />
            </div>
          </div>
          {tab === 'bilanco' && <BalanceNotices sheet={plain.data.balanceSheet} />}
          <StatementTrace view={plain.data}>
            {showsFormal ? (
              <FormalPart query={formal}>
                {(data) => <FormalTab tab={tab} data={data} prefs={prefs} />}
              </FormalPart>
            ) : (
              <PlainTab tab={tab} data={plain.data} prefs={prefs} />
            )}
          </StatementTrace>
        </div>
      </TabBar>
    </div>
  );
}

/** The cash flow opens on the view that has something to show, until the user chooses. */
function viewOf(tab: StatementTab, prefs: StatementPrefs, { cashflow }: StatementsView): string | null {
  // These two tabs have a single form and no entry in the preferences, so they must leave before
  // `prefs[tab]` is read.
  if (tab === 'diger' || tab === 'spread') return null;
  // Only the cash flow preference can be null. With an available cash flow it gives `dolayli`,
  // otherwise `msugt`; nothing is stored, so the choice stays open.
  return prefs[tab] ?? (cashflow.available ? 'dolayli' : 'msugt');
}

/** The run that the statements are compared with, on the tabs that compare. */
export function CompareChoice({ run, runs }: Props) {
  const [filters, setFilters] = useUrlFilters();
  // Hidden on tabs without a previous column. The comparison stays in the address, so it is back
  // when the user returns to a tab that compares. The run itself is left out of the options, in
  // line with `comparedId`.
  if (filters.sekme === 'nakit' || filters.sekme === 'diger') return null;
  return (
    <div className="min-w-40 max-w-80 flex-1 basis-40">
      <OptionSelect
        id="karsilastirma-calistirmasi"
        label="Karşılaştırma çalıştırması"
        size="sm"
        value={comparedId({ run, runs }, filters.karsilastir) ?? ''}
        emptyLabel={run.prevRunLabel ? `Karşılaştırma: ${run.prevRunLabel}` : 'Karşılaştırma yok'}
        options={runOptions(runs).filter(({ value }) => value !== run.id)}
        onChange={(karsilastir) => setFilters({ ...filters, karsilastir })}
      />
    </div>
  );
}
