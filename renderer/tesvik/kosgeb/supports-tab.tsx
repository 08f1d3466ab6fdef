/*
 * Shows the support lines of one file with their warnings, the totals per kind of support and the
 * transfer to the cash plan. The figures come from the view handed to the tab. Editing opens
 * supportLineForm through the shared actions, while copying a line to the general support records
 * is a separate mutation that needs no form.
 */
import { NoteList } from '#kit/form/note-list.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { KosDetay } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import { SUPPORT_KIND_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import { isOpenLine } from '#shared/tesvik/kosgeb/cash.ts';
import { KOS_SUPPORT_STATE_LABELS, type KosSupportState } from '#shared/tesvik/kosgeb/codes.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useCashTransfer } from '../dosya/cash-transfer.tsx';
import { formAction } from '../dosya/tab.ts';
import { supportLineForm } from './forms.ts';
import type { TabProps } from './tab.ts';

type Support = KosDetay['supports'][number];
type Total = KosDetay['totals'][number];

const STATE_TONES: Readonly<Record<KosSupportState, Tone>> = {
  beklenen: 'info',
  odendi: 'success',
  iade_edilecek: 'danger',
  iade_edildi: 'neutral',
  iptal: 'neutral',
};

const ofSupport = columnsOf<Support>();
/**
 * A function and not a constant, because lateness is measured against the date the view carries
 * and not against the clock of the device. A line that returns a payment is labelled as a return
 * in place of its own support kind.
 */
const columnsAt = (asOf: string) => [
  ofSupport.text('Destek unsuru', ({ line }) => line.element),
  ofSupport.text('Destek kolu', ({ line }) =>
    line.returnsLineId ? "KOSGEB'e iade" : SUPPORT_KIND_LABELS[line.supportKind],
  ),
  ofSupport.status(KOS_SUPPORT_STATE_LABELS, ({ line }) => line.state, 'Durum', STATE_TONES),
  ofSupport.money('Karar tutarı', ({ line }) => line.officialAmountMinor),
  ofSupport.money('Ödenen', ({ line }) => line.paidMinor),
  ofSupport.date('Beklenen tarih', ({ line }) => line.dueOn, {
    // The comparison is strict, so a line due on asOf itself is not late yet. A line that is no
    // longer open is never marked, however old its date.
    late: ({ line }) => isOpenLine(line) && line.dueOn !== null && line.dueOn < asOf,
  }),
  ofSupport.text('Nakit planı', ({ line }) => line.cashflowItemId && 'Bağlı', { givesWay: true }),
];

const ofTotal = columnsOf<Total>();
/**
 * There is one row per kind of support, which lets the table below use supportKind as its row id.
 */
const TOTAL_COLUMNS = [
  ofTotal.text('Destek kolu', ({ supportKind }) => SUPPORT_KIND_LABELS[supportKind]),
  ofTotal.figure('Karar tutarı', ({ official }) => official),
  ofTotal.figure('Ödenen', ({ paid }) => paid),
];

export function SupportsTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  const { file, cash, supports, totals, asOf } = view;
  const sync = useApiMutation('kos.destekKaydiEsitle');
  // The hook supplies the button above the table and the notes at the foot of the tab, so both
  // have to be rendered.
  const transfer = useCashTransfer('kos.nakitPlaninaAktar', { file, cash, frozen });
  // Sends only the ids of the line. The kind of benefit named in the message is read from the
  // answer, so it reflects what was recorded and not what the screen assumed.
  const copy = ({ companyId, id }: Support['line']) =>
    sync.mutate(
      { companyId, lineId: id },
      {
        onSuccess: ({ benefitKind }) =>
          notifySuccess(`Destek kaydı güncellendi (${BENEFIT_KIND_BY_CODE[benefitKind].label}).`),
        onError: notifyError,
      },
    );
  // Archived lines appear in the table only when includeArchived is set, and their warnings stay
  // hidden even then. A warning is prefixed with the line's element, since the note list stands
  // apart from the table.
  return (
    <div className="grid grid-cols-1 gap-4">
      <RecordSection
        module="tesvik"
        query={query}
        title="Destek satırları"
        storageKey="tesvik.kosgeb-destek-satirlari"
        data={supports.filter(({ line }) => includeArchived || line.status === 'aktif')}
        columns={columnsAt(asOf)}
        recordOf={({ line }) => line}
        actions={transfer.button}
        add={{
          label: 'Destek satırı ekle',
          disabledReason: frozen,
          // Called without a line, the builder gives an empty form; the row action below passes
          // the line to edit it.
          run: () => actions.open(supportLineForm(view)),
        }}
        empty="Kurulun kabul ettiği her destek unsurunu ayrı satır olarak ekleyin."
        rowActions={({ line }) => [
          formAction(tab, 'Düzenle', line, () => supportLineForm(view, line)),
          // A support that was withdrawn with its line has to leave the general records too.
          ...(line.returnsLineId
            ? []
            : [
                {
                  ...formAction<Support>(tab, '', { status: 'aktif' }, () => supportLineForm(view, line)),
                  label: line.supportId ? 'Destek kaydını güncelle' : 'Destek kaydı oluştur',
                  // Has to come after the spread: it replaces the handler that would open the
                  // form, so the entry keeps the other settings of formAction but copies the line.
                  // The fixed 'aktif' status passed there, in place of the line's own, keeps the
                  // entry usable on an archived line. Lines that return a payment do not get this
                  // entry at all.
                  onSelect: () => copy(line),
                },
              ]),
          actions.statusAction(line, 'destek-satiri', line.element),
        ]}
      />
      <NoteList
        tone="warning"
        notes={supports.flatMap(({ line, warning }) =>
          warning && line.status === 'aktif' ? `${line.element}: ${warning}` : [],
        )}
      />
      {totals.length > 0 && (
        <DataTable
          caption="Destek kollarının toplamları"
          storageKey="tesvik.kosgeb-toplamlar"
          data={totals}
          columns={TOTAL_COLUMNS}
          getRowId={({ supportKind }) => supportKind}
        />
      )}
      <NoteList notes={transfer.notes} />
    </div>
  );
}
