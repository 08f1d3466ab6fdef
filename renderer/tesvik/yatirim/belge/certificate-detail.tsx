/*
 * Shows one certificate in a side sheet: its evaluated figures, then its spendings page by page.
 * The figures arrive ready in the certificate, while the spendings are fetched here for the
 * current offset. Changing a spending's status is handled here, but adding, importing and editing
 * are passed up to the caller, which owns those forms. The status of the certificate decides
 * whether spendings can be added or corrected.
 */
import { FileUpIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type TesvikBelgesi,
  type TesvikHarcamasi,
  tesvikSpendingStatus,
} from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { SPENDING_KIND_LABELS, SPENDING_TAG_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { POOL_BASIS_LABELS, USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useStatusActions } from '../../kit/status-actions.ts';
import { NO_CORRECTION, NO_SPENDING, SPENDING_CHANGES, spendingChange } from './status-changes.ts';

/**
 * Keyed by the exclusionReason of a spending, so the keys must match its values.
 */
const EXCLUSION = {
  basvuru_oncesi: 'Müracaattan önce: esas alınmaz',
  belge_sonrasi: 'Belge sona erdikten sonra: esas alınmaz',
  kapsam_disi: 'Hiçbir desteğe esas değil',
} as const;

/**
 * Each amount is shown in the currency of its own spending.
 */
const of = columnsOf<TesvikHarcamasi>(({ currency }) => currency);
/**
 * A spending without a description goes by the label of its kind. For one that is excluded, the
 * reason takes the place of the support tags, so the column never suggests that it counts towards
 * them.
 */
const COLUMNS = [
  of.date('Tarih', ({ spentOn }) => spentOn),
  of.text('Harcama', ({ kind, description }) => description ?? SPENDING_KIND_LABELS[kind], { wrap: true }),
  of.money('Tutar', ({ amountMinor }) => amountMinor),
  of.text(
    'Esas olduğu destekler',
    ({ tags, exclusionReason }) =>
      exclusionReason ? EXCLUSION[exclusionReason] : tags.map((tag) => SPENDING_TAG_LABELS[tag]).join(', '),
    { wrap: true },
  ),
];
/**
 * Kept apart from COLUMNS because it is added only when archived spendings are included.
 */
const STATUS = of.status({ aktif: 'Etkin', arsiv: 'Arşivde' }, ({ status }) => status, 'Kayıt');

interface Props {
  certificate: TesvikBelgesi;
  includeArchived: boolean;
  onClose(): void;
  onAddSpending(): void;
  onImportSpendings(): void;
  onEditSpending(spending: TesvikHarcamasi): void;
}

/**
 * The three spending callbacks are gathered in actions and handed on untouched; only onClose is
 * used here.
 */
export function CertificateDetail({ certificate, includeArchived, onClose, ...actions }: Props) {
  const { certificateNo, subject, evaluation, currency } = certificate;
  // Draws every figure in the certificate's currency. The type is borrowed from one field of the
  // evaluation, so the others passed in must have the same shape.
  const value = (figure: TesvikBelgesi['evaluation']['used']) => (
    <Figure value={figure} currency={currency} align="left" />
  );
  // The sheet is open for as long as it is mounted. Closing is therefore the one change it can
  // report, and the caller must answer onClose by no longer rendering it.
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      title={`Teşvik belgesi ${certificateNo}`}
      description={subject}
      width={640}
    >
      <BulletList items={evaluation.comments} emptyText="Bu belge için uyarı yok." />
      <FactList
        items={{
          Gerçekleşme: value(evaluation.realization),
          'Toplam harcama': value(evaluation.spendingTotal),
          'Vergi indirimine esas': value(evaluation.taxBasisSpending),
          'Esas alınmayan': value(evaluation.excludedSpending),
          'Katkı havuzu': value(evaluation.contributionPool),
          'Havuzun dayanağı': POOL_BASIS_LABELS[evaluation.poolBasis],
          'Kullanılan katkı': value(evaluation.used),
          'Kalan katkı': value(evaluation.remaining),
          'Kalan süre': value(evaluation.daysLeft),
        }}
      />
      <Spendings {...{ certificate, includeArchived, ...actions }} />
    </SideSheet>
  );
}

function Spendings({
  certificate,
  includeArchived,
  onAddSpending,
  onImportSpendings,
  onEditSpending,
}: Omit<Props, 'onClose'>) {
  const { id: certificateId, companyId } = certificate;
  // Begins at the first page and lives as long as this component. The caller gives the sheet a key
  // with the certificate's id, so another certificate doesn't inherit the offset.
  const [offset, setOffset] = useState(0);
  // The offset is part of the input, so turning the page asks for a different set of records.
  const query = useApiQuery('tesvik.spendings', { companyId, certificateId, includeArchived, offset });
  // The wording of the confirmation depends on the certificate and the next status, hence the
  // unused row.
  const status = useStatusActions(tesvikSpendingStatus, SPENDING_CHANGES, (_: TesvikHarcamasi, next) =>
    spendingChange(certificate, next),
  );
  const { reasonFor } = usePermission();
  // Until an answer arrives, spendings stays undefined, so the table isn't handed an empty list;
  // the pager gets zeros instead.
  const { spendings, total = 0 } = query.data ?? {};
  // Gates adding, importing and correcting alike.
  const takesSpendings = USABLE_CERTIFICATE_STATUSES.includes(certificate.status);
  // A missing right is named first. After that, an archived spending and a certificate that takes
  // no spendings lead to the same text.
  const edit = (spending: TesvikHarcamasi): RowAction<TesvikHarcamasi> => ({
    label: 'Düzelt',
    disabledReason:
      reasonFor('edit', 'tesvik') ?? (spending.status === 'arsiv' || !takesSpendings ? NO_CORRECTION : null),
    onSelect: onEditSpending,
  });
  // Importing needs two rights: the button checks 'create', and reasonFor adds 'import', which is
  // asked for without a module. The page size given to the pager is fixed here, not read from the
  // answer, so it has to agree with the number of records the call returns for a page.
  return (
    <section className="grid grid-cols-1 gap-2">
      <header className="flex items-center gap-2">
        <h3 className="mr-auto font-semibold">Harcamalar</h3>
        <ActionButton
          variant="outline"
          permission="create"
          module="tesvik"
          disabledReason={takesSpendings ? null : NO_SPENDING}
          onClick={onAddSpending}
        >
          <PlusIcon />
          Harcama ekle
        </ActionButton>
        <ActionButton
          variant="outline"
          permission="create"
          module="tesvik"
          disabledReason={reasonFor('import') ?? (takesSpendings ? null : NO_SPENDING)}
          onClick={onImportSpendings}
        >
          <FileUpIcon />
          Dosyadan aktar
        </ActionButton>
      </header>
      <DataTable
        {...tabloDurumu(query)}
        data={spendings}
        columns={includeArchived ? [...COLUMNS, STATUS] : COLUMNS}
        getRowId={({ id }) => id}
        exportTitle={`${certificate.certificateNo} harcamaları`}
        exportCompanyIds={[companyId]}
        emptyState={
          <EmptyState
            compact
            title="Harcama yok"
            description="Katkı, vergi indirimine esas harcama yapıldıkça doğar."
          />
        }
        rowActions={(spending) => [edit(spending), ...status.actionsOf(spending)]}
      />
      <Pager
        offset={offset}
        shown={spendings?.length ?? 0}
        total={total}
        pageSize={100}
        onOffset={setOffset}
      />
      {status.dialog}
    </section>
  );
}
