/*
 * Lists inward-processing permits and opens a side sheet with the figures and warnings of one of
 * them. A single query feeds both: the state holds just an id, and the permit is looked up in the
 * rows that the query last returned. Adding and editing share one contract form, while status
 * changes come from the shared status actions. Both hooks hand back an element that must stay
 * rendered at the end of the panel, or their drawer and dialog would have nowhere to appear.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { type Diib, tesvikDiibStatus } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { TESVIK_DIIB_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { useStatusActions } from '../../kit/status-actions.ts';
import { diibForm } from './forms.ts';
import { IncentivePanel, LEVEL_LABELS, LEVEL_TONE } from './panel.tsx';
import { DIIB_CHANGES, diibChange } from './status-changes.ts';

/**
 * The currency is taken from the row, since each permit is kept in the one chosen in its form.
 */
const of = columnsOf<Diib>(({ currency }) => currency);
const COLUMNS = [
  of.text('DİİB', ({ certificateNo }) => certificateNo),
  of.money('İhracat taahhüdü', ({ exportCommitmentMinor }) => exportCommitmentMinor),
  of.figure('Gerçekleşen ihracat', ({ evaluation }) => evaluation.exportRealization, {
    exportType: 'yuzde',
  }),
  of.figure('Kalan ihracat', ({ evaluation }) => evaluation.remainingExport),
  of.figure('İthalat kullanımı', ({ evaluation }) => evaluation.importUsage, {
    exportType: 'yuzde',
    givesWay: true,
  }),
  of.date('Süre bitişi', ({ endDate }) => endDate),
  of.status(LEVEL_LABELS, ({ evaluation }) => evaluation.level, 'Uyarı', LEVEL_TONE),
  of.status(TESVIK_DIIB_STATUS_LABELS, ({ status }) => status, 'Durum', {
    acik: 'info',
    kapatildi: 'success',
  }),
];
/**
 * Goes before the other columns when no company is chosen in the scope, as the rows may then
 * belong to different companies.
 */
const COMPANY = of.text('Şirket', ({ companyName }) => companyName);

export function DiibPanel({ includeArchived }: { includeArchived: boolean }) {
  const { companyId, companyReason } = useTesvikScope();
  const { reasonFor } = usePermission();
  const query = useApiQuery('tesvik.diibs', { companyId, includeArchived });
  const form = useContractForm();
  const status = useStatusActions(tesvikDiibStatus, DIIB_CHANGES, diibChange);
  // The id and the open flag are kept apart: closing sets the flag to false but leaves the id, so
  // the sheet stays mounted with its content while it closes.
  const [shown, setShown] = useState<{ id: string; open: boolean } | null>(null);
  // Undefined while the query has no data, or once the permit has left the list, for example when
  // it was archived and archived ones aren't asked for. The sheet then isn't rendered at all.
  const detail = query.data?.find(({ id }) => id === shown?.id);

  // A missing edit permission is named before the archived status, because the second reason is
  // reached only when the first is null or undefined.
  const rowActions = (row: Diib): RowAction<Diib>[] => [
    { label: 'Ayrıntıyı aç', onSelect: ({ id }) => setShown({ id, open: true }) },
    {
      label: 'Düzenle / gerçekleşmeyi güncelle',
      disabledReason:
        reasonFor('edit', 'tesvik') ?? (row.status === 'arsiv' ? 'Arşivdeki DİİB düzenlenemez.' : null),
      // The row makes this the update form; the add button below leaves it out.
      onSelect: () => form.open(diibForm(companyId, row)),
    },
    ...status.actionsOf(row),
  ];
  return (
    <>
      <IncentivePanel
        title="Dahilde işleme izin belgeleri"
        storageKey="tesvik.diib"
        query={query}
        data={query.data}
        columns={companyId ? COLUMNS : [COMPANY, ...COLUMNS]}
        add={{
          label: 'DİİB ekle',
          disabledReason: companyReason,
          run: () => form.open(diibForm(companyId)),
        }}
        empty="İhraç etmek üzere vergisiz ithal ettiğiniz girdilerin izin belgesini ekleyin."
        onRowOpen={({ id }) => setShown({ id, open: true })}
        rowActions={rowActions}
      />
      {shown && detail && (
        <DiibDetail permit={detail} open={shown.open} onClose={() => setShown({ ...shown, open: false })} />
      )}
      {form.drawer}
      {status.dialog}
    </>
  );
}

/**
 * Stored amounts are formatted as money in the permit's currency, while evaluated figures go
 * through Figure. The caller's onClose takes no argument, so any change that the sheet reports
 * closes it.
 */
function DiibDetail({ permit, open, onClose }: { permit: Diib; open: boolean; onClose(): void }) {
  const { certificateNo, currency, evaluation } = permit;
  // Typed after daysLeft, so the other evaluated figures passed to it must fit that same type.
  const value = (figure: Diib['evaluation']['daysLeft']) => (
    <Figure value={figure} currency={currency} align="left" />
  );
  return (
    <SideSheet open={open} onOpenChange={onClose} title={`DİİB ${certificateNo}`} description={permit.note}>
      <BulletList items={evaluation.comments} emptyText="Bu belge için uyarı yok." />
      <FactList
        items={{
          Süre: `${formatDate(permit.startDate)} – ${formatDate(permit.endDate)}`,
          'İthalat taahhüdü': formatMoneyMinor(permit.importCommitmentMinor, currency),
          'Gerçekleşen ithalat': formatMoneyMinor(permit.importActualMinor, currency),
          'İthalat kullanımı': value(evaluation.importUsage),
          'İhracat taahhüdü': formatMoneyMinor(permit.exportCommitmentMinor, currency),
          'Gerçekleşen ihracat': formatMoneyMinor(permit.exportActualMinor, currency),
          'İhracat gerçekleşmesi': value(evaluation.exportRealization),
          'Kalan ihracat': value(evaluation.remainingExport),
          'Kalan süre': value(evaluation.daysLeft),
          'Günde gereken ihracat': value(evaluation.requiredDailyExport),
        }}
      />
    </SideSheet>
  );
}
