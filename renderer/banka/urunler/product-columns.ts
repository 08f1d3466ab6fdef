/*
 * Defines the columns of the product list, each reading its value from a ListedProduct.
 */
import { columnsOf } from '#kit/table/columns-of.tsx';
import { RISK_TYPE_LABELS } from '#shared/banka/kredi/terms.ts';
import type { ListedProduct } from '#shared/contracts/banka/products.ts';

/**
 * Currency is looked up per row, since one list can hold products in different currencies.
 */
const column = columnsOf<ListedProduct>((product) => product.currency);

/**
 * An empty cashNoncash is passed on as it is; the label is looked up only for a set value.
 */
export const PRODUCT_COLUMNS = [
  column.text('Ürün türü', (product) => product.productType, { givesWay: false }),
  column.text('Sözleşme no', (product) => product.contractNo, { givesWay: true }),
  column.figure('Güncel risk', (product) => product.risk),
  column.figure('Kalan ödeme', (product) => product.remaining),
  column.date('Sıradaki vade', (product) => product.nextDueDate, { late: (product) => product.overdue }),
  column.date('Son vade', (product) => product.maturityDate, { givesWay: true }),
  column.text('Risk türü', (product) => product.cashNoncash && RISK_TYPE_LABELS[product.cashNoncash]),
  column.currency(),
];
