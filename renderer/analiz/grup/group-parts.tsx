/*
 * Supplies the shared pieces of the group screens, from company names and checkboxes to the report
 * button and the table with a column per company. Company data is read from the app context
 * through hooks, so these parts have to be rendered inside it. They hold no state of their own:
 * chosen ids arrive from the parent as props and go back to it through onChange.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { GroupLine } from '#shared/kapanis/grup/consolidated-rows.ts';
import { companyCodesParam, type ReportParams } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { itemColumn } from '../frame/item-column.tsx';

/**
 * Turns the context's companies into select options and an id-to-label map. An id that is not
 * among them gets the label 'Arşivdeki şirket', so a record that refers to it still shows a name.
 * selectedId is undefined while no company is selected.
 */
export function useGroup() {
  const { companies, company } = useAppContext();
  const options = companies.map((one) => ({ value: one.id, label: companyLabel(one) }));
  const names = new Map(options.map(({ value, label }) => [value, label]));
  return { options, selectedId: company?.id, nameOf: (id: string) => names.get(id) ?? 'Arşivdeki şirket' };
}

export function GroupNote() {
  if (useAppContext().companies.length > 1) return null;
  return (
    <Notice
      collapsible
      summary="Grup şirketleri için: bu ekran birden çok şirketin tablolarını birleştirir veya aralarındaki hesapları izler."
    >
      Kurulumda şu an tek şirket var. İkinci şirketi üst çubuktaki şirket seçicisinden (
      <b>+ Yeni şirket ekle…</b> veya <b>Muhasebe programından / yedekten ekle…</b>) ya da Veri &gt; Şirketler
      ekranından ekleyince ekran grup görünümüyle çalışır.
    </Notice>
  );
}

/** The chosen ids keep the order of the list. */
export function CompanyChecks({ ids, onChange }: { ids: readonly string[]; onChange(ids: string[]): void }) {
  const { options } = useGroup();
  // Rebuilds the selection by filtering the full list instead of appending to ids. With companies
  // A, B, C and ids [C], ticking A gives [A, C]. An id that is no longer in the list drops out at
  // the next toggle.
  const toggle = (id: string, checked: boolean) =>
    onChange(
      options.map(({ value }) => value).filter((other) => (other === id ? checked : ids.includes(other))),
    );
  return (
    <fieldset className="grid max-h-44 grid-cols-2 gap-2 overflow-y-auto p-1">
      <legend className="font-medium text-sm">Şirketler</legend>
      {options.map(({ value, label }) => (
        <CheckField
          key={value}
          label={label}
          checked={ids.includes(value)}
          onChange={(checked) => toggle(value, checked)}
        />
      ))}
    </fieldset>
  );
}

interface ReportProps {
  code: string;
  baslik: string;
  params: ReportParams;
  companyIds: readonly string[];
  disabledReason?: string | null;
}

export function GroupReportButton({ params, companyIds, disabledReason, ...report }: ReportProps) {
  // value is added as sirketler when it is truthy and then replaces a key of that name in params.
  // A disabledReason from the caller goes before reason; null or undefined lets reason through.
  const { value, reason } = companyCodesParam(companyIds, useAppContext().companies);
  return (
    <RaporAlDugmesi
      {...report}
      params={{ ...params, ...(value && { sirketler: value }) }}
      disabledReason={disabledReason ?? reason}
    />
  );
}

/**
 * Equal warnings are shown once, at the place of their first occurrence; an empty list renders
 * nothing.
 */
export const Warnings = ({ items }: { items: readonly string[] }) =>
  items.length > 0 && (
    <Notice tone="warning">
      <BulletList items={[...new Set(items)]} emptyText="" />
    </Notice>
  );

interface TableProps {
  caption: string;
  scope: string;
  lines: readonly GroupLine[];
  companies: readonly { companyId: string; name: string }[];
}

/**
 * Company columns find their figures by position: companies[i] belongs to perCompany[i], so both
 * arrays must have the same order.
 */
export function GroupTable({ caption, scope, lines, companies }: TableProps) {
  const column = columnsOf<GroupLine>();
  return (
    <DataTable<GroupLine>
      caption={caption}
      exportScope={scope}
      exportCompanyIds={companies.map(({ companyId }) => companyId)}
      data={lines}
      getRowId={({ key }) => key}
      columns={[
        itemColumn(),
        ...companies.map(({ name }, index) => ({
          ...column.figure(name, ({ perCompany }) => perCompany[index], { givesWay: false }),
          enableSorting: false,
          // The computed key picks this column's entry from perCompany; an absent one shows
          // EMPTY_VALUE rather than going to Figure. It stands after the spread, so it replaces a
          // cell that column.figure may have set.
          cell: ({ perCompany: { [index]: figure } }: GroupLine) =>
            figure ? <Figure value={figure} /> : <span className="text-muted">{EMPTY_VALUE}</span>,
        })),
        {
          ...column.figure('Konsolide', (line) => line.consolidated, { givesWay: false }),
          enableSorting: false,
          cell: ({ consolidated }) => (
            <span className="font-semibold">
              <Figure value={consolidated} />
            </span>
          ),
        },
      ]}
    />
  );
}
