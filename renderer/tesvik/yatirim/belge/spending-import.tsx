/*
 * Reads spendings from an invoice file into one certificate without entering the same invoice
 * twice. Rows first lose the invoices that the list of machines already turned into spendings,
 * then those that match a recorded spending; the rest are sent one by one. Two refs outlive a
 * failed attempt, so a retry compares with the same starting point and goes on after the last row
 * that was written.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyInfo } from '#kit/messages/toasts.ts';
import type { ParsedImportRow } from '#shared/belge/imports/import-spec.ts';
import type { TesvikBelgesi, TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import type { YasamMakinesi } from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import { formatInteger } from '#shared/text/display.ts';
import { valueKey } from '#shared/text/folding.ts';
import { call } from '../../../app/api/call.ts';
import { gecersizKilinacaklar, markStale } from '../../../app/api/invalidation.ts';
import { StandartIceAktarma } from '../../../veri/ice-aktarma/standart-ice-aktarma.tsx';
import { allSpendings } from './all-spendings.ts';
import { withoutKnown } from './known-spendings.ts';
import { spendingListOf, spendingOf } from './spending-list.ts';

/** A machine's invoice that was added to the spendings from the list of machines. */
const isSpentOn = (
  machines: readonly YasamMakinesi[],
  { fatura, tutar }: ParsedImportRow['typed'],
): boolean =>
  machines.some(
    ({ spendingId, invoiceNo, amountMinor, amountTryMinor }) =>
      spendingId !== null &&
      invoiceNo !== null &&
      valueKey(invoiceNo) === valueKey(fatura) &&
      [amountMinor, amountTryMinor].includes(Number(tutar)),
  );

interface Props {
  certificate: TesvikBelgesi;
  /** The numbers of the company's other certificates. */
  others: readonly string[];
  onClose(): void;
}

export function SpendingImport({ certificate, others, onClose }: Props) {
  const cache = useQueryClient();
  /** After a row that failed the import goes on where it ended. */
  const written = useRef(new Set<string>());
  /** What stood there before the first row. */
  const before = useRef<TesvikHarcamasi[]>(null);
  const apply = async (rows: readonly ParsedImportRow[], known: readonly ParsedImportRow[]) => {
    const { id: certificateId, companyId } = certificate;
    const { machines } = await call('tesvikYasam.detail', { companyId, certificateId });
    // The amount may equal the machine's own or its lira amount, so an invoice in foreign currency
    // is found either way.
    const unlisted = rows.filter(({ typed }) => !isSpentOn(machines, typed));
    if (unlisted.length < rows.length)
      notifyInfo(
        `Makine listesinden harcamalara eklenmiş ${formatInteger(rows.length - unlisted.length)} fatura yeniden alınmadı.`,
      );
    // Loaded once and kept for retries. A fresh load would also hold the rows that the failed
    // attempt wrote, and they would be reported as invoices recorded earlier.
    before.current ??= await allSpendings({ companyId, certificateId });
    // Spendings made from a machine that has an invoice number. Their invoices were dropped above,
    // so leaving them in would let one stand for a different invoice of the same day and amount.
    const invoiced = new Set(
      machines.flatMap(({ invoiceNo, spendingId }) => (invoiceNo && spendingId) || []),
    );
    const fresh = withoutKnown(
      unlisted,
      before.current.filter(({ id }) => !invoiced.has(id)),
      known,
    );
    if (fresh.length < unlisted.length)
      notifyInfo(
        `Harcamalarda aynı gün ve tutarla zaten yazılı ${formatInteger(unlisted.length - fresh.length)} fatura yeniden alınmadı. Ayrı harcamalarsa elle ekleyin.`,
      );
    // A row that fails ends the loop and the error goes on to the caller, but the rows before it
    // are already stored. The cached queries are therefore marked stale in either case.
    try {
      for (const { identity, typed } of fresh) {
        if (written.current.has(identity)) continue;
        await call('tesvik.spendingAdd', spendingOf(certificate, typed));
        // Noted only after the call has succeeded, so the failed row itself is tried again.
        written.current.add(identity);
      }
    } finally {
      await markStale(cache, gecersizKilinacaklar('tesvik.spendingAdd'));
    }
  };
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title="Harcamaları dosyadan aktar"
      description="Satırlar vergi indirimine, KDV’si ödenmemişse KDV istisnasına da esas harcama olur. Daha önce aktarılmış satırlar yeniden alınmaz."
    >
      <StandartIceAktarma
        spec={spendingListOf(certificate, others)}
        companyId={certificate.companyId}
        companyLabel={`${certificate.companyName} · Belge ${certificate.certificateNo}`}
        part={certificate.id}
        periodKey={null}
        periodLabel="Dönemden bağımsız"
        onApply={apply}
        onDone={onClose}
      />
    </WideDialog>
  );
}
