/*
 * Shows one page of a draft trial balance and lets the user search, sort, add, correct and remove
 * its lines. Search text, offset and sort order make up the query, and its answer feeds the
 * checks, the table, the footer and the pager. One form serves both new and existing lines: a row
 * action fills it, and a successful save empties it again. Whether anything can be changed is
 * decided by `editable` in the answer, which governs the form, the row actions and the rejection
 * of the draft alike.
 */
import { useRef, useState } from 'react';
import { useSettled } from '#kit/fields/use-settled.ts';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { FilterBar, type FilterValues } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { usePageOrder } from '#kit/table/sorting.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  DRAFT_PAGE_SIZE,
  type DraftLine,
  type TrialBalanceSummary,
} from '#shared/contracts/belge/analiz-yukleme.ts';
import { LoadingContent } from '../../analiz/frame/analysis-page.tsx';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { CheckList } from './check-list.tsx';
import { inputOfLine, LineForm, type LineInput, NEW_LINE } from './line-form.tsx';
import { UnreadRows } from './unread-rows.tsx';
import { useDraftRejection } from './use-draft-rejection.ts';

/**
 * Partial on purpose: a line whose origin has no entry here gets no badge beside its name.
 */
const ORIGIN_LABELS: Readonly<Partial<Record<DraftLine['origin'], string>>> = {
  elle: 'Elle',
  duzenlendi: 'Düzeltildi',
  dengeleme: 'Otomatik',
};

/** The empty side stays empty, so that the eye finds the balance. */
const balance = (minor: number) => (minor ? <MoneyCell minor={minor} /> : null);

const TYPING_PAUSE_MS = 400;
const SEARCH = [{ kind: 'search', key: 'ara', label: 'Hesap kodu veya adı' }] as const;

/**
 * Defined outside the component and without footers, since the totals arrive with the data; the
 * render adds a footer to a copy of each column. The ids are also the keys of ORDERS and the cases
 * of `footerOf`, so renaming one means changing all three.
 */
const COLUMNS: readonly DataColumn<DraftLine>[] = [
  {
    id: 'accountCode',
    header: 'Kod',
    accessorFn: ({ accountCode }) => accountCode,
    cell: ({ accountCode }) => <span className="font-mono">{accountCode}</span>,
  },
  {
    id: 'accountName',
    header: 'Hesap adı',
    accessorFn: ({ accountName }) => accountName,
    cell: ({ accountName, origin }) => {
      const label = ORIGIN_LABELS[origin];
      return (
        <span className="flex items-center gap-2">
          <span title={accountName} className="truncate">
            {accountName}
          </span>
          {label && <StatusBadge label={label} hideSymbol />}
        </span>
      );
    },
    // The name gives way to two amounts of eleven digits.
    meta: { maxWidth: 'max(7rem, 100cqw - 34rem)' },
  },
  {
    id: 'debit',
    header: 'Borç bakiyesi',
    accessorFn: ({ debitBalanceMinor }) => debitBalanceMinor,
    cell: ({ debitBalanceMinor }) => balance(debitBalanceMinor),
    meta: { align: 'right', exportType: 'para' },
  },
  {
    id: 'credit',
    header: 'Alacak bakiyesi',
    accessorFn: ({ creditBalanceMinor }) => creditBalanceMinor,
    cell: ({ creditBalanceMinor }) => balance(creditBalanceMinor),
    meta: { align: 'right', exportType: 'para' },
  },
];

/**
 * Column ids on the left, the names that the query takes in `sira` on the right.
 */
const ORDERS = { accountCode: 'kod', accountName: 'ad', debit: 'borc', credit: 'alacak' } as const;

interface Props {
  trialBalanceId: string;
  onRejected(): void;
}

/** The lines of a draft trial balance, which the user corrects before the analysis. */
export function DraftPreview({ trialBalanceId, onRejected }: Props) {
  // Holds the text as it is typed, so the search box follows at once, while the query uses the
  // settled `ara` below.
  const [filters, setFilters] = useState<FilterValues>({});
  const [offset, setOffset] = useState(0);
  // Each search goes through all lines.
  const ara = useSettled(typeof filters.ara === 'string' ? filters.ara : '', TYPING_PAUSE_MS);
  const { order, pageOrder } = usePageOrder(ORDERS);
  const view = useApiQuery(
    'analizYukleme.taslak',
    { trialBalanceId, ara, offset, sira: order },
    { keepsLast: true },
  );
  // `input.line` tells the two uses of the form apart: null adds a line, anything else corrects
  // that one.
  const [input, setInput] = useState<LineInput>(NEW_LINE);
  const form = useRef<HTMLFormElement>(null);
  // Used by the edit action and after a save. It puts the cursor in the form's first input, the
  // account code, so the next line can be typed straight away. Without a mounted form the ref is
  // null and the focus step is skipped.
  const fillForm = (next: LineInput) => {
    setInput(next);
    form.current?.querySelector('input')?.focus();
  };
  const save = useApiMutation('analizYukleme.satirKaydet', {
    // The second argument is what was sent: a new line has no id, and that picks the message.
    // After a failure the form keeps what was typed, because it is emptied here alone.
    onSuccess(_line, { id }) {
      notifySuccess(id ? 'Satır güncellendi.' : 'Satır eklendi.');
      fillForm(NEW_LINE);
    },
    onError: notifyError,
  });
  const remove = useApiMutation('analizYukleme.satirKaldir');
  const removal = useReasonAction<DraftLine>({
    title: ({ accountCode }) => `${accountCode} satırını kaldır`,
    description: ({ accountName }) => accountName,
    confirmLabel: 'Kaldır',
    destructive: true,
    success: 'Satır kaldırıldı.',
    // `mutateAsync` hands its promise to the reason action, so a failed removal rejects there;
    // that is why `remove` has no `onError` of its own.
    run: ({ id, version }, reason) => remove.mutateAsync({ trialBalanceId, id, version, reason }),
  });
  // Must stay below the hooks, which React needs to run in the same order on each render.
  if (view.isLoading) return <LoadingContent />;
  // The defaults stand in while there is no data: `editable` is then false, so neither the form
  // nor the row actions appear.
  const {
    editable = false,
    balancing,
    totals,
    checks = [],
    uploadChecks = [],
    editReason,
    trialBalance,
    lines,
    lineCount = 0,
  } = view.data ?? {};
  // The pager also stays while `offset` is above zero. Otherwise, when removals on the second page
  // bring `lineCount` down to a single page, the user would have no way back to the first. Lines
  // of origin 'dengeleme' can be corrected but not removed, and the disabled action says why.
  return (
    <div className="@container grid gap-4">
      <CheckList checks={checks} />
      <UnreadRows checks={uploadChecks} />
      {editable ? (
        <LineForm
          ref={form}
          input={input}
          onChange={setInput}
          busy={save.isPending}
          onSave={() => {
            // Takes `line` out of the payload and sends its id and version instead, both undefined
            // for a new line. The amounts go as the text that was typed.
            const { line, ...typed } = input;
            save.mutate({ trialBalanceId, id: line?.id, version: line?.version, ...typed });
          }}
        />
      ) : (
        editReason && <p className="text-muted">{editReason}</p>
      )}
      {editable && trialBalance && <RejectDraft draft={trialBalance} onRejected={onRejected} />}
      <DataTable
        caption="Mizan satırları"
        pageOrder={pageOrder}
        data={lines}
        toolbar={
          <FilterBar
            filters={SEARCH}
            values={filters}
            onChange={(next) => {
              // A new search starts at the first page, since it may have fewer hits than the old
              // offset.
              setFilters(next);
              setOffset(0);
            }}
          />
        }
        columns={COLUMNS.map((column) => ({ ...column, footer: footerOf(column.id, totals) }))}
        getRowId={({ id }) => id}
        {...tabloDurumu(view)}
        exportable={false}
        rowActions={
          editable
            ? (line) => [
                { label: 'Düzelt', movesFocus: true, onSelect: () => fillForm(inputOfLine(line)) },
                {
                  label: 'Kaldır',
                  destructive: true,
                  disabledReason:
                    line.origin === 'dengeleme' ? '6’lı hesaplar değişince kendiliğinden yenilenir.' : null,
                  onSelect: removal.ask,
                },
              ]
            : undefined
        }
      />
      {(lineCount > DRAFT_PAGE_SIZE || offset > 0) && (
        <Pager
          offset={offset}
          shown={lines?.length ?? 0}
          total={lineCount}
          pageSize={DRAFT_PAGE_SIZE}
          unit="satır"
          onOffset={setOffset}
        />
      )}
      {balancing?.present && <p className="text-muted text-sm">{balancing.note}</p>}
      {removal.dialog}
    </div>
  );
}

/** The way out for a wrong file: a draft that is only left is analysed by the program. */
function RejectDraft({ draft, onRejected }: { draft: TrialBalanceSummary; onRejected(): void }) {
  const rejection = useDraftRejection(onRejected);
  return (
    <div className="flex items-center justify-between gap-4">
      <p className="text-muted text-sm">Yanlış dosya ya da dönem mi? Reddedilen taslak analiz edilmez.</p>
      <ActionButton
        variant="outline"
        size="sm"
        permission="import"
        module="analiz"
        onClick={() => rejection.ask(draft)}
      >
        Taslağı reddet
      </ActionButton>
      {rejection.dialog}
    </div>
  );
}

/**
 * Without totals no column gets a footer. With them, the name column gets null, an empty cell
 * between the caption and the two sums.
 */
function footerOf(columnId: string, totals: { debitMinor: number; creditMinor: number } | undefined) {
  if (!totals) return undefined;
  switch (columnId) {
    case 'accountCode':
      return 'Genel toplam';
    case 'debit':
      return <MoneyCell minor={totals.debitMinor} />;
    case 'credit':
      return <MoneyCell minor={totals.creditMinor} />;
    default:
      return null;
  }
}
