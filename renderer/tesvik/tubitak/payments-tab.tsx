/*
 * Shows a file's payments as a record section, then the advance still open and what could join the
 * cash plan. The rows come from view.payments, narrowed by shownOf, while the facts below come
 * from view.cash. Adding and editing both go through paymentForm: with the view alone it serves a
 * new payment, with a payment as well it serves that row. The cash transfer supplies its button to
 * the section and its notes to the bottom of the page.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { TkdOdeme } from '#shared/contracts/tesvik/tubitak/records.ts';
import { paymentKindLabel } from '#shared/tesvik/dosya/payments.ts';
import {
  isContracted,
  TKD_PAYMENT_DIRECTION_LABELS,
  TKD_PAYMENT_STATE_LABELS,
  type TkdPaymentState,
} from '#shared/tesvik/tubitak/codes.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useCashTransfer } from '../dosya/cash-transfer.tsx';
import { formAction, shownOf } from '../dosya/tab.ts';
import { paymentForm } from './forms.ts';
import type { TabProps } from './tab.ts';

/**
 * Keyed by TkdPaymentState, so a state added to that type won't compile until it has a tone here.
 */
const STATE_TONES: Readonly<Record<TkdPaymentState, Tone>> = {
  beklenen: 'info',
  gerceklesti: 'success',
  iptal: 'neutral',
};

const ofPayment = columnsOf<TkdOdeme>();
/**
 * Shown on the add button when the file isn't contracted. A frozen reason comes first, because
 * `??` reaches the contract check just when frozen is null or undefined.
 */
const NO_CONTRACT = 'Ödeme kaydı yalnız sözleşmeli dosyaya eklenir.';

export function PaymentsTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  const { file, cash, asOf } = view;
  // Built on each render because the late check reads asOf from the view.
  const columns = [
    ofPayment.text('Kayıt', ({ kind }) => paymentKindLabel(kind)),
    ofPayment.text('Açıklama', ({ label }) => label),
    ofPayment.text('Yön', ({ direction }) => TKD_PAYMENT_DIRECTION_LABELS[direction], { givesWay: true }),
    ofPayment.status(TKD_PAYMENT_STATE_LABELS, ({ state }) => state, 'Durum', STATE_TONES),
    ofPayment.date('Beklenen tarih', ({ dueOn }) => dueOn, {
      // Needs all three: the state is still 'beklenen', a due date exists, and it lies before
      // asOf. A payment due on the asOf day isn't late yet; a day later it is. Once paid or
      // cancelled it stops being late, however old the due date.
      late: ({ state, dueOn }) => state === 'beklenen' && dueOn !== null && dueOn < asOf,
    }),
    ofPayment.date('Ödeme tarihi', ({ paidOn }) => paidOn),
    ofPayment.money('Tutar', ({ amountMinor }) => amountMinor),
    ofPayment.text('Nakit planı', ({ cashflowItemId }) => cashflowItemId && 'Bağlı', { givesWay: true }),
  ];
  const transfer = useCashTransfer('tkd.nakitPlaninaAktar', { file, cash, frozen });
  return (
    <div className="grid grid-cols-1 gap-4">
      <RecordSection
        module="tesvik"
        query={query}
        title="Ödemeler"
        storageKey="tesvik.tubitak-odemeler"
        data={shownOf(view.payments, includeArchived)}
        columns={columns}
        recordOf={(payment) => payment}
        actions={transfer.button}
        add={{
          label: 'Ödeme ekle',
          disabledReason: frozen ?? (isContracted(file) ? null : NO_CONTRACT),
          run: () => actions.open(paymentForm(view)),
        }}
        empty="Avansı, dönem ödemelerini ve mahsupları beklenen tarihleriyle ekleyin."
        rowActions={(payment) => [
          formAction(tab, 'Düzenle', payment, () => paymentForm(view, payment)),
          actions.statusAction(payment, 'odeme', payment.label),
        ]}
      />
      <FactList
        items={{
          'Mahsup edilmemiş avans': cash.openAdvanceMinor !== null && formatMoneyMinor(cash.openAdvanceMinor),
          'Nakit planına eklenebilir': cash.entries
            .map(({ title, amountMinor }) => `${title}, ${formatMoneyMinor(amountMinor)}`)
            .join(' · '),
        }}
      />
      <NoteList notes={transfer.notes} />
    </div>
  );
}
