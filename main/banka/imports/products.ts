// The lists whose lines become products: DBS invoices and letters of credit.
import { defaultCashNoncash, LC_PRODUCT_TYPE } from '#shared/banka/kredi/product-types.ts';
import { unmatchedBanks } from '#shared/banka/liste/bank-names.ts';
import { readDbsSheets } from '#shared/banka/liste/dbs.ts';
import { extractLcLines } from '#shared/banka/liste/letters-of-credit.ts';
import { type ProductLine, planProductImport } from '#shared/banka/liste/product-lines.ts';
import {
  dbsImportApply,
  dbsImportPreview,
  lcImportApply,
  lcImportPreview,
} from '#shared/contracts/banka/imports.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { products } from '../../db/schema/index.ts';
import { findImportedKeys } from '../../db/stores/banka/products.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { announce } from '../records/writer.ts';
import {
  activeBanks,
  assertApplicable,
  assertNotAhead,
  type ImportFile,
  type ImportSessions,
  sheetOf,
} from './import-file.ts';

export function registerDbsImport(router: Router, sessions: ImportSessions): void {
  router.handle(dbsImportPreview, (input, ctx) => previewDbs(input, ctx, sessions));
  router.handle(dbsImportApply, (input, ctx) =>
    addProducts(input, ctx, sessions, previewDbs(input, ctx, sessions), 'DBS'),
  );
}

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

const planned = (
  { companyId, excluded }: ListInput,
  { db }: HandlerContext,
  file: ImportFile,
  lines: readonly ProductLine[],
) => ({
  ...planProductImport(file.kind, lines, excluded, (keys) => findImportedKeys(db, companyId, keys)),
  file,
  fileName: file.fileName,
  unmatchedBanks: unmatchedBanks(lines),
});

function previewDbs(input: ListInput, ctx: HandlerContext, sessions: ImportSessions) {
  const file = sessions.fileOf(ctx, input.token, 'dbs');
  const { banks, findBank } = activeBanks(ctx, input.bankAssignments);
  const read = readDbsSheets(input.sheet ? [sheetOf(file, input.sheet)] : file.sheets, findBank);
  return { ...read, ...planned(input, ctx, file, read.lines), banks };
}

function previewLc(input: InputOf<typeof lcImportPreview>, ctx: HandlerContext, sessions: ImportSessions) {
  const { sheet, mapping, defaultBankId, defaultCurrency: currency = '' } = input;
  const file = sessions.fileOf(ctx, input.token, 'akreditif');
  const { banks, findBank } = activeBanks(ctx, input.bankAssignments);
  const bankId = banks.find(({ id }) => id === defaultBankId)?.id ?? null;
  const read = extractLcLines(sheetOf(file, sheet), mapping, { bankId, currency }, findBank);
  return { ...read, ...planned(input, ctx, file, read.lines), banks, sheet, warnings: [] };
}

function addProducts(
  input: ListInput & { productType: string; asOf: string },
  ctx: HandlerContext,
  sessions: ImportSessions,
  { file, fileName, fresh, summary }: ReturnType<typeof planned>,
  listName: string,
) {
  const { companyId, productType, asOf } = input;
  requireActiveCompany(ctx, companyId);
  assertNotAhead(ctx, asOf);
  assertApplicable(
    summary.errorCount,
    fresh.length,
    'Eklenecek yeni satır yok; satırlar daha önce yüklenmiş veya çıkarılmış.',
  );
  const fileId = sessions.saveImportFile(ctx, input, file);
  const shared = {
    companyId,
    productType,
    cashNoncash: defaultCashNoncash(productType),
    riskDate: asOf,
    importFileId: fileId,
  };
  for (const { bankId, currency, amountMinor, due, vendor, reference, importKey } of fresh)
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
        counterparty: vendor || null,
        contractNo: reference || null,
      },
      ctx.repo,
      `${listName} Excel yüklemesi: ${fileName}`,
    );
  const result = { added: fresh.length, skippedDuplicates: summary.duplicateCount, fileId };
  announce(ctx, {
    table: 'products',
    id: fileId,
    companyId,
    after: { ...result, fileName, productType, asOf },
  });
  return result;
}
