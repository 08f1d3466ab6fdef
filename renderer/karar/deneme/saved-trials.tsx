/*
 * Lists the trials saved for the current company and one tool, and lets the user load one back
 * into the form, archive it or make it active again. The rows come from `decisionTrials.list`;
 * opening a row hands its raw inputs to the screen through `onLoad`. A status change asks for a
 * reason first and then goes out through `decisionTrials.setStatus`. The headline figure and the
 * currency are parsed from stored data, with fallbacks for what can't be read.
 */
import { useState } from 'react';
import { z } from 'zod';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { type FigureDto, figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { CardSection } from '../form/fields.tsx';
import { useKararScope } from '../form/scope.ts';
import { getPath } from '../hesap/form/request.ts';

export type Trial = OperationOutput<'decisionTrials.list'>[number];

const currencyField = z.object({ currency: z.string() });
/**
 * Takes the result's currency, then the inputs', then TRY: a result without one and inputs with
 * USD give USD.
 */
export const trialCurrency = ({ result, inputs }: Trial): string =>
  (currencyField.safeParse(result).data ?? currencyField.safeParse(inputs).data)?.currency ?? 'TRY';

/**
 * Fills the headline cell when the stored figure doesn't parse, so that one unreadable row can't
 * stop the table.
 */
const UNREAD: FigureDto = {
  value: null,
  status: 'eksik',
  sources: [],
  note: 'Kayıtlı sonuç okunamadı; denemeyi yükleyip yeniden hesaplayın.',
};

export interface SavedTrialsProps {
  tool: Trial['tool'];
  /** The figure of the stored result that the list shows. */
  headline: { key: string; label: string };
  /**
   * Has to cope with inputs that don't parse, since it works on stored trials.
   */
  summary(trial: Trial): string;
  /**
   * Gets the stored inputs unchecked; the receiver must validate them.
   */
  onLoad(inputs: unknown): void;
}

const active = ({ status }: Trial) => status === 'aktif';
/**
 * Names what can be done to the row, not the state it is in.
 */
const verb = (trial: Trial) => (active(trial) ? 'Arşive al' : 'Yeniden etkinleştir');

export function SavedTrials({ tool, headline, summary, onLoad }: SavedTrialsProps) {
  const { companyId, companyLabel } = useKararScope();
  const [includeArchived, setIncludeArchived] = useState(false);
  const list = useApiQuery(
    'decisionTrials.list',
    { companyId, tool, includeArchived },
    { enabled: Boolean(companyId) },
  );
  const { reasonFor } = usePermission();
  const setStatus = useApiMutation('decisionTrials.setStatus');
  const change = useReasonAction<Trial>({
    title: (trial) => `${verb(trial)}: ${trial.title}`,
    confirmLabel: verb,
    // `trial` still has its old status here, so an active one has just been archived.
    success: (trial) => (active(trial) ? 'Deneme arşive alındı.' : 'Deneme yeniden etkinleştirildi.'),
    // Sends the version that the list showed along with the opposite status.
    run: (trial, reason) =>
      setStatus.mutateAsync({
        companyId: trial.companyId,
        id: trial.id,
        version: trial.version,
        status: active(trial) ? 'arsiv' : 'aktif',
        reason,
      }),
  });
  // Has to follow the hooks above, because React needs the same hooks in each render.
  if (!companyId) return null;

  // Rows may differ in currency, so the columns read it row by row.
  const columns = columnsOf<Trial>(trialCurrency);
  const load = ({ inputs }: Trial) => onLoad(inputs);
  // Archiving needs the 'delete' right and reactivating 'edit'; a refusal appears as the menu
  // item's disabled reason.
  return (
    <CardSection
      title="Deneme geçmişi"
      className="grid-cols-1"
      actions={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
    >
      <DataTable
        {...tabloDurumu(list)}
        caption="Kayıtlı denemeler"
        data={list.data}
        getRowId={({ id }) => id}
        exportScope={companyLabel}
        exportCompanyIds={[companyId]}
        columns={[
          {
            id: 'createdAt',
            header: 'Kaydedildi',
            // The raw time stays the column's value, and only the cell shows it formatted.
            accessorFn: ({ createdAt }) => createdAt,
            cell: ({ createdAt }) => formatDateTime(createdAt),
            meta: { exportType: 'tarihsaat' },
          },
          columns.text('Ad', ({ title }) => title, { wrap: true }),
          columns.text('Koşullar', summary, { wrap: true }),
          columns.figure(
            headline.label,
            ({ result }) => figureDtoSchema.safeParse(getPath(result, headline.key)).data ?? UNREAD,
          ),
          columns.currency(),
          columns.status({ aktif: 'Aktif', arsiv: 'Arşivde' }, ({ status }) => status),
        ]}
        onRowOpen={load}
        rowActions={(trial) => [
          { label: 'Forma yükle', onSelect: load },
          {
            label: verb(trial),
            separatorBefore: true,
            disabledReason: reasonFor(active(trial) ? 'delete' : 'edit', 'karar'),
            onSelect: change.ask,
          },
        ]}
        emptyState={
          <EmptyState
            compact
            title="Kayıtlı deneme yok"
            description="Hesapladıktan sonra Kaydet’e bastığınız denemeler burada listelenir."
          />
        }
      />
      {change.dialog}
    </CardSection>
  );
}
