/*
 * Lists the import runs of the chosen company and lets the user cancel one with a reason, which
 * opens the way for the same file again. The page first settles whether a company is chosen; the
 * table with its query is mounted just when there is one. Cancelling runs from the row action
 * through the reason dialog to the mutation, with the row on screen supplying id and version.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { ImportIslem } from '#shared/contracts/belge/veri-akisi-islem.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useBaglam } from '../../app/context/screen-context.ts';

/**
 * The states follow the course of an import: a run is `ayrildi` once reserved and before its rows
 * are written, `uygulandi` when its record is saved, and `iptal` when it was cancelled here or
 * given up because the writing failed. The type asks for a look for each status, so a new one
 * doesn't compile until it is added.
 */
const STATUS_LOOK: Readonly<Record<ImportIslem['status'], { tone: Tone; label: string }>> = {
  ayrildi: { tone: 'warning', label: 'Tamamlanmadı' },
  uygulandi: { tone: 'success', label: 'Uygulandı' },
  iptal: { tone: 'neutral', label: 'İptal edildi' },
};

const COLUMNS: readonly DataColumn<ImportIslem>[] = [
  {
    id: 'appliedAt',
    header: 'Tarih',
    // The accessor hands the table the raw value and `cell` formats it for the eye; the count and
    // total columns are split the same way.
    accessorFn: ({ appliedAt }) => appliedAt,
    cell: ({ appliedAt }) => formatDateTime(appliedAt),
  },
  { id: 'fileName', header: 'Dosya', accessorFn: ({ fileName }) => fileName, meta: { maxWidth: '18rem' } },
  {
    id: 'acceptedCount',
    header: 'Satır',
    accessorFn: ({ acceptedCount }) => acceptedCount,
    cell: ({ acceptedCount }) => formatInteger(acceptedCount),
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'total',
    header: 'Toplam',
    accessorFn: ({ totalMinor }) => totalMinor,
    cell: ({ totalMinor, currency }) => <MoneyCell minor={totalMinor} currency={currency} />,
    // As text: an exported money column has one currency, and these rows have their own.
    meta: {
      align: 'right',
      // A run may have no currency; its null becomes undefined here because the formatter takes
      // the currency as an optional argument.
      exportValue: ({ totalMinor, currency }) => formatMoneyMinor(totalMinor, currency ?? undefined),
    },
  },
  {
    id: 'status',
    header: 'Durum',
    // Gives the table the label the user reads, not the status code, so the column's value agrees
    // with the badge in the cell.
    accessorFn: ({ status }) => STATUS_LOOK[status].label,
    cell: ({ status }) => <StatusBadge {...STATUS_LOOK[status]} />,
  },
];

/** What was imported into the company from tables, and the way to have a file imported again. */
export function IceAktarmaGecmisiPage() {
  const { companyId } = useBaglam();
  return (
    <div className="grid gap-6">
      <PageHeader
        title="İçe Aktarma Geçmişi"
        description="Sütunları eşlenerek aktarılan kayıt listeleri. Mizan ve beyanname yüklemeleri burada listelenmez."
      />
      {companyId ? (
        <CompanyImports companyId={companyId} />
      ) : (
        <ScopeNeeded description="İşlemler tek şirket için listelenir. Üst çubuktan şirketi seçin." />
      )}
    </div>
  );
}

/**
 * A component of its own because hooks can't be called conditionally: here `companyId` is a
 * definite string, so the query isn't started without a company.
 */
function CompanyImports({ companyId }: { companyId: string }) {
  const { user, reasonFor } = usePermission();
  const runs = useApiQuery('veriAkisi.islemler', { companyId });
  const cancel = useApiMutation('veriAkisi.islemIptal');
  // Choosing the row action calls `ask`, which opens the dialog; `run` follows with the reason
  // given there. Id and version are those of the listed row, not of a fresh read.
  const cancelling = useReasonAction<ImportIslem>({
    title: ({ fileName }) => `${fileName} işlemini iptal et`,
    description: () => 'Aktarılmış kayıtlar silinmez; yalnız dosyanın yeniden aktarılmasına izin verilir.',
    confirmLabel: 'İptal et',
    destructive: true,
    success: 'İşlem iptal edildi. Aynı dosya yeniden aktarılabilir.',
    run: ({ id, version }, reason) => cancel.mutateAsync({ id, version, reason }),
  });
  // A cancelled run has no action. An unfinished one can be cancelled by the user who created it
  // without the delete right, so that a run left behind by an interrupted import doesn't block its
  // own author. In the other cases `reasonFor('delete')` decides: someone without that right can
  // cancel their own `ayrildi` run, but not their own `uygulandi` one. The dialog has to be
  // rendered beside the table, or `ask` would have nothing to show.
  return (
    <>
      <DataTable
        caption="İçe aktarma işlemleri"
        storageKey="veri.ice-aktarma-gecmisi"
        data={runs.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(runs)}
        emptyState={
          <EmptyState
            compact
            title="Henüz içe aktarma yapılmadı"
            description="Burada yalnız sütunları eşlenerek aktarılan kayıt listeleri görünür. Mizanlar Çalıştırmalar’da, e-Fatura listeleri Belge yükle’de, defter kayıtları kendi ekranındadır."
            action={
              <Button variant="outline" onClick={() => openScreen('/veri/calistirmalar')}>
                Çalıştırmalar’ı aç
              </Button>
            }
          />
        }
        rowActions={(run) =>
          run.status === 'iptal'
            ? []
            : [
                {
                  label: 'İptal et',
                  destructive: true,
                  disabledReason:
                    run.status === 'ayrildi' && run.createdBy === user?.id ? null : reasonFor('delete'),
                  onSelect: cancelling.ask,
                },
              ]
        }
      />
      {cancelling.dialog}
    </>
  );
}
