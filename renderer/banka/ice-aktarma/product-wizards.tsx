/*
 * Imports bank lists whose lines become products: open DBS invoices and letters of credit. The two
 * wizards differ in their settings and requests but share reviewOf for the preview and outcomes
 * for the result of applying. DBS reads fixed headings and lets the user narrow the import to one
 * sheet, while the letter of credit wizard has its columns mapped by hand. In both, the input that
 * was previewed is also the one applied, with DBS adding the product type at the end.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { chosenOf } from '#kit/form/label-options.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { isMapped } from '#shared/banka/liste/mapping.ts';
import { DBS_PRODUCT_CHOICES, IMPORT_LINE_STATUS_LABELS } from '#shared/banka/liste/vocabulary.ts';
import type { ProductImportPreview } from '#shared/contracts/banka/imports.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { joined } from '../frame/lookups.ts';
import { asOfReason, type ListImport, useImportSession, type WizardProps } from './choices.ts';
import { dueAndAmount } from './columns.ts';
import { ListWizard, type Review } from './list-wizard.tsx';
import {
  AsOfField,
  BankAssignments,
  DefaultCurrencyField,
  FieldGrid,
  LineTable,
  MappingStep,
  Warnings,
} from './steps.tsx';

type Line = ProductImportPreview['lines'][number];
const column = columnsOf<Line>((line) => line.currency);

/**
 * The named argument sets only the column's heading; the cell shows the vendor if there is one and
 * the reference otherwise.
 */
function reviewOf(list: ListImport, preview: ProductImportPreview, named: 'Satıcı' | 'Referans'): Review {
  const { lines, summary, totals, warnings } = preview;
  // Used for lines that carry a bank id but no bank name of their own.
  const bankNames = new Map(preview.banks.map(({ id, name }) => [id, name]));
  // Shown as a warning only when the count is above 0. Repeated lines don't block the import, so
  // the user has to take out the unwanted ones.
  const repeated = `${formatInteger(summary.repeatedCount)} satır, dosyadaki başka bir satırla aynı; her biri ayrı ürün olarak eklenecek.`;
  // The column with the recorded due date and amount appears only when some line would update a
  // product, so that old and new figures can be compared.
  const columns = [
    column.status(IMPORT_LINE_STATUS_LABELS, (line) => line.status, 'Durum', {
      yeni: 'success',
      duzeltilecek: 'warning',
      hata: 'danger',
    }),
    column.text('Banka', (line) => line.bank || bankNames.get(line.bankId ?? '')),
    column.text(named, (line) => line.vendor || line.reference, { givesWay: false }),
    ...dueAndAmount<Line>(),
    column.text('Döviz', (line) => line.currency, { givesWay: false }),
    ...(summary.updateCount
      ? [
          column.text(
            'Kayıtlı olan',
            ({ recorded, currency }) =>
              recorded && joined(formatDate(recorded.due), formatMoneyMinor(recorded.amountMinor, currency)),
          ),
        ]
      : []),
  ];
  // Totals get one fact per currency, because amounts in different currencies can't be added:
  // totals in TRY and USD give two entries. With newCount 0 and updateCount 2, idleReason is false
  // and applying stays open; only when both are 0 does the text block it.
  return {
    notes: <Warnings texts={summary.repeatedCount ? [...warnings, repeated] : warnings} />,
    table: (
      <>
        <BankAssignments list={list} preview={preview} />
        <LineTable list={list} lines={lines} columns={columns} />
      </>
    ),
    facts: {
      Eklenecek: formatInteger(summary.newCount),
      Düzeltilecek: formatInteger(summary.updateCount),
      'Daha önce yüklenmiş': formatInteger(summary.duplicateCount),
      Hatalı: formatInteger(summary.errorCount),
      Çıkarılan: formatInteger(summary.excludedCount),
      ...Object.fromEntries(
        totals.map(({ currency, amountMinor }) => [
          `Eklenecek toplam · ${currency}`,
          formatMoneyMinor(amountMinor, currency),
        ]),
      ),
    },
    errorCount: summary.errorCount,
    idleReason: !(summary.newCount || summary.updateCount) && 'Eklenecek ya da düzeltilecek satır yok.',
    outcome: `${formatInteger(summary.newCount)} satır Ürün Bazlı Riskler ekranına ürün olarak eklenecek, ${formatInteger(summary.updateCount)} kayıtlı ürün düzeltilecek.`,
  };
}

/**
 * Mutation options shared by both wizards. On failure the user is told and onDone is not called,
 * so the wizard stays where it is with its choices.
 */
const outcomes = (name: string, onDone: () => void) => ({
  onError: notifyError,
  // Lines that had been imported before are counted apart, so a second import of the same file can
  // succeed with 0 added.
  onSuccess({
    added,
    updated,
    skippedDuplicates,
  }: Record<'added' | 'updated' | 'skippedDuplicates', number>) {
    notifySuccess(
      `${name} yüklemesi tamamlandı: ${added} ürün eklendi, ${updated} ürün düzeltildi, ${skippedDuplicates} satır daha önce yüklenmişti.`,
    );
    onDone();
  },
});

export function DbsImportWizard({ companyId, onDone }: WizardProps) {
  const list = useImportSession('dbs', companyId);
  const [chosenSheet, setSheet] = useState('');
  const [type, setType] = useState<string>(DBS_PRODUCT_CHOICES[0]);
  // Empty until a file has been picked, which leaves the field with its choice for all sheets.
  const sheets = list.session?.sheets.map(({ name }) => name) ?? [];
  // Replaces the session's own sheet. The choice is matched against the sheets of the current
  // file, and no match is sent as undefined, which the field shows as all sheets.
  const input = { ...list.input, sheet: chosenOf(sheets, chosenSheet) ?? undefined };
  const apply = useApiMutation('bankImport.dbsApply', outcomes('DBS', onDone));
  // There is no column mapping here, so the risk date is the only thing the settings step waits
  // for. The product type is left out of the preview request, so changing it does not fetch a new
  // preview. An answer without lines stops the user at the preview step through emptyReason.
  return (
    <ListWizard
      list={list}
      help="Bankanın açık DBS faturaları listesini seçin. Banka adı, firma adı, vade tarihi, tutar ve para birimi başlıkları aynı satırda olmalıdır."
      settings={
        <FieldGrid>
          <SelectField
            label="Sayfa"
            emptyLabel="Bütün sayfalar"
            options={sheets.map((name) => ({ value: name, label: name }))}
            value={input.sheet ?? ''}
            onChange={setSheet}
          />
          <SelectField
            label="Ürün türü"
            options={DBS_PRODUCT_CHOICES.map((name) => ({ value: name, label: name }))}
            value={type}
            onChange={setType}
          />
          <AsOfField list={list} label="Risk tarihi" />
        </FieldGrid>
      }
      settingsReason={asOfReason(list, 'Risk tarihi')}
      preview={useApiQuery('bankImport.dbsPreview', input, list.previewOptions)}
      review={(preview) => ({
        ...reviewOf(list, preview, 'Satıcı'),
        emptyReason: !preview.lines.length && 'Dosyada DBS satırı bulunamadı.',
      })}
      onApply={() =>
        apply.mutate({ ...input, productType: chosenOf(DBS_PRODUCT_CHOICES, type) ?? DBS_PRODUCT_CHOICES[0] })
      }
      applying={apply.isPending}
    />
  );
}

export function LcImportWizard({ companyId, onDone }: WizardProps) {
  const list = useImportSession('akreditif', companyId);
  const [bankId, setBankId] = useState('');
  const [currency, setCurrency] = useState('');
  // Only active banks are offered as the default. The list is empty while the query loads, which
  // does not hold up the other settings.
  const banks = useApiQuery('banks.list', {}).data?.filter(({ status }) => status === 'aktif') ?? [];
  // Fields left at their empty choice are sent as undefined, so the request carries no default.
  // Unlike the limit wizard, no currency is chosen beforehand.
  const input = { ...list.input, defaultBankId: bankId || undefined, defaultCurrency: currency || undefined };
  const apply = useApiMutation('bankImport.lcApply', outcomes('Akreditif', onDone));
  // Due date and amount are the columns this list can't do without; until both are mapped, the
  // message about them comes before the one about the risk date.
  const mapped = isMapped(input.mapping, 'due') && isMapped(input.mapping, 'amount');
  return (
    <ListWizard
      list={list}
      help="Açık akreditiflerin listesini seçin. Vade ve tutar sütunları gerekir; banka, döviz ve referans varsa okunur."
      settings={
        <MappingStep list={list}>
          <AsOfField list={list} label="Risk tarihi" />
          <SelectField
            label="Varsayılan banka"
            hint="Bankası boş satırlar için."
            emptyLabel="Seçilmedi"
            options={banks.map(({ id, name }) => ({ value: id, label: name }))}
            value={bankId}
            onChange={setBankId}
          />
          <DefaultCurrencyField value={currency} onChange={setCurrency} hint="Dövizi boş satırlar için." />
        </MappingStep>
      }
      settingsReason={mapped ? asOfReason(list, 'Risk tarihi') : 'Vade ve tutar sütunlarını seçin.'}
      preview={useApiQuery('bankImport.lcPreview', input, list.previewOptions)}
      review={(preview) => reviewOf(list, preview, 'Referans')}
      onApply={() => apply.mutate(input)}
      applying={apply.isPending}
    />
  );
}
