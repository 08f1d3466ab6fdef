/*
 * Lists a company's declarations and estimates for one year and lets them be read from a file,
 * entered, changed, archived and brought back. Year and archive toggle are local state and go into
 * the list query. Reading a file, adding and changing all end in the same form state, which opens
 * the one drawer, while a status change goes through a dialog that asks for a reason. What a row
 * offers follows from its status and from whether it was derived.
 */
import { FileUpIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import { monthsOfPeriod, normalizePeriodLabel } from '#shared/sirket/periods/period-label.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { DeclarationDrawer } from './declaration-drawer.tsx';
import { type DeclarationForm, EMPTY_FORM, formOf, formOfFile } from './form-values.ts';
import { RECORD_COLUMNS } from './record-columns.tsx';
import { RecordSheet } from './record-sheet.tsx';

/** As long as books have to be kept. */
const YEARS_BACK = 10;

/**
 * The shown year joins the list even when it lies outside the last ten, as the select would
 * otherwise have no option for its value. In 2026, showing 2012 gives 2026 down to 2016 and then
 * 2012; showing 2024 adds nothing, because the Set drops the repetition.
 */
const yearOptions = (shown: number) =>
  [
    ...new Set([
      shown,
      ...Array.from({ length: YEARS_BACK + 1 }, (_, back) => new Date().getFullYear() - back),
    ]),
  ]
    .sort((a, b) => b - a)
    .map((year) => ({ value: String(year), label: String(year) }));

/** An estimate over several quarters has a period that no return has. */
const isChangeable = ({ status, kind, periodLabel }: Declaration) =>
  ['taslak', 'verildi', 'turetilmis'].includes(status) && normalizePeriodLabel(kind, periodLabel).ok;

/**
 * One call serves both directions, whatever its name says: arsiv puts the record away, taslak and
 * verildi bring it back. The promise is returned, so the dialog's owner can tell success from
 * failure.
 */
function useStatusChange() {
  const change = useApiMutation('beyanname.sil');
  return useReasonAction<{ record: Declaration; status: 'arsiv' | 'taslak' | 'verildi' }>({
    title: ({ status }) =>
      status === 'arsiv' ? 'Beyanname kaydını arşive al' : 'Beyanname kaydını geri getir',
    description: ({ record }) => `${record.kindLabel} ${record.periodText}`,
    confirmLabel: ({ status }) => (status === 'arsiv' ? 'Arşive al' : 'Geri getir'),
    success: ({ status }) =>
      status === 'arsiv' ? 'Beyanname kaydı arşive alındı.' : 'Beyanname kaydı geri getirildi.',
    run: ({ record: { id, version }, status }, reason) => change.mutateAsync({ id, version, status, reason }),
  });
}

/** A quarter's return can't stand beside that of one of its months. */
function monthFiledBeside({ turetme, kind, periodLabel }: Declaration, all: readonly Declaration[] = []) {
  // Only a derived record is tested; for others the months stay empty and nothing is found. One
  // filed month of the same kind is enough to give the reason. A period of a single month never
  // gets it, since it would only meet a return for itself. While the list isn't loaded, it counts
  // as empty.
  const months = turetme ? monthsOfPeriod(periodLabel) : [];
  const isFiled = all.some(
    (other) => other.status === 'verildi' && other.kind === kind && months.includes(other.periodLabel),
  );
  return months.length > 1 && isFiled
    ? 'Bu çeyreğin bir ayının beyannamesi kayıtlı; öteki ayları “Beyanname ekle” ile ayrı ayrı girin.'
    : null;
}

/** A company's declarations and estimates, one year at a time. */
export function BeyannameKayitlari({ companyId, year: firstYear }: { companyId: string; year: number }) {
  // Takes firstYear only on mounting. A parent that wants another year has to remount the
  // component by its key, because a changed prop alone has no effect.
  const [year, setYear] = useState(firstYear);
  const [includeArchived, setIncludeArchived] = useState(false);
  const [form, setForm] = useState<DeclarationForm | null>(null);
  const [opened, setOpened] = useState<Declaration | null>(null);
  // All three values are part of the input, so changing the year or the toggle asks for another
  // list.
  const records = useApiQuery('beyanname.liste', { companyId, year, includeArchived });
  const read = useApiMutation('beyanname.ayristir', {
    onSuccess: (answer) => answer.status === 'ok' && setForm(formOfFile(answer)),
    onError: notifyError,
  });
  const statusChange = useStatusChange();
  const { reasonFor } = usePermission();

  // Builds the menu from conditions that leave false in place of an unfit action, and the last
  // filter removes those. An archived record that wasn't derived gets the details and two ways
  // back; a derived estimate with a valid period gets the details, the entry of real amounts and
  // archiving.
  function actionsOf(record: Declaration): RowAction<Declaration>[] {
    const editing = { disabledReason: reasonFor('edit', 'uyum') };
    // Returns a handler and does nothing yet, so the record and target are fixed while the menu is
    // built and the dialog opens only on selection.
    const setTo = (status: 'arsiv' | 'taslak' | 'verildi') => () => statusChange.ask({ record, status });
    // Derived records are never offered a return from here, even when they are archived.
    const mayReturn = !record.turetme && ['arsiv', 'duzeltme'].includes(record.status);
    // For changing, a missing permission is named before a month already filed, because the latter
    // is no help to someone who may not edit.
    return [
      { label: 'Ayrıntı', onSelect: setOpened },
      isChangeable(record) && {
        label: record.turetme ? 'Gerçek tutarları gir' : 'Değiştir',
        disabledReason: editing.disabledReason ?? monthFiledBeside(record, records.data),
        onSelect: () => setForm(formOf(record)),
      },
      mayReturn && { label: 'Verilmiş olarak geri getir', ...editing, onSelect: setTo('verildi') },
      mayReturn && { label: 'Taslak olarak geri getir', ...editing, onSelect: setTo('taslak') },
      record.status !== 'arsiv' && {
        label: 'Arşive al',
        disabledReason: reasonFor('delete', 'uyum'),
        onSelect: setTo('arsiv'),
      },
    ].filter((action) => action !== false);
  }

  // After saving, the year follows the first four characters of the period label: a record for
  // 2024 saved while 2026 is shown moves the list to 2024, where it can be seen. The drawer itself
  // goes only when onClose clears the form.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-2">
      <DataTable<Declaration>
        caption="Beyanname kayıtları"
        storageKey="uyum.beyannameler"
        exportScope={String(year)}
        exportCompanyIds={[companyId]}
        data={records.data}
        columns={RECORD_COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(records)}
        actions={
          <>
            <ActionButton
              size="sm"
              variant="outline"
              permission="import"
              module="uyum"
              disabled={read.isPending}
              onClick={() => read.mutate({ companyId })}
            >
              <FileUpIcon />
              {read.isPending ? 'Dosya okunuyor…' : 'Dosyadan oku'}
            </ActionButton>
            <ActionButton size="sm" permission="create" module="uyum" onClick={() => setForm(EMPTY_FORM)}>
              <PlusIcon />
              Beyanname ekle
            </ActionButton>
          </>
        }
        toolbar={
          <>
            <div className="w-24">
              <OptionSelect
                id="beyanname-yili"
                label="Yıl"
                size="sm"
                value={String(year)}
                options={yearOptions(year)}
                onChange={(chosen) => setYear(Number(chosen))}
              />
            </div>
            <ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />
          </>
        }
        rowActions={actionsOf}
        onRowOpen={setOpened}
        emptyState={
          <EmptyState
            compact
            title={`${year} için beyanname kaydı yok`}
            description="Beyannamenin PDF’ini okutun ya da tutarlarını elle girin. Mizan yüklendiğinde tahminler kendiliğinden gelir."
          />
        }
      />
      {form && (
        <DeclarationDrawer
          companyId={companyId}
          initial={form}
          onSaved={({ periodLabel }) => setYear(Number(periodLabel.slice(0, 4)))}
          onClose={() => setForm(null)}
        />
      )}
      {opened && <RecordSheet record={opened} onClose={() => setOpened(null)} />}
      {statusChange.dialog}
    </div>
  );
}
