/*
 * Replaces the instalments of one loan with those in a bank's payment plan. PlanImportWizard adds
 * the product's id to the session's input and previews it; reviewOf fits the plan lines to the
 * shared line table and gathers the facts for the check step. Applying sends the previewed input
 * together with the product's version.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { isMapped } from '#shared/banka/liste/mapping.ts';
import type { PlanImportPreview } from '#shared/contracts/banka/imports.ts';
import type { Product } from '#shared/contracts/banka/products.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { type ListImport, useImportSession } from './choices.ts';
import { dueAndAmount } from './columns.ts';
import { ListWizard, type Review } from './list-wizard.tsx';
import { LineTable, MappingStep, Warnings } from './steps.tsx';

/**
 * LineTable needs a key and a list of problems on its lines; reviewOf adds both to the preview's
 * lines.
 */
type Line = PlanImportPreview['lines'][number] & { key: string; problems: string[] };
const column = columnsOf<Line>();

const COLUMNS = [
  column.text('Taksit no', ({ number }) => number),
  ...dueAndAmount<Line>(),
  column.text('Ödeme', ({ paid }) => (paid ? 'Ödendi' : 'Bekliyor'), { givesWay: false }),
];

function reviewOf(
  list: ListImport,
  { lines, summary, meta, notes }: PlanImportPreview,
  currency: string,
): Review {
  // The row number as text becomes the key that the session stores when a line is taken out. A
  // line already taken out shows no problem, since it will not be imported.
  const listed = lines.map((line) => ({
    ...line,
    key: String(line.sourceRow),
    problems: line.problem && !line.excluded ? [line.problem] : [],
  }));
  // The plan total is given only when no line has an error. Amounts from the file's heading use
  // the file's own currency if it names one, otherwise the loan's.
  return {
    notes: <Warnings texts={notes} />,
    table: <LineTable list={list} lines={listed} columns={COLUMNS} />,
    facts: {
      Taksit: formatInteger(summary.count),
      'Ödenmiş taksit': formatInteger(summary.paidCount),
      'Plan toplamı': !summary.errorCount && formatMoneyMinor(summary.totalMinor, currency),
      'Dosyadaki kredi tutarı': formatMoneyMinor(meta.drawnAmountMinor, meta.currency || currency),
      'Dosyadaki güncel anapara': formatMoneyMinor(meta.principalMinor, meta.currency || currency),
      'Dosyadaki kullanım tarihi': meta.drawnDate && formatDate(meta.drawnDate),
    },
    errorCount: summary.errorCount,
    idleReason: !summary.count && 'Dosyadan okunan taksit satırı yok.',
    outcome:
      'Yürürlükteki taksitler iptal edilir, yerlerine dosyadakiler yazılır. Ürünün vadesi son taksitin vadesi olur.',
  };
}

export function PlanImportWizard({ product, onDone }: { product: Product; onDone(): void }) {
  const list = useImportSession('plan', product.companyId);
  const { mapping, excluded } = list.input;
  // Turns the stored keys back into row numbers: taking out row 12 stores '12' and sends 12.
  const input = { ...list.input, productId: product.id, excludedRows: excluded.map(Number) };
  const apply = useApiMutation('bankImport.planApply', {
    onError: notifyError,
    // The count comes from the saved instalments in the answer, not from the preview.
    onSuccess({ installments }) {
      notifySuccess(`Taksit planı kaydedildi: ${installments.length} taksit.`);
      onDone();
    },
  });
  // Both columns must be chosen before they are compared, so two missing columns are not reported
  // as the same one. With both set to column 3, the settings step asks for two different columns;
  // with 3 and 4 the reason is false and the user can go on.
  const mapped = isMapped(mapping, 'date') && isMapped(mapping, 'amount');
  return (
    <ListWizard
      list={list}
      help="Bankanın verdiği ödeme planını seçin. Her taksitin vadesi, toplam tutarı ve varsa ödendi bilgisi okunur."
      settings={<MappingStep list={list} />}
      settingsReason={
        mapped
          ? mapping.date === mapping.amount && 'Vade ve taksit tutarı için iki ayrı sütun seçin.'
          : 'Vade ve taksit tutarı sütunlarını seçin.'
      }
      preview={useApiQuery('bankImport.planPreview', input, list.previewOptions)}
      review={(preview) => reviewOf(list, preview, product.currency)}
      onApply={() => apply.mutate({ ...input, productVersion: product.version })}
      applying={apply.isPending}
    />
  );
}
