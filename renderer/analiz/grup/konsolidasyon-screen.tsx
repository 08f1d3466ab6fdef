/*
 * Runs a consolidation preview for a chosen period and set of companies and shows the resulting
 * statements, ratios and eliminations. The form state feeds the preview mutation; its result feeds
 * the tables, and its variables feed the report button. The eliminations section at the bottom
 * follows the period in the form instead, which may differ from the previewed one. Because
 * eliminations can change after a preview, the results compare the ones used with the current
 * records and ask for a new run when they differ.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { YearField } from '#kit/fields/year-field.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ConsolidationView, Elimination } from '#shared/contracts/kapanis/konsolidasyon.ts';
import { interimOptions, periodKeyOf } from '#shared/kapanis/grup/names.ts';
import { KONSOLIDASYON_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { DefterTuruUyarisi } from '../frame/book-type-warning.tsx';
import { ratioFormat } from '../frame/unit-format.ts';
import { newJobId } from '../jobs/job-id.ts';
import { JobPanel } from '../jobs/job-panel.tsx';
import { Eliminations } from './eliminations.tsx';
import { CompanyChecks, GroupNote, GroupReportButton, GroupTable, Warnings } from './group-parts.tsx';

/** What an elimination does to the tables. */
const effectOf = ({
  id,
  accountCode,
  amountMinor,
  balanceDay,
}: ConsolidationView['eliminations'][number] | Elimination) =>
  `${id} ${accountCode} ${amountMinor} ${balanceDay}`;

function Results({ view }: { view: ConsolidationView }) {
  const { companies, periodKey, periodLabel, ratios, eliminations } = view;
  // Asks by the period of the view, not the one in the form, so changing the form does not set off
  // the stale notice.
  const { data: current } = useApiQuery('konsolidasyon.eliminasyonlar', { periodKey });
  // Sorting makes the comparison independent of record order, and it works on the new array from
  // map, so the view is not mutated. The joined text holds id, account code, amount and balance
  // day: an amount changed from 500 to 700 makes it differ, while a different note does not.
  const used = eliminations.map(effectOf).sort().join();
  // While the query has no data, current is undefined and the tables are not called stale. An
  // empty list is still compared, so removing every used record brings up the notice.
  const isStale = current !== undefined && current.map(effectOf).sort().join() !== used;
  const ratio = columnsOf<ConsolidationView['ratios'][number]>();
  const entry = columnsOf<ConsolidationView['eliminations'][number]>();
  const statement = (caption: string, lines: ConsolidationView['balanceSheet']) => (
    <GroupTable
      caption={`${caption} · ${periodLabel}`}
      scope={periodLabel}
      lines={lines}
      companies={companies}
    />
  );
  return (
    <>
      {isStale && (
        <Notice tone="warning">
          Eliminasyonlar değişti; aşağıdaki tablolar önceki kayıtlara göre hesaplandı. Önizlemeyi yeniden
          çalıştırın.
        </Notice>
      )}
      <Warnings items={view.warnings} />
      {view.available && (
        <>
          {statement('Konsolide bilanço', view.balanceSheet)}
          {statement('Konsolide gelir tablosu', view.incomeStatement)}
          <DataTable
            caption="Temel oranlar"
            exportScope={periodLabel}
            data={ratios}
            getRowId={({ code }) => code}
            columns={[
              ratio.text('Oran', (row) => row.name),
              {
                ...ratio.figure('Değer', (row) => row.value, { exportDecimals: 4 }),
                // Ratios of different units share this column, so the format on screen is chosen
                // per row; exportDecimals above is the separate setting for the export.
                cell: ({ value, unit }) => <Figure value={value} format={ratioFormat(unit)} />,
              },
              {
                ...ratio.text('Bant', (row) => row.bandLabel),
                cell: ({ band, bandLabel }) => <BandBadge band={band} label={bandLabel} />,
              },
            ]}
          />
        </>
      )}
      {eliminations.length > 0 && (
        <DataTable
          caption="Önizlemedeki eliminasyonlar"
          exportScope={periodLabel}
          data={eliminations}
          getRowId={({ id }) => id}
          columns={[
            entry.text('Hesap', (row) => row.accountCode),
            entry.text('Şirketler', (row) => `${row.fromName} – ${row.toName}`, { wrap: true }),
            entry.money('Tutar', (row) => row.amountMinor),
            entry.text('Sonuç', (row) => row.note, { wrap: true, givesWay: false }),
          ]}
        />
      )}
      <Disclaimer text={view.disclaimer} />
    </>
  );
}

export function KonsolidasyonPage() {
  const { period } = useAppContext();
  const [chosen, choose] = useState<{ year?: number; interimMonths?: number }>({});
  const { data: known } = useApiQuery('konsolidasyon.donemler', {});
  // An analysed context period is proposed first, then sonAnaliz from the query, then the context
  // period even though it is not analysed. While known is still loading the last step applies, so
  // the proposal may change when the answer comes.
  const proposed = (period?.analysed ? period : known?.sonAnaliz) ?? period;
  // The proposal is read again on each render until the user chooses. With no period at all, the
  // current year and 12 months are used. Both onChange handlers store year and interimMonths
  // together, so a late answer cannot move the field that the user left alone.
  const { year = proposed?.year ?? new Date().getFullYear(), interimMonths = proposed?.interimMonths ?? 12 } =
    chosen;
  const [companyIds, setCompanyIds] = useKeptEntries<string[]>('analiz.konsolidasyon', []);
  // Each click makes a new jobId, and JobPanel reads it back from the mutation's variables to
  // follow the run while it is pending.
  const preview = useApiMutation('konsolidasyon.onizleme', { onError: notifyError });
  // Variables of the successful run, not the state of the form. After a preview for 2024, setting
  // the year to 2025 leaves the report at 2024, in step with the tables on screen. Until a run
  // succeeds this is null and the report button is disabled with a reason.
  const used = preview.isSuccess ? preview.variables : null;
  // Key of the period in the form. Eliminations gets the previewed balanceDay when the preview has
  // this same key, and null otherwise, so a day from one period is not paired with another.
  const periodKey = periodKeyOf(year, interimMonths);
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Konsolidasyon"
        description="Şirketlerin son analizlerinden birleşik bilanço ve gelir tablosu; grup içi bakiyeler eliminasyon kayıtlarıyla düşülür."
        actions={
          <GroupReportButton
            code={KONSOLIDASYON_REPORT_CODE}
            baslik="Konsolidasyon raporu"
            companyIds={used?.companyIds ?? []}
            params={used ? { yil: String(used.year), donemUzunlugu: String(used.interimMonths) } : {}}
            disabledReason={used ? null : 'Önce önizlemeyi çalıştırın.'}
          />
        }
      />
      <DefterTuruUyarisi />
      <GroupNote />
      <Card title="Dönem ve şirketler">
        <div className="flex flex-wrap gap-3">
          <YearField value={year} onChange={(typed) => choose({ year: typed, interimMonths })} />
          <SelectField
            label="Dönem uzunluğu"
            className="w-52"
            options={interimOptions([interimMonths, ...(known?.uzunluklar ?? [])])}
            value={String(interimMonths)}
            onChange={(months) => choose({ year, interimMonths: Number(months) })}
          />
        </div>
        <CompanyChecks ids={companyIds} onChange={setCompanyIds} />
        <Button
          className="justify-self-start"
          disabled={!companyIds.length || preview.isPending}
          onClick={() =>
            preview.mutate({ year, interimMonths, companyIds, jobId: newJobId('konsolidasyon') })
          }
        >
          Önizlemeyi çalıştır
        </Button>
      </Card>
      <JobPanel
        jobId={preview.variables?.jobId ?? null}
        active={preview.isPending}
        title="Birleşik mizan analiz ediliyor"
      />
      {preview.data && <Results view={preview.data} />}
      <Eliminations
        periodKey={periodKey}
        day={preview.data?.periodKey === periodKey ? preview.data.balanceDay : null}
      />
    </div>
  );
}
