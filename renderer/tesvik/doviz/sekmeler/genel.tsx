/*
 * Shows the open file as a whole: parameters still awaited, a card for every limit, the limit
 * entries, the file's own data and its snapshots. GeneralTab, FileCard and Snapshots each read the
 * selected file from useOpenFile, while banks and snapshots have queries of their own. Limit
 * entries and file data are corrected in forms that GeneralTab opens through useRecordActions,
 * whose dialogs it renders; FileCard just gets a callback. Freezing a snapshot takes another path,
 * through a dialog that asks for a reason.
 */
import { PlusIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { DdLimitKaydi } from '#shared/contracts/tesvik/doviz/file-state.ts';
import type { DdAnlik } from '#shared/contracts/tesvik/doviz/operations.ts';
import { DD_ALAN_KAYNAGI_ADLARI, type DdAlanKaynagi } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import {
  DD_LIMIT_KAYIT_TURU_ADLARI,
  DD_LIMIT_KAYNAGI_ADLARI,
  DD_LIMIT_TURU_ADLARI,
} from '#shared/tesvik/doviz/limit.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useRecordActions } from '../actions.tsx';
import { fileForm, limitForm } from '../formlar/record-forms.ts';
import { RECORD_STATUS_LABELS, useOpenFile } from '../screen.ts';
import { LimitCard } from './limit-card.tsx';
import { AwaitedParameters } from './parameters.tsx';

const entry = columnsOf<DdLimitKaydi>();
/**
 * The bank's name stands in for the source when there is one; with bankName null the cell falls
 * back to the label of the source.
 */
const ENTRY_COLUMNS = [
  entry.date('Tarih', ({ entryDate }) => entryDate),
  entry.text('Limit', ({ limitType }) => DD_LIMIT_TURU_ADLARI[limitType]),
  entry.text('Kayıt', ({ entryKind }) => DD_LIMIT_KAYIT_TURU_ADLARI[entryKind]),
  entry.money('Tutar', ({ amountMinor }) => amountMinor),
  entry.text('Kaynak', ({ bankName, source }) => bankName ?? DD_LIMIT_KAYNAGI_ADLARI[source]),
  entry.text('Referans', ({ reference }) => reference),
];

export function GeneralTab() {
  // Kept whole as well as taken apart, since limitForm wants the entire open file and fileForm its
  // suggestions.
  const open = useOpenFile();
  const { screen, selected } = open;
  const { limits, limitEntries, parameterStatus } = selected;
  // Needed by the limit form alone. The tab doesn't wait for it: until the query has data the form
  // gets an empty list of banks.
  const banks = useApiQuery('banks.list', {});
  const records = useRecordActions();
  // Serves adding and correcting. Without a row the third argument is undefined and the form
  // starts a new entry; with one it is { entry: row }. The add button calls it inside an arrow
  // function, because a click event passed straight on would be taken for a row.
  const openLimit = (row?: DdLimitKaydi) =>
    records.openForm(limitForm(open, banks.data ?? [], row && { entry: row }));
  // The record status is worth a column once archived entries are listed beside the active ones.
  const columns = screen.includeArchived
    ? [...ENTRY_COLUMNS, entry.status(RECORD_STATUS_LABELS, ({ status }) => status, 'Kayıt durumu')]
    : ENTRY_COLUMNS;
  return (
    <div className="grid min-w-0 gap-5">
      <AwaitedParameters parameters={parameterStatus} />
      <div className="grid gap-4 lg:grid-cols-2">
        {limits.map((limit) => (
          <LimitCard key={limit.limitType} limit={limit} />
        ))}
      </div>
      <DataTable
        caption="Limit kayıtları"
        storageKey="tesvik.doviz-limitler"
        data={limitEntries}
        columns={columns}
        getRowId={({ id }) => id}
        exportCompanyIds={[screen.companyId]}
        actions={
          <ActionButton
            size="sm"
            variant="outline"
            permission="create"
            module="uyum"
            disabledReason={records.writeReason}
            onClick={() => openLimit()}
          >
            <PlusIcon />
            Limit kaydı ekle
          </ActionButton>
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz limit kaydı yok"
            description="Bankanızın teyit ettiği satış limitini ve destek tavanını girin."
          />
        }
        rowActions={(row) => [
          { label: 'Düzelt', disabledReason: records.editReason(row), onSelect: () => openLimit(row) },
          records.archiveAction('limit', row, 'Limit kaydı'),
        ]}
      />
      <FileCard
        onEdit={() => records.openForm(fileForm(screen.companyId, open.suggestions, selected.file))}
      />
      <Snapshots />
      {records.dialogs}
    </div>
  );
}

/**
 * Has no form of its own: the button calls onEdit, and GeneralTab opens the form with the same
 * selected file. An archived file can't be corrected, and the reason tells the user to reactivate
 * it first.
 */
function FileCard({ onEdit }: { onEdit(): void }) {
  const { selected } = useOpenFile();
  const { file } = selected;
  // Null alone counts as not entered, so an amount of 0 is still formatted and shown with its
  // origin. The origin is the user's note if there is one, otherwise the label of the source:
  // 125000 with a null note gives the formatted amount, a dot and that label.
  const amount = (minor: number | null, source: DdAlanKaynagi, note: string | null) =>
    minor === null ? 'Girilmedi' : `${formatMoneyMinor(minor)} · ${note ?? DD_ALAN_KAYNAGI_ADLARI[source]}`;
  return (
    <Card
      title="Dosya bilgileri"
      actions={
        <ActionButton
          size="sm"
          variant="outline"
          permission="edit"
          module="uyum"
          disabledReason={file.status === 'arsiv' ? 'Dosya arşivde; önce yeniden etkinleştirin.' : null}
          onClick={onEdit}
        >
          Düzelt
        </ActionButton>
      }
    >
      <FactList
        items={{
          'Ek-C düzenleme tarihi': formatDate(file.formDate),
          'Net satış hasılatı': amount(file.netSalesMinor, file.netSalesSource, file.netSalesSourceNote),
          'Aktif toplamı': amount(file.denominatorMinor, file.denominatorSource, file.denominatorSourceNote),
          'Faaliyet kârı': amount(
            file.operatingProfitMinor,
            file.operatingProfitSource,
            file.operatingProfitSourceNote,
          ),
          'SGK işgücü maliyeti': amount(file.laborCostMinor, file.laborCostSource, file.laborCostSourceNote),
          'Döviz kalemi': file.noItemsConfirmed && 'Formda kalem olmadığı onaylandı',
          Not: file.note,
        }}
      />
    </Card>
  );
}

const snapshot = columnsOf<DdAnlik>();
/**
 * The hash is cut to its first 12 characters to fit the column. That helps to tell snapshots apart
 * by eye; a real comparison needs the full resultHash.
 */
const SNAPSHOT_COLUMNS = [
  snapshot.count('Sıra', ({ revision }) => revision),
  snapshot.date('Tarih', ({ asOf }) => asOf),
  snapshot.text('Durum', ({ state }) => state),
  snapshot.text('Gerekçe', ({ reason }) => reason),
  snapshot.text('Donduran', ({ createdByName }) => createdByName),
  snapshot.text('Özet (SHA-256)', ({ resultHash }) => resultHash.slice(0, 12)),
];

/** Numbered copies of the file's state, for later proof. */
function Snapshots() {
  const { screen, selected } = useOpenFile();
  // The list and the freeze dialog share this one object, so what gets frozen is the file whose
  // snapshots are on screen.
  const input = { companyId: screen.companyId, fileId: selected.file.id };
  const list = useApiQuery('dovizDonusum.anliklar', input);
  const { mutateAsync } = useApiMutation('dovizDonusum.dondur');
  // Control runs from the button to ask(input), then to the dialog, and with the reason given
  // there to run. The texts are functions because the hook can serve many records; here they don't
  // depend on the file.
  const freeze = useReasonAction<typeof input>({
    title: () => 'Dosyanın bugünkü durumu dondurulsun mu?',
    description: () =>
      'Kayıtlar, hesaplar ve kullanılan parametreler değişmez bir anlık görüntü olarak saklanır.',
    confirmLabel: 'Dondur',
    success: 'Anlık görüntü saklandı.',
    // The first argument is the object that was passed to ask, joined here with the reason.
    // Returning the promise lets the hook wait for the outcome before it reports success.
    run: (file, reason) => mutateAsync({ ...file, reason }),
  });
  // The props derived from the query are spread first, so those written below win if a name occurs
  // twice. The limit table above needs no such props, as its rows come with the selected file;
  // here data is undefined until the query answers.
  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        caption="Anlık görüntüler"
        storageKey="tesvik.doviz-anliklar"
        data={list.data}
        columns={SNAPSHOT_COLUMNS}
        getRowId={({ id }) => id}
        exportCompanyIds={[screen.companyId]}
        toolbar={
          <ActionButton
            size="sm"
            variant="outline"
            permission="edit"
            module="uyum"
            onClick={() => freeze.ask(input)}
          >
            Bugünkü durumu dondur
          </ActionButton>
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz anlık görüntü yok"
            description="Başvurudan önce dosyayı dondurursanız o günkü hesap sonradan kanıtlanabilir."
          />
        }
      />
      {freeze.dialog}
    </>
  );
}
