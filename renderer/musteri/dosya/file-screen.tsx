/*
 * Shows one customer's file, or a picker when no customer is named. CustomerFileRoute reads the id
 * from the search parameters and chooses between the two, behind the access gate. The file content
 * loads the customer once and passes it to the identity card and to the panel of the active tab,
 * which do their own work from there. The picker does not hold a selection: choosing a customer
 * navigates to the same screen with an id, and the route then shows the file.
 */
import { useSearch } from '@tanstack/react-router';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { Timeline } from '#kit/steps/timeline.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { MUSTERI_DOSYA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useGoTo } from '../../app/links/use-links.ts';
import type { SearchParams } from '../../app/routes/definitions.ts';
import { DocumentsView } from '../belgeler/documents-view.tsx';
import { AccessGate, CustomerHeader, Hindered, Loading } from '../common/access-gate.tsx';
import { customerOptions } from '../common/actions.tsx';
import { CustomerPromises } from '../tahsilat/promise-list.tsx';
import { customerCardForm, useCustomerStatus, useOpenCustomer } from './customer-form.ts';
import { IdentityCard } from './identity-card.tsx';
import { CariPanel } from './panels/cari.tsx';
import { EntriesPanel } from './panels/entries.tsx';
import { FinancialsPanel } from './panels/financials.tsx';
import { LimitsPanel } from './panels/limits.tsx';
import { OpinionsPanel } from './panels/opinions.tsx';

const TITLE = 'Müşteri Dosyası';

/**
 * Each value must match a condition in the TabBar below; a tab added here without one would open
 * empty. as const keeps the values as literal types, so the comparisons there are checked.
 */
const TABS = [
  { value: 'notlar', label: 'Notlar' },
  { value: 'gorusler', label: 'Görüşler' },
  { value: 'limitler', label: 'Limitler' },
  { value: 'mali', label: 'Mali özetler' },
  { value: 'belgeler', label: 'Belgeler' },
  { value: 'cari', label: 'Cari' },
  { value: 'sozler', label: 'Sözler' },
  { value: 'gecmis', label: 'Geçmiş' },
] as const;

/**
 * Shows the recorded changes of this customer, asking for at most 200 entries.
 */
function HistoryPanel({ customer }: { customer: CustomerDetail }) {
  // A reason means that the user may not see the history. It also switches the query off, so no
  // request is sent that would be refused, and it is the text shown in place of the timeline.
  const reason = usePermission().reasonFor('history', 'musteri');
  const { data, error } = useApiQuery(
    'musteri.historyList',
    { customerId: customer.id, limit: 200 },
    { enabled: !reason },
  );
  if (data) return <Timeline items={data} emptyText="Bu dosyada henüz değişiklik kaydı yok." />;
  // Reached without data, in three cases taken in order: no right, a failed request, or still
  // loading. The right comes first because a disabled query reports neither data nor an error.
  return (
    <p className="text-muted text-sm">{reason ?? (error ? errorMessage(error) : 'Geçmiş yükleniyor…')}</p>
  );
}

function CustomerFileContent({ id, openComment }: { id: string; openComment: boolean }) {
  // The customer is undefined until the first answer, so everything that reads its fields stays
  // below the early return. The hooks have to stay above it, since React needs them called in the
  // same order on each render.
  const { data: customer, error, refetch } = useApiQuery('musteri.customerGet', { id });
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const form = useContractForm();
  const status = useCustomerStatus();
  // Tests for the customer before the error, so a file already loaded stays on screen if an error
  // is reported later. With no customer, an error offers a retry and anything else shows the
  // loading view.
  if (!customer)
    return (
      <Hindered title={TITLE}>
        {error ? <QueryErrorNotice error={error} what="Müşteri dosyası" onRetry={refetch} /> : <Loading />}
      </Hindered>
    );

  // Only the active tab's panel is mounted, so the others send no requests and a panel's local
  // state is lost on switching. The documents tab passes a list with this one customer, which
  // makes it the sole choice for uploading. The report sends kapali as true whatever the file's
  // status, while the list screen sends it according to its switch.
  return (
    <div className="grid min-w-0 gap-4">
      <CustomerHeader
        title={customer.title}
        ozet={false}
        actions={
          <>
            <RaporAlDugmesi
              code={MUSTERI_DOSYA_REPORT_CODE}
              params={{ sirket: customer.companyId, musteri: id, kapali: true }}
            />
            <ActionButton
              variant="outline"
              disabledReason={status.lockedReason(customer)}
              onClick={() => status.ask(customer)}
            >
              {status.labelOf(customer)}
            </ActionButton>
            <ActionButton
              permission="edit"
              module="musteri"
              onClick={() => form.open(customerCardForm(customer))}
            >
              Kartı düzenle
            </ActionButton>
          </>
        }
      />
      <IdentityCard customer={customer} />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'notlar' && <EntriesPanel customer={customer} openComment={openComment} />}
        {tab === 'gorusler' && <OpinionsPanel customer={customer} />}
        {tab === 'limitler' && <LimitsPanel customer={customer} />}
        {tab === 'mali' && <FinancialsPanel customer={customer} />}
        {tab === 'belgeler' && (
          <DocumentsView customers={[customer]} companyId={customer.companyId} customerId={id} />
        )}
        {tab === 'cari' && <CariPanel customer={customer} />}
        {tab === 'sozler' && <CustomerPromises companyId={customer.companyId} musteriId={id} />}
        {tab === 'gecmis' && <HistoryPanel customer={customer} />}
      </TabBar>
      {form.drawer}
      {status.dialog}
    </div>
  );
}

/**
 * Stands in for the file when the address names no customer, offering the open customers of the
 * current scope and a way back to the full list.
 */
function CustomerPicker() {
  const { companyId } = useNakitScope();
  const list = useApiQuery('musteri.customerList', { companyId, includeClosed: false });
  const openCustomer = useOpenCustomer();
  const goTo = useGoTo();
  // The select appears once there is at least one customer. Its value is fixed at empty because it
  // works as a jump menu: a choice navigates at once instead of being stored, and the check on id
  // ignores the empty choice.
  return (
    <div className="grid gap-5">
      <CustomerHeader
        title={TITLE}
        ozet={false}
        description="Bir müşteri dosyası seçin. Dosyalar listesinden de bir satıra tıklayarak açabilirsiniz."
      />
      <QueryErrorNotice error={list.error} what="Müşteri listesi" onRetry={list.refetch} />
      <EmptyState
        title="Müşteri seçilmedi"
        description="Açmak istediğiniz müşteri dosyasını seçin veya Müşteri Dosyaları listesine dönün."
        action={
          <div className="flex flex-wrap items-end gap-3 text-left">
            {Boolean(list.data?.length) && (
              <SelectField
                className="w-72"
                label="Müşteri seç"
                emptyLabel="Müşteri seçin"
                value=""
                options={customerOptions(list.data)}
                onChange={(id) => id && openCustomer(id)}
              />
            )}
            <Button variant="outline" onClick={() => goTo({ path: '/musteri/dosyalar' })}>
              Müşteri Dosyaları listesi
            </Button>
          </div>
        }
      />
    </div>
  );
}

export function CustomerFileRoute() {
  // strict: false reads the search parameters without tying the component to one route, so neither
  // value is certain to be present.
  const { id, yorum }: SearchParams = useSearch({ strict: false });
  // An id that is not a string leads to the picker. The key remounts the content for another
  // customer, so an open form or dialog does not pass from one file to the next. yorum is turned
  // into text first, so the number 1 and the string '1' both ask for the comment form.
  return (
    <AccessGate title={TITLE}>
      {typeof id === 'string' ? (
        <CustomerFileContent key={id} id={id} openComment={String(yorum) === '1'} />
      ) : (
        <CustomerPicker />
      )}
    </AccessGate>
  );
}
