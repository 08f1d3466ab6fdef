/*
 * Shows one run's horizontal and vertical analysis: two periods side by side, their change, and
 * the share columns with the difference in points. The section queries by run id, and Answered
 * hands the answer to a render function that picks the balance sheet or income rows by tab.
 * Columns are rebuilt from the period labels in that answer. decimalColumn is exported so that
 * other tables can show text decimals in the same way, with the screen text and the exported value
 * both chosen by one kind.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { HorizontalVerticalRow } from '#shared/contracts/kapanis/yatay-dikey.ts';
import { D } from '#shared/money/decimal.ts';
import {
  EMPTY_VALUE,
  formatNumber,
  formatPercent,
  formatTRY,
  MINUS_SIGN,
  readDecimal,
} from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { moneyExport, numberExport } from '../frame/export-cells.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { itemColumn } from '../frame/item-column.tsx';

/**
 * Turns a fraction into signed percentage points: 0.0123 becomes 1.23 and reads "+1,2 puan". The
 * sign is chosen after rounding, by comparing the text with '0,0', so 0.0004 (0.04 points) shows
 * as plain "0,0 puan" instead of a misleading plus or minus.
 */
function pointsText(fraction: string | null): string {
  if (fraction === null) return EMPTY_VALUE;
  const points = D(fraction).times(100);
  const text = formatNumber(points.abs(), 1);
  return `${text === '0,0' ? '' : points.isNegative() ? MINUS_SIGN : '+'}${text} puan`;
}

/**
 * Screen text and export settings stay paired here, so a column can't show one kind and export
 * another. The times-100 step for points belongs to the screen text alone; its export function
 * receives the raw fraction.
 */
const KINDS = {
  money: { text: formatTRY, exportType: 'para', exported: moneyExport },
  percent: {
    text: (value: string | null) => formatPercent(value),
    exportType: 'yuzde',
    exported: numberExport,
  },
  points: { text: pointsText, exportType: 'yuzde', exported: numberExport },
} as const;

/** A column of decimals that came as text; what is unknown is exported as it is shown, never as zero. */
export function decimalColumn<Key extends string>(
  key: Key,
  header: string,
  kind: keyof typeof KINDS,
  givesWay = false,
): DataColumn<Readonly<Record<Key, string | null>>> {
  const { text, exportType, exported } = KINDS[kind];
  return {
    id: key,
    header,
    // The table gets a value read from the text, while the cell formats the original text, so
    // display does not depend on this conversion.
    accessorFn: (row) => readDecimal(row[key]),
    cell: (row) => <span className="tabular-nums">{text(row[key])}</span>,
    meta: {
      align: 'right',
      givesWay,
      exportType,
      // The null test must come first: it keeps an unknown figure out of the export function,
      // which is given a figure marked 'kesin' with no sources.
      exportValue: (row) =>
        row[key] === null ? null : exported({ value: row[key], status: 'kesin', sources: [] }),
    },
  };
}

/**
 * The fallbacks differ on purpose of type: the previous label may be null, while the current one
 * is a string whose empty value also needs a default.
 */
const columnsFor = (
  previousLabel: string | null,
  currentLabel: string,
): DataColumn<HorizontalVerticalRow>[] => [
  itemColumn(),
  decimalColumn('previous', previousLabel ?? 'Önceki dönem', 'money'),
  decimalColumn('current', currentLabel || 'Cari dönem', 'money'),
  decimalColumn('difference', 'Fark', 'money'),
  decimalColumn('changePct', 'Değişim', 'percent'),
  decimalColumn('sharePrev', 'Dikey pay (önceki)', 'percent', true),
  decimalColumn('shareCurr', 'Dikey pay (cari)', 'percent'),
  decimalColumn('sharePts', 'Dikey fark', 'points', true),
];

const STATEMENTS = { bilanco: 'Bilanço', gelir: 'Gelir tablosu' } as const;

/**
 * The chosen statement is also the table's React key, so switching tabs mounts a fresh table
 * instead of carrying one statement's table state into the other. It is part of the storage key
 * too, which keeps the two tables' stored settings apart.
 */
export function HorizontalVerticalSection({ runId }: { runId: string }) {
  const [statement, setStatement] = useState<keyof typeof STATEMENTS>('bilanco');
  const { exportCompanyIds, exportPeriod } = useExportScope();
  return (
    <Answered query={useApiQuery('analizGelismis.yatayDikey', { runId })} what="Yatay ve dikey analiz">
      {({ run, previousLabel, hasPrevious, balance, income, notes }) => (
        <>
          {!hasPrevious && (
            <Notice tone="warning">
              Önceki dönemin analizi bulunmadığı için yalnız cari dönemin dikey payları gösterilir.
            </Notice>
          )}
          <TabBar<keyof typeof STATEMENTS>
            value={statement}
            onChange={setStatement}
            tabs={[
              { value: 'bilanco', label: STATEMENTS.bilanco, count: balance.length },
              { value: 'gelir', label: STATEMENTS.gelir, count: income.length },
            ]}
          />
          <DataTable
            key={statement}
            storageKey={`analiz.yatayDikey.${statement}`}
            caption={`${STATEMENTS[statement]} yatay / dikey tablo`}
            exportScope={`Karşılaştırma: ${previousLabel ?? 'önceki dönem yok'} → ${run.periodLabel}`}
            exportPeriod={exportPeriod}
            exportRunId={runId}
            exportCompanyIds={exportCompanyIds}
            virtualizeAfter={400}
            data={statement === 'bilanco' ? balance : income}
            getRowId={(row) => `${row.statement}-${row.itemCode}`}
            columns={columnsFor(previousLabel, run.periodLabel)}
          />
          <BulletList items={notes} emptyText="Not yok." />
        </>
      )}
    </Answered>
  );
}
