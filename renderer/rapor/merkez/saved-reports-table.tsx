/*
 * Shows saved reports in a table and lets the user search them. With an empty search box the rows
 * come from the history handed in as a prop; once text is typed, a query made here supplies them
 * instead. Whichever result is shown gets its source screen and company name joined to each
 * report, and the same result also drives the table's loading and error state. Deferring the
 * search text keeps typing responsive while the rows lag slightly behind.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { useDeferredValue, useState } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { outdatedMark } from '#kit/report/outdated-mark.ts';
import { SavedReportActions } from '#kit/report/saved-reports.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { reportSourceScreen } from './titles.ts';

/**
 * A report plus two display values joined on each render. companyName is null when the report's
 * company is not among those in the app context.
 */
type Row = GeneratedReport & { source: string; companyName: string | null };

const TwoLines = ({ first, second }: { first: string; second: string | null }) => (
  <>
    {first}
    <div className="text-muted text-xs wrap-anywhere">{second}</div>
  </>
);

const MISSING_FILE = {
  label: 'Bulunamadı',
  description: 'Taşınmış, silinmiş ya da üzerine başka rapor kaydedilmiş.',
};

const COLUMNS: readonly DataColumn<Row>[] = [
  {
    id: 'rapor',
    header: 'Rapor',
    accessorFn: ({ source }) => source,
    cell: ({ source, fileName }) => <TwoLines first={source} second={fileName} />,
    meta: { wrap: true },
  },
  { id: 'sirket', header: 'Şirket', accessorFn: ({ companyName }) => companyName, meta: { wrap: true } },
  {
    id: 'bicim',
    header: 'Biçim',
    accessorFn: ({ format }) => REPORT_FORMAT_LABELS[format],
    cell: ({ format, sizeBytes }) => (
      <TwoLines first={REPORT_FORMAT_LABELS[format]} second={formatFileSize(sizeBytes)} />
    ),
  },
  {
    id: 'zaman',
    header: 'Kaydedildi',
    accessorFn: ({ createdAt }) => createdAt,
    cell: (row) => (
      <TwoLines
        first={formatDateTime(row.createdAt)}
        second={row.scheduledReportId ? 'Zamanlanmış' : row.createdByName}
      />
    ),
  },
  {
    id: 'durum',
    header: 'Dosya',
    accessorFn: ({ fileExists }) => fileExists,
    cell(row) {
      // A mark from outdatedMark wins over the missing-file badge, so a row carries at most one
      // badge. Only a report with neither reads "Yerinde".
      const mark = outdatedMark(row) ?? (row.fileExists ? null : MISSING_FILE);
      return mark ? <StatusBadge tone="warning" {...mark} /> : 'Yerinde';
    },
  },
  {
    id: 'paylas',
    header: 'Paylaş',
    cell: (row) => <SavedReportActions report={row} />,
    meta: { alwaysShown: true },
  },
];

/** Of more, a search finds the others. */
export const SHOWN_REPORTS = 200;

interface Props {
  history: UseQueryResult<GeneratedReport[]>;
  screenTitles: readonly string[];
}

export function SavedReportsTable({ history, screenTitles }: Props) {
  const { companies } = useAppContext();
  const [search, setSearch] = useState('');
  // Trimming makes a box holding only spaces count as no search, so the history stays on screen.
  const wanted = useDeferredValue(search.trim());
  // The hook has to run on every render, so an empty search is held back through enabled rather
  // than by skipping the call.
  const found = useApiQuery(
    'rapor.history',
    { search: wanted, limit: SHOWN_REPORTS },
    { enabled: wanted !== '', keepsLast: true },
  );
  // Chosen by the deferred text, not by what is in the box, so the result shown belongs to the
  // query that was asked for.
  const shown = wanted ? found : history;
  // The key type admits null so that a report's companyId can be looked up as it is; an id that is
  // not found ends as null below.
  const names = new Map<string | null, string>(companies.map(({ id, name }) => [id, name]));
  // While there is no data yet rows stays undefined, which differs from an empty array, the answer
  // for no matches.
  const rows = shown.data?.map((report) => ({
    ...report,
    source: reportSourceScreen(report, screenTitles),
    companyName: names.get(report.companyId) ?? null,
  }));
  return (
    <DataTable
      caption="Son kaydedilen raporlar"
      storageKey="rapor.kaydedilenler"
      data={rows}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      exportable={false}
      toolbar={
        <Input
          type="search"
          aria-label="Kaydedilenlerde ara"
          placeholder="Rapor, dosya ya da şirket ara"
          className="w-64"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
      }
      emptyState={
        search ? (
          <EmptyState compact title="Aramanıza uyan dosya yok" />
        ) : (
          <EmptyState
            compact
            title="Henüz rapor kaydedilmedi"
            description="Yukarıdan bir rapor seçip kaydedin; buradan bulur ve paylaşırsınız."
          />
        )
      }
      {...tabloDurumu(shown)}
    />
  );
}
