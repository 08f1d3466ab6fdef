/*
 * Shows service contracts, the fees charged under them and the payments received as three lists on
 * one page. They form a chain: a contract needs a client, a fee needs a contract and a payment
 * needs a fee, and each add button gives the first missing link as its reason for being disabled.
 * One query supplies all three lists, with payments nested inside their fees. Row actions pass the
 * id of their own record to the form of the next link, while the add buttons open that form
 * without one.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { SozlesmeAlacakView } from '#shared/contracts/takvim/ofis-views.ts';
import { OFIS_FEE_CYCLE_LABELS } from '#shared/takvim/ofis/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { contractForm, feeForm, paymentForm } from './forms.ts';
import { OfisPage, useOfis } from './frame.tsx';
import { noClientReason, OfisSection } from './section.tsx';

type FeeRow = SozlesmeAlacakView['fees'][number];

/**
 * The record itself is nested under contract, and the row adds what surrounds it. The end date is
 * read from the row's endedOn, not from the contract.
 */
const ofContract = columnsOf<SozlesmeAlacakView['contracts'][number]>();
const CONTRACT_COLUMNS = [
  ofContract.text('Mükellef', (row) => row.companyName),
  ofContract.text('Sözleşme', ({ contract }) => contract.title),
  ofContract.date('Başlangıç', ({ contract }) => contract.startsOn),
  ofContract.date('Bitiş', (row) => row.endedOn),
  ofContract.money('Ücret', ({ contract }) => contract.feeMinor),
  ofContract.text('Ücret dönemi', ({ contract }) => OFIS_FEE_CYCLE_LABELS[contract.cycle]),
];

/**
 * Amounts are handed to the money columns in minor units. Overpaid amounts and days overdue turn
 * zero into null, so 0 is passed as no value while 1500 stays 1500; Açık has no such step and
 * keeps its zero. A contract with an end date has that date added to its title, so that a fee of a
 * finished contract can be recognised.
 */
const ofFee = columnsOf<FeeRow>();
const FEE_COLUMNS = [
  ofFee.text('Mükellef', (row) => row.companyName),
  ofFee.text('Tahakkuk', ({ fee }) => fee.label),
  ofFee.date('Vade', ({ fee }) => fee.dueOn, { late: (row) => row.overdue }),
  ofFee.money('Tutar', ({ fee }) => fee.amountMinor),
  ofFee.money('Tahsil edilen', (row) => row.paidMinor),
  ofFee.money('Açık', (row) => row.openMinor),
  ofFee.money('Fazla tahsilat', (row) => row.overpaidMinor || null, { givesWay: true }),
  ofFee.count('Gecikme (gün)', (row) => row.daysOverdue || null, { givesWay: true }),
  ofFee.text('Sözleşme', ({ contractTitle, contractEndedOn }) =>
    contractEndedOn ? `${contractTitle} (bitişi ${formatDate(contractEndedOn)})` : contractTitle,
  ),
  ofFee.text('Fatura no', ({ fee }) => fee.invoiceRef),
];

/**
 * A payment doesn't carry the client or the fee's label in its columns, so each one is paired with
 * the fee it belongs to. A fee with three payments gives three rows that share the same fee
 * object.
 */
const ofPayment = columnsOf<{ payment: FeeRow['payments'][number]; of: FeeRow }>();
const PAYMENT_COLUMNS = [
  ofPayment.text('Mükellef', ({ of }) => of.companyName),
  ofPayment.text('Tahakkuk', ({ of }) => of.fee.label),
  ofPayment.date('Tarih', ({ payment }) => payment.paidOn),
  ofPayment.money('Tutar', ({ payment }) => payment.amountMinor),
  ofPayment.text('Ödeme şekli', ({ payment }) => payment.methodRef),
];

/**
 * Each list tells through recordOf which nested object is the record: contract, fee or payment.
 * The same object goes to formAction and statusAction, so the three places have to agree.
 */
export function SozlesmeAlacakPage() {
  const ofis = useOfis();
  const query = useApiQuery('ofis.sozlesmeAlacak', ofis.input);
  const view = query.data;
  return (
    <OfisPage
      ofis={ofis}
      query={query}
      kimlik="sozlesme-alacak"
      title="Sözleşme ve Alacaklar"
      description="Hizmet sözleşmeleri, ücret tahakkukları ve tahsilatları."
    >
      <OfisSection
        title="Sözleşmeler"
        toolbar={<ArchiveSwitch />}
        storageKey="uyum.ofis-sozlesmeler"
        query={query}
        data={view?.contracts}
        columns={CONTRACT_COLUMNS}
        recordOf={({ contract }) => contract}
        add={{
          label: 'Sözleşme ekle',
          disabledReason: noClientReason(view),
          // The view is checked because contractForm needs loaded data; before that a click does
          // nothing.
          run: () => view && ofis.open(contractForm(view)),
        }}
        empty="Mükellefle yaptığınız hizmet sözleşmesini ekleyin."
        rowActions={({ contract }) =>
          view
            ? [
                ofis.formAction('Düzenle', contract, () => contractForm(view, contract)),
                ofis.formAction('Ücret tahakkuku ekle', contract, () => feeForm(view, null, contract.id)),
                ofis.statusAction(contract, 'sozlesme', contract.title),
              ]
            : []
        }
      />
      <OfisSection
        title="Ücret tahakkukları"
        storageKey="uyum.ofis-ucretler"
        query={query}
        data={view?.fees}
        columns={FEE_COLUMNS}
        recordOf={({ fee }) => fee}
        toolbar={
          view && (
            <p className="flex items-center gap-2 text-sm">
              Tahakkuk eden <Figure value={view.billed} /> · Tahsil edilen <Figure value={view.collected} />
            </p>
          )
        }
        add={{
          label: 'Ücret tahakkuku ekle',
          disabledReason: !view?.contracts.length && (noClientReason(view) ?? 'Önce bir sözleşme ekleyin.'),
          // The reason above is worked out in steps. With a contract present it is false; with no
          // contract and no client it is the client's reason; with clients but no contract,
          // noClientReason gives null and the ?? moves on to the request for a contract.
          run: () => view && ofis.open(feeForm(view)),
        }}
        empty="Sözleşmenin dönem ücretlerini tahakkuk ettirin."
        rowActions={({ fee }) =>
          view
            ? [
                ofis.formAction('Tahsilat gir', fee, () => paymentForm(view, null, fee.id)),
                ofis.formAction('Düzenle', fee, () => feeForm(view, fee)),
                ofis.statusAction(fee, 'ucret', fee.label),
              ]
            : []
        }
      />
      <OfisSection
        title="Tahsilatlar"
        storageKey="uyum.ofis-tahsilatlar"
        query={query}
        data={view?.fees.flatMap((of) => of.payments.map((payment) => ({ payment, of })))}
        columns={PAYMENT_COLUMNS}
        recordOf={({ payment }) => payment}
        add={{
          label: 'Tahsilat ekle',
          disabledReason: !view?.fees.length && (noClientReason(view) ?? 'Önce bir ücret tahakkuku ekleyin.'),
          // The same order as for fees, one link further: a missing client is named before a
          // missing fee. The form opens without a fee id here, whereas the Tahsilat gir action
          // passes the id of its row's fee.
          run: () => view && ofis.open(paymentForm(view)),
        }}
        empty="Tahsil ettiğiniz ücretleri girin."
        rowActions={({ payment, of }) =>
          view
            ? [
                ofis.formAction('Düzenle', payment, () => paymentForm(view, payment)),
                ofis.statusAction(payment, 'tahsilat', `${of.fee.label} tahsilatı`),
              ]
            : []
        }
      />
    </OfisPage>
  );
}
