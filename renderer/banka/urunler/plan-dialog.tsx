/*
 * Shows one product's instalment plan in a dialog, where it can be corrected row by row, replaced
 * by a newly prepared plan or loaded from a file. The installments.list query supplies both the
 * instalments and a fresh copy of the product; the tabs for a new plan and for a file work on that
 * copy. Unsaved proposal rows are held here rather than in the tab that edits them, and they
 * decide whether the dialog counts as dirty. Both ways of replacing the plan end in the same
 * callback, which drops those rows and returns to the plan in force.
 */
import { useState } from 'react';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { unexplainedMinor } from '#shared/banka/kayit/rules.ts';
import { isPastDue } from '#shared/banka/kredi/product.ts';
import { INSTALLMENT_STATUS_LABELS, isOpenInstallment } from '#shared/banka/kredi/terms.ts';
import { type Installment, installmentsUpdate, type Product } from '#shared/contracts/banka/products.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useRecordForm } from '../form/use-record-form.tsx';
import { type BankField, NOTE_FIELD } from '../form/values.ts';
import { Facts } from '../frame/facts.tsx';
import { useHistoryAction } from '../frame/history-action.tsx';
import { PlanImportWizard } from '../ice-aktarma/plan-wizard.tsx';
import { PlanProposal } from './plan-proposal.tsx';
import { AMOUNT_COLUMNS, type ProposalRow } from './proposal.ts';

/**
 * "as const" keeps the values as literals, from which Tab is derived; a tab added here also needs
 * its branch in the dialog, or it falls through to the table of the current plan.
 */
const TABS = [
  { value: 'mevcut', label: 'Yürürlükteki plan' },
  { value: 'yeni', label: 'Yeni plan' },
  { value: 'dosya', label: 'Dosyadan yükle' },
] as const;
type Tab = (typeof TABS)[number]['value'];

/**
 * The amount fields come from AMOUNT_COLUMNS, so "principal" becomes the key "principalMinor", and
 * just the total is required. The paid mark can only be taken back here: its one option is
 * "odenmedi", and the empty choice leaves the mark as it is.
 */
const FIELDS: readonly BankField[] = [
  { key: 'dueDate', label: 'Vade', kind: 'date', required: true },
  ...AMOUNT_COLUMNS.map(
    ([name, label]): BankField => ({ key: `${name}Minor`, label, kind: 'money', required: name === 'total' }),
  ),
  {
    key: 'paidMark',
    label: 'Ödendi işareti',
    kind: 'select',
    emptyLabel: 'Olduğu gibi kalsın',
    options: [{ value: 'odenmedi', label: 'Geri al: ödenmedi' }],
    hint: 'Plan dosyasının yanlışlıkla ödenmiş gösterdiği taksit için. Ödeme kaydı varsa önce onu geri alın.',
  },
  NOTE_FIELD,
];

/**
 * Overdue is worked out while rendering and isn't read from the row's status: an instalment that
 * is still open and whose due date is past as of today's local date shows "gecikmis", any other
 * shows its own status. That is why the label map is widened by one key here.
 */
function planColumns(currency: string): DataColumn<Installment>[] {
  const column = columnsOf<Installment>(() => currency);
  // Built apart from the list so that its own cell renderer can still be called after the spread
  // below overrides it.
  const unexplained = column.money('Ayrıştırılmamış', unexplainedMinor, { givesWay: true });
  return [
    column.count('No', (row) => row.seqNo),
    column.date('Vade', (row) => row.dueDate),
    ...AMOUNT_COLUMNS.map(([name, label]) =>
      column.money(label, (row) => row[`${name}Minor`], { givesWay: name !== 'total' }),
    ),
    {
      ...unexplained,
      // A null result means that no breakdown was entered, which is told in words so that it isn't
      // mistaken for an amount of zero.
      cell: (row) =>
        unexplainedMinor(row) === null ? (
          <span className="text-muted">Ayrım girilmemiş</span>
        ) : (
          unexplained.cell?.(row)
        ),
    },
    column.money('Ödenen', (row) => row.paidMinor),
    column.status({ ...INSTALLMENT_STATUS_LABELS, gecikmis: 'Gecikmiş' }, (row) =>
      isOpenInstallment(row) && isPastDue(row.dueDate, localDateIso(new Date())) ? 'gecikmis' : row.status,
    ),
  ];
}

interface Props {
  product: Product;
  title: string;
  onClose(): void;
}

/**
 * The product prop is renamed to "listed" because it only bridges the time until the query
 * answers; company, id and currency are taken from it, as the query itself needs the first two.
 */
export function InstallmentPlanDialog({ product: listed, title, onClose }: Props) {
  const { companyId, id: productId, currency } = listed;
  const query = useApiQuery('installments.list', { companyId, productId });
  // Once data arrives, the fetched product takes over from the listed one, and with it the version
  // that PlanProposal sends when saving.
  const { product = listed, installments = [] } = query.data ?? {};
  const [chosenTab, setTab] = useState<Tab | null>(null);
  // Until the user picks a tab, the choice follows the data: the current plan while loading or
  // when it has rows, the new plan tab once the answer turns out empty.
  const tab = chosenTab ?? (query.data && !installments.length ? 'yeni' : 'mevcut');
  // Kept at this level because switching tabs unmounts PlanProposal; state held there would be
  // lost.
  const [rows, setRows] = useState<ProposalRow[]>([]);
  const editReason = usePermission().reasonFor('edit', 'banka');
  const history = useHistoryAction('installments');
  // Create and update share one contract, since instalments are only opened from an existing row
  // in this dialog.
  const form = useRecordForm<Installment>(
    {
      contracts: { create: installmentsUpdate, update: installmentsUpdate },
      fields: FIELDS,
      titles: ['Taksit', 'Taksiti düzelt'],
      saved: ['Taksit kaydedildi.', 'Taksit güncellendi.'],
      context: title,
    },
    companyId,
  );
  const planned = sumMinor(installments.map((row) => row.totalMinor));
  const paid = sumMinor(installments.map((row) => row.paidMinor));
  // Gives false instead of a formatted zero while there are no instalments. With a plan of 1,000
  // and 400 paid, the remaining figure is formatted from 600.
  const money = (minor: bigint) => installments.length > 0 && formatMoneyMinor(minor, currency);
  // Clearing the rows makes the dialog clean again. The tab is set outright because the query may
  // still hold the old empty list, for which the default would lead back to the new plan tab.
  const saved = () => {
    setRows([]);
    setTab('mevcut');
  };

  // The table receives query.data?.installments and not the defaulted list, so "not loaded yet"
  // stays distinct from "no instalments".
  return (
    <WideDialog
      dirty={rows.length > 0}
      open
      onOpenChange={onClose}
      title="Taksit planı"
      description={title}
      width={1040}
    >
      <div className="grid grid-cols-1 gap-4">
        <Facts
          items={{
            'Kullanılan tutar': formatMoneyMinor(product.usedAmountMinor, currency),
            'Plan toplamı': money(planned),
            Ödenen: money(paid),
            Kalan: money(planned - paid),
            'Son vade': formatDate(product.maturityDate),
          }}
        />
        <TabBar<Tab> tabs={TABS} value={tab} onChange={setTab}>
          {tab === 'dosya' ? (
            <PlanImportWizard product={product} onDone={saved} />
          ) : tab === 'yeni' ? (
            <PlanProposal product={product} rows={rows} onChange={setRows} onSaved={saved} />
          ) : (
            <DataTable
              {...tabloDurumu(query)}
              caption="Taksit planı"
              exportScope={`${title} · ${currency}`}
              exportCompanyIds={[companyId]}
              data={query.data?.installments}
              columns={planColumns(currency)}
              getRowId={(row) => row.id}
              maxHeight={340}
              emptyState={
                <EmptyState
                  compact
                  title="Taksit planı girilmemiş"
                  action={
                    <Button variant="outline" onClick={() => setTab('yeni')}>
                      Plan oluştur
                    </Button>
                  }
                />
              }
              rowActions={(row) => [
                { label: 'Düzelt', disabledReason: editReason, onSelect: form.open },
                history.action(row.id, `${title} · ${row.seqNo}. taksit`),
              ]}
            />
          )}
        </TabBar>
      </div>
      {form.drawer}
      {history.drawer}
    </WideDialog>
  );
}
