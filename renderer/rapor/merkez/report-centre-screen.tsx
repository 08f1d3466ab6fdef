/*
 * Puts the report catalogue, the request for the chosen report and the table of saved reports on
 * one page. The choice made in the catalogue, or failing that the report last saved here, decides
 * which request card opens. A save travels back from the card through keepLast, which remembers
 * its id for this visit and the next.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { readStored, writeStored } from '#kit/stored.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { ROUTES } from '#renderer/app/routes/registry.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { Catalog } from './catalog.tsx';
import { ReportRequestCard } from './request-card.tsx';
import { SavedReportsTable, SHOWN_REPORTS } from './saved-reports-table.tsx';
import { reportCatalogTitle } from './titles.ts';

/** The id of the last report that was saved from here. */
const LAST_REPORT_KEY = 'zv.rapor.son';

export function ReportCentrePage() {
  const catalog = useApiQuery('rapor.catalog', {});
  const history = useApiQuery('rapor.history', { limit: SHOWN_REPORTS });
  // Both ids are part of the request card's key, so a change of either mounts the form anew and
  // its starting values are taken again.
  const { companyId, periodId } = useAppContext();
  const [chosenCode, setChosenCode] = useState<string>();
  const [lastId, setLastId] = useState(() => readStored(LAST_REPORT_KEY, '', (id) => typeof id === 'string'));
  const keepLast = ({ id }: GeneratedReport) => {
    // The stored copy serves the next visit, the state this one; writing only the first would not
    // redraw the page.
    writeStored(LAST_REPORT_KEY, id);
    setLastId(id);
  };

  const screenTitles = ROUTES.map(({ title }) => title);
  const reports = catalog.data?.map((report) => ({
    ...report,
    title: reportCatalogTitle(report.title, screenTitles),
  }));
  // Found only among the SHOWN_REPORTS entries asked for; an older id yields undefined and the
  // card shows no last report.
  const last = history.data?.find(({ id }) => id === lastId);
  // A click outranks the last saved report. If the code is not in the catalogue nothing is chosen,
  // and the card asks for a choice.
  const chosen = reports?.find(({ code }) => code === (chosenCode ?? last?.reportCode));
  return (
    <div className="grid grid-cols-1 gap-5">
      <PageHeader
        title="Rapor Merkezi"
        description="Raporu seçin, parametrelerini verin ve ön izleyip kaydedin."
      />
      <QueryErrorNotice error={catalog.error} what="Rapor listesi" onRetry={() => void catalog.refetch()} />
      {catalog.isPending && <Skeleton className="h-96" />}
      {reports && (
        <div className="grid grid-cols-[minmax(0,2fr)_minmax(0,3fr)] items-start gap-4">
          <Catalog reports={reports} chosenCode={chosen?.code} onChoose={setChosenCode} />
          <ReportRequestCard
            key={`${chosen?.code} ${companyId} ${periodId}`}
            report={chosen}
            last={last}
            onSaved={keepLast}
          />
        </div>
      )}
      <SavedReportsTable history={history} screenTitles={screenTitles} />
    </div>
  );
}
