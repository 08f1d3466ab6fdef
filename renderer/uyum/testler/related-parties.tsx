/*
 * Shows a company's related-party marks on ledger accounts and lets the user add, edit, deactivate
 * or reactivate them. The queried rows feed the table, and a row action or the button below it
 * sets one form state that decides whether the shared drawer adds or updates. Status changes do
 * not pass through the drawer: they go through a separate action that collects a reason and sends
 * the opposite status.
 */
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { RecordFormDrawer, type RecordFormField } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, heldBeside, readForm } from '#kit/form/record-values.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type RelatedParty,
  uyumIliskiliTarafEkle,
  uyumIliskiliTarafGuncelle,
} from '#shared/contracts/uyum/related-parties.ts';
import { formatDate } from '#shared/text/dates.ts';
import {
  RELATED_PARTY_EXPENSE_EFFECT_LABELS as EFFECTS,
  RELATED_PARTY_RELATION_LABELS as RELATIONS,
} from '#shared/uyum/compliance/thin-cap.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useWrite } from '../../app/api/write.ts';

/**
 * One list drives the drawer's inputs, its starting values and the reading of the answers. The
 * keys are property names of RelatedParty, because an existing mark is handed to defaultsOf as it
 * is.
 */
const FIELDS: readonly RecordFormField[] = [
  {
    key: 'accountCode',
    label: 'Hesap kodu',
    kind: 'text',
    required: true,
    hint: 'Alt hesapları da sayılır.',
  },
  { key: 'label', label: 'İlişkili taraf', kind: 'text', required: true },
  { key: 'relation', label: 'İlişki', kind: 'select', required: true, options: labelOptions(RELATIONS) },
  {
    key: 'expenseEffect',
    label: 'Gider etkisi',
    kind: 'select',
    required: true,
    options: labelOptions(EFFECTS),
  },
  { key: 'note', label: 'Not', kind: 'textarea', wide: true },
];

/** Of an account whose code another year's chart of accounts gives to somebody else. */
const daysOf = ({ validFrom, closedFrom }: Pick<RelatedParty, 'validFrom' | 'closedFrom'>): string =>
  [
    validFrom && ` · ${formatDate(validFrom)} gününden beri`,
    closedFrom && ` · ${formatDate(closedFrom)} gününden önce`,
  ]
    .filter(Boolean)
    .join('');

const { text } = columnsOf<RelatedParty>();
/**
 * An active row shows its status followed by whichever dates it has, such as "Etkin · … gününden
 * beri · … gününden önce"; a missing date adds no text and no separator. A passive row shows just
 * "Pasif", whatever its dates.
 */
const COLUMNS = [
  text('Hesap', ({ accountCode }) => accountCode),
  text('İlişkili taraf', ({ label }) => label),
  text('İlişki', ({ relation }) => RELATIONS[relation]),
  text('Gider etkisi', ({ expenseEffect }) => EFFECTS[expenseEffect]),
  text('Durum', ({ status, ...mark }) => (status === 'aktif' ? `Etkin${daysOf(mark)}` : 'Pasif')),
];

/**
 * Names the action, not the state: an active row offers deactivation. The same text serves as menu
 * item, dialog title and confirm button, so it must agree with the status that run sends.
 */
const switchLabel = ({ status }: RelatedParty) => (status === 'aktif' ? 'Pasife al' : 'Yeniden etkinleştir');

export function RelatedParties({ companyId }: { companyId: string }) {
  // Passive marks are requested too, since their row is where they can be reactivated.
  const list = useApiQuery('uyum.iliskiliTaraflar', { companyId, includePassive: true });
  // A present mark means editing and an absent one means adding. Closing the drawer changes open
  // but keeps mark, so the title and the contract do not switch from edit to add at that moment.
  const [form, setForm] = useState<{ mark?: RelatedParty; open: boolean }>({ open: false });
  const { mark } = form;
  // The contract picked here is used both for writing and, in build, for reading the form against
  // its input, so the two cannot disagree. In build, companyId is spread last and so wins over a
  // value held from the mark.
  const contract = mark ? uyumIliskiliTarafGuncelle : uyumIliskiliTarafEkle;
  const write = useWrite(contract);
  const setStatus = useApiMutation('uyum.iliskiliTarafDurum');
  const switching = useReasonAction<RelatedParty>({
    title: (row) => `${row.accountCode} · ${switchLabel(row)}`,
    confirmLabel: switchLabel,
    success: 'İşaretlemenin durumu değişti.',
    // The new status is computed from the row the user acted on: 'aktif' becomes 'pasif' and the
    // reverse. The row's version travels along with its id.
    run: ({ id, version, status }, reason) =>
      setStatus.mutateAsync({
        companyId,
        id,
        version,
        reason,
        status: status === 'aktif' ? 'pasif' : 'aktif',
      }),
  });
  // Both row actions share this edit reason, while the add button below the table names the create
  // permission itself. Editing is also disabled for a passive row, which has to be reactivated
  // first.
  const disabledReason = usePermission().reasonFor('edit', 'uyum');
  return (
    <>
      <DataTable
        caption="İlişkili taraflar"
        storageKey="uyum.iliskili-taraflar"
        exportCompanyIds={[companyId]}
        data={list.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        rowActions={(row) => [
          {
            label: 'Düzenle',
            disabledReason,
            disabled: row.status !== 'aktif',
            onSelect: () => setForm({ mark: row, open: true }),
          },
          { label: switchLabel(row), disabledReason, onSelect: switching.ask },
        ]}
        emptyState={
          <EmptyState
            compact
            title="İşaretli ilişkili taraf yok"
            description="331 ve 431 dışında izlenen ortak, ilişkili kişi ve ilişkili banka borçlarını işaretleyin."
          />
        }
      />
      <div>
        <ActionButton
          size="sm"
          variant="outline"
          permission="create"
          module="uyum"
          onClick={() => setForm({ open: true })}
        >
          İlişkili taraf işaretle
        </ActionButton>
      </div>
      <RecordFormDrawer
        open={form.open}
        onOpenChange={(open) => setForm({ ...form, open })}
        title={mark ? 'İşaretlemeyi düzenle' : 'İlişkili taraf işaretle'}
        fields={FIELDS}
        initial={defaultsOf(FIELDS, mark ?? { relation: 'iliskili_kisi', expenseEffect: 'bilinmiyor' })}
        successMessage="İşaretleme kaydedildi."
        build={(values) =>
          readForm(FIELDS, values, contract.input, {
            ...heldBeside(FIELDS, contract.input, mark),
            companyId,
          })
        }
        mutate={write}
      />
      {switching.dialog}
    </>
  );
}
