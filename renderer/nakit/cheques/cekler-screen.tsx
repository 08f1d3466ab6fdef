/*
 * Lists received or written cheques, one component serving both pages and `direction` telling them
 * apart. The list query brings the rows, and the search narrows them in the browser; a second
 * query brings the portfolio totals, which neither the search nor the toggle touches.
 * `useChequeActions` turns each cheque into its menu and sends a change of status down one of two
 * roads: the usual end asks for a day, any other change asks for a reason. Its dialogs have to be
 * drawn by the list for either road to open.
 */
import { useMemo } from 'react';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DESTRUCTIVE, idOf, namedRecord, rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Cheque } from '#shared/contracts/nakit/cheques.ts';
import {
  CHEQUE_STATUS_LABELS,
  type ChequeDirection,
  type ChequeStatus,
  isOpenCheque,
  nextChequeStatuses,
} from '#shared/nakit/records/cheques.ts';
import { chequeTitle } from '#shared/nakit/records/sources.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { AddButton } from '../common/add-button.tsx';
import { badgeColumn, dateColumn, minorColumn, textColumn } from '../common/columns.tsx';
import { useCashFilters } from '../common/filters.tsx';
import { SettleDrawer } from '../common/settle-drawer.tsx';
import { CHEQUE_PARTIES, type ChequeDraft, ChequeForm } from './cheque-form.tsx';

/**
 * Statuses left out here fall back to 'neutral' in `badgeOf`.
 */
const TONES: Readonly<Partial<Record<ChequeStatus, Tone>>> = {
  portfoy: 'info',
  tahsil_edildi: 'success',
  odendi: 'success',
  karsiliksiz: 'danger',
};

/** A cheque's usual end, which needs no reason but a day. */
const USUAL_END: Readonly<Record<ChequeDirection, ChequeStatus>> = {
  alinan: 'tahsil_edildi',
  yazilan: 'odendi',
};

/**
 * Names the move to a status, not the status itself. The overrides come after the spread, so two
 * targets read as commands while the others keep their status label.
 */
const ACTION_LABELS: Readonly<Record<ChequeStatus, string>> = {
  ...CHEQUE_STATUS_LABELS,
  portfoy: 'Portföye döndür',
  arsiv: 'Arşive al',
};

/**
 * The two keys are read back in `ChequeList`: 'ara' filters the loaded rows, while 'tum' changes
 * the query.
 */
const FILTERS: FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Numara, banka ya da cari ara' },
  { kind: 'toggle', key: 'tum', label: 'Sonuçlananları da göster' },
];

/**
 * Only an open cheque counts its days; a closed one shows its status, however long ago it fell
 * due.
 */
function badgeOf(cheque: Cheque): { label: string; tone: Tone } {
  const { status, daysLeft } = cheque;
  if (!isOpenCheque(cheque)) return { label: CHEQUE_STATUS_LABELS[status], tone: TONES[status] ?? 'neutral' };
  // The sign is turned for the text: -3 reads '3 gün geçti'.
  if (daysLeft < 0) return { label: `${-daysLeft} gün geçti`, tone: 'danger' };
  // 0 is due today and warns; 5 reads '5 gün kaldı'.
  return daysLeft === 0
    ? { label: 'Bugün vadeli', tone: 'warning' }
    : { label: `${daysLeft} gün kaldı`, tone: 'info' };
}

/**
 * Depends on the direction only for the heading of the other party: from whom the cheque was
 * taken, or to whom it was given.
 */
const columnsOf = (direction: ChequeDirection): DataColumn<Cheque>[] => [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  textColumn('no', 'Çek no', ({ chequeNo }) => chequeNo),
  textColumn('cari', CHEQUE_PARTIES[direction], ({ counterparty }) => counterparty, { wrap: true }),
  textColumn('banka', 'Banka', ({ bankName }) => bankName),
  minorColumn('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
  badgeColumn('Durum', badgeOf),
  textColumn('not', 'Not', ({ note }) => note),
];

/**
 * Gives the row menu and the dialogs it opens. Correcting is left to the caller through `edit`, as
 * the form belongs to the list.
 */
function useChequeActions(edit: (cheque: Cheque) => void) {
  const { reasonFor } = usePermission();
  const setStatus = useApiMutation('cheques.setStatus');
  // Holds the cheque together with the status it is to move to, since one dialog serves every move
  // that asks for a reason.
  const change = useReasonAction<{ cheque: Cheque; status: ChequeStatus }>({
    title: ({ status }) => ACTION_LABELS[status],
    // Looks at the target status, not the cheque's present one: the sentence tells what will hold
    // after the change.
    description: ({ cheque, status }) =>
      `${chequeTitle(cheque)} ${isOpenCheque({ status }) ? 'yeniden nakit planına girer' : 'nakit planında yer almaz'}.`,
    confirmLabel: ({ status }) => (status === 'arsiv' ? ACTION_LABELS.arsiv : 'Kaydet'),
    destructive: ({ status }) => status === 'arsiv',
    success: 'Çekin durumu güncellendi.',
    // `settledOn` is null because this road never ends in the usual settlement; a day is given
    // only by the settling drawer.
    run: ({ cheque, status }, reason) =>
      setStatus.mutateAsync({ ...namedRecord(cheque), status, settledOn: null, reason }),
  });
  const settling = useOpened<Cheque>();
  // A received cheque moved to 'tahsil_edildi' opens the settling drawer, while the same cheque
  // moved to 'karsiliksiz' asks for a reason. The direction matters: each has its own usual end.
  function moveTo(cheque: Cheque, status: ChequeStatus): void {
    if (status === USUAL_END[cheque.direction]) settling.show(cheque);
    else change.ask({ cheque, status });
  }
  // One edit permission governs the whole menu, so its reason is worked out once for all rows.
  const reason = reasonFor('edit', 'nakit');
  // The moves come from `nextChequeStatuses`, so the rules on which status may follow which stay
  // there. Correcting is offered only while the cheque is open. Archiving is added unless the
  // cheque is archived already, and it needs the right to delete on top of the right to edit.
  function rowActions(cheque: Cheque): RowAction<Cheque>[] {
    const held = isOpenCheque(cheque);
    return [
      ...nextChequeStatuses(cheque).map((status) =>
        rowAction(ACTION_LABELS[status], () => moveTo(cheque, status), reason),
      ),
      ...(held ? [rowAction('Düzelt', edit, reason, { separatorBefore: true })] : []),
      ...(cheque.status === 'arsiv'
        ? []
        : [
            rowAction(
              ACTION_LABELS.arsiv,
              () => moveTo(cheque, 'arsiv'),
              reason ?? reasonFor('delete'),
              DESTRUCTIVE,
            ),
          ]),
    ];
  }
  const dialogs = (
    <>
      {change.dialog}
      {settling.draw((cheque, frame) => {
        // Worked out again from the direction, as `settling` keeps only the cheque. It is the same
        // status that made `moveTo` open this drawer.
        const status = USUAL_END[cheque.direction];
        return (
          <SettleDrawer
            {...frame}
            title={ACTION_LABELS[status]}
            record={chequeTitle(cheque)}
            settle={(settledOn) => setStatus.mutateAsync({ ...namedRecord(cheque), status, settledOn })}
          />
        );
      })}
    </>
  );
  return { rowActions, dialogs };
}

function ChequeList({
  direction,
  title,
  description,
}: {
  direction: ChequeDirection;
  title: string;
  description: string;
}) {
  const { companyId } = useNakitScope();
  const { text, isOn, bar } = useCashFilters();
  // With the toggle off only open cheques are asked for; turning it on changes the query's input,
  // so the rows are fetched and not merely unhidden.
  const list = useApiQuery('cheques.list', {
    companyId,
    direction,
    openOnly: !isOn('tum'),
  });
  // Asked for without a direction; the entry for this page is picked out below.
  const summary = useApiQuery('cheques.summary', { companyId });
  const form = useOpened<ChequeDraft>();
  // A stored cheque is also a valid draft, so `form.show` can serve as the edit action as it
  // stands.
  const { rowActions, dialogs } = useChequeActions(form.show);
  // Folded in the same way as the rows' text below; folding only one side would lose matches.
  const sought = normalizeForSearch(text('ara'));
  // The three texts are joined, so one search covers them all, and a null among them joins as an
  // empty text. An empty search is contained in every text and keeps all rows. While the list has
  // no data the result stays undefined, not an empty list.
  const shown = useMemo(
    () =>
      list.data?.filter(({ chequeNo, bankName, counterparty }) =>
        normalizeForSearch([chequeNo, bankName, counterparty].join(' ')).includes(sought),
      ),
    [list.data, sought],
  );
  // Empty until the summary arrives or when it has no entry for this direction; the cards are then
  // left out.
  const totals = summary.data?.find((entry) => entry.direction === direction)?.byCurrency ?? [];
  // The draft takes its direction from the page, so the form has no need to ask for it.
  const add = <AddButton label="Çek ekle" onAdd={(id) => form.show({ companyId: id, direction })} />;
  // The error notice is for the totals alone; the list's own state reaches the table through
  // `tabloDurumu`. An empty table invites adding a cheque only when nothing is sought, since a
  // search without a match doesn't mean an empty portfolio. The storage key holds the direction,
  // which keeps the two pages' table settings apart.
  return (
    <div className="grid gap-5">
      <PageHeader title={title} description={description} actions={add} />
      <QueryErrorNotice error={summary.error} what="Portföy toplamı" />
      {totals.length > 0 && (
        <KpiGrid ofList>
          {totals.map(({ currency, figure: total }) => (
            <KpiCard key={currency} title={`Portföyde · ${currency}`} value={total} currency={currency} />
          ))}
        </KpiGrid>
      )}
      <CashTable
        {...tabloDurumu(list)}
        data={shown}
        columns={columnsOf(direction)}
        getRowId={idOf}
        storageKey={`nakit.${direction}-cekler`}
        caption={title}
        toolbar={bar(...FILTERS)}
        rowActions={rowActions}
        emptyState={
          sought ? (
            <EmptyState compact title="Aramaya uyan çek yok" />
          ) : (
            <EmptyState
              title="Portföyde çek yok"
              description="Eklenen çek, vadesiyle nakit planına ve vade takvimine girer."
              action={add}
            />
          )
        }
      />
      {form.draw((draft, frame) => (
        <ChequeForm draft={draft} {...frame} />
      ))}
      {dialogs}
    </div>
  );
}

export function AlinanCeklerPage() {
  return (
    <ChequeList
      direction="alinan"
      title="Alınan Çekler"
      description="Müşterilerden alınan çekler. Tahsil edilene kadar bakiye değil, beklentidir."
    />
  );
}

export function YazilanCeklerPage() {
  return (
    <ChequeList
      direction="yazilan"
      title="Yazılan Çekler"
      description="Şirketin yazdığı çekler. Ödenene kadar vadesinde nakit çıkışı sayılır."
    />
  );
}
