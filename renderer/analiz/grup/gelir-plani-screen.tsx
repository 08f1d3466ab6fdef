/*
 * Shows a company's monthly income and cost plan for one year and lets a month be edited. The page
 * holds the year and takes the company from the group context; both feed the query, and the answer
 * goes to Plan, which draws the totals, warnings and table. The months in the table are calculated
 * figures, while the form edits the raw plan behind them, so opening a month first looks up its
 * plan by month number. Both costs are entered as either a percentage or an amount, with the mode
 * deciding which field is shown.
 */
import { useState } from 'react';
import { YearField } from '#kit/fields/year-field.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { type ContractField, useContractForm } from '#kit/form/use-contract-form.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { gelirPlaniKaydet, type IncomePlanView } from '#shared/contracts/kapanis/grup.ts';
import { groupMonthlyWarnings } from '#shared/kapanis/grup/income-plan.ts';
import { COST_MODE_LABELS, COST_MODES, GELIR_PLANI_REPORT_CODE } from '#shared/kapanis/grup/names.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { Answered } from '../frame/answered.tsx';
import { useGroup, Warnings } from './group-parts.tsx';

type Month = IncomePlanView['months'][number];

const unreadable = 'Maliyet değeri okunamadı; yüzde için 65, tutar için 1.000,00 biçiminde yazın.';

/**
 * Builds three fields from one prefix: "cost" gives costMode, costPct and costMinor, names that
 * must match the contract's keys. The mode argument is spread last, so it can add to or override
 * the select's settings.
 */
const costFields = (key: 'cost' | 'dibCost', name: string, mode: Partial<ContractField>): ContractField[] => [
  {
    key: `${key}Mode`,
    label: name,
    kind: 'select',
    options: COST_MODES.map((value) => ({ value, label: COST_MODE_LABELS[value] })),
    ...mode,
  },
  {
    key: `${key}Pct`,
    label: `${name} yüzdesi`,
    kind: 'percent',
    unreadable,
    // Compares with the mode of the same prefix, so the two costs switch independently. With no
    // mode chosen, neither the percentage nor the amount is visible.
    visibleWhen: (values) => values[`${key}Mode`] === 'yuzde',
  },
  {
    key: `${key}Minor`,
    label: `${name} tutarı`,
    kind: 'money',
    unreadable,
    visibleWhen: (values) => values[`${key}Mode`] === 'tutar',
  },
];

/**
 * The normal cost starts as a percentage and offers no empty choice of its own, while the second
 * cost can be left at "Yok", which hides both of its value fields.
 */
const FIELDS: readonly ContractField[] = [
  { key: 'revenueMinor', label: 'Ciro', kind: 'money', wide: true, unreadable: 'Ciro tutarı okunamadı.' },
  ...costFields('cost', 'Normal maliyet', { initial: 'yuzde' }),
  ...costFields('dibCost', 'DİB’li maliyet', { emptyLabel: 'Yok' }),
  { key: 'note', label: 'Not', kind: 'textarea', wide: true },
];

function Plan({
  companyId,
  view: { year, months, totals, warnings, plans, paymentNote },
}: {
  companyId: string;
  view: IncomePlanView;
}) {
  const { nameOf } = useGroup();
  const form = useContractForm();
  // Holds a reason only when editing is not allowed. It closes all three ways into the form:
  // opening the row, the row's menu and the button in the month column.
  const disabledReason = usePermission().reasonFor('edit', 'analiz');
  const edit = (row: Month) => {
    // The row's month is text with the year in front, while plans are numbered: "2025-03" gives
    // "03", then 3. Without the conversion the strict comparison below would find no plan.
    const month = Number(row.month.slice(5));
    const plan = plans.find((one) => one.month === month);
    // A month without a plan stays undefined and the form opens with the field defaults. A stored
    // plan without a cost mode is shown as "yuzde", since a null mode would hide both cost fields.
    // The second cost's mode is left as stored, because there an empty mode means none.
    const stored = plan && { ...plan, costMode: plan.costMode ?? 'yuzde' };
    form.open({
      contract: gelirPlaniKaydet,
      title: `${formatMonth(row.month)} planı`,
      context: nameOf(companyId),
      saved: 'Ayın planı kaydedildi.',
      fields: FIELDS,
      row: stored,
      // The key of the saved plan comes from here, not from the fields. The year is the one in the
      // loaded view, so the plan is saved under the year that the table shows.
      fixed: () => ({ companyId, year, month }),
    });
  };
  const column = columnsOf<Month>();
  return (
    <>
      <KpiGrid ofList className="grid-cols-4 gap-3">
        <KpiCard title="Yıllık ciro" value={totals.income} />
        <KpiCard title="Normal kâr" value={totals.profit} />
        <KpiCard title="DİB’li kâr" value={totals.dibProfit} subtitle="Normal kâra eklenmez." />
        <KpiCard
          title="Nakit dengesi"
          value={totals.net}
          subtitle="Ciro − banka ödeme yükü; maliyetler düşülmez."
        />
      </KpiGrid>
      <p className="text-muted text-sm">{paymentNote}</p>
      <Warnings items={groupMonthlyWarnings(warnings, months.length)} />
      <DataTable
        caption="Aylık plan"
        exportScope={`${nameOf(companyId)} · ${year}`}
        exportCompanyIds={[companyId]}
        data={months}
        getRowId={({ month }) => month}
        onRowOpen={disabledReason ? undefined : edit}
        rowActions={() => [
          { label: 'Ayı düzenle', onSelect: edit, disabled: Boolean(disabledReason), disabledReason },
        ]}
        columns={[
          {
            ...column.text('Ay', (row) => formatMonth(row.month), { plainText: false }),
            enableSorting: false,
            // Replaces the plain text with a button, so the form can also be reached by keyboard.
            // The column's text still comes from the same formatMonth call.
            cell: (row) => (
              <Button
                variant="ghost"
                size="sm"
                className="px-1 text-accent"
                disabled={Boolean(disabledReason)}
                onClick={() => edit(row)}
              >
                {formatMonth(row.month)}
              </Button>
            ),
          },
          column.figure('Ciro', (row) => row.income),
          column.figure('Normal maliyet', (row) => row.cost),
          column.figure('Normal kâr', (row) => row.profit),
          column.figure('DİB’li maliyet', (row) => row.dibCost, { givesWay: true }),
          column.figure('DİB’li kâr', (row) => row.dibProfit, { givesWay: true }),
          column.figure('Banka ödeme yükü', (row) => row.payment),
          column.figure('Nakit dengesi', (row) => row.net, { givesWay: false }),
        ]}
      />
      {form.drawer}
    </>
  );
}

/**
 * Plan is keyed by company, so choosing another one mounts it anew and drops a form opened for the
 * former. The year is kept here, above that key, and survives the change.
 */
export function GelirPlaniPage() {
  const { selectedId } = useGroup();
  const [year, setYear] = useState(new Date().getFullYear());
  // Stays off until a company is selected; the page then shows ScopeNeeded and leaves out the year
  // field and the report button.
  const query = useApiQuery(
    'gelirPlani.getir',
    { companyId: selectedId ?? '', year },
    { enabled: Boolean(selectedId) },
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Gelir-Gider Planı"
        description="Aylık ciro ve maliyet planı; kâr ve cironun banka ödemelerinden sonra kalan bölümü."
        actions={
          selectedId && (
            <RaporAlDugmesi
              code={GELIR_PLANI_REPORT_CODE}
              baslik="Gelir-Gider Planı raporu"
              params={{ sirket: selectedId, yil: String(year) }}
            />
          )
        }
      />
      {selectedId ? (
        <>
          <YearField value={year} onChange={setYear} ahead={5} />
          <Answered query={query} what="Gelir-gider planı">
            {(view) => <Plan key={selectedId} companyId={selectedId} view={view} />}
          </Answered>
        </>
      ) : (
        <ScopeNeeded description="Plan, üst çubukta seçilen şirket için tutulur." />
      )}
    </div>
  );
}
