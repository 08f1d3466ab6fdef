/*
 * Shows a company's saved wage calculations a page at a time, with the answer's attention texts
 * above the table and a status action on its rows. The archive switch lives in the URL filters and
 * the page offset in local state; both go into the query arguments, so changing either asks for
 * another list. One answer feeds the notices, the table and the pager.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { ResultOf } from '#shared/contracts/define.ts';
import { argeBordroDurumDegistir } from '#shared/contracts/tesvik/personel/records.ts';
import { type argeBordroHesaplar, MOST_RUNS } from '#shared/contracts/tesvik/personel/views.ts';
import { ARGE_RUN_STATUS_LABELS, type ArgeStaffTarget } from '#shared/tesvik/personel/records.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

type Run = ResultOf<typeof argeBordroHesaplar>['runs'][number];

const of = columnsOf<Run>();
/**
 * A replaced run is shown as `yenilendi` whatever its own result was: `resultStatus` 'kesin' with
 * `isReplaced` true gets the neutral label 'Yenisi kaydedildi, sayılmaz', not the success tone.
 * Without that check a superseded run would look as if it still counted.
 */
const COLUMNS = [
  of.text('Ay', ({ periodKey }) => formatMonth(periodKey)),
  of.text('Personel', ({ personRef }) => personRef),
  of.money('Brüt ücret', ({ grossMinor }) => grossMinor),
  of.money('Teşvike esas ücret', ({ cappedWageMinor }) => cappedWageMinor, { givesWay: true }),
  of.money('Terkine esas vergi', ({ taxBasisMinor }) => taxBasisMinor, { givesWay: true }),
  of.money('Terkin edilecek vergi', ({ withholdingMinor }) => withholdingMinor),
  of.money('05746 prim desteği', ({ sgkSupportMinor }) => sgkSupportMinor),
  of.status(
    { ...ARGE_RUN_STATUS_LABELS, yenilendi: 'Yenisi kaydedildi, sayılmaz' },
    ({ resultStatus, isReplaced }) => (isReplaced ? 'yenilendi' : resultStatus),
    'Sonuç',
    { kesin: 'success', tahmini: 'warning', kismi: 'warning', eksik: 'danger', yenilendi: 'neutral' },
  ),
];

export function SavedRuns({ companyId }: { companyId: string }) {
  // Only a strict `true` in `arsiv` includes archived runs, so a missing filter counts as off. The
  // toggle spreads the old filters when it writes, which keeps the other URL filters in place.
  const [filters, setFilters] = useUrlFilters();
  // Starts again at 0 for another company, because the calculator that renders this list is keyed
  // by company id.
  const [offset, setOffset] = useState(0);
  const actions = useRecordActions<ArgeStaffTarget>('tesvik', argeBordroDurumDegistir);
  // The request carries no page size. The pager steps by `MOST_RUNS` from the same contract
  // module, so that constant has to match the number of runs the server returns at most.
  const query = useApiQuery('argeBordro.hesaplar', {
    companyId,
    includeArchived: filters.arsiv === true,
    offset,
  });
  return (
    <div className="grid grid-cols-1 gap-2">
      {query.data?.attention.map(
        eachText((text, key) => (
          <Notice key={key} tone="warning">
            {text}
          </Notice>
        )),
      )}
      <RecordSection
        module="tesvik"
        title="Kayıtlı hesaplar"
        storageKey="tesvik.arge-ucret-hesaplari"
        query={query}
        data={query.data?.runs}
        columns={COLUMNS}
        recordOf={(run) => run}
        toolbar={
          <ArchiveToggle
            checked={filters.arsiv === true}
            onChange={(arsiv) => setFilters({ ...filters, arsiv })}
          />
        }
        empty="Hesapladığınız teşviki kaydettiğinizde burada kalır; sonradan değişen kayıtlar onu değiştirmez."
        rowActions={(run) => [
          actions.statusAction(run, 'hesap', `${run.personRef}, ${formatMonth(run.periodKey)}`),
        ]}
      />
      {query.data && (
        <Pager
          offset={offset}
          shown={query.data.runs.length}
          total={query.data.total}
          pageSize={MOST_RUNS}
          onOffset={setOffset}
        />
      )}
      {actions.dialogs}
    </div>
  );
}
