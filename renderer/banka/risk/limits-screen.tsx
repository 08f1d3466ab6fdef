/*
 * Lists the limit records of the banks and lets them be entered, corrected and imported. Nearly
 * everything is configuration for the shared record page: the query fills the table, the loaded
 * rows feed the totals, and the field list drives the form. The amounts in the form come from the
 * same shared list as the table's columns, so the two stay in step.
 */
import { LandmarkIcon } from 'lucide-react';
import { labelOptions } from '#kit/form/label-options.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { LIMIT_SOURCE_LABELS, PLAIN_STATUS_LABELS, PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { LIMIT_AMOUNTS } from '#shared/banka/limit/thresholds.ts';
import { type BankLimit, limitContracts } from '#shared/contracts/banka/limits.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { BANK_LIMITS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { CaprazKontrol } from '../../veri/kaynaklar/capraz/capraz-kontrol.tsx';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn, useBankNames } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { useBankReport, useFilterParams } from '../frame/report.tsx';
import { activeOnes, CurrencyTotals } from '../frame/totals.tsx';
import { BankImportButton } from '../ice-aktarma/import-button.tsx';
import { LIMIT_COLUMNS } from './limit-columns.ts';

/**
 * The form offers these two sources. A row with source excel would find no matching option in the
 * select, so the form is shown such a row as manuel.
 */
const { findeks, manuel } = LIMIT_SOURCE_LABELS;

/**
 * Field order is form order. The amounts are not marked required, because an unknown amount may be
 * left blank and must not turn into zero.
 */
const FIELDS: readonly BankField[] = [
  BANK_FIELD,
  { key: 'reportDate', label: 'Rapor tarihi', kind: 'date', required: true },
  CURRENCY_FIELD,
  {
    key: 'source',
    label: 'Kaynak',
    kind: 'select',
    required: true,
    options: labelOptions({ findeks, manuel }),
    initial: 'findeks',
  },
  ...LIMIT_AMOUNTS.map(([key, label]): BankField => ({ key, label, kind: 'money' })),
  NOTE_FIELD,
];

/**
 * Some hooks are called right inside the props below, for the query and the bank column. They run
 * on each render in a fixed order, so none of them may move behind a condition or into a callback.
 */
export function LimitsPage() {
  const { name } = useBankNames();
  const { companyId } = useBaglam();
  // The report is given the parameters of the list's filters, so it follows what the user has
  // narrowed the list to.
  const report = useBankReport(BANK_LIMITS_REPORT_CODE, 'Limit ve Findeks raporu', useFilterParams());
  // The totals are computed from activeOnes(rows) and not from the rows as listed, so the status
  // filter alone does not decide what is summed. The preset report date is worked out on each
  // render from the local calendar day.
  return (
    <RecordListPage
      title="Limit ve Findeks"
      description="Her banka ve para birimi için tek güncel kayıt tutulur; yeni rapor gelince o kaydı düzenleyin."
      icon={LandmarkIcon}
      emptyText="Findeks raporunuzdaki limit ve riskleri banka banka girin."
      table="bank_limits"
      query={useApiQuery('bankLimits.list', useListInput(PLAIN_STATUSES))}
      columns={[useBankColumn<BankLimit>(), ...LIMIT_COLUMNS]}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      labelOf={(row) => `${name(row.bankId)} ${row.currency} limiti`}
      actions={
        <>
          {report.button}
          <BankImportButton kind="limit" />
        </>
      }
      ozet={report.ozet}
      figures={(rows) => (
        <CurrencyTotals
          title="Toplam limit"
          rows={activeOnes(rows)}
          amount={(row) => row.totalLimitMinor}
          name={(row) => name(row.bankId)}
          beside={{ title: 'Toplam risk', amount: (row) => row.totalRiskMinor }}
        />
      )}
      form={{
        contracts: limitContracts,
        fields: FIELDS,
        titles: ['Yeni limit kaydı', 'Limit kaydını düzenle'],
        saved: ['Limit kaydı eklendi.', 'Limit kaydı güncellendi.'],
        description:
          'Bilmediğiniz tutarı boş bırakın; boş alan sıfır sayılmaz. Grup rakamı grubun bütün şirketlerinde aynıdır.',
        presets: { reportDate: localDateIso(new Date()) },
        // Once it is corrected by hand it is no longer the imported list's.
        shown: (row) => (row.source === 'excel' ? { ...row, source: 'manuel' } : row),
      }}
    >
      <CaprazKontrol companyId={companyId} layout="limit" />
    </RecordListPage>
  );
}
