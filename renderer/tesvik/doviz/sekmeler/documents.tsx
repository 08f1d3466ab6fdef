// The documents of sales: what is recorded, what only drafted, what is late.

import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { DdBelge, DdIslem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_ISLEM_TURU_ADLARI } from '#shared/parametre/doviz/islem-turleri.ts';
import { DD_BELGE_DURUMU_ADLARI } from '#shared/tesvik/doviz/belgeler.ts';
import { DOVIZ_DONUSUM_REPORT_CODE } from '#shared/tesvik/doviz/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useRecordActions } from '../actions.tsx';
import { documentForm } from '../formlar/record-forms.ts';
import { useOpenFile } from '../screen.ts';

/**
 * One line of the table: a document together with its sale, since the actions need the ids of
 * both.
 */
interface Row {
  sale: DdIslem;
  document: DdBelge;
}

/**
 * The order of the tests is the rule. A recorded document is shown as done even if marked overdue,
 * and an overdue one is red even when a draft is ready.
 */
const toneOf = ({ state, overdue }: DdBelge): Tone => {
  if (state === 'kayitli') return 'success';
  if (overdue) return 'danger';
  return state === 'taslak_hazir' ? 'warning' : 'neutral';
};

export const DocumentBadge = ({ document }: { document: DdBelge }) => (
  <StatusBadge label={DD_BELGE_DURUMU_ADLARI[document.state]} tone={toneOf(document)} />
);

const column = columnsOf<Row>();
/**
 * Kept apart from the document columns because a sheet about one sale would repeat the same values
 * on each row; DocumentTable leaves them out there.
 */
const OF_SALE = [
  column.date('Satış', ({ sale }) => sale.saleDate),
  column.text('Tür', ({ sale }) => DD_ISLEM_TURU_ADLARI[sale.kind]),
  column.text('Tutar', ({ sale }) => formatMoneyMinor(sale.amountMinor, sale.currency), { givesWay: true }),
];
const OF_DOCUMENT = [
  column.text('Belge', ({ document }) => document.name, { givesWay: false }),
  {
    id: 'durum',
    header: 'Durum',
    // The accessor gives the label as plain text for the column's value; the cell below only
    // changes how it is drawn.
    accessorFn: ({ document }: Row) => DD_BELGE_DURUMU_ADLARI[document.state],
    cell: ({ document }: Row) => <DocumentBadge document={document} />,
    meta: { givesWay: false },
  },
  column.date('Son gün', ({ document }) => document.dueDate, { late: ({ document }) => document.overdue }),
  column.text('Referans', ({ document }) => document.uploadedFileName ?? document.reference),
];

interface Props {
  sales: readonly DdIslem[];
  caption: string;
  /** The table stands in one sale's own sheet. */
  single?: boolean;
}

/**
 * Lists the documents of the given sales and offers the draft, record, upload and download actions
 * on each. It needs an open file around it, because useOpenFile throws without one. A table with
 * `single` set has no storage key and cannot be exported.
 */
export function DocumentTable({ sales, caption, single = false }: Props) {
  const { screen } = useOpenFile();
  const records = useRecordActions();
  const draft = useDraft();
  const files = useDocumentFiles();
  const { reasonFor } = usePermission();
  // One row per document: a sale with three documents gives three rows, and a sale with none does
  // not appear.
  const rows = sales.flatMap((sale) => sale.documents.map((document): Row => ({ sale, document })));
  // Whether a row may be changed depends on its sale, so all documents of a sale share the answer.
  // Downloading does not use this reason but the export permission, so a file can be fetched even
  // where editing is refused.
  const reasonOf = ({ sale }: Row) => records.editReason(sale);
  return (
    <>
      <DataTable
        caption={caption}
        storageKey={single ? undefined : 'tesvik.doviz-belgeler'}
        exportable={!single}
        data={rows}
        columns={single ? OF_DOCUMENT : [...OF_SALE, ...OF_DOCUMENT]}
        getRowId={({ sale, document }) => `${sale.id}:${document.code}`}
        exportCompanyIds={[screen.companyId]}
        emptyState={
          <EmptyState
            compact
            title="Bekleyen belge yok"
            description="Hazırlanan ya da belgesi eksik satışların belgeleri burada izlenir."
          />
        }
        rowActions={(row) => [
          {
            label: draft.busy(row) ? 'Taslak kaydediliyor…' : 'Taslak PDF hazırla',
            disabledReason:
              reasonOf(row) ??
              (row.document.draftAllowed
                ? null
                : 'Bu belge için program taslak üretmez; dış kaynaktan alın.'),
            disabled: draft.busy(row),
            onSelect: draft.open,
          },
          {
            label: 'İmzalı belgeyi kaydet',
            disabledReason: reasonOf(row),
            onSelect: ({ sale, document }) =>
              records.openForm(documentForm(screen.companyId, sale, document)),
          },
          { label: 'Belge dosyası yükle', disabledReason: reasonOf(row), onSelect: files.upload },
          {
            label: 'Dosyayı indir',
            disabledReason:
              reasonFor('export', 'uyum') ??
              (row.document.uploadedFileName ? null : 'Bu belge için yüklenmiş dosya yok.'),
            onSelect: files.download,
          },
        ]}
      />
      {draft.window}
      {records.dialogs}
    </>
  );
}

/**
 * The document code repeats from sale to sale, so only the pair is unique. The table builds its
 * row ids the same way.
 */
const keyOf = ({ sale, document }: Row) => `${sale.id}:${document.code}`;

/** Prints the file's report as the draft of a document, and notes that there is one unless it is already signed. */
function useDraft() {
  const { screen, selected } = useOpenFile();
  // `ac` opens the report window and `pencere` is its element, which DocumentTable has to render
  // for the window to appear.
  const { ac, pencere } = useRaporPenceresi();
  const { mutateAsync } = useApiMutation('dovizDonusum.belgeKaydet');
  // Holds the key of the row whose note is being saved, or null, so only that row's draft action
  // is disabled.
  const [busy, setBusy] = useState<string | null>(null);

  // Runs after the PDF has been saved. A failure here therefore concerns only the note in the
  // records, not the file.
  const note = async (row: Row, fileName: string) => {
    const { sale, document } = row;
    // Saving the draft state over a signed document would take back its recorded status, so the
    // user is just told that the PDF is ready.
    if (document.state === 'kayitli') {
      notifySuccess('Taslak PDF hazırlandı. İmzalı belgenin kaydı değişmedi.');
      return;
    }
    setBusy(keyOf(row));
    try {
      // A document without a record has a null version and is sent without one. Otherwise the
      // version the row was read with goes along, together with a fixed reason for the change.
      await mutateAsync({
        companyId: screen.companyId,
        transactionId: sale.id,
        belge: document.code,
        state: 'taslak_hazir',
        reference: `Taslak: ${fileName}`,
        ...(document.recordVersion !== null && {
          version: document.recordVersion,
          reason: 'Taslak yeniden hazırlandı',
        }),
      });
      notifySuccess(
        'Taslak PDF hazırlandı. İmzalı / onaylı hâlini aldıktan sonra “İmzalı belgeyi kaydet” ile kaydedin; taslak belge sayılmaz.',
      );
    } catch (error) {
      notifyError(error);
    } finally {
      // Cleared after a failure as well; otherwise the row would stay disabled with its saving
      // label.
      setBusy(null);
    }
  };
  return {
    window: pencere,
    busy: (row: Row) => busy === keyOf(row),
    // The window prints the report of the whole file, not of one sale. The row is remembered only
    // so that `note` knows which document the draft belongs to, with the state and version it had
    // when the window was opened.
    open: (row: Row) =>
      ac({
        baslik: 'Döviz dönüşüm başvuru taslağı',
        kaynak: {
          tur: 'rapor',
          code: DOVIZ_DONUSUM_REPORT_CODE,
          params: { sirket: screen.companyId, dosya: selected.file.id },
        },
        formats: ['pdf'],
        modul: 'rapor',
        // Nothing waits for the note, and nothing needs to: it catches its own errors and reports
        // them.
        onKaydedildi: ({ fileName }) => void note(row, fileName),
      }),
  };
}

function useDocumentFiles() {
  const { screen } = useOpenFile();
  const upload = useApiMutation('dovizDonusum.belgeYukle');
  const download = useApiMutation('dovizDonusum.belgeIndir');
  // Upload and download must name the same document, so both build their input here.
  const inputOf = ({ sale, document }: Row) => ({
    companyId: screen.companyId,
    transactionId: sale.id,
    belge: document.code,
  });
  return {
    async upload(row: Row) {
      try {
        const { status } = await upload.mutateAsync(inputOf(row));
        // Any other status ends without a message; only a thrown error is reported.
        if (status === 'ok') notifySuccess(`${row.document.name} dosyası kaydedildi.`);
      } catch (error) {
        notifyError(error);
      }
    },
    async download(row: Row) {
      try {
        const { fileName } = await download.mutateAsync(inputOf(row));
        // An answer without a file name means there is nothing to announce, so no message is
        // shown.
        if (fileName) notifySuccess(`${fileName} kaydedildi.`);
      } catch (error) {
        notifyError(error);
      }
    },
  };
}

/**
 * Joins date, kind and amount with its currency, so that sales of the same day can be told apart
 * in a heading.
 */
export const saleTitle = ({ saleDate, kind, amountMinor, currency }: DdIslem): string =>
  `${formatDate(saleDate)} · ${DD_ISLEM_TURU_ADLARI[kind]} · ${formatMoneyMinor(amountMinor, currency)}`;
