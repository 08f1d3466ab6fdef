/*
 * Takes a bank's limit and risk list from file to saved records. LimitImportWizard adds a default
 * currency to the input of its import session and sends that same input to the preview query and
 * to the apply mutation, so what is applied is what was previewed. reviewOf turns the preview into
 * the table, counts and blocking reasons that ListWizard shows. Choices made in the table go back
 * into the session through list.choose and so change the preview request.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Checkbox } from '#kit/primitives/choice.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { isMapped } from '#shared/banka/liste/mapping.ts';
import {
  IMPORT_LINE_STATUS_LABELS,
  LIMIT_ACTION_LABELS,
  LIMIT_FIELDS,
} from '#shared/banka/liste/vocabulary.ts';
import type { LimitImportPreview } from '#shared/contracts/banka/imports.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { asOfReason, type ListImport, useImportSession, type WizardProps } from './choices.ts';
import { ListWizard, type Review } from './list-wizard.tsx';
import {
  AsOfField,
  BankAssignments,
  DefaultCurrencyField,
  LineTable,
  MappingStep,
  Warnings,
} from './steps.tsx';

/**
 * An empty currency on a line is passed on as null, so a money cell is not given an empty currency
 * code.
 */
const column = columnsOf<LimitImportPreview['lines'][number]>((line) => line.currency || null);

/**
 * A line without an action is shown by its state: 'cikarildi' if it was taken out, otherwise
 * 'hata'. The two label sets are merged so that actions and these states both find their text.
 */
const ACTION_COLUMN = column.status(
  { ...LIMIT_ACTION_LABELS, ...IMPORT_LINE_STATUS_LABELS },
  ({ action, excluded }) => action ?? (excluded ? 'cikarildi' : 'hata'),
  'İşlem',
  { new: 'success', update: 'info', hata: 'danger' },
);

function reviewOf(list: ListImport, preview: LimitImportPreview): Review {
  const { takenOlder } = list.input;
  const { newCount, updateCount, sameCount, olderCount, errorCount } = preview.summary;
  const newer: DataColumn<LimitImportPreview['lines'][number]> = {
    id: 'kayit',
    header: 'Kayıtlı rapor',
    // The takenOlder test keeps the box on a ticked line even when its action is no longer
    // 'older'; without it the user could not take the tick back.
    cell: ({ key, newerReport, sourceRow, action }) =>
      newerReport &&
      (action === 'older' || takenOlder.includes(key)) && (
        <span className="flex items-center gap-2">
          <Checkbox
            aria-label={`${sourceRow}. satırla daha yeni kaydı değiştir`}
            checked={takenOlder.includes(key)}
            onCheckedChange={(state) =>
              list.choose({
                takenOlder:
                  state === true ? [...takenOlder, key] : takenOlder.filter((taken) => taken !== key),
              })
            }
          />
          {`${formatDate(newerReport)}; yine de değiştir`}
        </span>
      ),
    meta: { wrap: true, givesWay: false },
  };
  // The amount columns follow the mapping, so a field left unmapped gets no column. The amount is
  // read under the field's key with Minor added: key 'x' reads values.xMinor.
  const amounts = LIMIT_FIELDS.filter(({ key }) => isMapped(list.input.mapping, key)).map(({ key, label }) =>
    column.money(label, ({ values }) => values[`${key}Minor`]),
  );
  // The counts decide what appears. With newCount 0 and updateCount 3, idleReason is false and
  // nothing blocks applying; with both 0 it becomes the blocking text. An olderCount of 0 spreads
  // nothing, so its fact and its note drop out.
  return {
    table: (
      <>
        <BankAssignments list={list} preview={preview} />
        <LineTable
          list={list}
          lines={preview.lines}
          columns={[
            ACTION_COLUMN,
            column.text('Banka', ({ bank }) => bank),
            ...(olderCount || takenOlder.length ? [newer] : []),
            ...amounts,
          ]}
        />
      </>
    ),
    facts: {
      Yeni: formatInteger(newCount),
      Güncellenecek: formatInteger(updateCount),
      Aynı: formatInteger(sameCount),
      ...(olderCount && { 'Kaydı daha yeni': formatInteger(olderCount) }),
      Hatalı: formatInteger(errorCount),
    },
    notes: (
      <Warnings
        texts={[
          ...(olderCount
            ? [
                `${formatInteger(olderCount)} satırın kaydı bu listeden yeni bir rapordan; o satırlar değiştirilmez. Değişmesini istediklerinizi işaretleyin.`,
              ]
            : []),
          ...preview.warnings,
        ]}
      />
    ),
    errorCount,
    idleReason: !newCount && !updateCount && 'Uygulanacak yeni veya değişen satır yok.',
    outcome:
      'Eşlemediğiniz sütunların kayıtlı tutarı korunur; eşlediğiniz sütundaki boş hücre kayıtlı tutarı siler. Önceki rakamlar kaydın geçmişinde kalır.',
  };
}

export function LimitImportWizard({ companyId, onDone }: WizardProps) {
  const list = useImportSession('limit', companyId);
  const [currency, setCurrency] = useState('TRY');
  // A cleared currency field holds '', which is sent as undefined so that the request carries no
  // default currency.
  const input = { ...list.input, defaultCurrency: currency || undefined };
  const apply = useApiMutation('bankImport.limitApply', {
    onError: notifyError,
    onSuccess({ created, updated }) {
      notifySuccess(`Yükleme tamamlandı: ${created} yeni, ${updated} güncellenen kayıt.`);
      onDone();
    },
  });
  // The bank column is checked before the report date, so the user gets one reason at a time.
  return (
    <ListWizard
      list={list}
      help="Her satırında bir bankanın limit ve riskleri olan listeyi seçin. İki satırlı başlıklar da (Nakdi altında Limit ve Risk) tanınır."
      settings={
        <MappingStep list={list}>
          <AsOfField list={list} label="Rapor tarihi" />
          <DefaultCurrencyField value={currency} onChange={setCurrency} hint="Para birimi sütunu yoksa." />
        </MappingStep>
      }
      settingsReason={
        isMapped(input.mapping, 'bank') ? asOfReason(list, 'Rapor tarihi') : 'Banka adı sütununu seçin.'
      }
      preview={useApiQuery('bankImport.limitPreview', input, list.previewOptions)}
      review={(preview) => reviewOf(list, preview)}
      onApply={() => apply.mutate(input)}
      applying={apply.isPending}
    />
  );
}
