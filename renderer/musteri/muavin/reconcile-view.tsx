/*
 * Compares two uploaded ledger batches of one company by document number and shows where they
 * differ. The two selects and the code field feed a single report query, which stays off until
 * both batches are chosen. Its answer supplies the summary cards, the table lines and the notes,
 * while the currency comes from the book batch. Until both choices are made, an empty state with
 * the caller's firstStep takes the table's place.
 */
import { type ReactNode, useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useSettled } from '#kit/fields/use-settled.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { ReconcileLine } from '#shared/contracts/musteri/ledger-reports.ts';
import { RECONCILE_STATUS_LABELS, type ReconcileStatus } from '#shared/musteri/muavin/reconcile.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { joinFacts, NoteLines } from '../common/actions.tsx';
import { batchOptions, Controls } from './ledger-choice.tsx';

/**
 * Passed to useSettled together with the typed code, so the report query reads the settled value
 * while the text field shows each keystroke at once.
 */
const TYPING_PAUSE_MS = 400;

/**
 * Colour of each reconcile status in the table's status column. A difference in amount gets the
 * strongest tone, and a document found on one side alone gets a warning.
 */
const TONES = {
  eslesti: 'success',
  tutar_farki: 'danger',
  yalniz_defter: 'warning',
  yalniz_karsi: 'warning',
} as const;

export function ReconcileView({ companyId, firstStep }: { companyId: string; firstStep: ReactNode }) {
  const batches = useApiQuery('musteri.ledgerBatchList', { companyId });
  const [bookBatchId, setBook] = useState('');
  const [otherBatchId, setOther] = useState('');
  const [typedCode, setCode] = useState('');
  // An empty string stands for an unselected batch on either side. This flag gates the query and
  // also picks between the table and the empty state, so the two stay in step.
  const chosen = Boolean(bookBatchId && otherBatchId);
  const result = useApiQuery(
    'musteri.reconcileReport',
    { companyId, bookBatchId, otherBatchId, counterpartyCode: useSettled(typedCode, TYPING_PAUSE_MS) },
    { enabled: chosen },
  );
  // The empty object lets both names be read before the first answer arrives. They are undefined
  // then, and the cards and the notes are left out.
  const { report, bookBatch } = result.data ?? {};
  // Cards, money columns and the export scope share this one currency. TRY merely fills the gap
  // while no book batch is known.
  const currency = bookBatch?.currency ?? 'TRY';
  // The columns are built during render because their currency getter closes over the value above.
  // It ignores the line, so a whole report is shown in one currency.
  const column = columnsOf<ReconcileLine>(() => currency);
  // Pairs an amount with its document count for one status. The callers below put the three kinds
  // of mismatch first and the matched documents last.
  const card = (status: ReconcileStatus, amount: FigureDto, documents: FigureDto) => (
    <KpiCard
      title={RECONCILE_STATUS_LABELS[status]}
      value={amount}
      currency={currency}
      subtitle={`${formatInteger(documents.value)} belge`}
    />
  );
  // Both selects offer the same uploads, so the shared props live here and only the label, value
  // and setter differ.
  const batchField = {
    className: 'w-64 grid-cols-1',
    emptyLabel: 'Yükleme seçin',
    options: batchOptions(batches.data),
  };

  return (
    <div className="grid min-w-0 gap-4">
      <Controls>
        <SelectField {...batchField} label="Defter" value={bookBatchId} onChange={setBook} />
        <SelectField {...batchField} label="Karşı liste" value={otherBatchId} onChange={setOther} />
        <TextField
          className="w-40"
          label="Cari kodu"
          placeholder="Bütün cariler"
          value={typedCode}
          onChange={setCode}
        />
      </Controls>
      <QueryErrorNotice error={batches.error} what="Yüklemeler" onRetry={batches.refetch} />
      {report && (
        <KpiGrid ofList>
          {card('tutar_farki', report.differenceAmount, report.amountDifference)}
          {card('yalniz_defter', report.onlyBookAmount, report.onlyBook)}
          {card('yalniz_karsi', report.onlyOtherAmount, report.onlyOther)}
          {card('eslesti', report.matchedAmount, report.matched)}
        </KpiGrid>
      )}
      {chosen ? (
        <DataTable
          {...tabloDurumu(result)}
          data={report?.lines}
          getRowId={({ documentNo, counterparty }) => `${documentNo} ${counterparty}`}
          caption="Defter – fatura mutabakatı"
          storageKey="musteri.defter-mutabakati"
          exportScope={joinFacts(bookBatch?.fileName, currency)}
          exportCompanyIds={[companyId]}
          columns={[
            column.text('Belge no', ({ documentNo }) => documentNo),
            column.status(RECONCILE_STATUS_LABELS, ({ status }) => status, 'Durum', TONES),
            column.money('Defter', ({ bookMinor }) => bookMinor),
            column.money('Karşı liste', ({ otherMinor }) => otherMinor),
            column.money('Fark', ({ differenceMinor }) => differenceMinor),
            column.text('Cari', ({ counterparty }) => counterparty),
            column.date('Defter tarihi', ({ bookDate }) => bookDate, { givesWay: true }),
            column.date('Liste tarihi', ({ otherDate }) => otherDate, { givesWay: true }),
          ]}
          emptyState={<EmptyState compact title="İki tarafta da belge numarası olan hareket yok" />}
        />
      ) : (
        <EmptyState
          title="Karşılaştırılacak iki yüklemeyi seçin"
          description="Defteriniz, karşı tarafın ekstresi ya da bir fatura listesiyle belge numaralarına göre karşılaştırılır."
          action={firstStep}
        />
      )}
      {report && (
        <NoteLines
          notes={[
            report.hiddenLineCount
              ? `${formatInteger(report.hiddenLineCount)} belge listeye sığmadı; toplamlara dahildir. Cari koduyla daraltın.`
              : null,
            ...report.notes,
          ]}
        />
      )}
    </div>
  );
}
