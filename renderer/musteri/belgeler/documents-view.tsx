/*
 * Lists documents for a company or for one customer and lets the user upload, preview, download
 * and archive them. The server query is keyed by company, customer and the archive switch, while
 * type and search text narrow the loaded rows on the client. Row actions set local state that
 * mounts the preview dialog, or start a mutation directly. The download mutation lives in
 * DocumentsView and serves both the row action and the preview dialog, so both report the result
 * in the same way.
 */
import { useMemo, useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { CustomerSummary } from '#shared/contracts/musteri/customers.ts';
import type { CustomerDocument } from '#shared/contracts/musteri/documents.ts';
import {
  INTELLIGENCE_NOTICE,
  MUSTERI_DOC_MAX_MB,
  MUSTERI_DOC_TYPE_LABELS,
} from '#shared/musteri/dosya/codes.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import {
  AddAction,
  ARCHIVE_LABELS,
  customerOptions,
  joinFacts,
  NoteLines,
  useArchive,
} from '../common/actions.tsx';
import { DocumentPreviewDialog } from './preview-dialog.tsx';

const column = columnsOf<CustomerDocument>();
/**
 * Kept at module level so that the array stays the same between renders. DocumentsView appends a
 * status column when archived rows are included. A type code without a label is shown as the code
 * itself.
 */
const COLUMNS = [
  column.text('Belge', ({ title }) => title, { wrap: true }),
  column.text('Müşteri', ({ customerTitle }) => customerTitle),
  column.text('Tür', ({ docType }) => MUSTERI_DOC_TYPE_LABELS[docType] ?? docType),
  column.text('Dosya', ({ originalName, sizeBytes }) => joinFacts(originalName, formatFileSize(sizeBytes))),
  column.date('Yüklendi', ({ createdAt }) => createdAt),
  column.text('Yükleyen', ({ uploadedByName }) => uploadedByName),
];

interface Props {
  /**
   * The choices for the upload dialog; when the list is empty, uploading is disabled with a
   * reason.
   */
  customers: readonly CustomerSummary[];
  companyId: string | undefined;
  /**
   * Narrows the server query and preselects the customer in the upload dialog; undefined sets no
   * customer.
   */
  customerId?: string | undefined;
  /**
   * Applied on the client to rows already loaded; undefined lets each type through.
   */
  docType?: string | undefined;
  search?: string;
  /** The screen already tells what may be uploaded. */
  shortNote?: boolean;
}

/**
 * Collects customer, type and title, then starts a mutation. No file is held here: the file choice
 * happens during that mutation, so its answer also tells whether a file was chosen.
 */
function UploadDialog({
  customers,
  customerId: chosen,
  onClose,
}: Pick<Props, 'customers' | 'customerId'> & { onClose(): void }) {
  // The preselected customer is read once, on mount. The parent mounts the dialog anew for each
  // opening, so the filter in force at that moment is picked up.
  const [customerId, setCustomerId] = useState(chosen ?? '');
  const [docType, setDocType] = useState('diger');
  const [title, setTitle] = useState('');
  const close = useOwnClose(onClose);
  const upload = useApiMutation('musteri.documentUpload', {
    onSuccess({ status }) {
      // A status other than 'ok' is no error: the dialog stays open with its values, so the user
      // can try again without filling it in a second time.
      if (status !== 'ok') return notifyInfo('Dosya seçilmedi.');
      notifySuccess('Belge yüklendi.');
      close();
    },
    onError: notifyError,
  });
  // Only a typed title makes the form dirty; changing the customer or type does not. The title may
  // stay empty, but without a customer the button is blocked with a reason.
  return (
    <WideDialog
      dirty={title !== ''}
      open
      onOpenChange={onClose}
      width={520}
      title="Belge yükle"
      description={`Dosya en çok ${MUSTERI_DOC_MAX_MB} MB olabilir; türü içeriğinden doğrulanır.`}
    >
      <div className="grid gap-4">
        <SelectField
          required
          label="Müşteri"
          emptyLabel="Müşteri seçin"
          options={customerOptions(customers)}
          value={customerId}
          onChange={setCustomerId}
        />
        <SelectField
          required
          label="Belge türü"
          options={labelOptions(MUSTERI_DOC_TYPE_LABELS)}
          value={docType}
          onChange={setDocType}
        />
        <TextField
          label="Başlık"
          hint="Boşsa dosyanın adı alınır."
          maxLength={200}
          value={title}
          onChange={setTitle}
        />
        <div className="flex justify-end">
          <ActionButton
            disabled={upload.isPending}
            disabledReason={customerId ? null : 'Müşteriyi seçin.'}
            onClick={() => upload.mutate({ customerId, docType, title })}
          >
            Dosya seç ve yükle
          </ActionButton>
        </div>
      </div>
    </WideDialog>
  );
}

/**
 * Used on the documents page, where the filters come from outside, and in the customer file, where
 * customers holds that one customer and no type or search is passed.
 */
export function DocumentsView({ customers, companyId, customerId, docType, search = '', shortNote }: Props) {
  const [includeArchived, setIncludeArchived] = useState(false);
  // Holds the row itself rather than its id, so the open preview does not depend on the row still
  // being in the filtered list.
  const [opened, setOpened] = useState<CustomerDocument | null>(null);
  const [uploading, setUploading] = useState(false);
  // Changing includeArchived changes the query input and so asks for another list. docType and
  // search are left out, so typing in the search box sends no request.
  const list = useApiQuery('musteri.documentList', { companyId, customerId, includeArchived });
  const { reasonFor } = usePermission();
  const archive = useArchive('musteri.documentStatus', 'Belge');
  const download = useApiMutation('musteri.documentDownload', {
    // A cancelled save arrives as a successful answer with another status, so it gets an
    // information message instead of an error.
    onSuccess: ({ status, fileName }) =>
      status === 'ok'
        ? notifySuccess(`Belge kaydedildi: ${fileName}`)
        : notifyInfo('Kaydetme iptal edildi; dosya oluşturulmadı.'),
    onError: notifyError,
  });
  // The search text and the row text go through the same folding; folding just one side would make
  // equal words miss each other.
  const sought = normalizeForSearch(search);
  // With no data the result stays undefined rather than an empty list. Both conditions must hold:
  // with docType 'diger' and an empty search, each row of that type passes, since every string
  // includes the empty one. The customer's name is searched too, along with title and file name.
  const shown = useMemo(
    () =>
      list.data?.filter(
        (row) =>
          (!docType || row.docType === docType) &&
          normalizeForSearch(joinFacts(row.title, row.originalName, row.customerTitle)).includes(sought),
      ),
    [list.data, docType, sought],
  );

  // The empty message looks at list.data, not at shown: five loaded rows with none matching say
  // that the filter fits nothing, while zero loaded rows say that there are no documents yet.
  // archive.dialog must be rendered here, because the archive row action asks its question through
  // it.
  return (
    <div className="grid min-w-0 gap-3">
      <DataTable<CustomerDocument>
        {...tabloDurumu(list)}
        data={shown}
        getRowId={idOf}
        caption="Müşteri belgeleri"
        exportCompanyIds={companyId ? [companyId] : undefined}
        onRowOpen={setOpened}
        columns={
          includeArchived ? [...COLUMNS, column.status(ARCHIVE_LABELS, ({ status }) => status)] : COLUMNS
        }
        actions={
          <AddAction
            size="sm"
            label="Belge yükle"
            disabledReason={customers.length ? null : 'Önce Müşteri Dosyaları ekranından bir dosya açın.'}
            onClick={() => setUploading(true)}
          />
        }
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        rowActions={(row) => [
          rowAction('Önizle', setOpened),
          rowAction('İndir', () => download.mutate({ id: row.id }), reasonFor('export', 'musteri')),
          archive.action(row),
        ]}
        emptyState={
          <EmptyState
            compact
            title={list.data?.length ? 'Süzgece uyan belge yok' : 'Henüz belge yok'}
            description="“Belge yükle” ile müşterinin dosyasına belge ekleyin."
          />
        }
      />
      <NoteLines
        notes={[shortNote ? 'Belgeler gizlidir; yalnız şirket içinde kullanın.' : INTELLIGENCE_NOTICE]}
      />
      {opened && (
        <DocumentPreviewDialog
          document={opened}
          onClose={() => setOpened(null)}
          onDownload={() => download.mutate({ id: opened.id })}
        />
      )}
      {uploading && (
        <UploadDialog customers={customers} customerId={customerId} onClose={() => setUploading(false)} />
      )}
      {archive.dialog}
    </div>
  );
}
