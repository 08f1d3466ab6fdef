/*
 * Keeps the list of accounts between group companies and checks which of them can be set off in
 * the companies' latest management balance sheets. The two halves have separate selections: a
 * company filter and an archive switch for the table, and a set of ticked companies for the check.
 * The report button takes its parameters from both. Adding and editing share one form, status
 * changes go through the record actions, and the page has to render the drawer and the dialog that
 * these hand back.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type IntercompanyDto,
  sirketlerArasiDurum,
  sirketlerArasiKaydet,
} from '#shared/contracts/kapanis/grup.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { INTERCOMPANY_STATUS_LABELS, SIRKETLER_ARASI_REPORT_CODE } from '#shared/kapanis/grup/names.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { CompanyChecks, GroupNote, GroupReportButton, useGroup } from './group-parts.tsx';
import { useRecordActions } from './use-record-actions.ts';

/**
 * One text serves the three statuses listed for the row actions.
 */
const CHANGED = 'Kaydın durumu güncellendi.';

/**
 * The page mounts this when at least one company is ticked, so the check is not queried with an
 * empty list.
 */
function Match({ companyIds }: { companyIds: string[] }) {
  const { nameOf } = useGroup();
  // Rows of the check are tied to their records by entryId. The records are read here without a
  // company filter and with archived ones included, so that a title does not depend on what the
  // table on the page is filtered to.
  const entries = useApiQuery('sirketlerArasi.liste', { includeArchived: true }).data;
  // Gives undefined until the records are loaded, or when the id is not among them. Otherwise it
  // joins debtor → creditor, date and reference; filter(Boolean) removes an empty reference so
  // that no separator is left hanging at the end.
  const titleOf = (entryId: string) => {
    const entry = entries?.find(({ id }) => id === entryId);
    return (
      entry &&
      [
        `${nameOf(entry.debtorCompanyId)} → ${nameOf(entry.creditorCompanyId)}`,
        formatDate(entry.entryDate),
        entry.reference,
      ]
        .filter(Boolean)
        .join(' · ')
    );
  };
  // The query hook is called inside the JSX, yet it runs on each render and in the same order.
  // Moving it behind a condition or an early return would break the rules of hooks.
  return (
    <Answered query={useApiQuery('sirketlerArasi.eslestir', { companyIds })} what="Mahsup kontrolü">
      {({ matched, unmatched, elimination, sheetDates }) => {
        // Brings both results to one row shape: matched rows get a fixed message, while unmatched
        // ones keep their own and have no book value. Matched rows come first. With 2 matched and
        // 3 unmatched entries the table has 5 rows, and the card's subtitle counts 2.
        const rows = [
          ...matched.map((row) => ({ ...row, message: 'Mahsup edilir.' })),
          ...unmatched.map((row) => ({ ...row, bookValue: null })),
        ];
        // The row type is derived from rows, so a change of its shape reaches the column accessors
        // at compile time.
        const column = columnsOf<(typeof rows)[number]>();
        return (
          <>
            <div className="grid grid-cols-2 gap-3">
              <KpiCard
                title="Mahsup edilecek toplam"
                value={elimination}
                subtitle={`${formatInteger(matched.length)} kayıt`}
              />
              <BulletList
                emptyText=""
                items={sheetDates.map(
                  ({ name, sheetDate }) =>
                    `${name}: ${sheetDate ? `${formatDate(sheetDate)} tarihli bilanço` : 'yönetim bilançosu yok'}`,
                )}
              />
            </div>
            <DataTable
              caption="Mahsup kontrolü"
              exportCompanyIds={companyIds}
              data={rows}
              getRowId={({ entryId }) => entryId}
              emptyState={<EmptyState compact title="Bu şirketlerin kaydı yok" />}
              columns={[
                column.text('Kayıt (borçlu → alacaklı)', (row) => titleOf(row.entryId), { wrap: true }),
                column.figure('Defter değeri', (row) => row.bookValue),
                column.text('Sonuç', (row) => row.message, { wrap: true, givesWay: false }),
              ]}
            />
          </>
        );
      }}
    </Answered>
  );
}

export function SirketlerArasiPage() {
  const { options, nameOf } = useGroup();
  // Empty stands for all companies: the list query then gets undefined, and the report gets no
  // sirket parameter.
  const [companyId, setCompanyId] = useState('');
  // Applies to the table and to the report's arsiv parameter; the check further down does not use
  // it.
  const [includeArchived, setIncludeArchived] = useState(false);
  // Companies ticked for the check. They also go to the report button as companyIds, and they are
  // independent of the table's filter above.
  const [matchIds, setMatchIds] = useState<string[]>([]);
  const list = useApiQuery('sirketlerArasi.liste', { companyId: companyId || undefined, includeArchived });
  const form = useContractForm();
  // Opens the same form for both cases: without a row it adds a record, with one it edits that
  // record. The hint on the amount appears when editing, because a partly paid record is to be
  // closed and its rest entered as a new one, not overwritten. Today's date and TRY are given as
  // initial values.
  const edit = (row?: IntercompanyDto) =>
    form.open({
      contract: sirketlerArasiKaydet,
      title: row ? 'Kaydı düzenle' : 'Şirketler arası hesap ekle',
      saved: 'Kayıt kaydedildi.',
      row,
      fields: [
        { key: 'creditorCompanyId', label: 'Alacaklı şirket', kind: 'select', required: true, options },
        { key: 'debtorCompanyId', label: 'Borçlu şirket', kind: 'select', required: true, options },
        { key: 'entryDate', label: 'Tarih', kind: 'date', required: true, initial: localDateIso(new Date()) },
        {
          key: 'currency',
          label: 'Para birimi',
          kind: 'select',
          required: true,
          options: NAMED_CURRENCIES,
          initial: 'TRY',
        },
        {
          key: 'amountMinor',
          label: 'Tutar',
          kind: 'money',
          required: true,
          ...(row && {
            hint: 'Bir kısmı ödendiyse değiştirmeyin: kaydı kapatın, kalanını ödeme tarihiyle yeni kayıt olarak girin.',
          }),
        },
        { key: 'reference', label: 'Referans', kind: 'text', maxLength: 200 },
        {
          key: 'inBothSheets',
          label: 'İki şirketin yönetim bilançosunda da yer alıyor',
          kind: 'check',
          wide: true,
        },
        {
          key: 'bookValueMinor',
          label: 'TL defter değeri',
          kind: 'money',
          hint: 'Mahsup edilen tutar budur.',
          unreadable: 'TL defter değeri okunamadı.',
        },
        { key: 'note', label: 'Not', kind: 'textarea', wide: true },
      ],
    });
  // Hands over the status contract, a message per status and edit, which lets a row action open
  // the form above. edit therefore has to be defined before this call.
  const { rowActions, dialog } = useRecordActions<IntercompanyDto>(
    sirketlerArasiDurum,
    { aktif: CHANGED, kapali: CHANGED, arsiv: CHANGED },
    edit,
  );
  // Money columns built from this take the currency of their own row. The book value column uses a
  // separate columnsOf without that function, because its amount is in TL whatever the currency of
  // the record: for an entry of 1.000 EUR, the TL value must not be labelled as EUR.
  const column = columnsOf<IntercompanyDto>((row) => row.currency);
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Şirketler Arası Hesap"
        description="Grup şirketlerinin birbirinden alacakları ve yönetim bilançolarından mahsubu."
        actions={
          <>
            <GroupReportButton
              code={SIRKETLER_ARASI_REPORT_CODE}
              baslik="Şirketler Arası Hesap raporu"
              companyIds={matchIds}
              params={{ arsiv: includeArchived, ...(companyId && { sirket: companyId }) }}
            />
            <ActionButton permission="create" module="analiz" onClick={() => edit()}>
              Kayıt ekle
            </ActionButton>
          </>
        }
      />
      <GroupNote />
      <SelectField
        label="Şirket"
        className="w-72"
        emptyLabel="Tüm şirketler"
        options={options}
        value={companyId}
        onChange={setCompanyId}
      />
      <DataTable
        {...tabloDurumu(list)}
        caption="Şirketler arası hesaplar"
        data={list.data}
        getRowId={({ id }) => id}
        rowActions={rowActions}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={<EmptyState compact title="Şirketler arası hesap kaydı yok" />}
        columns={[
          column.date('Tarih', (row) => row.entryDate),
          column.text('Alacaklı', (row) => nameOf(row.creditorCompanyId), { wrap: true }),
          column.text('Borçlu', (row) => nameOf(row.debtorCompanyId), { wrap: true }),
          column.money('Tutar', (row) => row.amountMinor),
          column.currency(),
          columnsOf<IntercompanyDto>().money('TL defter değeri', (row) => row.bookValueMinor),
          column.text('İki bilançoda', (row) => (row.inBothSheets ? 'Evet' : 'Hayır')),
          column.text('Referans', (row) => row.reference),
          column.status(INTERCOMPANY_STATUS_LABELS, (row) => row.status),
        ]}
      />
      <Card
        title="Mahsup kontrolü"
        description="İşaretlenen şirketlerin son yönetim bilançolarından hangi kayıtların düşülebileceğini gösterir."
      >
        <CompanyChecks ids={matchIds} onChange={setMatchIds} />
        {matchIds.length > 0 && <Match companyIds={matchIds} />}
      </Card>
      {form.drawer}
      {dialog}
    </div>
  );
}
