// Everything about one sale: its calculation step by step, its documents and what was paid.
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { DdDestek, DdIslem, DdOdeme } from '#shared/contracts/tesvik/doviz/file-state.ts';
import {
  DD_DAYANAK_TARIHLERI,
  DD_ISLEM_DURUMU_ADLARI,
  isOdenebilir,
} from '#shared/parametre/doviz/islem-turleri.ts';
import { DD_ODEME_TURU_ADLARI } from '#shared/tesvik/doviz/odemeler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useRecordActions } from '../actions.tsx';
import { paymentForm } from '../formlar/record-forms.ts';
import { decimalToText } from '../formlar/sale-draft.ts';
import { RECORD_STATUS_LABELS, useOpenFile } from '../screen.ts';
import { DocumentTable, saleTitle } from './documents.tsx';

/**
 * Mounted by the history tab just while a sale is opened, which is why open is fixed. The sheet's
 * one possible change is to close, so onClose can take the place of a handler that looks at the
 * new state; the parent then drops the sheet.
 */
export function SaleSheet({ sale, onClose }: { sale: DdIslem; onClose(): void }) {
  const { calculation, payment } = sale;
  // Tells the reader whether the figures can still move. A frozen calculation is kept as it was,
  // while the other kind follows the parameters of the day and may differ tomorrow.
  const frozen = sale.calculationFrozen ? 'dondurulmuş hesap' : 'bugünkü parametrelerle';
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      width={640}
      title={saleTitle(sale)}
      description={`${DD_ISLEM_DURUMU_ADLARI[sale.state]} · ${frozen}`}
    >
      <Warnings sale={sale} />
      <Steps calculation={calculation} />
      <Facts sale={sale} />
      <DocumentTable sales={[sale]} caption="Belgeler" single />
      <Payments sale={sale} />
      <p className="text-muted text-sm">{payment.note}</p>
    </SideSheet>
  );
}

/**
 * Gathers what is wrong with a sale from four places into one box.
 */
function Warnings({ sale: { calculation, outdated } }: { sale: DdIslem }) {
  const { conditionViolations, warnings, requiredChange } = calculation;
  // The set drops a sentence that comes from two sources and keeps its first place; the filter
  // then removes the null that an absent outdated or requiredChange leaves. With outdated null,
  // violations A, required change A and warnings B, the lines are A and B.
  const lines = [...new Set([outdated, ...conditionViolations, requiredChange, ...warnings])].filter(
    (line) => line !== null,
  );
  if (!lines.length) return null;
  return (
    <Notice tone="warning">
      <ul className="grid gap-1">{lines.map(eachText((line, key) => <li key={key}>{line}</li>))}</ul>
    </Notice>
  );
}

/**
 * Lays the calculation out in reading order, from the lira value through support, commission and
 * deductions to the net amount. The results come from the calculation and aren't summed again
 * here.
 */
function Steps({ calculation }: { calculation: DdDestek }) {
  const { request, rate, commissionRate, collection, theoretical } = calculation;
  // The optional third member is the number of decimals. The two rates ask for 4; the amounts
  // leave it out and get Figure's default. The last figure exists just when the calculation
  // carries a theoretical sale.
  const lines: [string, FigureDto | null, number?][] = [
    ['Satışın TL karşılığı', request.saleTl],
    ['Brüt destek oranı', rate, 4],
    ['Brüt destek', request.grossSupport],
    ['Komisyon oranı', commissionRate, 4],
    ['Komisyon', request.commission],
    ['Doğrulanmış kesintiler', request.verifiedDeductions],
    ['Net destek', request.netSupport],
    ['Anapara ile birlikte', collection.total],
    ['Limite sığan en büyük satışın net desteği', theoretical?.netSupport ?? null],
  ];
  // A null figure takes its whole row away, label included, so a step that doesn't apply leaves no
  // gap. The labels are the keys and must differ.
  return (
    <dl className="grid divide-y rounded-md border px-3 text-sm">
      {lines.map(
        ([label, figure, decimals]) =>
          figure && (
            <div key={label} className="flex items-baseline justify-between gap-4 py-1.5">
              <dt>{label}</dt>
              <dd className="font-medium">
                <Figure value={figure} decimals={decimals} />
              </dd>
            </div>
          ),
      )}
    </dl>
  );
}

function Facts({ sale }: { sale: DdIslem }) {
  // Not every kind of sale has a date on which it rests. For a kind without an entry this is
  // undefined and the spread below adds no row; for the others the entry's ad becomes the label,
  // even while the date is still missing.
  const basis = DD_DAYANAK_TARIHLERI[sale.kind];
  // The amounts taken from the limits are tested against null and not for truth, because 0 is a
  // real amount and has to be formatted. The rate names its unit and currency, as in (100 JPY).
  // Deductions without a document are listed by name and amount, and the label says that they
  // weren't subtracted.
  const facts = {
    ...(basis && { [basis.ad]: sale.basisDate && formatDate(sale.basisDate) }),
    'İşlem kuru':
      sale.rate &&
      `${decimalToText(sale.rate)} (${sale.rateUnit} ${sale.currency})${sale.rateSource ? ` · ${sale.rateSource}` : ''}`,
    'Aracı banka': sale.bankName,
    'Dekont / referans no': sale.reference,
    'Anapara lehtarı': sale.principalBeneficiary,
    'Destek lehtarı': sale.supportBeneficiary,
    'Gerçekleşme kaydı': sale.realizedAt && formatDate(sale.realizedAt),
    'Limitten düşülen satış': sale.usedSalesMinor !== null && formatMoneyMinor(sale.usedSalesMinor),
    'Limitten düşülen destek': sale.usedSupportMinor !== null && formatMoneyMinor(sale.usedSupportMinor),
    'Belgesiz kesintiler (düşülmedi)': sale.calculation.unverifiedDeductions
      .map(({ name, amountMinor }) => `${name}: ${formatMoneyMinor(amountMinor)}`)
      .join(', '),
    'Son durum gerekçesi': sale.stateReason,
    Not: sale.note,
  };
  return <FactList items={facts} />;
}

const column = columnsOf<DdOdeme>();
const COLUMNS = [
  column.date('Tarih', ({ paymentDate }) => paymentDate),
  column.text('Kayıt', ({ kind }) => DD_ODEME_TURU_ADLARI[kind]),
  column.money('Tutar', ({ amountMinor }) => amountMinor),
  column.text('Dekont', ({ reference }) => reference),
];

/**
 * Null means that a payment may be recorded. The history tab's row menu and the button in Payments
 * both ask here, so they refuse the same states with the same sentence.
 */
export const paymentReason = ({ state }: DdIslem): string | null =>
  isOdenebilir(state) ? null : 'Ödeme yalnız gerçekleşmiş işleme kaydedilir.';

/**
 * Calls useRecordActions for itself and renders its dialogs beside the table, apart from those of
 * the tab behind the sheet. A new payment needs both the right to write and a sale in a payable
 * state; correcting one that exists depends on editReason alone.
 */
function Payments({ sale }: { sale: DdIslem }) {
  const { screen } = useOpenFile();
  const records = useRecordActions();
  return (
    <>
      <DataTable
        caption="Destek ödemeleri"
        exportable={false}
        data={sale.payments}
        columns={
          screen.includeArchived
            ? [...COLUMNS, column.status(RECORD_STATUS_LABELS, ({ status }) => status, 'Kayıt durumu')]
            : COLUMNS
        }
        getRowId={({ id }) => id}
        toolbar={
          <ActionButton
            size="sm"
            variant="outline"
            permission="create"
            module="uyum"
            disabledReason={records.writeReason ?? paymentReason(sale)}
            onClick={() => records.openForm(paymentForm(screen.companyId, sale))}
          >
            Ödeme kaydet
          </ActionButton>
        }
        emptyState={<EmptyState compact title="Henüz ödeme kaydı yok" />}
        rowActions={(payment) => [
          {
            label: 'Düzelt',
            disabledReason: records.editReason(payment),
            // The third argument makes this a correction of that payment; the toolbar button
            // leaves it out and gets a new one.
            onSelect: () => records.openForm(paymentForm(screen.companyId, sale, payment)),
          },
          records.archiveAction('odeme', payment, 'Ödeme kaydı'),
        ]}
      />
      {records.dialogs}
    </>
  );
}
