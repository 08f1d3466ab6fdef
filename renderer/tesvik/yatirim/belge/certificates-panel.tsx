/*
 * Lists the certificates in scope and opens one of them in a side sheet. The open certificate is
 * held as an id in the URL filters and looked up in the loaded list, so the sheet shows the same
 * data as the table and follows its updates. One form drawer serves certificates and spendings,
 * whether opened from a row or from the sheet. The import of spendings needs an open certificate
 * and is rendered next to its sheet.
 */
import { useState } from 'react';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import {
  type TesvikBelgesi,
  tesvikCertificateStatus,
} from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { TESVIK_CERTIFICATE_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { valueKey } from '#shared/text/folding.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { useStatusActions } from '../../kit/status-actions.ts';
import { CertificateDetail } from './certificate-detail.tsx';
import { certificateForm, spendingForm } from './forms.ts';
import { IncentivePanel, LEVEL_LABELS, LEVEL_TONE } from './panel.tsx';
import { SpendingImport } from './spending-import.tsx';
import { CERTIFICATE_CHANGES, certificateChange, NO_SPENDING } from './status-changes.ts';

/**
 * Certificates may differ in currency, so each row brings its own.
 */
const of = columnsOf<TesvikBelgesi>(({ currency }) => currency);
const COLUMNS = [
  of.text('Belge', ({ certificateNo }) => certificateNo),
  of.text('Yatırım konusu', ({ subject }) => subject, { givesWay: true }),
  of.money('Yatırım', ({ investmentMinor }) => investmentMinor, { givesWay: true }),
  of.figure('Gerçekleşme', ({ evaluation }) => evaluation.realization, { exportType: 'yuzde' }),
  of.figure('Katkı havuzu', ({ evaluation }) => evaluation.contributionPool, { givesWay: true }),
  of.figure('Kalan katkı', ({ evaluation }) => evaluation.remaining),
  of.date('Süre bitişi', ({ endDate }) => endDate),
  of.status(LEVEL_LABELS, ({ evaluation }) => evaluation.level, 'Uyarı', LEVEL_TONE),
  of.status(TESVIK_CERTIFICATE_STATUS_LABELS, ({ status }) => status, 'Durum'),
];
/**
 * Put in front of COLUMNS only when no company is chosen; with one chosen it would repeat the same
 * name in each row.
 */
const COMPANY = of.text('Şirket', ({ companyName }) => companyName);

export function CertificatesPanel({ includeArchived }: { includeArchived: boolean }) {
  // Without a companyId the list isn't narrowed to one company. Adding depends on companyReason,
  // which the add button takes as its reason for being disabled.
  const { companyId, companyReason } = useTesvikScope();
  const { reasonFor } = usePermission();
  const query = useApiQuery('tesvik.certificates', { companyId, includeArchived });
  const form = useContractForm();
  const status = useStatusActions(tesvikCertificateStatus, CERTIFICATE_CHANGES, certificateChange);
  const [filters, setFilters] = useUrlFilters();
  const [importing, setImporting] = useState(false);
  // The other filters are copied, or opening a certificate would drop them from the URL. Called
  // without an id it sets belge to undefined, which closes the sheet.
  const show = (belge?: string) => setFilters({ ...filters, belge });
  // Undefined while the list loads and also when the id isn't in it, for instance when the URL
  // names an archived certificate and archived ones aren't included. No sheet is shown then.
  const detail = query.data?.find(({ id }) => id === filters.belge);

  const rowActions = (row: TesvikBelgesi): RowAction<TesvikBelgesi>[] => [
    { label: 'Ayrıntıyı aç', onSelect: ({ id }) => show(id) },
    {
      label: 'Düzenle',
      disabledReason:
        reasonFor('edit', 'tesvik') ?? (row.status === 'arsiv' ? 'Arşivdeki belge düzenlenemez.' : null),
      // Editing is ruled out for the archive alone, while a new spending needs one of the usable
      // statuses. The two checks are therefore separate and can differ for the same row.
      onSelect: () => form.open(certificateForm(companyId, row)),
    },
    {
      label: 'Harcama ekle',
      disabledReason:
        reasonFor('create', 'tesvik') ??
        (USABLE_CERTIFICATE_STATUSES.includes(row.status) ? null : NO_SPENDING),
      // Without a second argument the form is for a new spending; the sheet passes the spending
      // when one is to be corrected.
      onSelect: () => form.open(spendingForm(row)),
    },
    ...status.actionsOf(row),
  ];
  // The import is also given the numbers of the company's other certificates. They are compared by
  // valueKey and not by id, so an archived certificate with the same number as the open one isn't
  // taken for another: with T-1 open, and an archived T-1 and a T-2 in the list, others holds just
  // T-2.
  return (
    <>
      <IncentivePanel
        title="Teşvik belgeleri"
        storageKey="tesvik.belgeler"
        query={query}
        data={query.data}
        columns={companyId ? COLUMNS : [COMPANY, ...COLUMNS]}
        add={{
          label: 'Belge ekle',
          disabledReason: companyReason,
          // With no row passed, the form creates a certificate for the chosen company.
          run: () => form.open(certificateForm(companyId)),
        }}
        empty="Yatırım teşvik belgenizi ekleyin. Harcamalarını girdikçe hak edilen katkı hesaplanır."
        onRowOpen={({ id }) => show(id)}
        rowActions={rowActions}
      />
      {detail && (
        <CertificateDetail
          key={detail.id}
          certificate={detail}
          includeArchived={includeArchived}
          onClose={() => show()}
          onAddSpending={() => form.open(spendingForm(detail))}
          onImportSpendings={() => setImporting(true)}
          onEditSpending={(spending) => form.open(spendingForm(detail, spending))}
        />
      )}
      {detail && importing && (
        <SpendingImport
          certificate={detail}
          others={(query.data ?? []).flatMap(({ companyId: owner, certificateNo }) =>
            // One in the archive may bear the same number.
            owner === detail.companyId && valueKey(certificateNo) !== valueKey(detail.certificateNo)
              ? certificateNo
              : [],
          )}
          onClose={() => setImporting(false)}
        />
      )}
      {form.drawer}
      {status.dialog}
    </>
  );
}
