/*
 * Lists bank products with their risk and remaining payments, and opens the instalment plan dialog
 * for those that have instalments. The dialog is driven by one piece of state, filled either from
 * a row's action or right after a new instalment product is saved. Totals don't use the raw rows:
 * productsHeldOn picks those that count on today's local date.
 */
import { WalletCardsIcon } from 'lucide-react';
import { useState } from 'react';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { CLOSABLE_STATUS_LABELS, CLOSABLE_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { isInstallmentProduct, productTitle } from '#shared/banka/kredi/product.ts';
import { productsHeldOn } from '#shared/banka/kredi/scope.ts';
import {
  type ListedProduct,
  type Product,
  productContracts,
  productSchema,
} from '#shared/contracts/banka/products.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { useListInput } from '../frame/filters.ts';
import { joined, useBankColumn, useBankNames } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { CurrencyTotals } from '../frame/totals.tsx';
import { BankImportButton } from '../ice-aktarma/import-button.tsx';
import { InstallmentPlanDialog } from './plan-dialog.tsx';
import { PRODUCT_COLUMNS } from './product-columns.ts';
import { PRODUCT_FIELDS } from './product-fields.ts';

export function ProductsPage() {
  const { name } = useBankNames();
  // Null means that no dialog is mounted. Closing therefore discards the dialog's chosen tab and
  // proposal rows, and the next opening starts afresh.
  const [planned, setPlanned] = useState<Product | null>(null);
  // Accepts a plain Product and not just a listed one, because the dialog title is also built for
  // a product that has just come back from a save.
  const labelOf = (product: Product) => joined(name(product.bankId), productTitle(product));
  // A new instalment loan says nothing of what falls due until it has its plan.
  const offerPlan = (saved: unknown) => {
    // The form hands over an unknown value, so the schema turns it into a Product and throws if it
    // doesn't fit.
    const product = productSchema.parse(saved);
    // Version 1 is taken as the sign of a first save; a product saved at version 2 or later
    // doesn't bring up the dialog.
    if (product.version === 1 && isInstallmentProduct(product)) setPlanned(product);
  };
  // Products without instalments get an empty action list, so the plan dialog can't be opened from
  // their rows.
  return (
    <RecordListPage<ListedProduct>
      title="Ürün Bazlı Riskler"
      description="Krediler, teminat mektupları ve öteki banka ürünleri; tutarları, vadeleri ve taksit planlarıyla."
      icon={WalletCardsIcon}
      emptyText="Kredilerinizi girin; vadeleri günlük finansa, aylık risklere ve nakit planına buradan geçer."
      table="products"
      query={useApiQuery('products.list', useListInput(CLOSABLE_STATUSES))}
      columns={[useBankColumn<ListedProduct>(), ...PRODUCT_COLUMNS]}
      statuses={CLOSABLE_STATUSES}
      statusLabels={CLOSABLE_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      labelOf={labelOf}
      actions={
        <>
          <BankImportButton kind="dbs" />
          <BankImportButton kind="akreditif" />
        </>
      }
      searchTexts={(product) => [product.counterparty, product.note]}
      figures={(rows) => (
        <CurrencyTotals<ListedProduct>
          title="Güncel risk"
          rows={productsHeldOn({ products: rows }, localDateIso(new Date()))}
          amount={(row) => row.risk}
          name={labelOf}
          beside={{ title: 'Kalan ödeme', amount: (row) => row.remaining }}
        />
      )}
      rowActions={(product) =>
        isInstallmentProduct(product) ? [{ label: 'Taksit planı', onSelect: setPlanned }] : []
      }
      form={{
        contracts: productContracts,
        fields: PRODUCT_FIELDS,
        titles: ['Yeni ürün', 'Ürünü düzenle'],
        saved: ['Ürün eklendi.', 'Ürün güncellendi.'],
        onSaved: offerPlan,
      }}
    >
      {planned && (
        <InstallmentPlanDialog product={planned} title={labelOf(planned)} onClose={() => setPlanned(null)} />
      )}
    </RecordListPage>
  );
}
