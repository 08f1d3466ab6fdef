/*
 * Shows the lifecycle events of a certificate in a table and adds new ones through a form. Events
 * aren't edited here: a row offers only the actions of `useCancelling`. The marks made in the
 * E-TUYS panel are events too and appear among the others, with the title of their item.
 */
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { type YasamOlayi, yasamEventStatus } from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { LIFECYCLE_EVENT_LABELS, OFFICIAL_EVENT_KINDS } from '#shared/tesvik/yatirim/yasam/event-kinds.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { eventForm } from '../forms.ts';
import { CANCELLABLE_LABELS, useCancelling } from '../use-cancelling.ts';
import { MemberTable } from './member-table.tsx';

/**
 * For kinds that need no official decision the number is shown as it is, and may be empty. For the
 * others an unconfirmed event says that the approval is missing, even if a number was entered; a
 * confirmed one shows the number and, if known, its date in brackets.
 */
function approvalOf({ kind, officialRef, officialDate, officialConfirmed }: YasamOlayi): string | null {
  if (!OFFICIAL_EVENT_KINDS.includes(kind)) return officialRef;
  if (!officialConfirmed) return 'Resmî onay kaydı yok';
  return `${officialRef}${officialDate ? ` (${formatDateTR(officialDate)})` : ''}`;
}

const of = columnsOf<YasamOlayi>();

export function EventsPanel({ view }: { view: YasamDongusu }) {
  // The E-TUYS items are needed as well, because an event stores only the code of its item.
  const { certificate, events, etuys } = view;
  const form = useContractForm();
  const status = useCancelling<YasamOlayi>(yasamEventStatus, 'Olay');
  // Joins the parts that are there: an event with a buyer and a description gives both with a dot
  // between them, and one with none of the three gives an empty text. A code that matches no item
  // is left out.
  const detailOf = ({ itemCode, counterparty, detail }: YasamOlayi) =>
    [etuys.items.find(({ code }) => code === itemCode)?.title, counterparty, detail]
      .filter(Boolean)
      .join(' · ');
  // Unlike in the employment panel, adding isn't disabled for a cancelled certificate, since some
  // events may still follow; `eventForm` offers just those.
  return (
    <>
      <MemberTable
        title={`${certificate.certificateNo} yaşam döngüsü olayları`}
        storageKey="tesvik.yasam-olaylar"
        companyId={certificate.companyId}
        data={events}
        columns={[
          of.date('Tarih', ({ eventDate }) => eventDate),
          of.text('Olay', ({ kind }) => LIFECYCLE_EVENT_LABELS[kind]),
          of.text('Resmî onay / başvuru no', approvalOf),
          of.money('Tutar', ({ amountMinor }) => amountMinor, { givesWay: true }),
          of.text('Açıklama', detailOf, { wrap: true, givesWay: true }),
          of.status(CANCELLABLE_LABELS, (row) => row.status, 'Kayıt'),
        ]}
        empty="Başvuruyu, verilen belgeyi ve Bakanlığın sonraki kararlarını ekleyin; aşamalar bunlardan izlenir."
        add={{ label: 'Olay ekle', run: () => form.open(eventForm(certificate)) }}
        rowActions={status.actionsOf}
      />
      {form.drawer}
      {status.dialog}
    </>
  );
}
