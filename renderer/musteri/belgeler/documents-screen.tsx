/*
 * Shows a filterable list of customer documents for the company scope in use. DocumentsPage puts
 * AccessGate around the content, so the customer query below is mounted once access has been
 * granted. The content loads the open customers and uses that one list for the filter's choices,
 * for upload and for checking the chosen customer. Type and search text are handed to
 * DocumentsView, which fetches and narrows the documents itself.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { MUSTERI_DOC_TYPE_LABELS, MUSTERI_DOC_TYPES } from '#shared/musteri/dosya/codes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AccessGate, CustomerHeader } from '../common/access-gate.tsx';
import { customerOptions } from '../common/actions.tsx';
import { DocumentsView } from './documents-view.tsx';

const TITLE = 'Müşteri Belgeleri';

function DocumentsContent() {
  const { companyId } = useNakitScope();
  const [filters, setFilters] = useUrlFilters();
  // Until the customers arrive, or if they fail to load, the empty default stands in: the filter
  // offers no customer and DocumentsView blocks uploading.
  const { data: customers = [], error } = useApiQuery('musteri.customerList', {
    companyId,
    includeClosed: false,
  });
  // Filter values are matched against known customers and types before use. A customer id that is
  // not in the loaded list becomes undefined, which DocumentsView takes as no customer filter.
  return (
    <div className="grid min-w-0 gap-4">
      <CustomerHeader
        title={TITLE}
        description="İstihbarat raporu, ticaret sicili, mali tablo ve referans belgeleri. Yüklenen dosyanın türü içeriğinden doğrulanır, boyutu en çok 20 MB olabilir ve SHA-256 özeti kaydedilir. Belgeler yedeklere dahildir."
      />
      <QueryErrorNotice error={error} what="Müşteri listesi" />
      <FilterBar
        values={filters}
        onChange={setFilters}
        filters={[
          { kind: 'search', key: 'ara', label: 'Belge, dosya adı veya müşteri' },
          {
            kind: 'select',
            key: 'musteri',
            label: 'Müşteri',
            emptyLabel: 'Tüm müşteriler',
            options: customerOptions(customers),
          },
          {
            kind: 'select',
            key: 'tur',
            label: 'Belge türü',
            emptyLabel: 'Tüm türler',
            options: labelOptions(MUSTERI_DOC_TYPE_LABELS),
          },
        ]}
      />
      <DocumentsView
        shortNote
        customers={customers}
        companyId={companyId}
        customerId={customers.find(({ id }) => id === filters.musteri)?.id}
        docType={MUSTERI_DOC_TYPES.find((type) => type === filters.tur)}
        search={String(filters.ara ?? '')}
      />
    </div>
  );
}

export const DocumentsPage = () => (
  <AccessGate title={TITLE}>
    <DocumentsContent />
  </AccessGate>
);
