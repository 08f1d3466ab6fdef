// The lists whose lines become products: DBS invoices and letters of credit.
import {
  DBS_PRODUCT_TYPE,
  defaultCashNoncash,
  findProductType,
  LC_PRODUCT_TYPE,
} from '#shared/banka/kredi/product-types.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import { countedPayments, remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { unmatchedBanks } from '#shared/banka/liste/bank-names.ts';
import { readDbsSheets } from '#shared/banka/liste/dbs.ts';
import { extractLcLines } from '#shared/banka/liste/letters-of-credit.ts';
import type { OpenItem } from '#shared/banka/liste/open-items.ts';
import { type Correction, type ProductLine, planProductImport } from '#shared/banka/liste/product-lines.ts';
import type { ImportKind } from '#shared/banka/liste/vocabulary.ts';
import {
  dbsImportApply,
  dbsImportPreview,
  lcImportApply,
  lcImportPreview,
} from '#shared/contracts/banka/imports.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { products } from '../../db/schema/index.ts';
import { findImportedKeys, listProducts } from '../../db/stores/banka/products.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { lastPaymentOf } from '../products/validate.ts';
import { announce } from '../records/writer.ts';
import { paymentsWithoutPlan } from '../risk/risk-data.ts';
import {
  activeBanks,
  assertApplicable,
  assertNotAhead,
  type ImportFile,
  type ImportSessions,
  otherOwner,
  sheetOf,
} from './import-file.ts';

/**
 * Applying runs the same preview function again on the held file instead of taking rows from the
 * screen. So the lines are weighed against the products as they stand at that moment, and a line
 * that was stored since the preview can be told apart.
 */
export function registerDbsImport(router: Router, sessions: ImportSessions): void {
  router.handle(dbsImportPreview, (input, ctx) => previewDbs(input, ctx, sessions));
  router.handle(dbsImportApply, (input, ctx) =>
    addProducts(input, ctx, sessions, previewDbs(input, ctx, sessions), 'DBS'),
  );
}

/**
 * The letter of credit contract gives no product type of its own to `addProducts`, so the fixed
 * one is put in here; the DBS input already carries one.
 */
export function registerLcImport(router: Router, sessions: ImportSessions): void {
  router.handle(lcImportPreview, (input, ctx) => previewLc(input, ctx, sessions));
  router.handle(lcImportApply, (input, ctx) =>
    addProducts(
      { ...input, productType: LC_PRODUCT_TYPE.value },
      ctx,
      sessions,
      previewLc(input, ctx, sessions),
      'Akreditif',
    ),
  );
}

type ListInput = InputOf<typeof dbsImportPreview>;

/**
 * Both previews end here. The lines that were read are set against the company's open products,
 * the stored import keys and the keys of closed products, and `planProductImport` decides which
 * are fresh and which are corrections. The plan's own warnings are taken out and joined after
 * those of the reading, so the result has one list.
 */
const planned = (
  { companyId, excluded, asOf }: ListInput,
  ctx: HandlerContext,
  file: ImportFile,
  { lines, warnings }: { lines: readonly ProductLine[]; warnings: readonly string[] },
) => {
  const day = asOf ?? todayOf(ctx);
  // A closed product counts from the day it was closed. With `closedFrom` 2024-05-10, a list as of
  // 2024-05-01 doesn't find it among the closed ones, while a list of 2024-05-10 does. Without a
  // closing day it counts as closed on any day, and a product without an import key falls out.
  const closed = listProducts(ctx.db, { companyIds: [companyId], statuses: ['kapali'] });
  const { planWarnings, ...plan } = planProductImport(file.kind, lines, excluded, {
    items: openItemsOf(ctx.db, companyId, file.kind),
    storedAmong: (keys) => findImportedKeys(ctx.db, companyId, keys),
    closed: new Set(
      closed.flatMap(({ importKey, closedFrom }) => ((closedFrom ?? '') <= day && importKey) || []),
    ),
    asOf: day,
  });
  return {
    ...plan,
    warnings: [...warnings, ...planWarnings],
    file,
    fileName: file.fileName,
    unmatchedBanks: unmatchedBanks(lines),
  };
};

/** What a list of the kind speaks of: the products that it brought, and those of its type that were entered by hand. */
function openItemsOf(db: Db, companyId: string, kind: ImportKind): OpenItem[] {
  // A product belongs to the list if its type matches or if its key begins with the kind, such as
  // `dbs|`. The key still finds an imported product whose type was changed by hand later.
  const type = kind === 'dbs' ? DBS_PRODUCT_TYPE.value : LC_PRODUCT_TYPE.value;
  const rows = listProducts(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ productType, importKey }) =>
      findProductType(productType)?.name === type || importKey?.startsWith(`${kind}|`),
  );
  // Payments are read once for all rows and grouped, so the loop below needs no query of its own
  // for a product.
  const payments = Map.groupBy(paymentsWithoutPlan(db, rows), ({ productId }) => productId);
  return rows.map((row) => {
    const product = toEngineProduct(row);
    const paid = countedPayments(product, payments.get(row.id) ?? []);
    // What is owed may be unknown, and then `amountMinor` stays empty. A remainder of zero is
    // still a decimal object and becomes 0. The paid part is the difference: 100000 used and 60000
    // owed give 40000, and it can't fall below 0.
    const owed = remainingOfProduct(product, paid);
    const amountMinor = owed && decimalToMinor(owed);
    return {
      ...row,
      due: row.maturityDate,
      paidOn:
        paid
          .map(({ paidDate }) => paidDate)
          .sort()
          .at(-1) ?? null,
      amountMinor,
      paidMinor: Math.max((row.usedAmountMinor ?? row.currentRiskMinor ?? 0) - (amountMinor ?? 0), 0),
      vendor: row.counterparty ?? '',
      reference: row.contractNo ?? '',
    };
  });
}

/**
 * Without a chosen sheet all sheets of the file are read. The fields of `planned` must be spread
 * after those of `read`, for its `warnings` already hold the ones of the reading and would
 * otherwise be overwritten by the shorter list.
 */
function previewDbs(input: ListInput, ctx: HandlerContext, sessions: ImportSessions) {
  const file = sessions.fileOf(ctx, input.token, 'dbs');
  const { banks, findBank } = activeBanks(ctx, input.bankAssignments);
  const read = readDbsSheets(input.sheet ? [sheetOf(file, input.sheet)] : file.sheets, findBank);
  return { ...read, ...planned(input, ctx, file, read), banks };
}

function previewLc(input: InputOf<typeof lcImportPreview>, ctx: HandlerContext, sessions: ImportSessions) {
  const { sheet, mapping, defaultBankId, defaultCurrency: currency = '' } = input;
  const file = sessions.fileOf(ctx, input.token, 'akreditif');
  const { banks, findBank } = activeBanks(ctx, input.bankAssignments);
  // The default bank is taken only if it is among the active ones; another id becomes null and
  // doesn't reach the lines.
  const bankId = banks.find(({ id }) => id === defaultBankId)?.id ?? null;
  const list = sheetOf(file, sheet);
  const read = extractLcLines(list, mapping, { bankId, currency }, findBank);
  // The warnings of `otherOwner` come first. They are passed on to `planned` in place of the
  // reading's own, because its `warnings` are the ones that end up in the result.
  const warnings = [...otherOwner(ctx, input.companyId, list, mapping), ...read.warnings];
  return { ...read, ...planned(input, ctx, file, { ...read, warnings }), banks, sheet };
}

/**
 * Writes what the preview planned. The checks stand before the first write: the company must be
 * active, the day is checked by `assertNotAhead`, and there must be something to apply.
 * Corrections count as work too, so a list with no fresh line and two corrections passes on a
 * count of 2.
 */
function addProducts(
  input: ListInput & { productType: string; asOf: string },
  ctx: HandlerContext,
  sessions: ImportSessions,
  { file, fileName, fresh, corrections, summary }: ReturnType<typeof planned>,
  listName: string,
) {
  const { companyId, productType, asOf } = input;
  requireActiveCompany(ctx, companyId);
  assertNotAhead(ctx, asOf);
  assertApplicable(
    summary.errorCount,
    fresh.length + corrections.length,
    'Eklenecek yeni satır yok; satırlar daha önce yüklenmiş veya çıkarılmış.',
  );
  // The file is stored before the products, since the fresh ones carry its id.
  const fileId = sessions.saveImportFile(ctx, input, file);
  const shared = {
    companyId,
    productType,
    cashNoncash: defaultCashNoncash(productType),
    riskDate: asOf,
    importFileId: fileId,
  };
  // A fresh product starts with the list's amount both as used amount and as current risk, as of
  // the list's day. A paid amount of 0 and empty texts are stored as null, so "nothing known" has
  // one form.
  for (const { bankId, currency, amountMinor, paidMinor, due, vendor, reference, importKey } of fresh)
    saveWithHistory(
      products,
      {
        ...shared,
        bankId,
        currency,
        importKey,
        maturityDate: due,
        usedAmountMinor: amountMinor,
        currentRiskMinor: amountMinor,
        listPaidMinor: paidMinor || null,
        counterparty: vendor || null,
        contractNo: reference || null,
      },
      ctx.repo,
      `${listName} Excel yüklemesi: ${fileName}`,
    );
  for (const line of corrections) correctItem(ctx, line, asOf, `${listName} Excel yüklemesi: ${fileName}`);
  const result = {
    added: fresh.length,
    updated: corrections.length,
    skippedDuplicates: summary.duplicateCount,
    fileId,
  };
  // One announcement stands for the whole import, under the file's id and with the counts instead
  // of the single rows.
  announce(ctx, {
    table: 'products',
    id: fileId,
    companyId,
    after: { ...result, fileName, productType, asOf },
  });
  return result;
}

/** The list's amount holds what was paid until then; a day to which the old maturity was put off says nothing of the new one. */
function correctItem(
  ctx: HandlerContext,
  {
    item,
    due,
    amountMinor,
    wholeMinor,
    importKey,
  }: Omit<Correction, 'importKey'> & { importKey: string | null },
  asOf: string,
  reason: string,
): void {
  // The product is read again here for its present version and amounts; if it can't be found, the
  // correction is passed over without an error.
  const stored = findById(ctx, products, item.id);
  if (!stored) return;
  // Say 80000 is stored, 70000 is still open after a payment of 10000, and the list says 60000. If
  // the whole is larger than the list's amount, the risk becomes 60000 + 80000 - 70000 = 70000, so
  // that subtracting the payment again gives 60000. Otherwise the risk is set to 60000 as of the
  // list's day, with the last payment noted beside it, and the 10000 that the open amount fell by
  // is kept as paid by the list.
  const owed = stored.currentRiskMinor ?? stored.usedAmountMinor ?? 0;
  // What the list doesn't know of stays a payment on the whole, and may still be taken back.
  const risk =
    wholeMinor > amountMinor
      ? { currentRiskMinor: amountMinor + owed - (item.amountMinor ?? owed) }
      : {
          currentRiskMinor: amountMinor,
          riskDate: asOf,
          riskPaymentId: lastPaymentOf(ctx.db, stored),
          listPaidMinor: Math.max((item.amountMinor ?? owed) - amountMinor, 0) || null,
        };
  saveWithHistory(
    products,
    {
      id: stored.id,
      version: stored.version,
      maturityDate: due,
      usedAmountMinor: wholeMinor,
      ...risk,
      followupDate: due === stored.maturityDate ? stored.followupDate : null,
      importKey,
    },
    ctx.repo,
    reason,
  );
}
