/*
 * Turns the data of a run into the content of one tab, in one of two forms. `FormalPart` waits for
 * the published tables and then lets `FormalTab` choose the right one, while `PlainTab` works on
 * data that is already loaded and draws the lines of the run itself. Both take the same three
 * props, and the caller decides which form applies. `BalanceNotices` stands apart from them, since
 * its warnings hold for either form.
 */
import type { ReactNode } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import { columnLabels } from '#shared/analiz/tablolar/report/column-labels.ts';
import type { StatementsView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { FormalStatementsView } from '#shared/contracts/analiz/analiz-resmi.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { MsugtTablo, TBilanco, TekduzenGelirTablosu } from './formal-views.tsx';
import { DolayliNakitAkim } from './indirect-cashflow.tsx';
import { msugtCashflowNote } from './msugt-note.ts';
import type { StatementPrefs, StatementTab } from './preferences.ts';
import { StatementTable } from './statement-table.tsx';

/**
 * The part of a query's result that is needed here, so that `FormalPart` doesn't depend on the
 * rest of it.
 */
interface FormalQuery {
  data: FormalStatementsView | undefined;
  error: Error | null;
}

/** The published forms, once they are there. */
export function FormalPart({
  query: { data, error },
  children,
}: {
  query: FormalQuery;
  /**
   * A function rather than ready content, because it can be called only once the data exists.
   */
  children(data: FormalStatementsView): ReactNode;
}) {
  // The error is looked at first, so after a failure the warning is shown even if data is still at
  // hand.
  if (error) return <Notice tone="warning">Tekdüzen tablolar okunamadı: {errorMessage(error)}</Notice>;
  return data ? children(data) : <LoadingContent />;
}

/**
 * `Data` differs between the two forms, while the tab and the preferences are the same for both.
 */
interface TabProps<Data> {
  tab: StatementTab;
  data: Data;
  prefs: StatementPrefs;
}

export function FormalTab({ tab, data, prefs }: TabProps<FormalStatementsView>) {
  // Bundles the column labels with the preferences, because the two comparing tables below need
  // both.
  const labels = { ...columnLabels(data), prefs };
  const { bilanco, gelir, nakitAkim, fonAkim, karDagitim, satisMaliyeti } = data;
  if (tab === 'bilanco') return <TBilanco sheet={bilanco} {...labels} />;
  if (tab === 'gelir') return <TekduzenGelirTablosu table={gelir} {...labels} />;
  // The remaining tables get no previous column, so the label is worked out as if nothing were
  // compared.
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
  // What is left here is the tab of other tables, which stacks three of them, each with its title.
  // The spread tab must not get here, as it has no published form.
  return (
    <div className="grid gap-6">
      {[satisMaliyeti, karDagitim, fonAkim].map((table) => (
        <MsugtTablo key={table.code} table={table} currentLabel={currentLabel} prefs={prefs} titled />
      ))}
    </div>
  );
}

/** The lines as the run keeps them. */
export function PlainTab({ tab, data, prefs }: TabProps<StatementsView>) {
  const labels = columnLabels(data);
  const { balanceSheet, incomeStatement, cashflow, spread } = data;
  // The indirect cash flow takes the period's label directly and has no comparison.
  if (tab === 'nakit')
    return <DolayliNakitAkim cashflow={cashflow} currentLabel={data.run.periodLabel} prefs={prefs} />;
  // An income statement may be unavailable for a run; its reason then takes the place of the
  // table.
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
  // Spread rows have no hierarchy, so each is given level 0 and plain flags to fit the shape of a
  // statement line. Their `key` serves as the item code and with it as the row id.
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
  // The balance sheet is the fallback for any tab not handled above. `StatementsContent` sends the
  // tab of other tables to the published form, so it doesn't end up here.
  return (
    <StatementTable caption="Bilanço" lines={balanceSheet.lines} storageKey="analiz.bilanco" {...labels} />
  );
}

/** What a reader of the balance sheet must know, in whichever form it is shown. */
export const BalanceNotices = ({ sheet }: { sheet: StatementsView['balanceSheet'] }) =>
  [...(sheet.balanced ? [] : [sheet.denklikAciklamasi]), ...sheet.warnings.map(({ message }) => message)].map(
    eachText((message, key) => (
      <Notice key={key} tone="warning">
        {message}
      </Notice>
    )),
  );
