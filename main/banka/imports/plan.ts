/*
 * Reads a loan's instalment plan from an opened file and puts it in place of the product's plan.
 * The preview collects the readable rows, the errors and a set of notes that compare the file with
 * the product. Apply runs the same preview, refuses on a wrong amount currency, errors, no rows or
 * too many rows, and only then replaces the plan, stores the file and announces the change.
 * Nothing is written in part: an unreadable row has to be fixed or excluded first.
 */
import { MAX_INSTALLMENT_COUNT } from '#shared/banka/kredi/terms.ts';
import {
  extractPlanLines,
  extractPlanMeta,
  planDoubts,
  planFileRows,
} from '#shared/banka/liste/plan-file.ts';
import { problemsOf } from '#shared/banka/liste/product-lines.ts';
import { planImportApply, planImportPreview } from '#shared/contracts/banka/imports.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { currencyOfHeading } from '#shared/kur/heading-currency.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { replaceInstallmentPlan } from '../products/plan.ts';
import { requireProduct } from '../products/service.ts';
import { announce } from '../records/writer.ts';
import { type ImportSessions, otherOwner, sheetOf } from './import-file.ts';

export function registerPlanImport(router: Router, sessions: ImportSessions): void {
  router.handle(planImportPreview, (input, ctx) => preview(input, ctx, sessions));
  router.handle(planImportApply, (input, ctx) => apply(input, ctx, sessions));
}

/**
 * Defaults for the parts that a file may not give. A row is spread over them, so its own values
 * win and the remaining parts are null.
 */
const NO_PARTS = {
  principalMinor: null,
  interestMinor: null,
  commissionMinor: null,
  otherMinor: null,
  note: null,
};

function preview(input: InputOf<typeof planImportPreview>, ctx: HandlerContext, sessions: ImportSessions) {
  const file = sessions.fileOf(ctx, input.token, 'plan');
  const product = requireProduct(ctx, input);
  const sheet = sheetOf(file, input.sheet);
  // An unmapped header or amount column falls back to index -1, which finds no cell, so the lookup
  // itself doesn't fail.
  const heading = cellText(sheet.rows[input.mapping.header ?? -1]?.[input.mapping.amount ?? -1]);
  // A heading that names no currency raises no objection. One that does, such as “Taksit Tutarı
  // (EUR)” for a TRY loan, makes the column unusable.
  const columnCurrency = currencyOfHeading(heading);
  // Why the chosen amounts can't be this loan's.
  const otherCurrency =
    columnCurrency && columnCurrency !== product.currency
      ? `“${heading}” sütunu ${columnCurrency} tutar içeriyor; ürünün para birimi ${product.currency}. Tutar sütununu değiştirin.`
      : null;
  // Rows are excluded by their number in the sheet, the same number the error messages show.
  const excludedRows = new Set(input.excludedRows);
  const lines = extractPlanLines(sheet, input.mapping).map((line) => ({
    ...line,
    excluded: excludedRows.has(line.sourceRow),
  }));
  // Excluded lines stay in the returned list but don't count towards errors, totals or doubts.
  const used = lines.filter(({ excluded }) => !excluded);
  const { rows, errors } = planFileRows(used);
  const meta = extractPlanMeta(sheet.rows);
  const { expectedCount, currency, drawnAmountMinor } = meta;
  // Counts one error for an unreadable line. With three lines and one bad date this gives 3 − 1 =
  // 2, which differs from a stated count of 3 and brings the note below.
  const valid = used.length - errors.length;
  // Notes are pairs of a condition and a text, and the texts whose condition holds are kept. They
  // inform the user; of these, the amount column's currency is the one that apply checks itself. A
  // count, currency or drawn amount that the file or product doesn't give is not compared.
  return {
    file,
    product,
    rows,
    errors,
    otherCurrency,
    fileName: file.fileName,
    sheet: sheet.name,
    lines,
    meta,
    summary: {
      count: used.length,
      totalMinor: rows.reduce((sum, { totalMinor }) => sum + totalMinor, 0),
      paidCount: used.filter(({ paid }) => paid).length,
      errorCount: errors.length,
    },
    notes: problemsOf(
      [otherCurrency !== null, otherCurrency ?? ''],
      ...otherOwner(ctx, product.companyId, sheet, input.mapping).map((doubt) => [true, doubt] as const),
      ...planDoubts(sheet, input.mapping, used).map((doubt) => [true, doubt] as const),
      [
        expectedCount !== null && expectedCount !== valid,
        `Dosyada taksit sayısı ${expectedCount} yazıyor; okunan geçerli satır sayısı ${valid}. Eksik veya fazla satır olabilir.`,
      ],
      [
        currency !== '' && currency !== product.currency,
        `Dosyadaki para birimi ${currency}; ürünün para birimi ${product.currency}.`,
      ],
      [
        drawnAmountMinor !== null &&
          product.usedAmountMinor !== null &&
          drawnAmountMinor !== product.usedAmountMinor,
        'Dosyadaki kullanılan kredi tutarı ürün kaydındaki kullanılan tutardan farklı; kayıtları kontrol edin.',
      ],
      [rows.length > 0 && product.status !== 'aktif', 'Ürün kapalı veya arşivde; plan uygulanamaz.'],
    ),
  };
}

function apply(input: InputOf<typeof planImportApply>, ctx: HandlerContext, sessions: ImportSessions) {
  const { file, product, rows, errors, otherCurrency } = preview(input, ctx, sessions);
  // Checked before the rows, because amounts from a column in another currency are wrong however
  // well they read.
  if (otherCurrency) throw new ZvError('DOGRULAMA', otherCurrency);
  const most = MAX_INSTALLMENT_COUNT.value;
  // The first condition that holds becomes the message. Errors come first, so a file with nothing
  // but unreadable rows tells what is wrong with them instead of saying that it has no rows.
  const [refusal] = problemsOf(
    [
      errors.length > 0,
      `Hatalı satırlar var; plan uygulanmadı. ${errors.join(' ')} Satırları çıkarıp yeniden deneyin.`,
    ],
    [!rows.length, 'Dosyadan okunan taksit satırı yok; sütun eşlemesini kontrol edin.'],
    [rows.length > most, `Plan en fazla ${most} taksit içerebilir.`],
  );
  if (refusal) throw new ZvError('DOGRULAMA', refusal);
  // A reason given by the user takes precedence over the one built from the file name.
  const reason = input.reason ?? `Taksit planı dosyadan okundu: ${file.fileName}`;
  const lines = rows.map((row) => ({ ...NO_PARTS, ...row }));
  // Passes on the product version that came with the request, not the one just read, so the
  // version the user worked from goes along with the new plan.
  const plan = replaceInstallmentPlan(ctx, product, input.productVersion, lines, reason);
  // Stored after the plan was replaced: if that step throws, no file is saved.
  const fileId = sessions.saveImportFile(ctx, input, file);
  // `product` was read before the replacement and still has the old maturity date; the new one
  // comes from the returned plan.
  announce(ctx, {
    table: 'products',
    id: product.id,
    companyId: product.companyId,
    reason,
    before: { maturityDate: product.maturityDate },
    after: { maturityDate: plan.product.maturityDate, installmentCount: lines.length, fileId },
  });
  return { ...plan, fileId };
}
