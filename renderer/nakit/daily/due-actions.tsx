/*
 * Supplies the row actions for due payments together with the drawers they open. Paying and
 * preparing a request each open a drawer for the chosen item, check the form, and only then send
 * the change; carrying over to the next day is sent straight from the menu. The caller must render
 * the returned drawers as well as pass on the actions, or the first two would open nothing
 * visible. Permission reasons are worked out here and handed to the actions.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { type FieldErrorMap, requiredMoney } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { DateInputField, MoneyInputField, TextInputField } from '#kit/form/bound-fields.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { handleActionError } from '#kit/record/action-error.ts';
import { throwIfErrors } from '#kit/record/field-errors.ts';
import { useOpened } from '#kit/record/opened.ts';
import { usePermission } from '#kit/session/permission.ts';
import { rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { DueItem } from '#shared/contracts/nakit/daily-views.ts';
import { itemLabel } from '#shared/nakit/texts.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { ActionDrawer } from '../common/action-drawer.tsx';
import { type DrawerFrame, moneyText } from '../common/text-form.tsx';

/**
 * The three ids by which the requests for paying, preparing and carrying over name the item; keep
 * them in one place so the requests agree.
 */
const targetOf = ({ companyId, productId, installmentId }: DueItem) => ({
  companyId,
  productId,
  installmentId,
});

/**
 * Null means that the remaining amount is unknown and shows the waiting text; a remaining amount
 * of 0 is formatted as money.
 */
function ItemSummary({ item }: { item: DueItem }) {
  return (
    <div className="rounded-md border bg-sunken p-3 text-sm">
      <div className="font-medium">
        {item.bankName} · {itemLabel(item)}
      </div>
      <div className="text-muted">
        Kalan:{' '}
        {item.remainingMinor === null
          ? BILGI_BEKLENIYOR
          : formatMoneyMinor(item.remainingMinor, item.currency)}
      </div>
    </div>
  );
}

/**
 * Records a full or partial payment. The amount starts as what remains, or empty if that is
 * unknown, and the date as today.
 */
function PayDrawer({ item, ...frame }: DrawerFrame & { item: DueItem }) {
  const pay = useApiMutation('payments.pay');
  return (
    <ActionDrawer<{ amountMinor: string; paidDate: string; description: string }>
      {...frame}
      title="Ödendi"
      description="Ödeme kaydı kalan borcu azaltır. Tam tutarı veya bir bölümünü (kısmi ödeme) girebilirsiniz; kalan tutar listede kalır."
      submitLabel="Ödemeyi kaydet"
      initial={{ amountMinor: moneyText(item.remainingMinor), paidDate: todayLocal(), description: '' }}
      fields={['amountMinor', 'paidDate', 'description']}
      closesOn="conflict"
      run={async (values) => {
        // The date's error is noted without stopping, so that a bad amount can be reported along
        // with it.
        const errors: FieldErrorMap = values.paidDate ? {} : { paidDate: 'Ödeme tarihini seçin.' };
        // Reads the typed amount into minor units and notes a missing or unfit one in the same
        // error map.
        const amountMinor = requiredMoney(
          errors,
          'amountMinor',
          values.amountMinor,
          'Ödeme tutarını yazın.',
          { signed: true, positive: true },
        );
        // Must come before the request: with an error in the map nothing is sent, and past this
        // line the amount can be used as read.
        throwIfErrors(errors);
        // The order of the spreads matters: the form's amount is a text, and the parsed number
        // written last replaces it. The source version tells the server which state of the item
        // the user was looking at.
        const { remainingMinor } = await pay.mutateAsync({
          ...values,
          ...targetOf(item),
          sourceVersion: item.sourceVersion,
          amountMinor,
        });
        // Worded from the server's answer, not from the item on screen: of 1000 minor units owed,
        // a payment of 400 that leaves 600 names that rest, and an answer of 0 reports the debt as
        // closed.
        return remainingMinor > 0
          ? `Ödeme kaydedildi. Kalan tutar ${formatMoneyMinor(remainingMinor, item.currency)}.`
          : 'Ödeme kaydedildi. Bu kalemin borcu kapandı.';
      }}
    >
      {(form) => (
        <>
          <ItemSummary item={item} />
          <MoneyInputField
            form={form}
            name="amountMinor"
            label="Ödenen tutar"
            currency={item.currency}
            required
            hint="Kalan tutardan fazla girilemez."
          />
          <DateInputField
            form={form}
            name="paidDate"
            label="Ödeme tarihi"
            required
            hint="İleri tarihli ödeme kaydedilmez."
          />
          <TextInputField form={form} name="description" label="Açıklama" />
        </>
      )}
    </ActionDrawer>
  );
}

/**
 * Works like the payment drawer but creates a request that others must approve, so the debt is not
 * reduced here. The planned date starts at the item's tracking date, or today if it has none.
 */
function PrepareDrawer({ item, ...frame }: DrawerFrame & { item: DueItem }) {
  const prepare = useApiMutation('paymentApprovals.prepare');
  return (
    <ActionDrawer<{ amountMinor: string; plannedDate: string; description: string }>
      {...frame}
      title="Ödeme talebi hazırla"
      description="Talep başka bir yetkili tarafından onaylanır, sonra ödeme gerçekleştirilir. Talebi hazırlayan onaylayamaz."
      submitLabel="Talebi hazırla"
      initial={{
        amountMinor: moneyText(item.remainingMinor),
        plannedDate: item.trackingDate ?? todayLocal(),
        description: '',
      }}
      fields={['amountMinor', 'plannedDate', 'description']}
      run={async (values) => {
        // Both fields are checked before anything is thrown, so the user sees the date's and the
        // amount's errors together.
        const errors: FieldErrorMap = values.plannedDate
          ? {}
          : { plannedDate: 'Planlanan ödeme tarihini seçin.' };
        const amountMinor = requiredMoney(
          errors,
          'amountMinor',
          values.amountMinor,
          'Talep tutarını yazın.',
          { signed: true, positive: true },
        );
        throwIfErrors(errors);
        // As with a payment, the parsed amount goes last to replace the form's text.
        await prepare.mutateAsync({ ...values, ...targetOf(item), amountMinor });
        return 'Ödeme talebi hazırlandı. Onay bekliyor; onaylanmadan borç azalmaz.';
      }}
    >
      {(form) => (
        <>
          <ItemSummary item={item} />
          <MoneyInputField
            form={form}
            name="amountMinor"
            label="Talep tutarı"
            currency={item.currency}
            required
          />
          <DateInputField form={form} name="plannedDate" label="Planlanan ödeme tarihi" required />
          <TextInputField form={form} name="description" label="Açıklama" />
        </>
      )}
    </ActionDrawer>
  );
}

export type DueActions = (item: DueItem) => RowAction<DueItem>[];

/** What can be done with a due payment, and the drawers in which it is done. */
export function useDueActions(): { rowActions: DueActions; drawers: ReactNode } {
  const { reasonFor } = usePermission();
  const openSource = useOpenSource();
  // Needed by the carry-over, which has no drawer of its own to deal with a failure: its error
  // handler may refresh every query from here.
  const cache = useQueryClient();
  // Two separate holders, one per drawer, each keeping the item it was opened for.
  const paying = useOpened<DueItem>();
  const preparing = useOpened<DueItem>();
  const carry = useApiMutation('payments.carryOver', {
    // The new day comes from the answer; this side doesn't compute it.
    onSuccess: ({ toDate }) => notifySuccess(`Takip günü ${formatDate(toDate)} oldu; vade değişmedi.`),
    onError: (error) => handleActionError(error, () => cache.invalidateQueries()),
  });
  // Null when the user may edit, otherwise the reason; paying and carrying over share it.
  const edit = reasonFor('edit', 'nakit');
  return {
    // Built per item because the carry-over depends on its tracking date. A missing permission is
    // named first; after that a tracking date later than today blocks it. On 2025-03-10 an item
    // tracked for 2025-03-12 has to wait, while one tracked for the 10th, an earlier day or no day
    // can be carried. Opening the product has no such condition.
    rowActions: ({ trackingDate }) => [
      rowAction('Ödendi', paying.show, edit),
      rowAction('Ödeme talebi hazırla', preparing.show, reasonFor('create', 'nakit')),
      rowAction(
        'Ertesi güne aktar',
        (item: DueItem) => carry.mutate({ ...targetOf(item), sourceVersion: item.sourceVersion }),
        edit ?? (trackingDate && trackingDate > todayLocal() ? 'Takip gününde aktarabilirsiniz.' : null),
      ),
      rowAction(
        'Ürünü aç',
        ({ productId }: DueItem) => openSource({ table: 'products', id: productId }),
        null,
        { separatorBefore: true },
      ),
    ],
    drawers: (
      <>
        {paying.draw((item, frame) => (
          <PayDrawer item={item} {...frame} />
        ))}
        {preparing.draw((item, frame) => (
          <PrepareDrawer item={item} {...frame} />
        ))}
      </>
    ),
  };
}
