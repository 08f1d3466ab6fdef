/*
 * Previews the invoices read from XML files before they are stored. The user sees duplicates,
 * findings and unreadable files, and chooses directions where none could be determined. These
 * choices live in local state, keyed by the invoice's anahtar, and are turned into a list on each
 * render. Saving sends the token of the selection with the choices, not the invoice rows, so the
 * rows here are for display and decision only.
 */
import { useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import type { EfaturaSecimi } from '#shared/contracts/beyanname/efatura-xml.ts';
import { MUTABAKAT_NOT_UZUNLUGU } from '#shared/contracts/beyanname/mutabakat.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { DIRECTION_OPTIONS, directionOf, directionText, findingText } from './texts.ts';

type Row = EfaturaSecimi['faturalar'][number];

/**
 * Limits the listed file errors; the heading still gives the full number. With 250 errors it says
 * 250 and lists the first 100.
 */
const LISTED_ERRORS = 100;

/**
 * Being a duplicate takes precedence: findings of such an invoice are not shown. Otherwise any
 * finding asks for verification, and an invoice with neither is new.
 */
function StateBadge({ row: { mukerrerNedeni, bulgular, paraBirimi } }: { row: Row }) {
  if (mukerrerNedeni) return <StatusBadge label="Mükerrer" description={mukerrerNedeni} />;
  const findings = bulgular.map((finding) => findingText(finding, paraBirimi)).join(' ');
  return findings ? (
    <StatusBadge tone="warning" label="Doğrulanmalı" description={findings} />
  ) : (
    <StatusBadge tone="success" label="Yeni" />
  );
}

const invoiceCell = ({ faturaNo, tarih, karsiUnvan, karsiVkn }: Row) => (
  <>
    {faturaNo}
    <div className="line-clamp-2 text-muted text-xs">
      {formatDate(tarih)} · {karsiUnvan ?? karsiVkn}
    </div>
  </>
);

/**
 * Builds a sentence and leaves out counts of zero. Two files with five invoices, three new, two
 * duplicate and none to verify, give "2 dosyada 5 fatura okundu: 3 yeni, 2 mükerrer." When all
 * three counts are zero the colon goes too.
 */
function countsText({
  dosyaSayisi,
  faturaSayisi,
  yeni,
  mukerrer,
  dogrulanmali,
}: EfaturaSecimi['ozet']): string {
  // The object keys are the words shown to the user, and their order here is the order in the
  // sentence.
  const counts = Object.entries({ yeni, mükerrer: mukerrer, doğrulanmalı: dogrulanmali })
    .filter(([, count]) => count)
    .map(([what, count]) => `${formatInteger(count)} ${what}`);
  return `${formatInteger(dosyaSayisi)} dosyada ${formatInteger(faturaSayisi)} fatura okundu${counts.length ? `: ${counts.join(', ')}` : ''}.`;
}

/** Shows the invoices that were read, asks for the directions that their tax numbers don't tell, and saves them. */
export function OnizlemeCekmecesi({
  companyId,
  secim,
  onClose,
}: {
  companyId: string;
  secim: EfaturaSecimi;
  onClose(): void;
}) {
  const { token, ozet, faturalar, gizlenen, hatalar, sirketKimlikNo } = secim;
  // Only choices made by hand are kept here. Clearing a select stores undefined under the key
  // instead of removing it, which is why the list below filters.
  const [decisions, setDecisions] = useState<Readonly<Record<number, InvoiceDirection | undefined>>>({});
  // Undefined means that the user will choose one by one. It is sent beside the individual choices
  // and does not change the selects in the table.
  const [varsayilanYon, setVarsayilanYon] = useState<InvoiceDirection>();
  const [note, setNote] = useState('');
  const close = useOwnClose(onClose);
  // The answer may report invoices left out for want of a direction; these get a message of their
  // own, because the save as a whole succeeded. A failed save keeps the drawer and the decisions.
  const save = useApiMutation('efaturaXml.kaydet', {
    onSuccess({ kaydedilen, dogrulanmali, yonsuz }) {
      const review = dogrulanmali ? `; ${formatInteger(dogrulanmali)} tanesi doğrulanmalı` : '';
      notifySuccess(`${formatInteger(kaydedilen)} fatura kaydedildi${review}.`);
      if (yonsuz) notifyInfo(`${formatInteger(yonsuz)} fatura, yönü seçilmediği için kaydedilmedi.`);
      close();
    },
    onError: notifyError,
  });
  // Object keys are strings, so anahtar is turned back into a number for the request. Entries that
  // were cleared are dropped: {4: 'satis', 7: undefined} yields one decision, for 4.
  const yonKararlari = Object.entries(decisions).flatMap(([anahtar, yon]) =>
    yon ? { anahtar: Number(anahtar), yon } : [],
  );

  // Offers a select only where a decision is both missing and useful. A known direction is shown
  // as text, and a duplicate without one gets the empty placeholder.
  const directionCell = ({ anahtar, yon, iade, durum, faturaNo }: Row) => {
    if (yon || durum === 'mukerrer') return yon ? directionText({ yon, iade }) : EMPTY_VALUE;
    return (
      <OptionSelect
        id={`fatura-yonu-${anahtar}`}
        label={`${faturaNo} yönü`}
        size="sm"
        emptyLabel="Seçin"
        value={decisions[anahtar] ?? ''}
        options={DIRECTION_OPTIONS}
        onChange={(chosen) => setDecisions({ ...decisions, [anahtar]: directionOf(chosen) })}
      />
    );
  };
  // Rebuilt on each render because the direction cell reads the current decisions; a module
  // constant could not see them.
  const columns: DataColumn<Row>[] = [
    {
      id: 'fatura',
      header: 'Fatura',
      // Gives the column a plain value, as the cell itself draws several elements.
      accessorFn: ({ faturaNo }) => faturaNo,
      cell: invoiceCell,
      meta: { wrap: true },
    },
    { id: 'durum', header: 'Durum', cell: (row) => <StateBadge row={row} /> },
    { id: 'yon', header: 'Yön', cell: directionCell },
    columnsOf<Row>(({ paraBirimi }) => paraBirimi).money('Ödenecek', ({ odenecekMinor }) => odenecekMinor),
  ];
  // Explains the undecided directions: either the company's tax number did not settle the side, or
  // the company card has no number to compare.
  const whyUndecided = sirketKimlikNo
    ? `şirketin vergi numarası (${sirketKimlikNo}) bu faturalarda geçmiyor ya da iki tarafta da geçiyor; bu şirkete ait olduklarından emin olun`
    : 'şirket kartında vergi numarası yok';

  // Submit requires at least one new invoice, and the same count marks the drawer as dirty, so a
  // selection of duplicates alone can be neither saved nor treated as unsaved work. A note of
  // blanks only is sent as null. Invoices beyond the listed ones are announced in the footer,
  // since they are saved without appearing in the table.
  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title="XML faturalarını kaydet"
      description={countsText(ozet)}
      width={640}
      dirty={ozet.yeni > 0}
      submitLabel="Faturaları kaydet"
      submitting={save.isPending}
      submitDisabledReason={ozet.yeni ? null : 'Kaydedilecek yeni fatura yok.'}
      footerExtra={
        gizlenen > 0 && `Listede görünmeyen ${formatInteger(gizlenen)} faturanın yeni olanları da kaydedilir.`
      }
      onSubmit={() =>
        save.mutate({ companyId, token, yonKararlari, varsayilanYon, note: note.trim() || null })
      }
    >
      {ozet.yonBelirsiz > 0 && (
        <NoteList
          tone="warning"
          notes={[
            `${formatInteger(ozet.yonBelirsiz)} faturanın yönü belirlenemedi: ${whyUndecided}. Yönü seçilmeyenler kaydedilmez.`,
          ]}
        />
      )}
      {hatalar.length > 0 && (
        <Ayrinti baslik={`${formatInteger(hatalar.length)} dosya okunamadı`} acik>
          <NoteList
            tone="warning"
            notes={hatalar.slice(0, LISTED_ERRORS).map(({ dosya, ileti }) => `${dosya}: ${ileti}`)}
          />
        </Ayrinti>
      )}
      <div className="grid grid-cols-2 gap-3">
        {ozet.yonBelirsiz > 0 && (
          <SelectField
            label="Yönü belirsiz faturalar"
            emptyLabel="Tek tek seçeceğim"
            value={varsayilanYon ?? ''}
            options={DIRECTION_OPTIONS}
            onChange={(chosen) => setVarsayilanYon(directionOf(chosen))}
          />
        )}
        <TextField label="Not" maxLength={MUTABAKAT_NOT_UZUNLUGU} value={note} onChange={setNote} />
      </div>
      {faturalar.length > 0 && (
        <DataTable
          caption="Okunan faturalar"
          className="min-w-0"
          exportable={false}
          data={faturalar}
          columns={columns}
          getRowId={({ anahtar }) => String(anahtar)}
        />
      )}
    </FormDrawer>
  );
}
