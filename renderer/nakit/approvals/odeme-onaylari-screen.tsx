/*
 * Lists payment requests and offers the actions that each one's status, the user's permissions and
 * the state of its source record allow. The page chooses the status filter and loads the list; a
 * hook supplies the row actions and the dialogs they open. A menu choice puts the request into one
 * of the opened states, and the matching dialog then makes the server call. The page must
 * therefore render the returned dialogs as well as pass on the row actions.
 */
import type { ReactNode } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { idOf, namedRecord, rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Approval } from '#shared/contracts/nakit/approvals.ts';
import {
  APPROVAL_STATUS_LABELS,
  APPROVAL_STATUSES,
  type ApprovalStatus,
  isOpenApproval,
} from '#shared/nakit/records/statuses.ts';
import { ODEME_TALEPLERI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { approvalFlags, approvalStatusText } from '#shared/nakit/texts.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { Dash, dateColumn, minorColumn, textColumn } from '../common/columns.tsx';
import { selectFilter, useCashFilters } from '../common/filters.tsx';
import { type Decision, DecisionDrawer, RealizeDrawer } from './drawers.tsx';

/**
 * Keyed by the status type, so a status added there without a tone fails type checking here.
 */
const TONES: Readonly<Record<ApprovalStatus, Tone>> = {
  hazirlandi: 'accent',
  onaylandi: 'info',
  reddedildi: 'danger',
  gerceklesti: 'success',
  iptal: 'neutral',
};

/**
 * Builds a column for who did something and when. `read` returns both as a pair, so name and time
 * come from the same step of the request.
 */
const personColumn = (
  id: string,
  header: string,
  read: (request: Approval) => [name: string | null, at: string | null],
): DataColumn<Approval> => ({
  id,
  header,
  // Only the name is the column's value; the time is shown in the cell but takes no part in it.
  accessorFn: (request) => read(request)[0],
  cell: (request) => {
    // Without a name the cell shows a dash, even if a time is present. This is the normal look of
    // a request nobody has decided yet.
    const [name, at] = read(request);
    return name ? (
      <>
        {name}
        <div className="text-muted text-xs">{formatDateTime(at)}</div>
      </>
    ) : (
      <Dash />
    );
  },
  meta: { givesWay: true },
});

const COLUMNS: readonly DataColumn<Approval>[] = [
  dateColumn('tarih', 'Planlanan', ({ plannedDate }) => plannedDate),
  textColumn('kalem', 'Ürün ve taksit', ({ sourceLabel }) => sourceLabel, { wrap: true }),
  minorColumn('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
  {
    id: 'durum',
    header: 'Durum',
    accessorFn: approvalStatusText,
    // The flag text doubles as the React key, so the flags of one request have to differ from each
    // other.
    cell: (request) => (
      <div className="grid justify-items-start gap-1">
        <StatusBadge label={APPROVAL_STATUS_LABELS[request.status]} tone={TONES[request.status]} />
        {approvalFlags(request).map((flag) => (
          <StatusBadge key={flag} label={flag} tone="warning" />
        ))}
      </div>
    ),
  },
  personColumn('hazirlayan', 'Hazırlayan', (request) => [request.preparedByName, request.preparedAt]),
  personColumn('karar', 'Karar veren', (request) => [request.approvedByName, request.approvedAt]),
  textColumn('gerekce', 'Gerekçe', ({ decisionReason }) => decisionReason),
  textColumn('aciklama', 'Açıklama', ({ description }) => description),
];

/**
 * Keeps the dialog state once for the whole page instead of once per row. Each opened state
 * carries the request it was shown for, and Decision also carries which way the decision goes.
 */
function useApprovalActions(): { rowActions(request: Approval): RowAction<Approval>[]; dialogs: ReactNode } {
  const { user, reasonFor } = usePermission();
  const deciding = useOpened<Decision>();
  const realizing = useOpened<Approval>();
  const rechecking = useOpened<Approval>();
  // Fired with `mutate`, which nobody awaits, so the outcome has to be reported by these
  // callbacks. Cancelling differs: its promise is returned to useReasonAction, which holds the
  // success text.
  const recheck = useApiMutation('paymentApprovals.recheck', {
    onSuccess: () => notifySuccess('Talep yeniden kontrol edildi ve yeniden onaya alındı.'),
    onError: notifyError,
  });
  const cancel = useApiMutation('paymentApprovals.cancel');
  const cancelling = useReasonAction<Approval>({
    title: () => 'Talebi iptal et',
    description: ({ sourceLabel }) => `${sourceLabel} için hazırlanan talep kapanır; borç değişmez.`,
    confirmLabel: 'Talebi iptal et',
    destructive: true,
    success: 'Talep iptal edildi.',
    run: (request, reason) => cancel.mutateAsync({ ...namedRecord(request), reason }),
  });

  // Works out the menu for one request. The third argument of rowAction is the reason an action is
  // blocked, with null meaning it is available, so the values below are either a message or null.
  function rowActions(request: Approval): RowAction<Approval>[] {
    // A request that is no longer open offers no actions at all.
    if (!isOpenApproval(request)) return [];
    // Blocks approving and paying when the source record has changed, since the request may no
    // longer match it. Rejecting stays possible.
    const changed = request.sourceChanged ? 'Kayıt değişti: önce talebi yeniden kontrol edin.' : null;
    // Whoever prepared the request may neither approve nor reject it.
    const fourEyes =
      request.preparedBy === user?.id
        ? 'Talebi hazırlayan kişi onaylayamaz veya reddedemez (dört göz ilkesi).'
        : null;
    // `??` keeps the first reason that is not null. A preparer who also lacks the permission sees
    // the permission message; one who has it sees the four-eyes message.
    const approval = reasonFor('approvePayment', 'nakit') ?? fourEyes;
    const preparation = reasonFor('create', 'nakit');
    // A prepared request can be decided; any other open status leads to payment, which asks for
    // the 'edit' permission instead of 'approvePayment'.
    const next =
      request.status === 'hazirlandi'
        ? [
            rowAction('Onayla', () => deciding.show({ request, decision: 'onayla' }), approval ?? changed),
            rowAction('Reddet', () => deciding.show({ request, decision: 'reddet' }), approval, {
              destructive: true,
            }),
          ]
        : [rowAction('Ödemeyi gerçekleştir', realizing.show, reasonFor('edit', 'nakit') ?? changed)];
    // Rechecking is the mirror of the steps above: it is available only when the source has
    // changed, and otherwise explains that there is nothing to check. Both it and cancelling need
    // the permission to create requests.
    return [
      ...next,
      rowAction(
        'Yeniden kontrol et',
        rechecking.show,
        preparation ?? (changed ? null : 'Kaynak kayıt değişmedi; yeniden kontrol gerekmiyor.'),
        { separatorBefore: true },
      ),
      rowAction('Talebi iptal et', cancelling.ask, preparation, { destructive: true }),
    ];
  }
  const dialogs = (
    <>
      {deciding.draw((decision, frame) => (
        <DecisionDrawer {...decision} {...frame} />
      ))}
      {realizing.draw((request, frame) => (
        <RealizeDrawer request={request} {...frame} />
      ))}
      {rechecking.draw((request, frame) => (
        <ConfirmDialog
          {...frame}
          title="Talep yeniden kontrol edilsin mi?"
          description="Talep güncel kalan tutarla karşılaştırılır. Verilmiş onay düşer; talebin yeniden onaylanması gerekir."
          confirmLabel="Yeniden kontrol et"
          onConfirm={() => {
            // The dialog closes before the call starts, so it does not wait for the answer;
            // success or failure arrives as a toast.
            rechecking.hide();
            recheck.mutate(namedRecord(request));
          }}
        />
      ))}
      {cancelling.dialog}
    </>
  );
  return { rowActions, dialogs };
}

export function OdemeOnaylariPage() {
  const { companyId, reportParams } = useNakitScope();
  const { text, bar } = useCashFilters();
  // Filter text is accepted only if it is a known status. Anything else becomes undefined, so the
  // list is asked for without a status and the report gets null.
  const status = APPROVAL_STATUSES.find((known) => known === text('durum'));
  const requests = useApiQuery('paymentApprovals.list', { companyId, status });
  const { rowActions, dialogs } = useApprovalActions();
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Ödeme Onayları"
        description="Ödeme taleplerini bir kişi hazırlar, başka biri onaylar; borç ancak ödeme gerçekleşince azalır."
        actions={
          <RaporAlDugmesi
            code={ODEME_TALEPLERI_REPORT_CODE}
            params={{ ...reportParams, durum: status ?? null }}
          />
        }
      />
      <CashTable
        {...tabloDurumu(requests)}
        data={requests.data}
        columns={COLUMNS}
        getRowId={idOf}
        storageKey="nakit.odeme-onaylari"
        caption="Ödeme talepleri"
        toolbar={bar(selectFilter('durum', 'Durum', 'Tüm durumlar', labelOptions(APPROVAL_STATUS_LABELS)))}
        rowActions={rowActions}
        emptyState={
          <EmptyState
            title={status ? 'Bu durumda ödeme talebi yok' : 'Henüz ödeme talebi yok'}
            description="Talep, Günlük Finans ekranında ödenecek kalemin menüsünden hazırlanır."
            action={
              <Button onClick={() => openScreen('/nakit/gunluk-finans', { sekme: 'odenecekler' })}>
                Banka ödemelerini aç
              </Button>
            }
          />
        }
      />
      {dialogs}
    </div>
  );
}
