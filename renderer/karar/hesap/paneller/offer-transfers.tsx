/*
 * Moves offers both ways between the loan comparison form and the registered bank offers. Import
 * loads the company's active offers with the bank names, has them turned into form rows and hands
 * those to the form through onChange. Export reads the form's values back into validated offers,
 * asks for a bank for each one that has no sourceId, and sends them in one mutation. The sourceId
 * set on import is what ties the two together, since export skips the rows that carry it.
 */
import { Import, Send } from 'lucide-react';
import { useState } from 'react';
import { type FieldErrorMap, fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { usePermission } from '#kit/session/permission.ts';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { makeLabeler } from '#shared/banka/kredi/labeler.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import { calculatorOfferSchema } from '#shared/contracts/banka/offer-transfer.ts';
import { Notice, SelectField } from '../../form/fields.tsx';
import { krediKarsilastirma } from '../araclar/credit.ts';
import { scalarsOf } from '../form/config.ts';
import { requestOf } from '../form/request.ts';
import type { FormPanelProps } from './cheque-picker.tsx';
import { importedOffers, transferMessage } from './offer-rows.ts';

export const TEKLIF_KARSILASTIRMA_YOLU = BANK_ROUTES.offers;

export function OfferImport({ scope, onChange }: FormPanelProps) {
  const [busy, setBusy] = useState(false);
  const { reasonFor } = usePermission();
  async function load() {
    setBusy(true);
    try {
      // Archived banks are requested too, so that an active offer from a bank archived since then
      // can still be labelled.
      const [offers, banks] = await Promise.all([
        call('offers.list', { companyId: scope.companyId, status: 'aktif' }),
        call('banks.list', { includeArchived: true }),
      ]);
      // Returning here leaves the form untouched, and the finally block still releases the button.
      if (!offers.length)
        return notifyInfo(
          'Bu şirkette aktif teklif kaydı yok. Teklifleri Banka > Teklif Karşılaştırma ekranında girebilirsiniz.',
        );
      const { values, message } = importedOffers(offers, makeLabeler({ banks }).bank);
      onChange(values);
      notifySuccess(message);
    } catch (error) {
      notifyError(error);
    } finally {
      setBusy(false);
    }
  }
  return (
    <ActionButton
      size="sm"
      variant="outline"
      disabled={busy}
      disabledReason={scope.companyReason ?? reasonFor('read', 'banka')}
      onClick={load}
    >
      <Import /> Teklif Karşılaştırma’dan içe aktar
    </ActionButton>
  );
}

/**
 * Parsing is all or nothing: one offer that does not fit the schema fails the whole array.
 */
const offersSchema = calculatorOfferSchema.array();

export function OfferExport({ scope: { companyId, companyReason }, values }: FormPanelProps) {
  const [open, setOpen] = useState(false);
  // Bank choices and errors are both keyed by the offer's position in the full form list, not by
  // its position among the offers being sent.
  const [bankIds, setBankIds] = useState<Readonly<Record<number, string>>>({});
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [sent, setSent] = useState('');
  const banks = useApiQuery('banks.list', {}, { enabled: open });
  const transfer = useApiMutation('teklifAktarim.aktar');

  // The values pass through the same requestOf as a calculation. If the form is refused there is
  // no request, the parse fails on undefined and offers becomes an empty list, which disables the
  // button below.
  const offers =
    offersSchema.safeParse(requestOf(krediKarsilastirma, values).request?.input.offers).data ?? [];
  // entries() runs before the filter so each offer keeps its original row number. If row 0 is
  // already registered, the first fresh offer is still row 1.
  const fresh = [...offers.entries()].filter(([, { sourceId }]) => !sourceId);
  // The company is part of the fingerprint, so the same offers can be sent again after switching
  // to another company.
  const fingerprint = JSON.stringify([companyId, values]);
  // The first truthy reason wins. The check for no offers must precede the one for no fresh
  // offers, because an empty list satisfies both and would otherwise be reported as already
  // registered.
  const reason = [
    companyReason,
    !offers.length && 'Önce tekliflerin bütün alanlarını doldurun.',
    !fresh.length && 'Bütün teklifler zaten Teklif Karşılaştırma kaydından alındı.',
    sent === fingerprint && 'Bu teklifler aktarıldı.',
  ].find(Boolean);

  async function send() {
    const lacking = fresh.filter(([row]) => !bankIds[row]);
    // Also clears old messages, since an empty lacking list yields an empty map.
    setErrors(Object.fromEntries(lacking.map(([row]) => [row, 'Bu teklif için banka seçin.'])));
    if (!companyId || lacking.length) return;
    try {
      const items = fresh.map(([row, offer]) => ({ bankId: bankIds[row] ?? '', offer }));
      const answer = await transfer.mutateAsync({
        companyId,
        currency: scalarsOf(values).currency ?? 'TRY',
        items,
      });
      // The difference is the number of rows that carry a sourceId and were therefore left out.
      notifySuccess(transferMessage(answer, offers.length - fresh.length), {
        label: 'Teklif Karşılaştırma’yı aç',
        run: () => openScreen(TEKLIF_KARSILASTIRMA_YOLU),
      });
      // Recorded after success only. The button then stays disabled until the values or the
      // company change.
      setSent(fingerprint);
      setOpen(false);
    } catch (error) {
      // The server numbers issues by position in items, while errors are shown by form row. With
      // row 0 registered and rows 1 and 2 sent, a path starting "items.1." belongs to row 2. The
      // trailing dot keeps items.1 from matching items.10. If one row has several issues, the last
      // message is the one kept.
      const issues = Object.entries(fieldErrorsOf(error));
      setErrors(
        Object.fromEntries(
          fresh.flatMap(([row], item) =>
            issues.filter(([path]) => path.startsWith(`items.${item}.`)).map(([, message]) => [row, message]),
          ),
        ),
      );
      notifyError(error);
    }
  }

  function start() {
    // Choices are keyed by row number, so ones left from an earlier opening could land on a
    // different offer after the form was edited.
    setBankIds({});
    setErrors({});
    setOpen(true);
  }

  // Only active banks can be chosen, unlike in the import, where archived ones are needed for
  // their names.
  const choices = (banks.data ?? [])
    .filter(({ status }) => status === 'aktif')
    .map(({ id, name }) => ({ value: id, label: name }));
  return (
    <>
      <ActionButton
        size="sm"
        variant="outline"
        permission="create"
        module="banka"
        disabledReason={reason || null}
        onClick={start}
      >
        <Send /> Teklif Karşılaştırma’ya aktar
      </ActionButton>
      <FormDrawer
        open={open}
        onOpenChange={setOpen}
        title="Teklifleri aktar"
        description="Her teklif, seçtiğiniz bankanın teklifi olarak kaydedilir."
        submitLabel="Aktar"
        submitting={transfer.isPending}
        dirty={Object.keys(bankIds).length > 0}
        onSubmit={send}
      >
        {banks.error && <QueryErrorNotice error={banks.error} what="Bankalar" onRetry={banks.refetch} />}
        {[...offers.entries()].map(([row, { label, sourceId }]) => {
          // Rows count from 0 and labels from 1, so an unnamed offer in row 0 reads "1. teklif".
          const name = label ?? `${row + 1}. teklif`;
          return sourceId ? (
            <Notice key={row}>{name} zaten kayıtlı; yeniden gönderilmez.</Notice>
          ) : (
            <SelectField
              key={row}
              required
              label={`${name}: banka`}
              options={choices}
              value={bankIds[row] ?? ''}
              error={errors[row]}
              onChange={(id) => {
                // Picking a bank blanks that row's message at once and leaves the other rows'
                // errors in place.
                setBankIds({ ...bankIds, [row]: id });
                setErrors({ ...errors, [row]: '' });
              }}
            />
          );
        })}
      </FormDrawer>
    </>
  );
}
