/*
 * Shows one bank in a wide dialog: its contact facts on top, and below them tabs with the records
 * held there. Seven tabs share the generic Records component, which asks one list operation for
 * active records and links to the screen where they are kept; the accounts tab brings its own
 * component. The company comes from useBankaScope and not from the props, so the lists follow the
 * scope of the rest of the module.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowUpRightIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { call } from '#renderer/app/api/call.ts';
import { queryKeyOf } from '#renderer/app/api/hooks.ts';
import { CLOSABLE_STATUS_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { Bank } from '#shared/contracts/banka/banks.ts';
import type { OperationName } from '#shared/contracts/registry.ts';
import { Facts } from '../frame/facts.tsx';
import { useBankaScope } from '../frame/scope.ts';
import { COST_COLUMNS, MERCHANT_COLUMNS } from '../maliyet/columns.ts';
import { LIMIT_COLUMNS } from '../risk/limit-columns.ts';
import { PROCESS_COLUMNS } from '../surec/process-columns.ts';
import { COLLATERAL_COLUMNS, INSURANCE_COLUMNS } from '../teminat/columns.ts';
import { PRODUCT_COLUMNS } from '../urunler/product-columns.ts';
import { AccountsTab } from './accounts-tab.tsx';

const TABS = [
  { value: 'limit', label: 'Limitler' },
  { value: 'urun', label: 'Ürünler' },
  { value: 'teminat', label: 'Teminatlar' },
  { value: 'sigorta', label: 'Sigortalar' },
  { value: 'pos', label: 'POS' },
  { value: 'surec', label: 'Süreçler' },
  { value: 'maliyet', label: 'Maliyetler' },
  { value: 'hesap', label: 'Hesaplar' },
] as const;
/**
 * Derived from TABS, whose `as const` keeps the values as literals. Since tabContents returns a
 * Record over this type, a tab added to the list without content does not compile.
 */
type TabValue = (typeof TABS)[number]['value'];

interface RecordsProps<Name extends OperationName, Row> {
  name: Name;
  /**
   * Passed in, as `call`, so that the compiler can infer Row from the operation's answer and check
   * that the columns fit it.
   */
  read(name: Name, input: { companyId: string | undefined; bankId: string; status: 'aktif' }): Promise<Row[]>;
  columns: readonly DataColumn<Row>[];
  bankId: string;
  /**
   * The link adds `banka` with the bank's id to this route, the same key from which useListFilters
   * reads its bank filter.
   */
  route: string;
  /**
   * Serves as the table's caption and in the link: "Teminatlar" gives "Teminatlar ekranında aç".
   */
  screen: string;
}

/** The active records of one kind at the bank, and the way to their own screen. */
function Records<Name extends OperationName, Row extends { id: string; companyId: string }>(
  props: RecordsProps<Name, Row>,
) {
  const { name, read, bankId, screen } = props;
  const { companyId, allCompanies, companyName } = useBankaScope();
  // One object makes both the query key and the request, so the two cannot drift apart: another
  // company or bank gets its own cache entry instead of the rows of the last one.
  const input = { companyId, bankId, status: 'aktif' } as const;
  const query = useQuery({ queryKey: queryKeyOf(name, input), queryFn: () => read(name, input) });
  // Placed in front of the other columns while all companies are in view, since rows of several
  // companies could not be told apart otherwise.
  const company = columnsOf<Row>().text('Şirket', (row) => companyName(row.companyId));
  return (
    <div className="grid grid-cols-1 justify-items-stretch gap-3">
      <DataTable
        {...tabloDurumu(query)}
        caption={screen}
        data={query.data}
        columns={allCompanies ? [company, ...props.columns] : props.columns}
        getRowId={(row) => row.id}
        exportable={false}
        maxHeight={280}
        emptyState={<EmptyState compact title="Bu bankada aktif kayıt yok" />}
      />
      <GuardedLink
        to={props.route}
        search={{ banka: bankId }}
        className="inline-flex w-fit items-center gap-1 text-accent hover:underline"
      >
        {screen} ekranında aç
        <ArrowUpRightIcon aria-hidden className="size-4" />
      </GuardedLink>
    </div>
  );
}

/**
 * This builds elements for all eight tabs on each render, which is cheap: React mounts just the
 * one that BankFile picks out, so the queries of the other tabs do not start until their tab is
 * chosen.
 */
const tabContents = (bankId: string): Record<TabValue, ReactNode> => ({
  limit: (
    <Records
      name="bankLimits.list"
      read={call}
      columns={LIMIT_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.limits}
      screen="Limit ve Findeks"
    />
  ),
  urun: (
    <Records
      name="products.list"
      read={call}
      columns={PRODUCT_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.products}
      screen="Ürün Bazlı Riskler"
    />
  ),
  teminat: (
    <Records
      name="collaterals.list"
      read={call}
      columns={COLLATERAL_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.collaterals}
      screen="Teminatlar"
    />
  ),
  sigorta: (
    <Records
      name="insurances.list"
      read={call}
      columns={INSURANCE_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.insurances}
      screen="Sigortalar"
    />
  ),
  pos: (
    <Records
      name="merchants.list"
      read={call}
      columns={MERCHANT_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.merchants}
      screen="Üye İşyerleri (POS)"
    />
  ),
  surec: (
    <Records
      name="bankProcesses.list"
      read={call}
      columns={PROCESS_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.processes}
      screen="Banka Süreçleri"
    />
  ),
  maliyet: (
    <Records
      name="bankCosts.list"
      read={call}
      columns={COST_COLUMNS}
      bankId={bankId}
      route={BANK_ROUTES.costs}
      screen="Banka Maliyetleri"
    />
  ),
  hesap: <AccountsTab bankId={bankId} />,
});

/** Everything that the company has at one bank. */
export function BankFile({ bank, onClose }: { bank: Bank; onClose(): void }) {
  // Also used as the key of the element around the content. Most tabs draw the same Records
  // component in the same place, and without a changing key React would carry the state of one
  // tab's table into the next.
  const [tab, setTab] = useState<TabValue>('hesap');
  const { companyLabel } = useBankaScope();
  // `open` is fixed because the parent mounts the dialog for an opened bank and unmounts it in
  // onClose. An empty note spreads nothing into the facts, so its label is left out, while an
  // empty branch or phone keeps its label and shows EMPTY_VALUE.
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title={bank.name}
      description={`Banka dosyası · ${companyLabel}`}
      width={1000}
    >
      <div className="grid grid-cols-1 gap-4">
        <Facts
          items={{
            Şube: bank.branch,
            Yetkili: bank.contactName,
            Telefon: bank.contactPhone,
            'E-posta': bank.contactEmail,
            Durum: CLOSABLE_STATUS_LABELS[bank.status],
            ...(bank.note && { Not: bank.note }),
          }}
        />
        <TabBar<TabValue> tabs={TABS} value={tab} onChange={setTab}>
          <div key={tab} className="min-h-64">
            {tabContents(bank.id)[tab]}
          </div>
        </TabBar>
      </div>
    </WideDialog>
  );
}
