/*
 * Holds the two drawers through which a payment request is decided and then paid. Each passes its
 * frame props on to ActionDrawer and supplies a `run` that awaits the server call and returns the
 * success text, so that text is reached only after the call has succeeded. The request itself is
 * not edited; it only names the record and fills the description.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { DateInputField, TextAreaField } from '#kit/form/bound-fields.tsx';
import { FieldErrors } from '#kit/record/field-errors.ts';
import { namedRecord } from '#kit/table/row-actions.ts';
import {
  type Approval,
  REJECTION_REASON_MESSAGE,
  SHORTEST_REJECTION_REASON,
} from '#shared/contracts/nakit/approvals.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { ActionDrawer } from '../common/action-drawer.tsx';
import type { DrawerFrame } from '../common/text-form.tsx';

export interface Decision {
  request: Approval;
  decision: 'onayla' | 'reddet';
}

const amountOf = ({ amountMinor, currency }: Approval) => formatMoneyMinor(amountMinor, currency);

/**
 * Serves both approval and rejection; `rejects` switches the wording, whether a reason is required
 * and the check made before sending.
 */
export function DecisionDrawer({ request, decision, ...frame }: DrawerFrame & Decision) {
  const decide = useApiMutation('paymentApprovals.decide');
  const rejects = decision === 'reddet';
  return (
    <ActionDrawer<{ reason: string }>
      {...frame}
      title={rejects ? 'Talebi reddet' : 'Talebi onayla'}
      description={`${request.sourceLabel} için ${amountOf(request)} tutarlı talep.`}
      submitLabel={rejects ? 'Reddet' : 'Onayla'}
      initial={{ reason: '' }}
      fields={['reason']}
      closesOn="failure"
      run={async (values) => {
        // Trimmed first, so spaces do not help a rejection reach the shortest allowed length. A
        // reason that is too short throws an error keyed to the field, and no request is sent. An
        // approval may leave it blank, in which case null is sent instead of an empty string.
        const reason = values.reason.trim();
        if (rejects && reason.length < SHORTEST_REJECTION_REASON)
          throw new FieldErrors({ reason: REJECTION_REASON_MESSAGE });
        await decide.mutateAsync({ ...namedRecord(request), decision, reason: reason || null });
        return rejects ? 'Talep reddedildi.' : 'Talep onaylandı. Ödeme gerçekleştirilebilir.';
      }}
    >
      {(form) => (
        <TextAreaField
          form={form}
          name="reason"
          label={rejects ? 'Gerekçe' : 'Not (isteğe bağlı)'}
          required={rejects}
          hint="Karar ve gerekçe denetim izine yazılır."
        />
      )}
    </ActionDrawer>
  );
}

/**
 * Records the payment of an approved request. Only the date is asked for, starting at today; the
 * amount appears in the description and is not sent from here.
 */
export function RealizeDrawer({ request, ...frame }: DrawerFrame & { request: Approval }) {
  const realize = useApiMutation('paymentApprovals.realize');
  return (
    <ActionDrawer<{ paidDate: string }>
      {...frame}
      title="Ödemeyi gerçekleştir"
      description={`${request.sourceLabel} · onaylanan tutar ${amountOf(request)}. Gerçekleştirme ödeme kaydı üretir ve kalan borcu azaltır.`}
      submitLabel="Ödemeyi kaydet"
      initial={{ paidDate: todayLocal() }}
      fields={['paidDate']}
      closesOn="failure"
      run={async ({ paidDate }) => {
        await realize.mutateAsync({ ...namedRecord(request), paidDate });
        return 'Ödeme gerçekleşti ve ödeme kaydı oluşturuldu. Borç güncellendi.';
      }}
    >
      {(form) => (
        <DateInputField
          form={form}
          name="paidDate"
          label="Ödeme tarihi"
          required
          hint="İleri tarihli ödeme kaydedilmez."
        />
      )}
    </ActionDrawer>
  );
}
