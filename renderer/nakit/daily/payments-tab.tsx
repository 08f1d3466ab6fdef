/*
 * Lists recorded payments page by page and lets a valid one be reversed with a reason. The outer
 * component reads company and bank from the scope and the address; the inner one holds the page
 * position, the request and the reversal dialog. A reversed payment stays in the list with a
 * neutral badge that names who reversed it, when and why, and it offers no further action.
 */
import { type ReactNode, useState } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { Pager } from '#kit/table/pager.tsx';
import { idOf, namedRecord, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { PAYMENT_PAGE_SIZE, type Payment } from '#shared/contracts/nakit/payments.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { PAYMENT_STATUS_LABELS } from '#shared/nakit/records/statuses.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { badgeColumn, dateColumn, Money, minorColumn, textColumn } from '../common/columns.tsx';
import { useCashFilters } from '../common/filters.tsx';

/**
 * Prefers the installment's label, then the product's, then a plain word, so the text never ends
 * in a missing name.
 */
const labelOf = (payment: Payment) =>
  `${payment.bankName} · ${payment.installmentLabel ?? payment.productLabel ?? 'ödeme'}`;

/**
 * A payment carries a plain minor amount, so a figure with sources is built here to make it lead
 * to its records.
 */
function PaidAmount({ payment }: { payment: Payment }) {
  const { id, installmentId, productId, paidDate, currency } = payment;
  const [label, amount] = [labelOf(payment), fromMinor(payment.amountMinor)];
  // The first source is the payment itself with its amount and date; the second is the
  // installment, or the product when the payment belongs to no installment.
  const sources = [
    src('odeme', id, `Ödeme kaydı · ${label}`, { table: 'payments', amount, date: paidDate }),
    installmentId
      ? src('taksit', installmentId, label, { table: 'installments' })
      : src('kayit', productId, label, { table: 'products' }),
  ];
  return <Money value={{ value: amount, status: 'kesin', sources }} currency={currency} />;
}

/**
 * Sorting and export of the amount come from the shared column. The badge's description is filled
 * only for payments that are no longer valid.
 */
const COLUMNS: readonly DataColumn<Payment>[] = [
  dateColumn('tarih', 'Ödeme tarihi', ({ paidDate }) => paidDate),
  textColumn(
    'kalem',
    'Ürün ve taksit',
    ({ productLabel, installmentLabel }) => [productLabel, installmentLabel].filter(Boolean).join(' · '),
    { wrap: true },
  ),
  {
    ...minorColumn<Payment>('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
    // Only the cell is replaced, to show the amount with its sources.
    cell: (payment) => <PaidAmount payment={payment} />,
  },
  textColumn('aciklama', 'Açıklama', ({ description }) => description),
  textColumn('kaydeden', 'Kaydeden', ({ paidByName }) => paidByName),
  badgeColumn('Durum', ({ status, reversedByName, reversedAt, reverseReason }) =>
    status === 'gecerli'
      ? { label: PAYMENT_STATUS_LABELS[status], tone: 'success' }
      : {
          label: PAYMENT_STATUS_LABELS[status],
          tone: 'neutral',
          description: `${reversedByName ?? 'Kullanıcı'} · ${formatDateTime(reversedAt)} · Gerekçe: ${reverseReason ?? EMPTY_VALUE}`,
        },
  ),
];

/**
 * The key joins company and bank, so changing either mounts the pages anew and the offset returns
 * to 0. Without it, an offset of a long list could point past the end of a shorter one.
 */
export function PaymentsTab() {
  const { companyId } = useNakitScope();
  const filters = useCashFilters();
  return (
    <PaymentPages
      key={`${companyId}:${filters.bankId}`}
      companyId={companyId}
      bankId={filters.bankId}
      toolbar={filters.bar(filters.bankFilter)}
    />
  );
}

function PaymentPages({
  companyId,
  bankId,
  toolbar,
}: {
  companyId?: string;
  bankId?: string;
  toolbar: ReactNode;
}) {
  // Kept in the component, not in the address. The pager also shows when the offset is above 0
  // though the total fits on one page: if the list shrinks while a later page is open, the user
  // can still get back.
  const [offset, setOffset] = useState(0);
  const page = useApiQuery('payments.list', { companyId, bankId, offset }, { keepsLast: true });
  const { reasonFor } = usePermission();
  const reverse = useApiMutation('payments.reverse');
  // Asks for a reason before anything is sent; the text names the payment and the amount that
  // becomes debt again.
  const reversal = useReasonAction<Payment>({
    title: () => 'Ödemeyi geri al',
    description: (payment) =>
      `${labelOf(payment)} için kaydedilen ${formatMoneyMinor(payment.amountMinor, payment.currency)} yeniden borç olur. Ödeme kaydı silinmez.`,
    confirmLabel: 'Geri al',
    destructive: true,
    success: 'Ödeme geri alındı.',
    // The promise is returned, so the dialog can wait for the outcome of the request.
    run: (payment, reason) => reverse.mutateAsync({ ...namedRecord(payment), reason }),
  });
  return (
    <div className="grid gap-3">
      <CashTable
        {...tabloDurumu(page)}
        data={page.data?.items}
        columns={COLUMNS}
        getRowId={idOf}
        storageKey="nakit.gerceklesen"
        caption="Gerçekleşen ödemeler"
        toolbar={toolbar}
        rowActions={({ status }) =>
          status === 'gecerli'
            ? [
                rowAction('Ödemeyi geri al', reversal.ask, reasonFor('delete', 'nakit'), {
                  destructive: true,
                }),
              ]
            : []
        }
        emptyState={
          <EmptyState
            compact
            title="Kaydedilmiş ödeme yok"
            description="Bir ödemeyi Banka ödemeleri sekmesinde “Ödendi” ile kaydedin."
          />
        }
      />
      {page.data && (page.data.total > PAYMENT_PAGE_SIZE || offset > 0) && (
        <Pager
          offset={offset}
          shown={page.data.items.length}
          total={page.data.total}
          pageSize={PAYMENT_PAGE_SIZE}
          onOffset={setOffset}
        />
      )}
      {reversal.dialog}
    </div>
  );
}
