/*
 * Collects draft lines and sends them as one request. The drafts live in useKeptEntries; send
 * converts them all and stops at the first faulty line, so nothing is sent until every line is
 * valid. If the main process asks for confirmation because of repeated entries, the refused rows
 * wait in their own state until the dialog sends them again with acceptDuplicates or is closed.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { asksForConfirmation } from '#shared/errors/confirmation.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

import { DraftFields } from './draft-fields.tsx';
import { convert, type DraftRow, newRow } from './draft-row.ts';

/** Today, or the nearest day of the period. */
function firstDate({ startDate, endDate }: FiscalPeriod): string {
  // The days are compared as text, which works because ISO dates sort by time. On 2026-02-10 a
  // period that ended on 2025-12-31 gives 2025-12-31.
  const today = localDateIso(new Date());
  if (today < startDate) return startDate;
  return today > endDate ? endDate : today;
}

interface Props {
  period: FiscalPeriod;
  defaultKind: BookEntryKind;
  freelance: boolean;
}

/** Several entries typed below each other and sent at once. */
export function QuickEntry({ period, defaultKind, freelance }: Props) {
  // The key is one above the highest in use, so keys 1 and 3 give 4 and no two lines share one,
  // even after a removal. The date is taken from the line above; if that was emptied, the period's
  // default is used.
  const freshRow = (above: readonly DraftRow[] = []) =>
    newRow(
      Math.max(0, ...above.map(({ key }) => key)) + 1,
      above.at(-1)?.entryDate || firstDate(period),
      defaultKind,
    );
  // Period and kind are part of the storage key, so drafts for one period don't turn up in
  // another.
  const [rows, setRows] = useKeptEntries(
    `analiz.hizli-kayit.${period.id}.${defaultKind}`,
    () => [freshRow()],
    { toSave: 'hızlı defter kayıtları' },
  );
  // Holds the converted entries of the refused request, so the confirmation sends exactly what was
  // asked about and not the current drafts.
  const [repeated, setRepeated] = useState<{ rows: BookEntryInput[]; message: string } | null>(null);
  const add = useApiMutation('defter.kayitEkle', {
    // The drafts are replaced only on success; after an error the typed lines remain.
    onSuccess({ created }) {
      notifySuccess(`${created.length} defter kaydı eklendi.`);
      setRows([freshRow()]);
    },
    onError(error, input) {
      if (asksForConfirmation(error)) setRepeated({ rows: input.rows, message: error.message });
      else notifyError(error);
    },
  });
  const place = { companyId: period.companyId, periodId: period.id };
  const send = () => {
    const converted = convert(rows);
    if ('message' in converted) notifyError(new ZvError('DOGRULAMA', converted.message));
    else add.mutate({ ...place, rows: converted.rows });
  };
  // Lines are changed and removed by key, because their index shifts when one above them goes. The
  // last remaining line gets no onRemove, so the form never becomes empty.
  return (
    <Card title="Hızlı kayıt" description="Her satır deftere bir kayıt ekler; hepsi birlikte kaydedilir.">
      {rows.map((row, index) => (
        <DraftFields
          key={row.key}
          row={row}
          number={index + 1}
          freelance={freelance}
          onChange={(changed) => setRows(rows.map((one) => (one.key === row.key ? changed : one)))}
          onRemove={rows.length > 1 ? () => setRows(rows.filter(({ key }) => key !== row.key)) : undefined}
        />
      ))}
      <div className="flex flex-wrap justify-between gap-2">
        <Button variant="outline" onClick={() => setRows([...rows, freshRow(rows)])}>
          Satır ekle
        </Button>
        <ActionButton permission="create" module="analiz" disabled={add.isPending} onClick={send}>
          Kayıtları ekle
        </ActionButton>
      </div>
      <ConfirmDialog
        open={repeated !== null}
        onOpenChange={() => setRepeated(null)}
        title="Aynı kayıt defterde olabilir"
        description={repeated?.message}
        confirmLabel="Yine de ekle"
        onConfirm={() => repeated && add.mutate({ ...place, rows: repeated.rows, acceptDuplicates: true })}
      />
    </Card>
  );
}
