import { type ReactNode, useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz.ts';
import type { StatementsView } from '#shared/contracts/analiz-gorunum.ts';
import type { FormalStatementsView } from '#shared/contracts/analiz-resmi.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { DonemBilgisi } from '../frame/period-basis-notice.tsx';
import { runLabel } from '../frame/run-selection.ts';
import { MsugtTablo, TBilanco, TekduzenGelirTablosu } from './formal-views.tsx';
import { DolayliNakitAkim } from './indirect-cashflow.tsx';
import { msugtCashflowNote } from './msugt-note.ts';
import {
  initialPrefs,
  STATEMENT_TABS,
  STATEMENT_VIEWS,
  type StatementPrefs,
  type StatementTab,
  storePrefs,
  withView,
} from './preferences.ts';
import { StatementTable } from './statement-table.tsx';
import { TabloGorunumSecici } from './view-bar.tsx';

const TAB_LABELS: Readonly<Record<StatementTab, string>> = {
  bilanco: 'Bilanço',
  gelir: 'Gelir tablosu',
  nakit: 'Nakit akım',
  diger: 'Diğer tablolar',
  spread: 'Spread',
};

interface Props {
  run: AnalysisRunSummary;
  runs: readonly AnalysisRunSummary[];
}

/** The statements of a run, tab by tab. */
export function StatementsContent({ run, runs }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const tab = STATEMENT_TABS.find((one) => one === filters.sekme) ?? 'bilanco';
  const [prefs, setPrefs] = useState(() => initialPrefs(tab, filters.gorunum));
  const compareRunId = runs.find(({ id }) => id === filters.karsilastir && id !== run.id)?.id ?? null;
  const input = { runId: run.id, compareRunId };
  const plain = useApiQuery('analiz.tablolar', input, { placeholderData: (last) => last });
  const formal = useApiQuery('analiz.resmiTablolar', input, { placeholderData: (last) => last });

  const change = (next: StatementPrefs) => {
    setPrefs(next);
    storePrefs(next);
  };
  if (plain.error)
    return <QueryErrorNotice error={plain.error} what="Mali tablolar" onRetry={() => void plain.refetch()} />;
  if (!plain.data) return <LoadingContent />;

  const view = viewOf(tab, prefs, plain.data);
  const showsFormal =
    tab === 'diger' || view === 't-bilanco' || view === 'tekduzen-gelir' || view === 'msugt';
  return (
    <div className="grid min-w-0 gap-4">
      {plain.data.periodBasis.notes.length > 0 && <DonemBilgisi basis={plain.data.periodBasis} />}
      <TabBar
        tabs={STATEMENT_TABS.map((value) => ({ value, label: TAB_LABELS[value] }))}
        value={tab}
        onChange={(sekme) => setFilters({ ...filters, sekme, gorunum: undefined })}
      >
        <div className="grid min-w-0 gap-3">
          <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 empty:hidden">
            {STATEMENT_VIEWS[tab].length > 0 && (
              <TabloGorunumSecici
                views={STATEMENT_VIEWS[tab]}
                view={view}
                onView={(chosen) => change(withView(prefs, tab, chosen))}
                switches={view === 't-bilanco' || view === 'tekduzen-gelir'}
                prefs={prefs}
                onPrefs={(changed) => change({ ...prefs, ...changed })}
              />
            )}
            {tab !== 'nakit' && tab !== 'diger' && (
              <div className="w-72">
                <OptionSelect
                  id="karsilastirma-calistirmasi"
                  label="Karşılaştırma çalıştırması"
                  size="sm"
                  value={compareRunId ?? ''}
                  emptyLabel={run.prevRunLabel ? `Önceki: ${run.prevRunLabel}` : 'Karşılaştırma yok'}
                  options={runs
                    .filter(({ id }) => id !== run.id)
                    .map((one) => ({ value: one.id, label: runLabel(one) }))}
                  onChange={(karsilastir) => setFilters({ ...filters, karsilastir })}
                />
              </div>
            )}
          </div>
          {showsFormal ? (
            <FormalPart query={formal}>
              {(data) => <FormalTab tab={tab} data={data} prefs={prefs} />}
            </FormalPart>
          ) : (
            <PlainTab tab={tab} data={plain.data} prefs={prefs} />
          )}
        </div>
      </TabBar>
    </div>
  );
}

/** The cash flow opens on the view that has something to show, until the user chooses. */
function viewOf(tab: StatementTab, prefs: StatementPrefs, { cashflow }: StatementsView): string | null {
  if (tab === 'diger' || tab === 'spread') return null;
  return prefs[tab] ?? (cashflow.available ? 'dolayli' : 'msugt');
}

interface FormalQuery {
  data: FormalStatementsView | undefined;
  error: Error | null;
}

function FormalPart({
  query: { data, error },
  children,
}: {
  query: FormalQuery;
  children(data: FormalStatementsView): ReactNode;
}) {
  if (error) return <Notice tone="warning">Tekdüzen tablolar okunamadı: {errorMessage(error)}</Notice>;
  return data ? children(data) : <LoadingContent />;
}

/** Two runs of one period are told apart by their numbers. */
function columnLabels({ run, compare }: Pick<StatementsView, 'run' | 'compare'>) {
  if (!compare) return { currentLabel: run.periodLabel };
  const labelOf = (one: AnalysisRunSummary) =>
    run.periodId === compare.periodId ? `${one.periodLabel} · sürüm ${one.runNo}` : one.periodLabel;
  return { currentLabel: labelOf(run), previousLabel: labelOf(compare) };
}

interface TabProps<Data> {
  tab: StatementTab;
  data: Data;
  prefs: StatementPrefs;
}

function FormalTab({ tab, data, prefs }: TabProps<FormalStatementsView>) {
  const labels = { ...columnLabels(data), prefs };
  const { bilanco, gelir, nakitAkim, fonAkim, karDagitim, satisMaliyeti } = data;
  if (tab === 'bilanco')
    return (
      <>
        <BalanceWarning {...bilanco} />
        <TBilanco sheet={bilanco} {...labels} />
      </>
    );
  if (tab === 'gelir') return <TekduzenGelirTablosu table={gelir} {...labels} />;
  const { currentLabel } = columnLabels({ run: data.run, compare: null });
  if (tab === 'nakit')
    return (
      <MsugtTablo
        table={nakitAkim}
        currentLabel={currentLabel}
        prefs={prefs}
        note={msugtCashflowNote(nakitAkim)}
      />
    );
  return (
    <div className="grid gap-6">
      {[satisMaliyeti, karDagitim, fonAkim].map((table) => (
        <MsugtTablo key={table.code} table={table} currentLabel={currentLabel} prefs={prefs} titled />
      ))}
    </div>
  );
}

function PlainTab({ tab, data, prefs }: TabProps<StatementsView>) {
  const labels = columnLabels(data);
  const { balanceSheet, incomeStatement, cashflow, spread } = data;
  if (tab === 'nakit')
    return <DolayliNakitAkim cashflow={cashflow} currentLabel={data.run.periodLabel} prefs={prefs} />;
  if (tab === 'gelir')
    return incomeStatement.available ? (
      <StatementTable
        caption="Gelir tablosu"
        lines={incomeStatement.lines}
        storageKey="analiz.gelir"
        {...labels}
      />
    ) : (
      <Notice tone="warning">{incomeStatement.reason}</Notice>
    );
  if (tab === 'spread')
    return (
      <StatementTable
        caption="Spread görünümü"
        lines={spread.map(({ key, ...row }) => ({
          itemCode: key,
          level: 0,
          isTotal: false,
          isSynthetic: false,
          ...row,
        }))}
        storageKey="analiz.spread"
        {...labels}
      />
    );
  return (
    <>
      <BalanceWarning {...balanceSheet} />
      {balanceSheet.warnings.map(({ code, message }) => (
        <Notice key={code} tone="warning">
          {message}
        </Notice>
      ))}
      <StatementTable caption="Bilanço" lines={balanceSheet.lines} storageKey="analiz.bilanco" {...labels} />
    </>
  );
}

function BalanceWarning({
  balanced,
  denklikAciklamasi,
}: Pick<StatementsView['balanceSheet'], 'balanced' | 'denklikAciklamasi'>) {
  return balanced ? null : <Notice tone="warning">{denklikAciklamasi}</Notice>;
}
