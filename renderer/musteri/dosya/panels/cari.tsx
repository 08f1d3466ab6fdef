/*
 * Ties ledger account codes to a customer and shows the aging of that customer's balances below
 * them. LinkedCodes lists the codes, links a typed one and archives old ones. CariPanel reads the
 * same list with the same arguments, but only to decide which direction AgingView starts with.
 */
import { LinkIcon } from 'lucide-react';
import { useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { RowActionsMenu } from '#kit/table/row-actions-menu.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import type { LedgerLink } from '#shared/contracts/musteri/ledgers.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useArchive } from '../../common/actions.tsx';
import { AgingView } from '../../muavin/aging-view.tsx';

/**
 * Falls back to a general sentence when errorMessage yields an empty text, so a failed link does
 * not leave the field without an explanation.
 */
export const linkFailure = (error: unknown): string => errorMessage(error) || 'Bağlantı kurulamadı.';

/** On which days a code is the customer's that another firm has had, too. */
function LinkDays({ link: { validFrom, closedFrom } }: { link: LedgerLink }) {
  // closedFrom is the first day the code no longer counts, hence the step back by one: a link
  // closed from 1 April reads as lasting until 31 March. With a start and no end the text closes
  // with "beri"; with neither date nothing is drawn.
  const days = [
    validFrom && `${formatDateTR(validFrom)} tarihinden`,
    closedFrom && `${formatDateTR(addDays(closedFrom, -1))} tarihine kadar`,
  ].filter(Boolean);
  return (
    days.length > 0 && (
      <span className="ml-1 text-muted">
        ({days.join(' ')}
        {closedFrom ? '' : ' beri'})
      </span>
    )
  );
}

/**
 * A successful save empties the field for the next code; a failed one leaves the typed code in
 * place and puts the reason under it.
 */
function LinkedCodes({ customer }: { customer: CustomerDetail }) {
  const links = useApiQuery('musteri.ledgerLinkList', { customerId: customer.id });
  const [code, setCode] = useState('');
  const [refusal, setRefusal] = useState<string | null>(null);
  const archive = useArchive('musteri.ledgerLinkStatus', 'Bağlantı');
  const save = useApiMutation('musteri.ledgerLinkSave', {
    onSuccess() {
      notifySuccess('Cari kodu müşteriye bağlandı.');
      setCode('');
    },
    onError: (error) => setRefusal(linkFailure(error)),
  });
  function link(): void {
    const counterpartyCode = code.trim();
    // Clears the previous refusal before a new attempt, or sets one at once when only blanks were
    // typed. In that case no request is sent.
    setRefusal(counterpartyCode ? null : 'Cari kodunu yazın.');
    if (counterpartyCode) save.mutate({ customerId: customer.id, counterpartyCode });
  }

  return (
    <div className="flex flex-wrap items-start gap-3">
      <TextField
        className="w-64"
        label="Cari kodu"
        placeholder="120.01.001"
        value={code}
        onChange={setCode}
        error={refusal}
      />
      <ActionButton
        className="mt-6"
        variant="outline"
        permission="create"
        module="musteri"
        disabled={save.isPending}
        onClick={link}
      >
        <LinkIcon />
        Bağla
      </ActionButton>
      <ul aria-label="Bağlı cari kodları" className="mt-6 flex flex-wrap gap-2">
        {links.data?.map((row) => (
          <li
            key={row.id}
            className="flex items-center gap-1 rounded-md border bg-surface pl-3 text-sm tabular-nums"
          >
            {row.counterpartyCode}
            <LinkDays link={row} />
            <RowActionsMenu row={row} actions={[archive.action(row)]} />
          </li>
        ))}
      </ul>
      <QueryErrorNotice error={links.error} what="Cari bağlantıları" onRetry={links.refetch} />
      {archive.dialog}
    </div>
  );
}

export function CariPanel({ customer }: { customer: CustomerDetail }) {
  const { data: links = [] } = useApiQuery('musteri.ledgerLinkList', { customerId: customer.id });
  // The length check matters because every() is true for an empty list, which would make a
  // customer without links a supplier. Codes 320.01 and 320.02 give true; 320.01 beside 120.01
  // gives false. The linked code is tested when accountCode is missing.
  const isSupplier =
    links.length > 0 &&
    links.every(({ accountCode, counterpartyCode }) => /^3/.test(accountCode ?? counterpartyCode));
  // While the links are loading the list is empty and this is 'alacak'. It is also the key of
  // AgingView, so a change to 'borc' mounts a fresh view rather than leaving the old one with its
  // earlier direction.
  const direction = isSupplier ? 'borc' : 'alacak';
  return (
    <div className="grid min-w-0 gap-4">
      <LinkedCodes customer={customer} />
      <AgingView
        key={direction}
        companyId={customer.companyId}
        customerId={customer.id}
        firstDirection={direction}
      />
    </div>
  );
}
